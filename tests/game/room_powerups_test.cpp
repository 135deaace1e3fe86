// Power-ups in a round on the screen, against the server that decides what they do.
#include <cstdlib>

#include "game/player/user_state_feature.h"
#include "game/round/balls_line_feature.h"
#include "game/round/board_feature.h"
#include "game/round/power_ups_feature.h"
#include "game/round/room_feature.h"
#include "practice/player.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

// Signs in as a guest for each test and sets up a round in which power-ups can be charged at will.
// The helpers read the squares from the game's data and the stock from the server's, so a test can
// compare the two sides.
class PowerUpsTest : public testing::Test {
protected:
    PowerUpsTest() {
        _game.WaitFor("Guest");
        _game.Press("Guest");
        _game.WaitFor("World tour");
        stage::Get<stage::Preferences>().SetInt("mongol_mode", 1);
    }
    // A round whose first balls have come.
    void EnterRound(int cards) {
        _game.WaitFor("Play");
        _game.Pass(1);
        _game.Press("Play");
        // This player lives only for the purchase. Nobody taps squares for the round afterwards,
        // so the tests can put a change in the covered squares down to the power-up.
        RoomPlayer(_game, 1).Buy(cards);
        _game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->CurrentGameSubState() == GameSubState::Round; },
                        "the round");
        _game.WaitUntil(
            [] {
                const auto line = Game::GetFeature<BallsLineFeature>()->Data();
                return line && line->AppearedBallNumbers.size() >= 2;
            },
            "the balls");
    }
    static PowerUpsFeature& PowerUps() { return *Game::GetFeature<PowerUpsFeature>(); }
    // The next one is of this kind, and charged.
    static void Charge(PowerUpType type) {
        // Writes straight into the game's data, which must exist already, so call this after
        // EnterRound. The kind goes to the front of the queue and the rest stay behind it. The
        // counter is left one daub short of full: with a StandardCharging of 6 it becomes 5, and
        // the update below does the rest.
        PowerUpsData& data = *PowerUps().Data();
        data.PowerUpIds.push_front(type);
        data.CurrentChargingDaubs = data.StandardCharging - 1;
        data.State = PowerUpState::Charging;
        PowerUps().UpdateDaubProgress();
    }
    // Needs a signed-in user whom the server knows, since the result is dereferenced unchecked.
    practice::Player& Me() { return *_game.server.FindPlayer(Game::GetFeature<UserStateFeature>()->GetUserId()); }
    std::int64_t Stock(PowerUpType type) { return practice::Held(Me(), "powerups/" + PowerUpTypeUtils::ToId(type)); }
    static int CoveredSquares() {
        int covered = 0;
        for (const auto& [position, card] : Game::GetFeature<BoardFeature>()->Data()->Cards())
            covered += std::popcount(card->Covered());
        return covered;
    }
    // Both sides agree on what is covered.
    void ExpectTheServersSquares() {
        const practice::Hand& hand = *_game.server.Part<practice::Rooms>().Of(Me()).FindPlayed(Me());
        for (const auto& [position, card] : Game::GetFeature<BoardFeature>()->Data()->Cards())
            for (const auto& [dealt, square] : card->Squares()) {
                // Positions count from 1 and the server's cards from 0, so position 2 is cards[1].
                // Squares are matched by the place where they were dealt, which lets the check
                // hold after a shuffle too.
                const practice::PlayedCard& theirs = hand.cards[static_cast<std::size_t>(position) - 1];
                // Cards that the server has closed are not compared.
                if (theirs.isClosed) continue;
                EXPECT_EQ(square->IsDaubOrFree(), theirs.IsCovered(dealt)) << position << ":" << square->Number;
            }
    }
    void Film(const std::string& name) {
        // With PICTURES set, this takes 16 pictures and lets 1.6 seconds pass; without it, no time
        // passes. Tests must therefore wait for results on their own and not count on the filming.
        for (int step = 0; std::getenv("PICTURES") && step < 16; ++step) {
            _game.TakePicture("power-up-" + name + "-" + std::to_string(step));
            _game.Pass(0.1);
        }
    }

    Game _game;
};

TEST_F(PowerUpsTest, EachDoesWhatItSays) {
    EnterRound(4);
    _game.Pass(0.5);
    for (const auto& [type, name] :
         std::initializer_list<std::pair<PowerUpType, std::string>>{{PowerUpType::Daub, "daub"},
                                                                    {PowerUpType::DoubleDaub, "double-daub"},
                                                                    {PowerUpType::Coins, "coins"},
                                                                    {PowerUpType::Houses, "houses"},
                                                                    {PowerUpType::BingoCredits, "credits"},
                                                                    {PowerUpType::DoublePayout, "double-payout"},
                                                                    {PowerUpType::DoubleXp, "double-xp"},
                                                                    {PowerUpType::Nitro, "nitro"},
                                                                    {PowerUpType::InstanceBingo, "instant-bingo"}}) {
        // Both numbers are taken anew for each kind, before it is charged, because the effects of
        // earlier kinds stay on the cards.
        const int covered = CoveredSquares();
        const std::int64_t stock = Stock(type);
        Charge(type);
        _game.Pass(0.5);
        _game.Press("PowerUp");
        Film(name);
        _game.Pass(2);
        EXPECT_EQ(Stock(type), stock - 1) << name;
        // With four cards, the daub covers one square on each, 4 in all, and the double daub two,
        // 8 in all. The other kinds must leave the number of covered squares as it is.
        const int freed = type == PowerUpType::Daub ? 4 : type == PowerUpType::DoubleDaub ? 8 : 0;
        EXPECT_EQ(CoveredSquares(), covered + freed) << name;
        ExpectTheServersSquares();
    }
    // Nitro must still be on at the end, although another power-up was used after it.
    EXPECT_TRUE(PowerUps().Data()->IsNitro);
}

TEST_F(PowerUpsTest, TheJokerTakesTheChosenSquareAndTheShufflerTurnsACard) {
    EnterRound(2);
    const auto board = Game::GetFeature<BoardFeature>();
    Charge(PowerUpType::Joker);
    _game.Press("PowerUp");
    _game.Pass(0.3);
    if (std::getenv("PICTURES")) _game.TakePicture("power-up-joker-choice");
    // He would rather not; then he does.
    _game.Press("PowerUp");
    // The second press takes back the choice, and the power-up must be ready to use again.
    EXPECT_EQ(PowerUps().Data()->State, PowerUpState::Ready);
    _game.Press("PowerUp");
    // The number is looked up because the deal decides it. Squares go by card and number, so a 14
    // on card 2 is pressed as "2:14".
    const int number = board->FindCard(2)->FindSquare(1)->Number;
    _game.Press("2:" + std::to_string(number));
    Film("joker");
    _game.Pass(2);
    EXPECT_TRUE(board->FindCard(2)->FindSquare(1)->IsFreeDaub);

    Charge(PowerUpType::Shuffler);
    _game.Press("PowerUp");
    _game.Pass(0.3);
    if (std::getenv("PICTURES")) _game.TakePicture("power-up-shuffler-choice");
    _game.Press("Choose");
    Film("shuffler");
    _game.Pass(3);
    // One moved square on the first card is enough, since the new order itself is not known in
    // advance.
    EXPECT_GT(std::ranges::count_if(board->FindCard(1)->Shifts(), [](const auto& s) { return s.second != 0; }), 0);
    ExpectTheServersSquares();
}

// Refused, it is the player's again; late or lost, the round goes on.
TEST_F(PowerUpsTest, NothingUsedIsLost) {
    EnterRound(2);
    const std::int64_t stock = Stock(PowerUpType::Daub);
    Charge(PowerUpType::Daub);
    _game.server.RefuseNext("UsePowerupDaub", 1);
    _game.Press("PowerUp");
    Film("refused");
    _game.Pass(1);
    // A refusal must cost nothing: the stock on the server stays the same, and the daub is still
    // the current power-up.
    EXPECT_EQ(Stock(PowerUpType::Daub), stock);
    EXPECT_EQ(PowerUps().CurrentPowerUp(), PowerUpType::Daub);

    Charge(PowerUpType::Daub);
    _game.server.DelayNext("UsePowerupDaub", 6);
    const int covered = CoveredSquares();
    _game.Press("PowerUp");
    // Waits longer than the delay of 6, so that the late answer arrives and leaves 3 seconds for
    // its effect.
    _game.Pass(9);
    // One square on each of the two cards.
    EXPECT_EQ(CoveredSquares(), covered + 2);
    ExpectTheServersSquares();
}

}  // namespace
}  // namespace Engine
