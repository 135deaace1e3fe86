/*
 * Runs the game client against a practice server in the same program and signs in as a guest
 * without help, so that a subclass only has to add buttons. The constructor puts the in-memory
 * network in place before it creates the client, and starts the client when the bootstrap loader
 * is ready. From then on, each Arrivals phase polls the server and lets SignIn try its next step.
 * Once the lobby is open, SignIn creates the panel and calls OnSignedIn. AddButton needs this
 * panel, so it can't be called any earlier.
 */
#include "tools/showroom_game.h"

#include "framework/net/bootstrap_loader.h"
#include "framework/states/fsm.h"
#include "stage/assets/plain_template.h"
#include "stage/assets/template.h"
#include "stage/core/clock.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/net/network.h"
#include "stage/scene/scene.h"
#include "stage/widgets/button.h"

namespace Showroom {

using namespace Engine;

namespace {

// Every address has the host "practice", the name under which the constructor lets the server
// listen on the network.
constexpr const char* Servers = R"({ "payload": { "development": {
    "assets": "http://practice", "cdn": "http://practice", "login": "http://practice", "events": "http://practice",
    "partners": "http://practice/partners" } } })";

// The panel for the buttons. It is small, and above everything else.
constexpr const char* Panel = R"({
    "name": "RoundPanel", "rect": "stretch",
    "Canvas": { "_sortingOrder": 1000 }, "PointerCatcher": {},
    "children": [
        { "name": "Round", "rect": { "anchor": "bottom", "size": [6000, 130], "scale": 0.3, "pivot": [0.5, 0] }, "RowLayout": { "_spacing": 8, "_childAlignment": "MiddleCenter", "_controlsChildWidth": true } },
        { "name": "Bonuses", "rect": { "anchor": "bottom", "size": [6000, 130], "scale": 0.3, "pivot": [0.5, 0], "margin": { "bottom": 42 } }, "RowLayout": { "_spacing": 8, "_childAlignment": "MiddleCenter", "_controlsChildWidth": true } },
        { "name": "Rides", "rect": { "anchor": "top", "size": [6000, 130], "scale": 0.3, "pivot": [0.5, 1] }, "RowLayout": { "_spacing": 8, "_childAlignment": "MiddleCenter", "_controlsChildWidth": true } }
    ] })";

}  // namespace

PlayedGame::PlayedGame() : _network(std::make_shared<stage::wire::MemoryNetwork>()) {
    _network->Listen("practice", _server);
    stage::Get<stage::Network>().Use(_network);
    _frames += stage::Get<stage::Loop>().At(stage::Phase::Arrivals).Subscribe([this] {
        _server.Poll(stage::Get<stage::Clock>().RealTime());
        SignIn();
    });
    stage::Get<BootstrapLoader>().SetShippedDocument(Servers);
    _client = std::make_unique<GameClient>([] { stage::Get<stage::Loop>().Quit(); });
    // The client may start later than this constructor ends. Until then, _isStarted keeps SignIn
    // from asking it for its state.
    stage::Get<BootstrapLoader>().Ready([this] {
        _client->Start();
        _isStarted = true;
    });
}

bool PlayedGame::IsIn(StateId state) const {
    const auto& current = _client->GetServiceResolver()->Require<ClientFSM>()->CurrentState();
    // There may be no current state yet, which counts as not being in the state.
    return current && current->StateId() == static_cast<int>(state);
}

// Signs in as a new guest, with the same button as a player. Called in every frame, until the lobby is open.
void PlayedGame::SignIn() {
    // The panel also serves as the sign that signing in is over, so OnSignedIn is called only
    // once.
    if (_panel || !_isStarted) return;
    if (IsIn(StateId::Lobby)) {
        // The panel must exist before OnSignedIn, because AddButton looks for its rows in it.
        _panel = &stage::ParseTemplate(Panel, "Buttons")->Instantiate();
        _panel->SetPersistent(true);
        return OnSignedIn();
    }
    const auto* const guest = stage::Get<stage::Scene>().Root().Descendant("Guest");
    // The button may be missing or not yet usable for some frames, so this is tried again in each
    // frame until the press. After that, _isSigningIn prevents a second press while the lobby is
    // still on its way.
    auto* const button = guest && !_isSigningIn ? guest->Find<stage::Button>() : nullptr;
    if (!button || !button->CanBeUsed()) return;
    _isSigningIn = true;
    button->OnClick.Raise();
}

void PlayedGame::AddButton(const std::string& name, std::function<void()> press, const char* row) {
    // `row` must be the name of an object in the panel, as the new button is placed inside it.
    stage::Object& button = stage::PlainPart("Button", name)->Instantiate(_panel->Descendant(row));
    _presses += button.Find<stage::Button>()->OnClick.Subscribe(std::move(press));
}

}  // namespace Showroom
