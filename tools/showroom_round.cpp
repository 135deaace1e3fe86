// A round to look at in peace: any room, any number of cards, and each ball comes when its button is pressed.
#include "framework/core/feature_resolver.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/states/fsm.h"
#include "game/inbox/inbox_feature.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/round/room_feature.h"
#include "game/session/state_ids.h"
#include "game/shell/game_client.h"
#include "practice/server.h"
#include "stage/assets/plain_template.h"
#include "stage/assets/template.h"
#include "stage/core/clock.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/net/network.h"
#include "stage/scene/scene.h"
#include "stage/widgets/button.h"
#include "stage/wire/memory_network.h"
#include "tests/framework/showroom.h"
#include "tests/game/sample_round.h"
#include "tests/game/sample_summary.h"

namespace Showroom {

using namespace Engine;

namespace {

constexpr const char* Servers = R"({ "payload": { "development": {
    "assets": "http://practice", "cdn": "http://practice", "login": "http://practice", "events": "http://practice" } } })";

// Drawn above everything, and small.
constexpr const char* Panel = R"({
    "name": "RoundPanel", "rect": "stretch",
    "Canvas": { "_sortingOrder": 1000 }, "PointerCatcher": {},
    "children": [
        { "name": "Round", "rect": { "anchor": "bottom", "size": [6000, 130], "scale": 0.3, "pivot": [0.5, 0] }, "RowLayout": { "_spacing": 8, "_childAlignment": "MiddleCenter", "_controlsChildWidth": true } },
        { "name": "Bonuses", "rect": { "anchor": "bottom", "size": [6000, 130], "scale": 0.3, "pivot": [0.5, 0], "margin": { "bottom": 42 } }, "RowLayout": { "_spacing": 8, "_childAlignment": "MiddleCenter", "_controlsChildWidth": true } },
        { "name": "Rides", "rect": { "anchor": "top", "size": [6000, 130], "scale": 0.3, "pivot": [0.5, 1] }, "RowLayout": { "_spacing": 8, "_childAlignment": "MiddleCenter", "_controlsChildWidth": true } }
    ] })";

constexpr int FirstRoom = 1, LastRoom = 15;
constexpr int MostCards = 6;

}  // namespace

// The whole game, with a server of its own in the same program.
class RoundTable {
public:
    RoundTable() : _network(std::make_shared<stage::wire::MemoryNetwork>()) {
        _network->Listen("practice", _server);
        stage::Get<stage::Network>().Use(_network);
        _frames += stage::Get<stage::Loop>().At(stage::Phase::Arrivals).Subscribe([this] {
            _server.Poll(stage::Get<stage::Clock>().RealTime());
            SignIn();
        });
        stage::Get<BootstrapLoader>().SetShippedDocument(Servers);
        _client = std::make_unique<GameClient>([] { stage::Get<stage::Loop>().Quit(); });
        stage::Get<BootstrapLoader>().Ready([this] {
            _client->Start();
            _isStarted = true;
        });
    }

private:
    bool IsIn(StateId state) const {
        const auto& current = _client->GetServiceResolver()->Require<ClientFSM>()->CurrentState();
        return current && current->StateId() == static_cast<int>(state);
    }

    // As a new guest, by the button that a player would press.
    void SignIn() {
        if (_panel || !_isStarted) return;
        if (IsIn(StateId::Lobby)) return ShowPanel();
        const auto* const guest = stage::Get<stage::Scene>().Root().Descendant("Guest");
        auto* const button = guest && !_isSigningIn ? guest->Find<stage::Button>() : nullptr;
        if (!button || !button->CanBeUsed()) return;
        _isSigningIn = true;
        button->OnClick.Raise();
    }

    void ShowPanel() {
        _panel = &stage::ParseTemplate(Panel, "RoundPanel")->Instantiate();
        _panel->SetPersistent(true);
        AddButton("Next room", [this] { Enter(_room == LastRoom ? FirstRoom : _room + 1); });
        AddButton("More cards", [this] {
            _cards = _cards % MostCards + 1;
            Enter(_room);
        });
        AddButton("Begin", [this] {
            _round->Buy(_cards, _server);
            _round->Begin();
        });
        AddButton("Next ball", [this] { _round->CallNextBall(); });
        AddButton("Round over", [this] { _round->End(); });
        stage::ForEachEnumerator<PowerUpType>([this](PowerUpType type, std::string_view name) {
            if (type != PowerUpType::None) AddButton(std::string(name), [this, type] { ChargePowerUp(type, _server); });
        });
        AddBonuses();
        AddRides();
        // The lobby does so a moment later.
        _client->GetServiceResolver()->Require<FeatureResolver>()->Require<RoomFeature>()->InitRoomAssetsPool();
        Enter(_room);
    }

    void AddBonuses() {
        using enum BonusEffectType;
        for (const BonusEffectType effect : {daubs, doublePayout, doubleXp, nitro})
            AddButton(
                "Now: " + stage::EnumName(effect), [this, effect] { _round->SetOff(effect); }, "Bonuses");
        for (const BonusEffectType bonus : {coins, bingoCredits, houses, daubs, bonusSquares, instantBingo})
            AddButton(
                "Lay " + stage::EnumName(bonus), [this, bonus] { _round->Lay(bonus); }, "Bonuses");
        AddButton(
            "Lay tokens", [this] { LayTokens({}); }, "Bonuses");
        AddButton(
            "Lay pieces",
            [this] {
                LayTokens({{"", 3}});
            },
            "Bonuses");
        AddButton(
            "Call them", [this] { _round->CallBonuses(); }, "Bonuses");
        AddButton(
            "Charge pots", [this] { _round->ChargeBurstPoints(2); }, "Bonuses");
    }

    // Each way home has one more kind of reward on the street.
    void AddRides() {
        const auto inbox = _client->GetServiceResolver()->Require<FeatureResolver>()->Require<InboxFeature>();
        for (const auto& [name, summary] : SummariesByReward())
            AddButton(
                name, [this, inbox, summary] { inbox->OnGameSummaryReceive.Raise(summary, _room); }, "Rides");
    }

    void LayTokens(std::vector<std::pair<std::string, int>> pieces) {
        const auto features = _client->GetServiceResolver()->Require<FeatureResolver>();
        features->Require<SquareMinigameFeature>()->Install({.ProgressTokenId = "token",
                                                             .InitialTokenProgress = {.Total = 100},
                                                             .CompositeTokensTemplate = std::move(pieces)});
        _round->Lay(BonusEffectType::minigameTokens);
    }

    void AddButton(const std::string& name, std::function<void()> press, const char* row = "Round") {
        stage::Object& button = stage::PlainPart("Button", name)->Instantiate(_panel->Descendant(row));
        _presses += button.Find<stage::Button>()->OnClick.Subscribe(std::move(press));
    }

    void Enter(int room) {
        _room = room;
        _round.emplace(_room);
    }

    practice::Server _server{{.seed = 1, .level = 60}};
    const std::shared_ptr<stage::wire::MemoryNetwork> _network;
    std::unique_ptr<GameClient> _client;
    stage::Subscriptions _frames, _presses;
    stage::Ref<stage::Object> _panel;
    bool _isStarted = false;
    bool _isSigningIn = false;
    int _room = FirstRoom;
    int _cards = 4;
    std::optional<SampleRound> _round;
};

class RoundPlace final : public Foundation::FSMState {
    void OnStateEnter(Foundation::ResultCallback onComplete) override {
        _table = std::make_unique<RoundTable>();
        onComplete({});
    }
    std::unique_ptr<RoundTable> _table;
};

const Door round{"Round", [](ServiceResolver&) {},
                 [] { return std::shared_ptr<Foundation::FSMState>(std::make_shared<RoundPlace>()); }};

}  // namespace Showroom
