// Plays as a new player until level 8. Between a round and the next purchase of cards, the player should need only a
// few presses, and each press must have an effect. With PICTURES=1, also saves a series of screenshots.
#include <cstdlib>

#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "game/guide/tooltip_feature.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/player/user_level_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/room_feature.h"
#include "game/round_end/room_unlocked_popup.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "stage/system/format.h"
#include "stage/widgets/button.h"
#include "tests/game/popup_buttons.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

class Newcomer {
public:
    explicit Newcomer(Game& game, std::string film) : _game(game), _film(std::move(film)) {}

    // Presses what is necessary until cards can be bought. Returns the captions of the buttons that were pressed.
    std::vector<std::string> FindCards() {
        constexpr double Quiet = 3, LongestWait = 60;
        std::vector<std::string> presses;
        for (double quiet = 0, waited = 0; quiet < Quiet; quiet += LookSeconds, waited += LookSeconds) {
            if (waited > LongestWait) throw std::runtime_error("the player is stuck at " + _game.ReadScreen());
            Look(LookSeconds);
            if (PlayMinigameStep()) {
                quiet = 0;
                continue;
            }
            if (const stage::Ref<stage::Object> way = WayOn()) {
                Look(ToRead);
                if (WayOn() != way) continue;
                presses.push_back(PressAndSee(way));
                waited = quiet = 0;
            } else if (!IsIn(StateId::Room)) {
                quiet = 0;
                if (IsIn(StateId::Lobby) && !Popups().IsActiveAnyPopup()) _game.TryPress("Play");
            }
        }
        return presses;
    }

    void PlayRound() {
        const auto room = Game::GetFeature<RoomFeature>();
        const auto buy = [&] {
            for (const char* const cards : {"Buy 4", "Buy 2", "Buy 1"})
                if (room->CurrentRoomSubState() == RoomSubState::PurchaseCards && _game.TryPress(cards)) break;
            return room->CurrentRoomSubState() == RoomSubState::Game;
        };
        _game.WaitUntil(buy, "the round to begin");
        while (IsIn(StateId::Room) && room->CurrentRoomSubState() == RoomSubState::Game) {
            _game.Pass(0.4);
            PlayBall();
        }
    }

private:
    static constexpr double LookSeconds = 0.6, ToRead = 0.9;
    // The buttons that the player presses between two rounds, in order of preference. The first chest has to be opened,
    // but others can be put away.
    static constexpr const char* WaysOn[] = {"GoOn", "ClaimButton", "Claim", "Ok", "Tap", "PutAway", "OpenButton"};

    static IPopupService& Popups() { return *Game::GetService<IPopupService>(); }

    void Look(double seconds) {
        constexpr double BetweenPictures = 0.15;
        if (!std::getenv("PICTURES")) return _game.Pass(seconds);
        for (double passed = 0; passed < seconds; passed += BetweenPictures) {
            _game.Pass(BetweenPictures);
            _game.TakePicture(stage::Format("{0}-{1}", _film, 1000 + ++_pictures));
        }
    }

    static bool IsTold() {
        return Game::GetFeature<TooltipFeature>()->IsTooltipPlaying() && Popups().IsLogicallyBlocked();
    }

    // Returns the button to press next. Null if nothing has to be pressed.
    stage::Ref<stage::Object> WayOn() const {
        const bool isTold = IsTold();
        if (!isTold && !Popups().IsActiveAnyPopup()) return nullptr;
        stage::Ref<stage::Object> best;
        std::size_t bestWay = std::size(WaysOn) + (isTold ? 1 : 0);
        stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
            const auto* const button = object.IsActiveInHierarchy() ? object.Find<stage::Button>() : nullptr;
            if (!button || !button->CanBeUsed() || !_game.CanPress(object)) return;
            // While a tip is shown, only the button that it highlights can be pressed. It may have any name.
            const auto way = static_cast<std::size_t>(std::ranges::find(WaysOn, object.Name()) - std::begin(WaysOn));
            if (way < bestWay) bestWay = way, best = &object;
        });
        return best;
    }

    std::string PressAndSee(const stage::Ref<stage::Object>& way) {
        constexpr double Patience = 2;
        const auto* const caption = way->FindInChildren<stage::Text>();
        std::string name = caption ? caption->VisibleText() : way->Name();
        const bool wasTold = IsTold();
        _game.TryPress(*way);
        // Wait until the press has an effect: the button disappears, or the tip that highlights it ends.
        for (double waited = 0; way && _game.CanPress(*way) && IsTold() == wasTold; waited += LookSeconds) {
            if (waited > Patience) return name + " in vain";
            Look(LookSeconds);
        }
        return name;
    }

    // Presses a button in the room's minigame. Returns false if no minigame can be played now.
    bool PlayMinigameStep() {
        const auto game = Game::GetFeature<SquareMinigameFeature>()->ActiveMinigame();
        if (!game || !game->IsMinigameWorking() || IsIn(StateId::EndGame) || IsTold()) return false;
        const auto buttons = PopupButtons(_game);
        if (!buttons.empty()) _game.TryPress(*buttons[++_tries * 7 % buttons.size()]);
        return true;
    }

    void PlayBall() {
        const auto look = RoomPlayer::Look();
        if (std::exchange(_lastBall, look.NewestBall) == look.NewestBall) return;
        for (const auto& [place, square] : look.Squares)
            if (!square.IsCovered && square.Number == std::to_string(look.NewestBall)) _game.TryPress(*square.Object);
        if (!IsIn(StateId::Room)) return;
        for (const auto& [card, sign] : RoomPlayer::Look().BingoButtons)
            if (sign.CanBePressed && Game::GetFeature<BingoFeature>()->AvailablePatterns(card).Successful)
                _game.TryPress(*sign.Object);
    }

    Game& _game;
    const std::string _film;
    std::size_t _tries = 0;
    int _lastBall = 0, _pictures = 0;
};

class FirstRoundsTest : public testing::TestWithParam<std::pair<int, int>> {};
INSTANTIATE_TEST_SUITE_P(HeldEitherWay, FirstRoundsTest, testing::Values(std::pair(1200, 540), std::pair(540, 1200)));

TEST_P(FirstRoundsTest, NeedAtMostThreePresses) {
    const auto [width, height] = GetParam();
    Game game([&](Game&) { stage::Get<stage::Surface>().Resize(width, height); }, "assets",
        {.seed = 1, .bots = 8, .hasTutorial = true});
    Newcomer newcomer(game, stage::Format("first-rounds-{0}", width));
    game.Press("Guest");
    game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    newcomer.FindCards();
    std::size_t rooms = 0;
    const auto opened = Game::GetService<IPopupService>()->OnPopupShown.Subscribe(
        [&](PopupControllerBase& popup) { rooms += dynamic_cast<RoomUnlockedPopupController*>(&popup) != nullptr; });
    const auto level = [] { return Game::GetFeature<UserLevelFeature>()->Userlevel(); };
    for (int round = 1; level() < 8; ++round) {
        rooms = 0;
        newcomer.PlayRound();
        const std::vector<std::string> presses = newcomer.FindCards();
        const std::string story = "round " + std::to_string(round) + ": " + testing::PrintToString(presses);
        EXPECT_EQ(story.find("in vain"), std::string::npos) << story;
        // After round 2, the tutorial ends in the lobby, where the player opens the first chest. After round 3, there
        // is a tip about the tokens that the player has won.
        constexpr std::size_t Most = 3, InTheLobby = 7;
        EXPECT_LE(presses.size(), Most + rooms + (round == 2 ? InTheLobby : round == 3 ? 1 : 0)) << story;
    }
}

}  // namespace
}  // namespace Engine
