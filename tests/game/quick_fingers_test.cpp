// Quick fingers tap everything twice, a tenth of a second apart. One tap does one thing all the same. They find popups
// and their buttons by themselves, in a game with a server.
//
//     PELLAVO_TAPS=1 build/dev/bin/game_tests --gtest_filter='QuickFingers*'    # until nothing is left to tap
#include <cstdlib>
#include <map>
#include <set>

#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "game/round/room_feature.h"
#include "game/session/login_feature.h"
#include "practice/player.h"
#include "practice/wallet.pb.h"
#include "stage/scene/transform.h"
#include "stage/widgets/input.h"
#include "tests/game/evening.h"
#include "tests/game/popup_buttons.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

bool IsTalkative() { return std::getenv("PELLAVO_TAPS") != nullptr; }

constexpr double BetweenTaps = 0.1, Frame = 1.0 / 30;

// "InboxPopupView/Close".
struct Experience {
    std::set<std::string> tapped;
    // What was seen there, and the way: the place and the button before it.
    std::map<std::string, std::set<std::string>> buttons;
    std::map<std::string, std::pair<std::string, std::string>> ways;
    std::string complaints;
};

class QuickFingers {
public:
    QuickFingers(Experience& known, int level, std::vector<std::string> options)
        : _game({}, "assets", {.seed = 1, .level = level, .more = std::move(options)}), _known(known) {
        _game.isHasty = true;
        _game.server.onTraffic = [this, hear = _game.server.onTraffic](const practice::Traffic& traffic) {
            if (hear) hear(traffic);
            Hear(traffic);
        };
        _game.EnterLobby(2);
        Enter();
    }

    void PlayRound() {
        Game::GetFeature<RoomFeature>()->ForceJoinRoom(1);
        RoomPlayer player(_game, 1);
        player.Buy(4);
        player.PlayRound();
    }
    void Explore(double seconds) {
        const double end = _game.network->Now() + seconds;
        while (_game.network->Now() < end) {
            const Place here = Look();
            if (const auto* const button = FirstNew(here)) TapTwice(here, *button);
            else if (here.name != "Lobby") Leave();
            else if (!GoOn()) return;
        }
    }

private:
    struct Place {
        std::string name;
        std::vector<const stage::Object*> buttons;
    };

    static stage::Object* FindAlert() {
        stage::Object& scene = stage::Get<stage::Scene>().Root();
        for (std::size_t i = 0; i < scene.ChildCount(); ++i)
            if (scene.Child(i)->Name().starts_with("DefaultSystemAlert")) return scene.Child(i);
        return nullptr;
    }
    // He waits until there is something that he can press.
    Place Look() {
        Place place = LookNow();
        for (int glance = 0; place.buttons.empty() && glance < 40; ++glance) {
            _game.Pass(0.25);
            place = LookNow();
        }
        return place;
    }
    Place LookNow() {
        Place place{.name = "Lobby", .buttons = PopupButtons(_game)};
        if (!place.buttons.empty()) {
            place.name = place.buttons.front()->FindInParents<PopupViewBase>()->GetType().Name();
        } else {
            place.name = FindAlert()            ? "Alert"
                         : IsIn(StateId::Lobby) ? "Lobby"
                         : IsIn(StateId::Room)  ? "Room"
                                                : "elsewhere";
            stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
                const auto* const button = object.IsActiveInHierarchy() ? object.Find<stage::Button>() : nullptr;
                if (button && button->CanBeUsed() && _game.CanPress(object)) place.buttons.push_back(&object);
            });
        }
        for (const auto* const button : place.buttons) _known.buttons[place.name].insert(button->Name());
        return place;
    }
    // The way out comes last.
    const stage::Object* FirstNew(const Place& place) const {
        const stage::Object* way = nullptr;
        for (const auto* const button : place.buttons) {
            if (_known.tapped.contains(place.name + "/" + button->Name())) continue;
            if (button->Name() != "Close" && button->Name() != "Leave") return button;
            way = button;
        }
        return way;
    }

    void TapTwice(const Place& here, const stage::Object& button) {
        const std::string name = button.Name(), what = here.name + "/" + name;
        _known.tapped.insert(what);
        _shown.clear();
        _news.clear();
        _changes.clear();
        const stage::Vector2 place = stage::Camera::WorldToScreen(button.GetTransform().Position());
        for (int tap = 0; tap < 2; ++tap) {
            stage::Get<stage::Input>().FeedTouch(1, stage::TouchPhase::Began, place);
            _game.Pass(Frame);
            stage::Get<stage::Input>().FeedTouch(1, stage::TouchPhase::Ended, place);
            _game.Pass(BetweenTaps - Frame);
        }
        _game.Pass(1);
        _shown.clear();
        _game.Pass(2);
        for (const auto& [command, times] : _changes)
            if (times > 1) _news += command + " was done twice. ";
        if (FindAlert()) _news += "An alert. ";
        for (const std::string& error : _game.TakeErrors()) _news += error + " ";
        if (IsTalkative()) std::puts((what + "  " + _news).c_str());
        if (!_news.empty()) _known.complaints += what + ": " + _news + "\n    " + _game.ReadScreen() + "\n";
        const std::string next = Look().name;
        if (next != here.name) _known.ways.try_emplace(next, here.name, name);
    }

    void Hear(const practice::Traffic& traffic) {
        practice::Player* const player = _game.server.FindPlayer(traffic.userId);
        if (!player) return;
        if (traffic.kind == practice::Traffic::Request) _wallet = WalletOf(*player);
        if (traffic.kind != practice::Traffic::Response) return;
        if (traffic.errorCode != 0) _news += traffic.name + " was refused. ";
        else if (_wallet != WalletOf(*player)) ++_changes[traffic.name];
    }
    static std::string WalletOf(practice::Player& player) {
        return player.Recall<practice::Wallet>().SerializeAsString();
    }

    // Back to the lobby, wherever he is.
    void Leave() {
        if (IsIn(StateId::Lobby) && !FindAlert()) {
            Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
            _game.Pass(2);
        }
        if (!IsIn(StateId::Lobby) || FindAlert()) {
            _listeners.End();
            _game.StartAgain();
            Enter();
        }
        if (!Game::GetService<IPopupService>()->IsActiveAnyPopup()) Compare();
    }
    void Enter() {
        _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby");
        _game.Pass(2);
        const auto popups = Game::GetService<IPopupService>();
        _listeners += popups->OnPopupShown.Subscribe([this](PopupControllerBase& popup) { _shown.insert(&popup); });
        _listeners += popups->OnPopupClosed.Subscribe([this](PopupControllerBase& popup) {
            if (_shown.erase(&popup) > 0) _news += popup.ClassName() + " came and went. ";
        });
    }
    void Compare() {
        _game.Pass(10);
        practice::Player& player = *_game.server.FindPlayer(Game::GetFeature<LoginFeature>()->UserId());
        for (const Comparison& comparison : Comparisons::All()) {
            const std::string differences = comparison.Here().CompareWith(comparison.OnServer(player));
            if (!differences.empty())
                _known.complaints += std::string(comparison.Name) + " differ from the server's: " + differences + "\n";
        }
    }

    // To some place where he has not tapped everything.
    bool GoOn() {
        for (auto& [place, buttons] : _known.buttons) {
            if (place == "Lobby" || place == "elsewhere") continue;
            const bool isNew = std::ranges::any_of(
                buttons, [&](const std::string& button) { return !_known.tapped.contains(place + "/" + button); });
            if (!isNew || _hopeless.contains(place)) continue;
            if (Reach(place) && FirstNew(Look())) return true;
            _hopeless.insert(place);
            Leave();
        }
        return false;
    }
    bool Reach(const std::string& place, int steps = 8) {
        if (Look().name == place) return true;
        const auto way = _known.ways.find(place);
        if (way == _known.ways.end() || steps == 0 || !Reach(way->second.first, steps - 1)) return false;
        _game.TryPress(way->second.second);
        _game.Pass(2);
        return Look().name == place;
    }

    Game _game;
    Experience& _known;
    stage::Subscriptions _listeners;
    std::set<const PopupControllerBase*> _shown;
    std::string _news, _wallet;
    std::map<std::string, int> _changes;
    // Places that he has tried to come back to.
    std::set<std::string> _hopeless;
};

TEST(QuickFingersTest, OneTapDoesOneThing) {
    constexpr double Moment = 900, Evening = 14'400;
    Experience known;
    QuickFingers fingers(known, 40, {"--letters", "--medals", "--island", "--points 2000"});
    fingers.Explore(IsTalkative() ? Evening : Moment);
    EXPECT_GT(known.tapped.size(), 50U);
    EXPECT_EQ(known.complaints, "");
    if (!IsTalkative()) return;
    fingers.PlayRound();
    fingers.Explore(Moment);
    EXPECT_EQ(known.complaints, "");
    for (const auto& [place, buttons] : known.buttons) {
        std::string line = place + ":";
        for (const std::string& button : buttons)
            line += (known.tapped.contains(place + "/" + button) ? " " : " -") + button;
        std::puts(line.c_str());
    }
}

}  // namespace
}  // namespace Engine
