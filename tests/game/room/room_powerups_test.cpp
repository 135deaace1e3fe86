// Tests power-ups in a round of the running game, together with the practice server.
#include <algorithm>
#include <cstdlib>

#include "framework/assets/asset_folder_service.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/room/board/card_view.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/power_ups_feature.h"
#include "game/round/room_feature.h"
#include "game/shop/shop_feature.h"
#include "practice/player.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataUsePowerupJoker.pb.h"
#include "protocol/cmdDataUsePowerupShuffle.pb.h"
#include "protocol/sharedDaub.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "stage/system/preferences.h"
#include "stage/widgets/input.h"
#include "tests/game/flight.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"
#include "tests/game/sample_round.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Drives a whole game against a practice server held in the same object, so a test can compare
// what the player sees with what the server has stored. A test first sets up the server's deal,
// draw, delays or refusals, then calls EnterRound, makes a power-up ready, presses its button and
// lets game time pass before it checks the screen, the board and the server. That order matters,
// because changes to the deal or the draw must be in place before the cards are bought. The checks
// on squares mostly compare CoveredSquares before and after a press, and ExpectTheServersSquares
// then catches squares that only one side has daubed.
class PowerUpsTest : public testing::Test {
protected:
    explicit PowerUpsTest(practice::Options options = {.seed = 1}) : _game({}, "assets", std::move(options)) {
        _game.EnterLobby();
        stage::Get<stage::Preferences>().SetInt(OneRowKey, 1);
    }
    // Starts a round, and waits for its first balls.
    void EnterRound(int cards) {
        // Returns only when two balls have appeared, so tests start on a board that is already in
        // play. The ball line can still be null when the round state begins, which is why the
        // second wait checks the pointer before it counts.
        _game.Press("Play");
        RoomPlayer(_game, 1).Buy(cards);
        _game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->CurrentGameSubState() == GameSubState::Round; },
            "the round to begin");
        _game.WaitUntil(
            [] {
                const auto line = Game::GetFeature<BallsLineFeature>()->Data();
                return line && line->AppearedBallNumbers.size() >= 2;
            },
            "the first balls");
    }
    static PowerUpsFeature& PowerUps() { return *Game::GetFeature<PowerUpsFeature>(); }
    // Reads the server's wallet and not the game's own count, so a difference between two calls
    // shows what the server really took.
    std::int64_t Stock(PowerUpType type) {
        return practice::Held(_game.OnServer(), "powerups/" + PowerUpTypeUtils::ToId(type));
    }
    // Adds up the set bits of each card's mask of daubed squares. Tests use only the difference
    // between two calls, so squares that are covered from the start cancel out.
    static int CoveredSquares() {
        int covered = 0;
        for (const auto& [position, card] : Game::GetFeature<BoardFeature>()->Data()->Cards())
            covered += std::popcount(card->DaubedSquares());
        return covered;
    }
    // The game and the server must agree on daubed squares.
    void ExpectTheServersSquares() {
        // The player must be in a round on the server, since the result of FindPlayed is
        // dereferenced without a check.
        const practice::Hand& hand =
            *_game.server.Part<practice::Rooms>().Of(_game.OnServer()).FindPlayed(_game.OnServer());
        for (const auto& [position, card] : Game::GetFeature<BoardFeature>()->Data()->Cards())
            for (const auto& [dealt, square] : card->Squares()) {
                // The board counts cards from 1 and the server's hand from 0, so card 2 is
                // compared with cards[1]. Squares are matched by their dealt place, which stays
                // the same when a shuffle moves them on the screen.
                const practice::PlayedCard& theirs = hand.cards[static_cast<std::size_t>(position) - 1];
                // A card that the server has closed is skipped, so only cards still in play have
                // to match.
                if (theirs.isClosed) continue;
                EXPECT_EQ(square->IsDaubOrFree(), theirs.IsCovered(dealt)) << position << ":" << square->Number;
            }
    }
    // Runs the same steps for both ways in which a bomb's squares reach the game. The argument
    // says whether the board is expected to have complementary bonuses, and the ASSERT stops the
    // test if the round was set up the other way.
    void ExpectFreeDaubTriggersItsBomb(bool hasAddedBonuses) {
        constexpr int Bomb = 7;
        // The bomb is put on the first card before it is bought. Squares are numbered down the
        // columns, five to a column, so 7 is the second square of the second column.
        _game.server.Part<practice::Rooms>().rigging.deal = [](std::vector<practice::Card>& cards) {
            auto& bomb = *cards[0].add_bonuses();
            bomb.set_type("daub_bombs");
            bomb.add_square(1);
            bomb.add_square(Bomb);
        };
        EnterRound(1);
        const auto board = Game::GetFeature<BoardFeature>();
        ASSERT_EQ(board->Data()->HasComplementaryBonuses(), hasAddedBonuses);
        ChargePowerUp(PowerUpType::Joker, _game.server);
        const int covered = CoveredSquares();
        _game.Press("PowerUp");
        auto& scene = stage::Get<stage::Scene>();
        const std::string square = "1:" + std::to_string(board->FindCard(1)->FindSquare(Bomb)->Number);
        // One column to the left is five places back: 7 - 5 = 2, the second square of the first
        // column. The explosion must fly from square 7 to this one.
        const std::string left = "1:" + std::to_string(board->FindCard(1)->FindSquare(Bomb - 5)->Number);
        _game.Press(square);
        EXPECT_EQ(CompareFlight(_game, "BombExplosionAnimation(Clone)", *scene.Find(square), *scene.Find(left)), "");
        _game.Pass(2);
        // The joker covers the tapped square and the bomb covers four more, which makes five. The
        // count was taken before the button was pressed.
        EXPECT_EQ(CoveredSquares(), covered + 5);
        ExpectTheServersSquares();
    }
    // Does nothing unless PICTURES is set. With it, 16 steps of 0.1 let 1.6 seconds of game time
    // pass, so checks that follow a call must hold both with and without this extra time.
    void TakePictureSeries(const std::string& name) {
        for (int step = 0; std::getenv("PICTURES") && step < 16; ++step) {
            _game.TakePicture("power-up-" + name + "-" + std::to_string(step));
            _game.Pass(0.1);
        }
    }

    // Built in the constructor from the options, so a derived fixture changes the server by
    // passing other options and not by changing this member afterwards.
    Game _game;
};

// Uses the power-ups one after another in a single round, so that effects which last, such as
// nitro and the marks on squares, are also checked while later power-ups are used.
TEST_F(PowerUpsTest, EachPowerUpHasItsEffect) {
    // Remove all bombs: under a free daub, a bomb would daub more squares.
    _game.server.Part<practice::Rooms>().rigging.deal = [](std::vector<practice::Card>& cards) {
        for (practice::Card& card : cards) card.clear_bonuses();
    };
    EnterRound(4);
    _game.Pass(0.5);
    // The order matters. Double payout comes before double XP, because its check expects the two
    // signs to differ while only one is on. Nitro comes late, so the button is seen both without
    // and with the nitro icon. Instant bingo comes three times to place three stars on the four
    // cards.
    for (const auto& [type, name] : std::initializer_list<std::pair<PowerUpType, std::string>>{
             {PowerUpType::Daub, "daub"}, {PowerUpType::DoubleDaub, "double-daub"}, {PowerUpType::Coins, "pu-coins"},
             {PowerUpType::Houses, "houses"}, {PowerUpType::BingoCredits, "pu-credits"},
             {PowerUpType::DoublePayout, "double-payout"}, {PowerUpType::DoubleXp, "double-xp"},
             {PowerUpType::Nitro, "nitro"}, {PowerUpType::InstanceBingo, "instant-bingo"},
             {PowerUpType::InstanceBingo, "instant-bingo"}, {PowerUpType::InstanceBingo, "instant-bingo"}}) {
        // Taken before charging, so the check at the end of the loop would also notice squares
        // that were covered while the power-up was being charged.
        const int covered = CoveredSquares();
        ChargePowerUp(type, _game.server);
        EXPECT_EQ(CompareWithScreen({{"PowerUp/Icon", "icons/" + name}, {"PowerUp/Glow", "glow"}, {"Stage/Curtain", ""},
                      {"Stage/Charge", "ring-gold"}, {"Stage/Rest", ""}}),
            "");
        // The expected icon follows the game's own flag, so this checks that the button agrees
        // with the data before and after nitro is used.
        EXPECT_EQ(CompareWithScreen({{"PowerUp/Nitro", PowerUps().Data()->IsNitro ? "icons/nitro" : ""}}), "") << name;
        // Read after ChargePowerUp, so that whatever charging does to the stock is left out and
        // the press alone must account for the one that is gone.
        const std::int64_t stock = Stock(type);
        _game.Press("PowerUp");
        if (type == PowerUpType::DoublePayout) {
            _game.Pass(0.3);
            EXPECT_FALSE(_game.Shows("DoublePayout(Clone)")) << "the button's animation comes first";
            _game.WaitFor("Bingos pay double");
        }
        if (type == PowerUpType::DoubleXp) _game.WaitFor("XP doubles at the end");
        if (type == PowerUpType::Nitro) _game.WaitFor("Faster power-ups");
        TakePictureSeries(name);
        _game.Pass(2);
        EXPECT_EQ(Stock(type), stock - 1) << name;
        if (type == PowerUpType::DoublePayout) {
            const auto sign = [](const char* effect) {
                return stage::Get<stage::Scene>().Find("BallsLine(Clone)")->Descendant(effect)->Find<stage::Image>();
            };
            EXPECT_NE(sign("DoublePayout")->GetColor(), sign("DoubleXp")->GetColor()) << "only one is on";
            // Full white leaves the picture untinted, which is how a sign that is on is drawn.
            EXPECT_EQ(sign("DoublePayout")->GetColor(), (stage::Color{1, 1, 1, 1}));
        }
        EXPECT_EQ(CompareWithScreen({{"PowerUp/Icon", ""}, {"PowerUp/Glow", ""}}), "") << name;
        // Nitro changes the length of the cooldown, so don't check its clock.
        if (type != PowerUpType::Nitro) {
            EXPECT_EQ(CompareWithScreen({{"Rest/Object", "clock"}}), "") << name;
        }
        // A daub covers one square on each of the four cards, and a double daub two, which gives 4
        // and 8. The other kinds must leave the squares as they are.
        const int freed = type == PowerUpType::Daub ? 4 : type == PowerUpType::DoubleDaub ? 8 : 0;
        EXPECT_EQ(CoveredSquares(), covered + freed) << name;
        ExpectTheServersSquares();
    }
    // Three instant bingos were used after nitro, so this also shows that nitro stays on when
    // other power-ups follow it.
    EXPECT_TRUE(PowerUps().Data()->IsNitro);
    EXPECT_EQ(CompareWithScreen({{"Bonus/Icon", "icons/coins"}, {"Bonus/Icon", "icons/credits"},
                  {"Bonus/Icon", "icons/houses"}, {"Free/Mark", "daub"}}),
        "");
    EXPECT_EQ(CompareWithScreen({{"PowerUp/DoublePayout", "badge-quiet"}, {"PowerUp/DoubleXp", "badge-quiet"}}), "");

    // A star marks a square that wins an instant bingo. Wait for the number of each star to be called.
    std::size_t bingos = 0;
    for (const auto& [position, card] : Game::GetFeature<BoardFeature>()->Data()->Cards())
        for (const auto& [place, square] : card->ShuffledSquares()) {
            if (!square->IsInstantBingo) continue;
            _game.WaitUntil([&] { return Game::GetFeature<BallsLineFeature>()->IsAppearedNumber(square->Number); },
                "the number to be called");
            // The server refuses the next instant bingo request for each star, and the bingo must
            // still be counted. After the daub and the press on the bingo button, the server's
            // list of ranks must have grown by exactly one.
            _game.server.RefuseNext("InstantBingo", 7);
            _game.Press(std::to_string(position) + ":" + std::to_string(square->Number));
            _game.Press("Bingo " + std::to_string(position));
            _game.Pass(2);
            EXPECT_EQ(
                _game.server.Part<practice::Rooms>().Of(_game.OnServer()).FindPlayed(_game.OnServer())->ranks.size(),
                ++bingos);
            EXPECT_TRUE(_game.Shows("1st"));
        }
    EXPECT_EQ(bingos, 3U) << "each star must be on a card of its own";
}

// The server refuses an instant bingo after the player has daubed the square with the star. The player can't tap this
// square again, so the game must repeat the request.
TEST_F(PowerUpsTest, RefusedInstantBingoIsRetried) {
    EnterRound(1);
    ChargePowerUp(PowerUpType::InstanceBingo, _game.server);
    _game.Press("PowerUp");
    _game.Pass(2);
    _game.server.RefuseNext("InstantBingo", 500);
    // The refusal and the delay hit the same request: the game hears nothing for 5 seconds, and
    // then hears a refusal. The two later waits of 5 seconds leave time for that answer and for
    // the repeated request.
    _game.server.DelayNext("InstantBingo", 5);
    for (const auto& [place, square] : Game::GetFeature<BoardFeature>()->FindCard(1)->ShuffledSquares())
        if (square->IsInstantBingo) {
            _game.WaitUntil([&] { return Game::GetFeature<BallsLineFeature>()->IsAppearedNumber(square->Number); },
                "the number to be called");
            _game.Press("1:" + std::to_string(square->Number));
            break;
        }
    _game.Pass(5);
    EXPECT_TRUE(_game.TryPress("Bingo 1")) << "the round must go on while the answer is late";
    _game.Pass(5);
    EXPECT_TRUE(_game.Shows("1st"));
}

TEST_F(PowerUpsTest, JokerAndShufflerApplyToTheChosenTarget) {
    EnterRound(2);
    // Moves the pointer to the middle of an object without pressing. The short wait lets the
    // highlight appear before it is checked.
    const auto pointAt = [this](const stage::Object& object) {
        stage::Get<stage::Input>().FeedMouseMove(
            stage::Camera::WorldToScreen(object.GetRect()->PointToWorld(object.GetRect()->LocalRect().Center())));
        _game.Pass(0.3);
    };
    // Lists effects that are loaded only when they are used, which is too late.
    std::vector<std::string> loaded;
    // Set only after the round has begun, so files loaded while entering it don't count. The list
    // must still be empty once both the joker and the shuffler have been used.
    std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>())->DebugDelivery =
        [&](const std::string& file) {
            if (file.starts_with("room/") && !file.ends_with("Cursor")) loaded.push_back(file);
            return 0;
        };
    const auto board = Game::GetFeature<BoardFeature>();
    pellavo::PlayerStateChange push;
    // Both guides are pushed before either power-up is used. The check near the end expects that
    // neither tooltip is due after the player has used them.
    for (const char* const guide : {"powerup_joker", "powerup_shuffle"}) push.mutable_guides()->add_guides(guide);
    _game.OnServer().Push(push);
    ChargePowerUp(PowerUpType::Joker, _game.server);
    // Press twice, here and below: a double tap must count as one press, which begins or cancels the choice of a
    // square.
    SoundRecorder sounds(_game);
    for (int tap = 0; tap < 2; ++tap) _game.Press("PowerUp");
    _game.Pass(0.4);
    EXPECT_TRUE(sounds.Heard("sfx_Game_PU_jokerGrab"));
    if (std::getenv("PICTURES")) _game.TakePicture("power-up-joker-choice");
    // Cancel the choice, and use the joker after that.
    constexpr const char* Hint = "The joker daubs any square you tap, called or not.";
    EXPECT_TRUE(_game.Shows(Hint));
    // The first pair of taps began the choice and this pair ends it, which brings the state back
    // to Ready. If each tap counted, the first pair would already have cancelled the choice and
    // the hint would not have shown.
    for (int tap = 0; tap < 2; ++tap) _game.Press("PowerUp");
    EXPECT_EQ(PowerUps().Data()->State, PowerUpState::Ready);
    _game.Pass(0.5);
    EXPECT_FALSE(_game.Shows(Hint));
    EXPECT_EQ(CompareWithScreen({{"Sign/Ribbon/Words", ""}, {"Select/CanBeChosen", ""}}), "");
    _game.Press("PowerUp");
    _game.Pass(0.4);
    EXPECT_EQ(CompareWithScreen({{"Sign/Ribbon/Words", "Tap one square"}, {"Held/Picture", "icons/joker"},
                  {"2:0/Select/CanBeChosen", ""}, {"2:0/Dimmed", "cell"}}),
        "")
        << "the free square in the middle needs no joker";
    // The free square is named 0. A tap on it must not use up the joker, so the sign still asks
    // for a square afterwards.
    _game.Press("2:0");
    EXPECT_EQ(TextAt("Sign/Ribbon/Words"), "Tap one square") << "the player still has the joker";
    // This object is kept for later: after the joker has daubed it, the shuffler part starts from
    // it to find the card it belongs to.
    const stage::Object& chosen =
        *stage::Get<stage::Scene>().Find("2:" + std::to_string(board->FindCard(2)->FindSquare(1)->Number));
    pointAt(chosen);
    EXPECT_EQ(CompareWithScreen({{"Pointed", "cell"}}), "") << "one square lights up";
    _game.Press(chosen);
    TakePictureSeries("joker");
    _game.Pass(2);
    EXPECT_TRUE(board->FindCard(2)->FindSquare(1)->IsFreeDaub);
    EXPECT_GT(stage::Get<stage::Scene>().Find("PowerUp")->Descendant("Rest")->Find<stage::Image>()->FillAmount(), 0.8f)
        << "the cooldown has just begun";
    EXPECT_EQ(CompareWithScreen(
                  {{"Sign/Ribbon/Words", ""}, {"Held/Picture", ""}, {"Select/CanBeChosen", ""}, {"Pointed", ""}}),
        "");

    ChargePowerUp(PowerUpType::Shuffler, _game.server);
    // Put the shuffler back once, and use it after that.
    sounds.Take();
    // The first press offers both cards, one gold frame each, and the second press puts the
    // shuffler back, so no frame is left.
    for (const char* const choice : {"focus-gold|focus-gold", ""}) {
        _game.Press("PowerUp");
        _game.Pass(0.5);
        EXPECT_EQ(CompareWithScreen({{"Content/Choose", choice}}), "");
    }
    EXPECT_TRUE(sounds.Heard("sfx_Game_PU_daubclick"));
    _game.Press("PowerUp");
    _game.Pass(0.3);
    if (std::getenv("PICTURES")) _game.TakePicture("power-up-shuffler-choice");
    EXPECT_EQ(
        CompareWithScreen({{"Sign/Ribbon/Words", "Tap a card to shuffle"}, {"Held/Picture", "icons/shuffler"}}), "");
    // Goes up from the daubed square to its card and down again to that card's own Choose button,
    // because both cards have an object of that name.
    const stage::Object& second = *chosen.FindInParents<CardBaseView>()->GetObject().Descendant("Choose");
    pointAt(second);
    EXPECT_TRUE(_game.Shows("Turns")) << "lights run down the card";
    _game.Press(second);
    TakePictureSeries("shuffler");
    _game.Pass(3);
    EXPECT_EQ(CompareWithScreen({{"Sign/Ribbon/Words", ""}, {"Held/Picture", ""}}), "");
    EXPECT_FALSE(_game.Shows("Turns"));
    // A shuffle may leave some columns where they were, so one shifted column is enough.
    EXPECT_GT(std::ranges::count_if(board->FindCard(2)->Shifts(), [](const auto& s) { return s.second != 0; }), 0);
    ExpectTheServersSquares();
    EXPECT_EQ(loaded, std::vector<std::string>());
    for (const char* const guide : {"powerup_joker", "powerup_shuffle"})
        EXPECT_FALSE(Game::GetFeature<TooltipFeature>()->CheckShowTooltip(guide)) << guide;

    // On the shuffled card, the joker daubs the square that the player sees there.
    const auto shuffled = board->FindCard(2);
    // The square must still be open and must have moved. On a square that kept its place, the
    // shown place and the dealt place are equal, and a mix-up of the two would go unnoticed.
    const auto moved = std::ranges::find_if(shuffled->ShuffledSquares(), [&](const auto& square) {
        return !square.second->IsDaubOrFree() && shuffled->OriginPosition(square.first) != square.first;
    });
    ASSERT_NE(moved, shuffled->ShuffledSquares().end());
    const auto wanted = moved->second;
    ChargePowerUp(PowerUpType::Joker, _game.server);
    _game.Press("PowerUp");
    _game.Press("2:" + std::to_string(wanted->Number));
    _game.Pass(2);
    EXPECT_TRUE(wanted->IsFreeDaub);
}

TEST_F(PowerUpsTest, JokerDaubsAllCardsInTheAnswer) {
    EnterRound(2);
    const auto board = Game::GetFeature<BoardFeature>();
    const auto first = [&](int card) { return board->FindCard(card)->FindSquare(1); };
    pellavo::UsePowerupJokerResponse answer;
    // The answer names both cards although the player taps only card 2. The entry "next" is not a
    // card number and repeats card 1's number, so it must add nothing: two squares are covered,
    // not three.
    for (const auto& [name, card] : {std::pair{"1", 1}, {"2", 2}, {"next", 1}})
        (*answer.mutable_card())[name].set_number(first(card)->Number);
    ChargePowerUp(PowerUpType::Joker, _game.server);
    _game.server.AnswerNext("UsePowerupJoker", answer);
    const int covered = CoveredSquares();
    _game.Press("PowerUp");
    _game.Press("2:" + std::to_string(first(2)->Number));
    _game.Pass(2);
    EXPECT_TRUE(first(1)->IsFreeDaub && first(2)->IsFreeDaub);
    EXPECT_EQ(CoveredSquares(), covered + 2);
}

// If a claim is open, the card must still be shuffled. Otherwise, it would differ from the server's card from then on.
TEST_F(PowerUpsTest, CardIsShuffledDuringABingoClaim) {
    EnterRound(1);
    ChargePowerUp(PowerUpType::Shuffler, _game.server);
    // Both answers are held back for a second, so the claim starts while the shuffle is still
    // waiting for its answer.
    for (const char* const command : {"UsePowerupShuffle", "InstantBingo"}) _game.server.DelayNext(command, 1);
    _game.Press("PowerUp");
    _game.Press("Choose");
    Game::GetFeature<BingoFeature>()->RequestInstantBingo(1, 1);
    _game.Pass(5);
    practice::Player& player = _game.OnServer();
    // Compares the shifts themselves, since two cards can agree on daubed squares and still show
    // their columns in different places.
    EXPECT_EQ(Game::GetFeature<BoardFeature>()->FindCard(1)->Shifts(),
        _game.server.Part<practice::Rooms>().Of(player).FindPlayed(player)->cards[0].shifts);
    ExpectTheServersSquares();
}

// Shuffles the card with one daub missing, with the pattern complete, and once more with shifts
// chosen by the test. The ready mark must hide during a turn and be back after the last one, so
// that the bingo can still be claimed.
TEST_F(PowerUpsTest, ShuffleKeepsAWinningPattern) {
    std::vector<int> row;
    practice::PlayedCard dealt;
    auto& rigging = _game.server.Part<practice::Rooms>().rigging;
    rigging.deal = [&](const std::vector<practice::Card>& cards) {
        dealt.card = cards[0];
        // Collects the middle row, which is index 2 in each column. Column 2 is left out because
        // the free square is there, so four numbers complete the row.
        for (const int column : {0, 1, 3, 4}) row.push_back(cards[0].card(column).numbers(2));
    };
    // Moves the four numbers to the front and keeps the order of the rest. This reads the row that
    // the deal has stored, so the cards must be dealt before the balls are drawn.
    rigging.draw = [&](std::vector<int>& balls) {
        std::ranges::stable_partition(balls, [&](int ball) { return std::ranges::count(row, ball) > 0; });
    };
    EnterRound(1);
    // The first 0.3 seconds fall within the animation, where the ready mark must be hidden. The
    // other 1.7 let the turn finish before the caller goes on.
    const auto turn = [&] {
        ChargePowerUp(PowerUpType::Shuffler, _game.server);
        _game.Press("PowerUp");
        _game.Press("Choose");
        _game.Pass(0.3);
        EXPECT_EQ(CompareWithScreen({{"Enamel/Ready", ""}}), "") << "the card is being shuffled";
        _game.Pass(1.7);
    };
    for (const int number : row) {
        _game.WaitUntil(
            [&] { return Game::GetFeature<BallsLineFeature>()->IsAppearedNumber(number); }, "the number to be called");
        // Shuffle when only one daub is missing, and again when the pattern is complete.
        if (number == row.back()) {
            turn();
            // The number counts as missed once another ball has followed it. The daub comes after
            // the loop's check, so the frame is tested while the square is still open.
            _game.WaitUntil([&] { return Game::GetFeature<BallsLineFeature>()->LastBall().Number != number; },
                "the number to be missed");
            EXPECT_TRUE(stage::Get<stage::Scene>().Find("1:" + std::to_string(number))->Descendant("Frame")->IsActive())
                << "a shuffled card still marks missed numbers";
        }
        _game.Press("1:" + std::to_string(number));
    }
    turn();
    // This shuffle brings no free daub, but moves the whole pattern down.
    pellavo::UsePowerupShuffleResponse answer;
    // The answer holds the full shift of each column and not a step to add. Each column goes one
    // further and wraps at five, so 0 becomes 1 and 4 becomes 0. As all columns move by the same
    // step, the row stays a row.
    for (const auto& [column, shift] : Game::GetFeature<BoardFeature>()->FindCard(1)->Shifts())
        (*answer.mutable_shifts())[std::to_string(column)] = (shift + 1) % 5;
    _game.server.AnswerNext("UsePowerupShuffle", answer);
    turn();
    EXPECT_EQ(CompareWithScreen({{"Bingo 1/Enamel/Ready", "button"}}), "") << "the card still points out its bingo";
    _game.Press("Bingo 1");
    _game.WaitFor("1st");

    const std::set<int> called(row.begin(), row.end());
    practice::Chance chance(1);
    const auto kept = practice::BestShifts(dealt, called, chance);
    // Asks the server's own choice of shifts a second time, now with a charge on the last square
    // of the row. The result must change, so the first one is stored before the charge is added.
    dealt.charges[dealt.SquareOf(row.back())] = {};
    EXPECT_NE(practice::BestShifts(dealt, called, chance), kept) << "squares below a pot can't be daubed";
}

class IslandPowerUpsTest : public PowerUpsTest {
protected:
    // Keeps the seed of the base fixture and changes the level and the event, so the shared bomb
    // test can run in both settings.
    IslandPowerUpsTest() : PowerUpsTest({.seed = 1, .level = 40, .more = {"--island"}}) {}
};

// If a free daub hits a bomb, the game usually asks the server which other squares the bomb daubs. During the treasure
// island event, the server reports them without a request.
TEST_F(PowerUpsTest, FreeDaubTriggersItsBomb) { ExpectFreeDaubTriggersItsBomb(false); }
TEST_F(IslandPowerUpsTest, FreeDaubTriggersItsBomb) { ExpectFreeDaubTriggersItsBomb(true); }

// If the server refuses a power-up, the player gets it back. If its answer is late, the round goes on.
TEST_F(PowerUpsTest, RefusedPowerUpIsReturned) {
    EnterRound(2);
    ChargePowerUp(PowerUpType::Daub, _game.server);
    // Keeps the server's count and the game's count, because a refusal has to leave both
    // unchanged.
    const std::int64_t stock = Stock(PowerUpType::Daub), held = Game::Held(ItemType::PowerUp);
    _game.server.RefuseNext("UsePowerupDaub", 1);
    _game.Press("PowerUp");
    _game.Pass(0.2);
    const auto& button = *stage::Get<stage::Scene>().Find("PowerUp")->Find<stage::ClipPlayer>();
    EXPECT_TRUE(button.IsPlaying("power-up-returns"));
    TakePictureSeries("refused");
    _game.Pass(1);
    EXPECT_EQ(Stock(PowerUpType::Daub), stock);
    EXPECT_EQ(PowerUps().CurrentPowerUp(), PowerUpType::Daub);
    EXPECT_EQ(Game::Held(ItemType::PowerUp), held);
    SoundRecorder sounds(_game);
    // The returned power-up is still in place, but the refusal has started a cooldown, so a press
    // now only makes the error sound.
    _game.Press("PowerUp");
    _game.Pass(0.2);
    EXPECT_TRUE(sounds.Heard("powerUp_ui_menu_button_error")) << "the player must wait";
    // After the cooldown, the next daubs get it ready again.
    _game.WaitUntil([] { return PowerUps().Data()->State == PowerUpState::Charging; }, "the cooldown to end");
    EXPECT_EQ(CompareWithScreen({{"PowerUp/Icon", ""}, {"Curtain/DaubMore", "Daub more"}, {"Stage/More", ""}}), "");
    // Three daubs charge the power-up: the first fills the ring to 1/3, and the two in the loop
    // below complete it. Calling the feature directly avoids waiting for numbers to be called.
    PowerUps().UpdateDaubProgress();
    EXPECT_EQ(CompareWithScreen({{"Stage/Charge", "ring-gold filled to 0.333333"}}), "");
    for (int daub = 0; daub < 2; ++daub) PowerUps().UpdateDaubProgress();
    EXPECT_EQ(CompareWithScreen({{"PowerUp/Icon", "icons/daub"}, {"Curtain/DaubMore", ""}}), "");

    ChargePowerUp(PowerUpType::Daub, _game.server);
    _game.server.DelayNext("UsePowerupDaub", 6);
    const int covered = CoveredSquares();
    _game.Press("PowerUp");
    // Nine seconds cover the delay of six and the effect after it. With two cards, the daub covers
    // two squares.
    _game.Pass(9);
    EXPECT_EQ(CoveredSquares(), covered + 2);
    ExpectTheServersSquares();
}

// Answers before and during a round may be late. The player must not pay twice, and the round must go on.
TEST_F(PowerUpsTest, SlowAnswersDontBlockTheRound) {
    const std::int64_t coins = practice::Held(_game.OnServer(), "coins");
    _game.server.DelayNext("purchase_cards", 5);
    // Call low numbers first, so that the first column is full early.
    _game.server.Part<practice::Rooms>().rigging.draw = [](std::vector<int>& balls) { std::ranges::sort(balls); };
    EnterRound(2);
    // Two cards cost 500 coins. If the game had sent the slow purchase again and the server had
    // charged for it, the difference would be 1000.
    EXPECT_EQ(practice::Held(_game.OnServer(), "coins"), coins - 500);
    // Nothing can be pressed until the claim is answered. After that, balls that were called in the meantime can still
    // be daubed.
    _game.server.DelayNext("bingo", 8);
    const auto line = Game::GetFeature<BallsLineFeature>();
    const auto board = Game::GetFeature<BoardFeature>();
    // These five places are the first column, which gives a bingo. The third daub makes the
    // power-up ready, so the request for more daubs is shown only after the first two.
    for (const int position : {1, 2, 3, 4, 5}) {
        const int number = board->FindCard(1)->FindSquare(position)->Number;
        for (int second = 0; second < 300 && !line->IsAppearedNumber(number); ++second) _game.Pass(1);
        _game.Press("1:" + std::to_string(number));
        EXPECT_EQ(TextAt("Curtain/DaubMore"), position < 3 ? "Daub\nmore" : "") << "until it is ready";
    }
    _game.Press("Bingo 1");
    // Six seconds are still within the delay of eight, so the ball read next was called while the
    // claim was open. The eight seconds after that let the answer arrive.
    _game.Pass(6);
    const int meanwhile = line->LastBall().Number;
    _game.Pass(8);
    EXPECT_TRUE(_game.Shows("1st"));
    // The second card may not have this number, or may have it covered already. Only an open
    // square is tapped and checked.
    for (const auto& [position, square] : board->FindCard(2)->ShuffledSquares())
        if (square->Number == meanwhile && !square->IsDaubOrFree()) {
            _game.Press("2:" + std::to_string(meanwhile));
            EXPECT_TRUE(square->IsDaub);
        }
}

// The server gets up to six of the player's power-ups ready for a round.
TEST_F(PowerUpsTest, OwnedPowerUpsAreAvailableInTheRound) {
    practice::Hand hand;
    pellavo::Items all;
    for (int kind = 1; kind <= practice::KindsOfPowerUps; ++kind)
        all.MergeFrom(practice::MakeItems({{"powerups/" + std::to_string(kind), 2}}));
    // Takes two of each kind from the server and hands the result to the game's inventory, so both
    // sides count the same. The next line shows that nothing is left to pack.
    Game::GetService<InventoryBingoService>()->Deposit(practice::Charge(_game.OnServer(), all));
    EXPECT_EQ(practice::PackPowerUps(_game.OnServer(), hand), std::vector<std::string>());
    practice::Grant(_game.OnServer(), {{"powerups/10", 1}});
    EXPECT_EQ(practice::PackPowerUps(_game.OnServer(), hand), std::vector<std::string>())
        << "nitro needs other power-ups to charge";
    practice::Charge(_game.OnServer(), {{"powerups/10", 1}});

    _game.Press("Play");
    RoomPlayer(_game, 1).Buy(2);
    // A reference to the game's own list and not a copy, so the waits below see it grow.
    const auto& queue = PowerUps().Data()->PowerUpIds;
    EXPECT_TRUE(queue.empty());
    // Power-ups join the round even if the player buys them after the cards.
    Game::GetFeature<ShopFeature>()->ShowShopPopup(ShopType::Powerups);
    _game.Press("Buy power_ups_five");
    _game.WaitUntil([&] { return queue.size() == 5; }, "five power-ups");
    // Twenty more are granted, but the round already has five, so just one can join before the
    // limit of six is reached.
    practice::Grant(_game.OnServer(), {{"powerups/9", 10}, {"powerups/11", 10}});
    _game.WaitUntil([&] { return queue.size() == 6; }, "the most power-ups that a round takes");

    // Removes the kinds that came with the purchase, so the server can pack only kinds 9 and 11.
    // It takes them in turn until there are six.
    practice::Charge(_game.OnServer(),
        {{"powerups/1", 1}, {"powerups/2", 1}, {"powerups/3", 1}, {"powerups/4", 1}, {"powerups/5", 1}});
    EXPECT_EQ(
        practice::PackPowerUps(_game.OnServer(), hand), (std::vector<std::string>{"9", "11", "9", "11", "9", "11"}));
    EXPECT_EQ(practice::PackPowerUps(_game.OnServer(), hand), std::vector<std::string>())
        << "the player already has them in the round";

    // During a happy hour that doubles experience, the power-up that does the same is left out. Nitro lasts for the
    // whole round, so the round gets only one.
    practice::Grant(_game.OnServer(), {{"powerups/6", 1}, {"powerups/10", 2}});
    // A new hand drops the six packed above, so the limit can't be the reason that kind 6 is left
    // out.
    hand = {.learnsDouble = true};
    practice::PackPowerUps(_game.OnServer(), hand);
    EXPECT_EQ(hand.powerUps.count(6), 0U);
    EXPECT_EQ(hand.powerUps.count(10), 1U);
}

TEST_F(PowerUpsTest, LostPurchaseIsRepeatedAndPaidOnce) {
    const std::int64_t coins = practice::Held(_game.OnServer(), "coins");
    // The first answer never reaches the game, so the round can begin only if the purchase is sent
    // again. The server must see that it is the same purchase: two cards cost 500 coins once.
    _game.server.DropNextAnswer("purchase_cards");
    EnterRound(2);
    EXPECT_EQ(practice::Held(_game.OnServer(), "coins"), coins - 500);
}

}  // namespace
}  // namespace Engine
