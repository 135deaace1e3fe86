// Taps every button twice, a tenth of a second apart, and checks that this does the same as one tap. The test finds
// popups and their buttons by itself, in a game with a server.
//
//     PELLAVO_TAPS=1 build/dev/bin/game_tests --gtest_filter='QuickFingers*'    # until nothing is left to tap
#include <cstdlib>
#include <deque>
#include <functional>
#include <map>
#include <set>

#include "framework/core/action_service.h"
#include "framework/core/config_resolver.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts.h"
#include "framework/ui/screen_registry.h"
#include "game/catalogue/collection.h"
#include "game/collections/collection_feature.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/login_feature.h"
#include "practice/player.h"
#include "practice/wallet.pb.h"
#include "stage/scene/transform.h"
#include "stage/widgets/input.h"
#include "stage/widgets/scroll_view.h"
#include "tests/game/evening.h"
#include "tests/game/logged_exceptions.h"
#include "tests/game/popup_buttons.h"
#include "tests/game/quick_errands.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

bool IsFullRun() { return std::getenv("PELLAVO_TAPS") != nullptr; }

constexpr double BetweenTaps = 0.1, Frame = 1.0 / 30;

// A button, and the popup or screen in which it is, such as {"Lobby", "Inbox"}.
struct Button {
    std::string place, name;
    auto operator<=>(const Button&) const = default;
};

struct Exploration {
    std::set<Button> tapped;
    // The buttons that the test has seen, by place. Each is stored with the button that made it appear, such as a tab.
    // Empty if there was none.
    std::map<std::string, std::map<std::string, std::string>> seen;
    // The place to which each button leads.
    std::map<Button, std::string> ways;
    std::string complaints;

    std::vector<Button> FindWay(const std::string& from, const std::string& to) const {
        std::map<std::string, std::vector<Button>> found{{from, {}}};
        std::deque<std::string> next{from};
        for (; !next.empty(); next.pop_front())
            for (const auto& [button, place] : ways) {
                if (button.place != next.front() || found.contains(place)) continue;
                found[place] = found[button.place];
                found[place].push_back(button);
                next.push_back(place);
            }
        return found[to];
    }
};

class QuickFingers {
public:
    QuickFingers(Exploration& known, int level, std::vector<std::string> options, std::uint64_t seed = 1)
        : _game({}, "assets", {.seed = seed, .level = level, .more = std::move(options)}), _known(known) {
        _game.skipsIdleFrames = true;
        _game.server.onTraffic = [this, hear = _game.server.onTraffic](const practice::Traffic& traffic) {
            if (hear) hear(traffic);
            CheckTraffic(traffic);
        };
        _game.EnterLobby(2);
        Enter();
    }

    void PlayRound(int room) {
        EnterRoom(room);
        RoomPlayer player(_game, 1);
        player.Buy(4);
        player.PlayRound();
    }
    // Plays a minigame, preferably with buttons that were not tapped yet. Its medal must be full.
    void PlayMinigame(int room) {
        EnterRoom(room);
        _game.Press("PlayMinigame");
        const auto hasBegun = [&] {
            _game.TryPress("Start");
            return _game.Shows("Rules");
        };
        _game.WaitUntil(hasBegun, "the minigame to begin");
        _game.Pass(4);
        std::size_t taps = 0;
        for (Place here = Look(); here.name != "Room" && !here.buttons.empty() && taps < 40; here = Look()) {
            const auto* const button = FirstNew(here);
            TapTwice(here, button ? *button : *here.buttons[taps % here.buttons.size()]);
            ++taps;
        }
    }
    // Opens a popup with sample data, and taps its buttons. The server refuses their requests, but a double tap must
    // still send only one request.
    void OpenSample(const ScreenRegistry::Screen& screen) {
        _isSample = true;
        // The sample leaves much of the popup empty.
        _game.onBrokenPromise = [](const std::string&) {};
        AllowLoggedException("");
        const std::string& name = screen.View().Name();
        // Forget which buttons of this view were tapped: they may have belonged to another controller.
        std::erase_if(_known.tapped, [&](const Button& button) { return button.place == name; });
        while (true) {
            while (Look().name != "Lobby") Leave();
            const auto popup = std::dynamic_pointer_cast<PopupControllerBase>(screen.MakeSample());
            Game::GetService<IControllerFactory>()->InjectDependencies(*popup);
            Game::GetService<IPopupService>()->Show(popup);
            // Some popups close by themselves after a moment.
            _game.Pass(1);
            const Place here = Look();
            const auto* const button = here.name == name ? FirstNew(here) : nullptr;
            _game.TakeErrors();
            if (!button) return;
            TapTwice(here, *button);
        }
    }
    // Goes somewhere from the lobby, and taps a new button there. Returns false if there is none.
    bool TapAfter(const std::function<void(Game& game)>& go) {
        while (Look().name != "Lobby") Leave();
        go(_game);
        _scrolledTo.clear();
        Place here = Look();
        // If no new button is visible, open the tabs that lead to buttons which were not tapped yet.
        for (const auto& [name, broughtBy] : std::map(_known.seen[here.name])) {
            if (FirstNew(here)) break;
            if (_known.tapped.contains({here.name, name}) || !_game.TryPress(broughtBy)) continue;
            _game.Pass(2);
            here = Look();
        }
        while (!FirstNew(here) && ScrollOn(here)) here = Look();
        const auto* const button = here.name == "Lobby" ? nullptr : FirstNew(here);
        if (button) TapTwice(here, *button);
        return button;
    }
    void TapAllSouvenirs() {
        std::vector<std::pair<int, int>> sets;
        for (const auto* const collection : Game::GetFeature<CollectionFeature>()->Collections())
            for (const auto& [tier, souvenirs] : collection->Collectibles) sets.emplace_back(collection->Id, tier);
        for (const auto& [collection, tier] : sets)
            while (TapAfter([&](Game& game) {
                Game::GetFeature<CollectionFeature>()->ShowCollectionPopup(collection, {}, tier);
                game.Pass(2);
            })) {
            }
    }
    void Explore(double seconds) {
        const double end = _game.network->Now() + seconds;
        while (_game.network->Now() < end) {
            const Place here = Look();
            if (const auto* const button = FirstNew(here)) TapTwice(here, *button);
            else if (ScrollOn(here)) continue;
            else if (here.name != "Lobby") Leave();
            else if (!GoToNewButtons()) return;
        }
    }

private:
    struct Place {
        std::string name;
        std::vector<const stage::Object*> buttons;
    };

    void EnterRoom(int room) {
        while (Look().name != "Lobby") Leave();
        Game::GetFeature<RoomFeature>()->ForceJoinRoom(room);
        _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
        _game.Pass(3);
        // Some rooms show their rules first.
        for (Place here = Look(); here.name != "Room"; here = Look()) {
            if (const auto* const button = FirstNew(here)) TapTwice(here, *button);
            Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
            _game.Pass(2);
        }
    }

    static stage::Object* FindAlert() {
        stage::Object& scene = stage::Get<stage::Scene>().Root();
        for (std::size_t i = 0; i < scene.ChildCount(); ++i)
            if (scene.Child(i)->Name().starts_with("DefaultSystemAlert")) return scene.Child(i);
        return nullptr;
    }
    bool IsToldOfError() const {
        const auto alerts = Client::BaseInstance()->GetConfigResolver()->GetConfig<SystemAlertConfig>();
        return _game.Shows(*alerts->GenericError.Title);
    }
    // Returns the current popup or screen with its buttons. If there are none yet, waits for up to ten seconds.
    Place Look() {
        Place place = LookNow();
        for (int glance = 0; place.buttons.empty() && glance < 40; ++glance) {
            _game.Pass(0.25);
            place = LookNow();
        }
        return place;
    }
    Place LookNow() {
        Place place{.name = {}, .buttons = PopupButtons(_game)};
        if (!place.buttons.empty()) {
            place.name = place.buttons.front()->FindInParents<PopupViewBase>()->GetType().Name();
        } else {
            place.name = FindAlert() ? "Alert" : "Start";
            for (const StateId state :
                {StateId::Lobby, StateId::Room, StateId::EndGame, StateId::Saga, StateId::TreasureIsland})
                if (!FindAlert() && IsIn(state)) place.name = stage::EnumName(state);
            stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
                const auto* const button = object.IsActiveInHierarchy() ? object.Find<stage::Button>() : nullptr;
                if (button && button->CanBeUsed() && _game.CanPress(object)) place.buttons.push_back(&object);
            });
        }
        // Leave out the squares of cards, whose names are numbers with a colon.
        std::erase_if(place.buttons, [](const auto* button) { return button->Name().find(':') != std::string::npos; });
        for (const auto* const button : place.buttons)
            _known.seen[place.name].try_emplace(button->Name(), _last.place == place.name ? _last.name : "");
        return place;
    }
    // Returns a button that was not tapped yet, or null. "Close", "Leave" and "Rules" come last.
    const stage::Object* FirstNew(const Place& place) const {
        const stage::Object* way = nullptr;
        for (const auto* const button : place.buttons) {
            if (_known.tapped.contains({place.name, button->Name()})) continue;
            if (button->Name() != "Close" && button->Name() != "Leave" && button->Name() != "Rules") return button;
            way = button;
        }
        return way;
    }

    // Scrolls to the next button that a list hides. Returns false if there is none.
    bool ScrollOn(const Place& here) {
        if (here.buttons.empty()) return false;
        const auto* const popup = here.buttons.front()->FindInParents<PopupViewBase>();
        const stage::Object* hidden = nullptr;
        stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
            const auto* const button = object.IsActiveInHierarchy() ? object.Find<stage::Button>() : nullptr;
            if (hidden || !button || !button->CanBeUsed() || object.FindInParents<PopupViewBase>() != popup) return;
            const Button found{here.name, object.Name()};
            if (_known.tapped.contains(found) || !object.FindInParents<stage::ScrollView>()) return;
            if (_scrolledTo.insert(found).second) hidden = &object;
        });
        if (!hidden) return false;
        hidden->FindInParents<stage::ScrollView>()->ShowRect(*hidden->GetRect());
        _game.Pass(0.5);
        return true;
    }

    void TapTwice(const Place& here, const stage::Object& button) {
        _last = {here.name, button.Name()};
        const std::string what = here.name + "/" + button.Name();
        _known.tapped.insert(_last);
        const bool wasInLobby = IsIn(StateId::Lobby);
        _shown.clear();
        _gone.clear();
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
        // Ignore popups that close because the player leaves the lobby or returns to it: they open again later.
        if (IsIn(StateId::Lobby) == wasInLobby) _news += _gone;
        for (const auto& [command, times] : _changes)
            if (times > 1) _news += command + " was done twice. ";
        const std::vector<std::string> errors = _game.TakeErrors();
        if (!_isSample) {
            if (IsToldOfError()) _news += "An error alert appeared. ";
            // Once the account is deleted, requests that are still on their way fail.
            if (here.name != "UserDeletePopupView")
                for (const std::string& error : errors) _news += error + " ";
        }
        // Ignore an error below an input field: it is justified, because the player has typed nothing.
        if (_game.Shows("Problem")) _news.clear();
        if (IsFullRun()) std::puts((what + "  " + _news).c_str());
        if (!_news.empty()) _known.complaints += what + ": " + _news + "\n    " + _game.ReadScreen() + "\n";
        const Button tapped = _last;
        const std::string next = Look().name;
        if (next != here.name) _known.ways[tapped] = next;
    }

    void CheckTraffic(const practice::Traffic& traffic) {
        practice::Player* const player = _game.server.FindPlayer(traffic.userId);
        if (!player) return;
        if (traffic.kind == practice::Traffic::Request) _wallet = WalletOf(*player);
        if (traffic.kind != practice::Traffic::Response) return;
        if (traffic.errorCode != 0 && !_isSample) _news += traffic.name + " was refused. ";
        else if (traffic.errorCode != 0 || _wallet != WalletOf(*player)) ++_changes[traffic.name];
    }
    static std::string WalletOf(practice::Player& player) {
        return player.Recall<practice::Wallet>().SerializeAsString();
    }

    // Closes all popups. If there are none, or if an alert is open, restarts the game to get back to the lobby.
    void Leave() {
        const auto popups = [] { return Game::GetService<IPopupService>(); };
        if (popups()->IsActiveAnyPopup() && !FindAlert()) {
            popups()->CloseAllPopups(PopupCloseCommand::Close);
            _game.Pass(2);
        } else if (!IsIn(StateId::Lobby) || FindAlert()) {
            _listeners.End();
            _game.StartAgain();
            Enter();
        }
        if (!_isSample && IsIn(StateId::Lobby) && !popups()->IsActiveAnyPopup()) Compare();
    }
    void Enter() {
        _game.WaitUntil(
            [this] {
                // The player may have deleted the account, or the game may ask whether to merge two accounts.
                for (const char* const way : {"Guest", "Keep"}) _game.TryPress(way);
                return IsIn(StateId::Lobby);
            },
            "the lobby to open");
        _game.Pass(2);
        const auto popups = Game::GetService<IPopupService>();
        _listeners += popups->OnPopupShown.Subscribe([this](PopupControllerBase& popup) { _shown.insert(&popup); });
        _listeners += popups->OnPopupClosed.Subscribe([this](PopupControllerBase& popup) {
            // When a minigame ends, it closes its rules.
            if (_shown.erase(&popup) > 0 && popup.ClassName() != "MinigameInfoPopupController")
                _gone += popup.ClassName() + " opened and closed again. ";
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

    // Goes to a place that still has new buttons. Returns false if there is none.
    bool GoToNewButtons() {
        for (const auto& [place, buttons] : std::map(_known.seen))
            for (const auto& [name, broughtBy] : buttons) {
                if (_known.tapped.contains({place, name}) || !_tried.insert({place, name}).second) continue;
                if (Reach(place)) {
                    if (FirstNew(Look())) return true;
                    if (!broughtBy.empty()) Press({place, broughtBy});
                    // Some buttons can only be pressed after a while.
                    for (int glance = 0; glance < 5; ++glance) {
                        const Place here = Look();
                        if (here.name != place) break;
                        if (FirstNew(here)) return true;
                        if (!ScrollOn(here)) _game.Pass(2);
                    }
                }
                Leave();
            }
        return OpenByAction();
    }
    bool Reach(const std::string& place) {
        _scrolledTo.clear();
        while (true) {
            // Some letters open by themselves.
            for (int i = 0; i < 20 && Look().name != "Lobby"; ++i) Leave();
            const std::vector<Button> way = _known.FindWay("Lobby", place);
            const auto wrong = std::ranges::find_if(way, [this](const Button& step) {
                Press(step);
                return Look().name != _known.ways[step];
            });
            if (wrong == way.end()) return Look().name == place;
            // The button no longer leads to the place that the test remembers.
            _known.ways.erase(*wrong);
        }
    }
    void Press(const Button& button) {
        _last = button;
        if (!_game.TryPress(button.name)) {
            // The button may be on another tab.
            const std::string broughtBy = _known.seen[button.place][button.name];
            if (!broughtBy.empty() && _game.TryPress(broughtBy)) _game.Pass(1);
            _game.TryPress(button.name);
        }
        _game.Pass(2);
    }
    // Opens popups directly, because no button may lead to them at the moment. Stops at the first one with new buttons,
    // and returns false if there is none.
    bool OpenByAction() {
        using enum BingoActions;
        for (const BingoActions action :
            {ShowDailyClaim, ShowRewardCalendar, ShowTournamentsPopup, ShowEditProfilePopup, ShowDauberSelectionPopup,
                showSupportPopup, ShowLogOutConfirm, GoToInvite, UserDelete, ShowCardMiniGamePopup}) {
            if (!_tried.insert({"Actions", stage::EnumName(action)}).second) continue;
            Game::GetService<IActionService>()->RunAction(action);
            _game.Pass(2);
            if (const Place here = Look(); here.name != "Lobby" && FirstNew(here)) return true;
            Leave();
        }
        return false;
    }

    Game _game;
    Exploration& _known;
    stage::Subscriptions _listeners;
    std::set<const PopupControllerBase*> _shown;
    std::string _news, _gone, _wallet;
    std::map<std::string, int> _changes;
    Button _last;
    bool _isSample = false;
    // Buttons to which the test has already tried to return.
    std::set<Button> _tried;
    // The buttons to which the test has already scrolled in the current popup or screen.
    std::set<Button> _scrolledTo;
};

// A game in which the test looks for buttons. Each game has different events.
struct Visit {
    int level;
    std::vector<std::string> options;
    std::vector<int> rooms;
};

std::vector<ScreenRegistry::Screen> PopupsNeverMet(const Exploration& known) {
    const Game game;  // needed to make the samples
    std::vector<ScreenRegistry::Screen> popups;
    for (const ScreenRegistry::Screen& screen : ScreenRegistry::All())
        if (std::dynamic_pointer_cast<PopupControllerBase>(screen.MakeSample()) &&
            !known.seen.contains(screen.View().Name()))
            popups.push_back(screen);
    return popups;
}

TEST(QuickFingersTest, DoubleTapActsLikeOneTap) {
    constexpr double Moment = 900, Evening = 14'400;
    Exploration known;
    if (!IsFullRun()) {
        QuickFingers(known, 40, {"--letters", "--medals", "--island", "--points 2000"}).Explore(Moment);
        EXPECT_GT(known.tapped.size(), 50U);
        EXPECT_EQ(known.complaints, "");
        return;
    }
    for (const Visit& visit : {
             Visit{40, {"--letters", "--medals", "--island", "--points 2000"}, {1, 2}},
             Visit{60, {"--letters", "--medals", "--race race", "--sale train"}, {3, 4, 5}},
             Visit{20, {"--race cup", "--sale evening_bag", "--old-parts 7", "--day 7"}, {1, 6}},
             Visit{12, {"--race pier", "--sale night_fair", "--coming-soon", "--newer-room 2"}, {1, 3}},
             Visit{4, {"--letters"}, {1, 1, 1}},
         }) {
        QuickFingers fingers(known, visit.level, visit.options);
        fingers.Explore(Evening);
        for (const int room : visit.rooms) {
            fingers.PlayRound(room);
            fingers.Explore(Evening);
        }
    }
    // A minigame shows different buttons each time.
    for (const int room : {2, 3, 4, 5, 8})
        for (const std::uint64_t seed : {1, 2, 3, 4, 5}) QuickFingers(known, 60, {"--medals"}, seed).PlayMinigame(room);
    for (const Errand& errand : Errands())
        while (QuickFingers(known, errand.level, errand.options).TapAfter(errand.go)) {
        }
    QuickFingers(known, 60, {}).TapAllSouvenirs();
    for (const ScreenRegistry::Screen& popup : PopupsNeverMet(known)) QuickFingers(known, 60, {}).OpenSample(popup);
    EXPECT_EQ(known.complaints, "");
    for (const auto& [place, buttons] : known.seen) {
        std::string line = place + ":";
        for (const auto& [button, broughtBy] : buttons)
            line += (known.tapped.contains({place, button}) ? " " : " -") + button;
        std::puts(line.c_str());
    }
    for (const ScreenRegistry::Screen& popup : PopupsNeverMet(known))
        std::puts(("never met: " + popup.View().Name()).c_str());
}

}  // namespace
}  // namespace Engine
