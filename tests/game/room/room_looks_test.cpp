// A room in all its states, on a phone, a tablet and a desktop: all texts must fit. PICTURES=1 saves pictures in
// build/pictures.
#include <set>
#include <string>

#include "framework/states/fsm.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/room/board/board_controller.h"
#include "game/room/hud/balls_line_view.h"
#include "game/room/room_screen_feature.h"
#include "game/round/balls_line_feature.h"
#include "game/round/board_feature.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataPowerupAddInGame.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/room/press_buy.h"
#include "tests/game/room_player.h"
#include "tests/game/sample_round.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Rooms are brought into chosen states here, and then the texts, pictures and colors on the screen
// are compared with what is expected. The fixture enters the lobby and opens a sample round in the
// room that its constructor is given; the derived fixtures differ only in that room. Most tests
// call Begin first, since squares can be pressed only when the cards are there. Then they call
// balls, place bonuses or answer claims through the round, and let time pass until the effects
// have ended. An empty result of CompareWithScreen means that the screen is as expected.
class RoomLooksTest : public testing::Test {
protected:
    explicit RoomLooksTest(int room = 1) {
        _game.EnterLobby();
        _game.Pass(0.5);
        // The size is set before the room opens, so the room is laid out for it from the start.
        stage::Get<stage::Surface>().Resize(2400, 1080);
        // The round is optional because it can be made only after the lobby has been entered,
        // which is later than the members are constructed.
        _round.emplace(room);
        _game.WaitFor("Buy 1");
        _game.Pass(1);
    }
    void CheckScreen(const std::string& name) { _game.CheckScreen("room-" + name); }
    // Squares are pressed by number, not by position. If position 3 of card 1 holds 13, the name
    // is "1:13".
    std::string Square(int card, int position) {
        return std::to_string(card) + ":" + std::to_string(_round->NumberAt(card, position));
    }
    // Calls the ball first if needed, so that the press is a real daub and not an early one. A
    // number may have been called already for another card, and isn't called twice. A square
    // without a number, such as the free one, is skipped.
    void Daub(int card, int position) {
        const int number = _round->NumberAt(card, position);
        if (number == 0) return;
        if (!Game::GetFeature<BallsLineFeature>()->IsAppearedNumber(number)) _round->CallBall(number);
        _game.Press(Square(card, position));
    }
    // Buys without pressing the button; PressBuy is for tests that need the press. The extra
    // second lets the cards come to rest.
    void Begin(int cards) {
        _round->Buy(cards);
        _round->Begin();
        _game.WaitFor(Square(1, 1));
        _game.Pass(1);
    }
    // Looked up anew on each call, since the controller belongs to the container of the current
    // state.
    static std::shared_ptr<BoardController> Board() {
        return Game::GetService<ClientFSM>()->CurrentState()->Container().GetChildInHierarchy<BoardController>();
    }
    // Takes pictures of an effect, one every 50 ms.
    void TakePictureSeries(const std::string& name, int steps) {
        // Without PICTURES, no time passes here. With it, 14 steps take 0.7 seconds. Tests must
        // therefore pass the time they need themselves, and their checks must hold in both cases.
        if (!std::getenv("PICTURES")) return;
        for (int step = 0; step < steps; ++step) {
            // Counting from 100 gives all numbers three digits, so the pictures sort in the order
            // they were taken.
            _game.TakePicture("film-" + name + "-" + std::to_string(100 + step));
            _game.Pass(0.05);
        }
    }

    Game _game;
    std::optional<SampleRound> _round;
};

TEST_F(RoomLooksTest, BetweenRounds) {
    CheckScreen("purchase");
    PressBuy(_game, *_round, 2);
    TakePictureSeries("choice-goes", 14);
    _game.Pass(1.5);
    CheckScreen("pregame");
}

TEST_F(RoomLooksTest, Claims) {
    Begin(4);
    TakePictureSeries("ball-before", 1);
    _round->CallBall(_round->NumberAt(1, 1));
    TakePictureSeries("ball", 14);
    _game.Press(Square(1, 1));
    TakePictureSeries("daub", 10);
    EXPECT_EQ(CompareWithScreen({{"Stage/More", "plus-gold"}}), "") << "the player has no power-ups in this round";
    // Card 1 gets its first column, and card 2 a diagonal in steps of 6. Daub skips position 13 of
    // the diagonal, which is the free square, so only four balls are called for card 2.
    for (int position = 2; position <= 5; ++position) Daub(1, position);
    for (const int position : {1, 7, 13, 19, 25}) Daub(2, position);
    _game.Pass(1);
    // These are the four balls of the diagonal on card 2, which were called last.
    EXPECT_EQ(CompareWithScreen({{"Ball(Clone)/Letter", "B|I|G|O"}, {"Ball(Clone)/Number", "5|20|51|72"},
                  {"Ball(Clone)/Face", "ball-b|ball-i|ball-g|ball-o"}}),
        "");
    EXPECT_EQ(CompareWithScreen({{"Enamel/Ready", "button|button"}}), "") << "only two cards have a bingo";
    // The first five are the column of card 1, the last four the diagonal of card 2.
    EXPECT_EQ(CompareWithScreen({{"Winning/Text", "1|6|13|4|8|5|20|51|72"}}), "") << "without the free square";
    CheckScreen("ready");
    _game.Press("Bingo 1");
    _round->AnswerBingo(1);
    TakePictureSeries("bingo", 30);
    // Card 3 has no bingo, so the claim is wrong. The countdown starts without any answer from the
    // round.
    _game.Press("Bingo 3");
    EXPECT_EQ(CompareWithScreen({{"Bingo 3/Enamel/Title", "3"}}), "") << "seconds until the next try";
    TakePictureSeries("wrong", 16);
    CheckScreen("won-and-cooling");
    // The countdown started at 3, so the button must have its title back when it is checked at the
    // end.
    _game.Pass(3);
    _game.Press("Bingo 2");
    _round->AnswerBingo(2);
    _game.Pass(1.5);
    EXPECT_EQ(
        CompareWithScreen({{"Cheer/Ribbon", "ribbon-gold|ribbon-silver"}, {"Below/WordsBelow", "Prize on its way"}}),
        "");
    EXPECT_EQ(CompareWithScreen({{"BingosLeft/Bingos", "8"}, {"Bingo 3/Enamel/Title", "Bingo"}, {"Enamel/Ready", ""},
                  {"Winning/Text", ""}}),
        "")
        << "cards that have won no longer blink";
}

// Each bonus must show its image on the square.
TEST_F(RoomLooksTest, Bonuses) {
    Begin(2);
    constexpr struct {
        BonusEffectType bonus;
        const char *place, *picture, *arriving, *sound;
    } Bonuses[] = {{BonusEffectType::coins, "Bonus/Icon", "icons/coins", "CoinAppearAnim(Clone)", "PU_coins"},
        {BonusEffectType::bingoCredits, "Bonus/Icon", "icons/credits", "CreditAppearAnim(Clone)", "PU_bingos"},
        {BonusEffectType::houses, "Bonus/Icon", "icons/houses", "HouseAppearAnim(Clone)", "PU_houses"},
        {BonusEffectType::daubs, "Bonus/Icon", "bomb", "BombAppearAnimation(Clone)", "bomb_appear"},
        {BonusEffectType::instantBingo, "Wins/Star", "star", "InstantBingoAnimation(Clone)", "PU_instantBingo"}};
    SoundRecorder sounds(_game);
    for (const auto& [bonus, place, picture, arriving, sound] : Bonuses) {
        _round->PlaceBonus(bonus);
        TakePictureSeries("lay-" + stage::EnumName(bonus), 14);
        // The arrival effect is looked for while it still runs. The icon on the square is checked
        // only after 1.8 more seconds, when the effect has ended.
        _game.Pass(0.2);
        EXPECT_TRUE(_game.Shows(arriving)) << arriving;
        _game.Pass(1.8);
        EXPECT_EQ(CompareWithScreen({{place, picture}}), "");
        EXPECT_TRUE(sounds.Heard(std::string("sfx_Game_") + sound)) << sound;
    }
    for (const auto& [place, square] : Game::GetFeature<BoardFeature>()->FindCard(1)->ShuffledSquares())
        if (square->IsInstantBingo) {
            // The number of such a square is read from the widgets of the star.
            EXPECT_EQ(CompareWithScreen({{Square(1, place) + "/Wins/Text", std::to_string(square->Number)}}), "");
        }
    CheckScreen("bonuses");
    _game.Pass(1);
    // What flies off a daubed square, and what the player reads there.
    constexpr struct {
        BonusEffectType bonus;
        const char *effect, *picture, *words;
    } Taken[] = {{BonusEffectType::coins, "CoinTakeAnim(Clone)/Carried/Icon", "icons/coins", "+25"},
        {BonusEffectType::bingoCredits, "CreditTakeAnim(Clone)/Carried/Icon", "icons/credits", "+25"},
        {BonusEffectType::houses, "HouseTakeAnim(Clone)/Carried/Icon", "icons/houses", ""}};
    for (const auto& [bonus, effect, picture, words] : Taken) {
        for (const auto& [place, square] : Game::GetFeature<BoardFeature>()->FindCard(1)->ShuffledSquares())
            if (square->Bonus && square->Bonus->Effect == bonus) Daub(1, place);
        // The effect must be caught in flight, shortly after the daub. The 3 seconds afterwards
        // clear it away, so that the next bonus isn't checked against old words.
        _game.Pass(0.2);
        EXPECT_EQ(CompareWithScreen({{effect, picture}, {"TextAnimation(Clone)/Words", words}}), "");
        _game.Pass(3);
    }
    // The player has used up all power-ups, and buys another one.
    EXPECT_EQ(CompareWithScreen({{"Stage/More", "plus-gold"}}), "");
    // The server pushes the power-up without a request from the game. The plus sign must go as
    // soon as there is something to use.
    pellavo::PowerupAddInGame bought;
    bought.add_powerups("1");
    _game.OnServer().Push(bought);
    _game.Pass(0.2);
    EXPECT_EQ(CompareWithScreen({{"Stage/More", ""}}), "");
}

// Some rooms show their patterns as dots, others as pictures.
TEST(PatternHintTest, ShowsAllWinningPatternsInTurn) {
    // Each pair is a room and the number of its patterns. Every room gets a new game.
    for (const auto& [room, patterns] : {std::pair(1, 13U), {8, 2U}, {13, 4U}}) {
        Game game;
        game.EnterLobby();
        SampleRound round(room);
        game.WaitFor("Pattern");
        std::set<std::string> shown;
        // The hint changes every 3 seconds, so there is one look for each pattern. The set reaches
        // its full size only if no pattern comes twice during these looks.
        for (std::size_t step = 0; step < patterns; ++step) {
            // Describes the pattern by the names of the visible objects and their pictures, so two
            // patterns differ if other dots are lit or another picture is shown.
            std::string hint;
            std::size_t dots = 0;
            for (const auto* const image :
                stage::Get<stage::Scene>().Find("Pattern")->FindAllInChildren<stage::Image>())
                if (image->IsEnabled() && IsSeen(image->GetObject())) {
                    hint += image->GetObject().Name() + " " + image->GetSprite()->AssetName() + ", ";
                    // Adds 1 for each dot. A pattern shown as a picture adds nothing.
                    dots += image->GetSprite()->AssetName() == "pill";
                }
            EXPECT_LE(dots, 5u) << "no pattern needs more than five squares";
            shown.insert(hint);
            game.Pass(3);
        }
        EXPECT_EQ(shown.size(), patterns) << "in room " << room;
    }
}

class TokenLooksTest : public RoomLooksTest {
protected:
    TokenLooksTest() : RoomLooksTest(5) {}
};

// A nut and a cap meet in the middle of the board and make an acorn. A piece without a partner waits on its square.
TEST_F(TokenLooksTest, PiecesMakeAToken) {
    Begin(3);
    const auto board = Game::GetFeature<BoardFeature>()->Data();
    SoundRecorder sounds(_game);
    // Places new pieces, but daubs only those on the given cards. Pieces on the other cards stay
    // there and add up, which the later counts rely on.
    const auto daubTokens = [&](const std::vector<int>& cards) {
        _round->PlaceBonus(BonusEffectType::minigameTokens);
        _game.Pass(1);
        for (const int card : cards)
            for (const auto& [place, square] : board->FindCard(card)->ShuffledSquares())
                if (square->Bonus && square->Bonus->IsToken() && !square->IsDaubOrFree()) Daub(card, place);
        TakePictureSeries("tokens-" + std::to_string(cards.size()), 36);
    };
    // Lists the squares on which the player sees a piece.
    const auto waiting = [] {
        std::vector<std::string> pieces = ReadWidgets(stage::Get<stage::Scene>().Root());
        // Keeps only pieces that lie on a square, and drops every other widget on the screen.
        std::erase_if(pieces,
            [](const std::string& line) { return !line.starts_with("Squares/") || line.find("/Token ") == line.npos; });
        return pieces;
    };
    daubTokens({1, 2});
    daubTokens({1});
    _game.Pass(1);
    EXPECT_TRUE(sounds.Heard("sfx_token_fly"));
    EXPECT_EQ(board->AmountByRoundSquareTokenId().at("acorn"), 4);
    // Three pieces have been daubed, one on card 2 and two on card 1. Two of them have met, and
    // the third waits on card 1.
    const std::vector<std::string> piece = waiting();
    EXPECT_EQ(piece.size(), 1u);
    CheckScreen("tokens");
    // The data is shuffled first, and the call below then moves the squares on the screen. Without
    // this step, the card would stay as it is.
    Game::GetFeature<BoardFeature>()->Shuffle(1, {{"1", 1}, {"2", 1}, {"3", 1}, {"4", 1}, {"5", 1}});
    Board()->GetCard(1)->Shuffle();
    _game.Pass(1.5);
    EXPECT_EQ(waiting(), piece) << "the piece moves with its number";
    // Card 3 was left out twice, so it now has three pieces to daub. With the one on card 1, four
    // are waiting.
    daubTokens({3});
    EXPECT_EQ(waiting().size(), 4u);
    _round->AnswerBingo(1);
    EXPECT_EQ(waiting().size(), 3u) << "only the first card is closed";
    _round->AnswerBingo(3);
    EXPECT_EQ(waiting().size(), 0u);
    // Card 2 was daubed only the first time. The pieces from the three placements since then are
    // daubed now.
    daubTokens({2});
    EXPECT_EQ(waiting().size(), 3u) << "three nuts without a cap";
    Game::GetService<InventoryBingoService>()->Deposit(practice::MakeItems({{"minigameTokens/acorn", 60}}));
    daubTokens({2});
    EXPECT_EQ(waiting().size(), 0u) << "the player has enough acorns for the minigame";
}

// The player can change the theme in the settings, even in a room.
TEST_F(RoomLooksTest, ThemeChangesImmediately) {
    Begin(1);
    _game.Press("BallsTab");
    _game.Pass(0.5);
    // Finds the widgets again on each call, so the colors before and after the change are both
    // read from the current scene.
    const auto colors = [] {
        auto& scene = stage::Get<stage::Scene>();
        return std::pair(scene.Find("Label 75")->FindInChildren<stage::Text>()->GetColor(),
            scene.Find("BallsLine(Clone)")->Descendant("Strip")->Child(0)->Find<stage::Image>()->GetColor());
    };
    const auto dark = colors();
    Game::GetFeature<RoomScreenFeature>()->SetRoomTheme("Light");
    _game.Pass(0.5);
    EXPECT_NE(colors().first, dark.first) << "the board with all numbers";
    EXPECT_NE(colors().second, dark.second) << "the bar below the balls";
}

TEST_F(RoomLooksTest, EachColumnHasItsOwnColor) {
    Game::GetFeature<RoomScreenFeature>()->SetRoomTheme("Light");
    Begin(1);
    _game.Press("BallsTab");
    _game.Pass(0.5);
    std::set<float> columns;
    // The first number of each column, as every column covers 15 numbers.
    for (const int number : {1, 16, 31, 46, 61}) {
        if (!Game::GetFeature<BallsLineFeature>()->IsAppearedNumber(number)) _round->CallBall(number);
        const stage::Color color = RoomPlayer::Look().Board.at(number);
        // Turns the color into one number that a set can hold. The weights keep red, green and
        // blue apart, as 1, 2 and 4. If two colors gave the same sum, the test would fail, not
        // pass by mistake.
        columns.insert(color.r + 2 * color.g + 4 * color.b);
    }
    EXPECT_EQ(columns.size(), 5u);
}

class CarouselLooksTest : public RoomLooksTest {
protected:
    CarouselLooksTest() : RoomLooksTest(7) {}
};

TEST_F(CarouselLooksTest, CompleteCrossLightsUp) {
    Game::GetFeature<RoomScreenFeature>()->SetRoomTheme("Light");
    Begin(2);
    // The middle of the card is free.
    for (const int position : {1, 3, 7}) Daub(1, position);
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("CrossLight(Clone)"));
    // The cross is made of positions 1, 3, 7 and 11 and the free square 13, with 7 in its middle.
    // This daub completes it.
    Daub(1, 11);
    _game.Pass(1);
    EXPECT_TRUE(_game.Shows("CrossLight(Clone)"));
    // Only the view is told to shuffle. The data keeps its order, so the cross must still be
    // complete afterwards.
    Board()->GetCard(1)->Shuffle();
    _game.Pass(2);
    EXPECT_TRUE(_game.Shows("CrossLight(Clone)")) << "this shuffle moves no squares";
    auto& strip = *stage::Get<stage::Scene>().Find("BallsLine(Clone)")->Find<BallsLineView>();
    // The signs are set directly on the view, as no power-up is used in this test.
    for (const PowerUpType type : {PowerUpType::DoublePayout, PowerUpType::DoubleXp}) strip.SetActiveSign(type);
    CheckScreen("carousel");
}

class GroveLooksTest : public RoomLooksTest {
protected:
    GroveLooksTest() : RoomLooksTest(5) {}
};

TEST_F(GroveLooksTest, EarlyMarksAreNotDaubs) {
    Begin(2);
    EXPECT_FALSE(_game.Shows("PowerUp")) << "this room has no power-ups";
    for (const int position : {1, 7}) Daub(1, position);
    // These numbers are pressed without calling a ball, so they become marks. Daub would call them
    // first.
    for (const int position : {3, 9}) _game.Press(Square(1, position));
    EXPECT_TRUE(Game::GetFeature<BoardFeature>()->FindCard(1)->FindSquare(3)->FakeDaub);
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Daub/Text", "1|13|17|20"}}), "") << "two daubs and two marks";
    _round->PlaceBonus(BonusEffectType::coins);
    _game.Pass(1);
    const auto& squares = Game::GetFeature<BoardFeature>()->FindCard(2)->ShuffledSquares();
    // Takes any square with a bonus on card 2, since the test doesn't choose where the bonus
    // lands.
    const auto carrying =
        std::ranges::find_if(squares, [](const auto& entry) { return entry.second->Bonus != nullptr; });
    const std::string square = Square(2, carrying->first), number = std::to_string(carrying->second->Number);
    _game.Press(square);
    EXPECT_EQ(CompareWithScreen({{square + "/Daub/Text", ""}, {square + "/Daub/Mark", "daubers/classic"},
                  {square + "/Bonus/Text", number}}),
        "")
        << "the number of a square with a bonus is shown once";
    // A second press takes a mark away. The same happens to 13 on card 1, until the third press
    // brings it back.
    _game.Press(square);
    _game.Press(Square(1, 3));
    EXPECT_EQ(CompareWithScreen({{"Daub/Text", "1|17|20"}}), "");
    _game.Press(Square(1, 3));
    CheckScreen("grove");
    Game::GetFeature<BoardFeature>()->Shuffle(1, {{"5", 1}});
    Board()->GetCard(1)->Shuffle();
    _game.Pass(1.5);
    EXPECT_EQ(CompareWithScreen({{"Daub/Text", "1|13|17|20"}}), "") << "a shuffle keeps the marks";
    // Marks don't count towards a bingo, so this claim is wrong. It removes 13 and 20 and leaves
    // the daubs 1 and 17.
    _game.Press("Bingo 1");
    EXPECT_EQ(CompareWithScreen({{"Daub/Text", "1|17"}}), "") << "a wrong claim removes the marks";
    _game.Pass(4);
    _game.Press(Square(1, 3));
    // Reads how opaque the daub on a square of card 1 is. A mark must be fainter than a daub.
    const auto strength = [this](int position) {
        return stage::Get<stage::Scene>()
            .Find(Square(1, position))
            ->Descendant("Daub")
            ->FindInChildren<stage::CanvasGroup>();
    };
    EXPECT_LT(strength(3)->Alpha(), strength(1)->Alpha());
    // This calls the number and presses the marked square again. Now that the number has been
    // called, the press must turn the mark into a daub instead of removing it.
    Daub(1, 3);
    _game.Pass(1);
    EXPECT_EQ(strength(3)->Alpha(), strength(1)->Alpha()) << "the number was called";
}

// The parameters are the room and the number of cards. PICTURES=1 adds further numbers of cards.
class CardLooksTest : public RoomLooksTest, public testing::WithParamInterface<std::tuple<int, int>> {
protected:
    // The base class needs the room before the test body runs, so it is taken from the parameters
    // here. The number of cards is read in the test.
    CardLooksTest() : RoomLooksTest(std::get<0>(GetParam())) {}
};

TEST_P(CardLooksTest, Round) {
    const auto [room, cards] = GetParam();
    const std::string name = std::to_string(room) + "-" + std::to_string(cards);
    Begin(cards);
    for (const int position : {1, 3, 5, 7, 8, 9, 10, 14, 15, 16, 20, 21}) Daub(1, position);
    _game.Pass(6);
    // Only room 11 shows this picture. In the other rooms, nothing may be there.
    EXPECT_EQ(CompareWithScreen({{"PowerUp/Nitro", room == 11 ? "icons/nitro" : ""}}), "");
    // Position 2 was left out above, so the picture also shows a number that has been called but
    // not daubed.
    _round->CallBall(_round->NumberAt(1, 2));
    _game.Pass(1);
    CheckScreen(name + "-round");
    _round->End();
    _game.Pass(1);
    CheckScreen(name + "-over");
}

// Names a test such as "Room8With2". GoogleTest wants unique names made of letters and digits, so
// there is no dash as in the names of the pictures.
std::string NameOf(const testing::TestParamInfo<std::tuple<int, int>>& test) {
    const auto [room, cards] = test.param;
    return "Room" + std::to_string(room) + "With" + std::to_string(cards);
}

// Nine rooms with two cards make 9 tests, or 36 with all four numbers of cards. Only whether
// PICTURES is set matters here, so PICTURES=0 adds them too. It is read when the tests are
// registered, before the first one runs.
INSTANTIATE_TEST_SUITE_P(Rooms, CardLooksTest,
    testing::Combine(testing::Values(1, 8, 9, 10, 11, 12, 13, 14, 15),
        testing::ValuesIn(std::getenv("PICTURES") ? std::vector{1, 2, 4, 6} : std::vector{2})),
    NameOf);

}  // namespace
}  // namespace Engine
