// The first half hour of a new player who is curious, and opens, trades and reads everything between the rounds.
#include <set>

#include "framework/ui/popups/popup_service.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/round/room_feature.h"
#include "tests/game/popup_buttons.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

// Plays rounds until half an hour has passed and gathers what the player met in _met. Names of
// server answers arrive through onTraffic, while texts and boosters are sampled by LookAround, so
// a sight that comes and goes between two samples is missed.
class HalfHourTest : public testing::Test {
protected:
    HalfHourTest() {
        _game.skipsIdleFrames = true;
        auto& onTraffic = _game.server.onTraffic;
        // The handler that was set before is kept in hear and still called, or its owner would get
        // no more traffic. All this happens before EnterLobby, so that the answers of the start
        // count too.
        onTraffic = [this, hear = onTraffic](const practice::Traffic& traffic) {
            if (traffic.kind == practice::Traffic::Response) _met.insert(traffic.name);
            if (hear) hear(traffic);
        };
        _game.EnterLobby();
    }

    bool Try(const std::string& name) {
        if (!_game.TryPress(name)) return false;
        _game.Pass(0.7);
        return true;
    }
    void LookAround() {
        for (const char* const text : {"Continue", "PrizePaper", "DoubleAchievementPopup"})
            if (_game.Shows(text)) _met.insert(text);
        const auto boosters = Game::GetFeature<TimedBoosterFeature>();
        if (boosters->GameSummery().HasDoubleChestsHH()) _met.insert("double chests");
        if (boosters->GameSummery().TryGetByName("DoubleXp")) _met.insert("double xp");
        if (boosters->RoomDiscounts().TryGetActiveByRoom(1)) _met.insert("half price");
        if (Game::Held(ItemType::CarAvatar) > 0) _met.insert("a car out of a chest");
    }
    // Reads and closes the popups that open by themselves.
    void ReadPopups() {
        const auto popups = Game::GetService<IPopupService>();
        // Popups that are still loading count as well, which bridges the gap between one popup and
        // the next. Sixty turns of at most 0.5 + 0.7 seconds end the loop after about 72 seconds
        // if a popup can't be closed.
        for (int i = 0; i < 60 && (popups->IsActiveAnyPopup() || popups->IsLoadingAnyPopup()); ++i) {
            _game.Pass(0.5);
            LookAround();
            Try("Tap") || Try("Claim") || Try("Ok") || Try("Close") || Try("PutAway");
        }
    }
    void OpenChests() {
        if (!Try("Chests")) return;
        for (int i = 0; i < 60 && !_game.Shows("Cooldown"); ++i)
            if (!Try("Tap") && !Try("OpenButton")) _game.Pass(0.5);
        ReadPopups();
    }
    void Trade() {
        if (!Try("Collection")) return;
        Try("Trade Brass Button") || Try("TradeAll");
        Try("Close");
    }
    void PlayRound() {
        const auto room = Game::GetFeature<RoomFeature>();
        _game.WaitFor("Play");
        // The comma drops the result of the press, so the state alone decides, and the button is
        // tried again until the lobby is left.
        _game.WaitUntil([&] { return Try("Play"), !IsIn(StateId::Lobby); }, "a room to open");
        _player.Buy(4);
        _player.PlayRound();
        while (IsIn(StateId::EndGame)) {
            _game.Pass(0.5);
            LookAround();
            Try("ClaimButton") || Try("Tap") || Try("Ok") || Try("Close");
        }
        _game.WaitUntil(
            [&] {
                ReadPopups();
                for (std::size_t step = 0; PlayMinigameStep(_game, step); ++step) {
                }
                return Try("Leave"), !room->IsActiveRoom();
            },
            "the player to leave the room");
        _game.WaitFor("WorldTour");
        _game.Pass(1);
    }

    Game _game;
    // Must be declared after _game, which it refers to.
    RoomPlayer _player{_game, 1};
    std::set<std::string> _met;
};

TEST_F(HalfHourTest, NewPlayerFindsMainFeatures) {
    constexpr double HalfAnHour = 1800;
    while (_game.network->Now() < HalfAnHour) {
        LookAround();
        ReadPopups();
        OpenChests();
        Trade();
        ReadPopups();
        PlayRound();
    }
    // Collects all misses, so that one failure names them all. If the discount alone was missed,
    // the text is "half price, ".
    std::string missed;
    for (const char* const sight : {"ChestUnlock", "a car out of a chest", "TimedClaimClaim", "CollectibleTradeUp",
             "Continue", "PrizePaper", "DoubleAchievementPopup", "double chests", "half price", "double xp"})
        if (!_met.contains(sight)) missed += std::string(sight) + ", ";
    EXPECT_EQ(missed, "") << "the player must see all of this within half an hour";
}

}  // namespace
}  // namespace Engine
