// Bingo cards and their winning patterns, before and after a shuffle.
#include <gtest/gtest.h>

#include "content/gcMain.pb.h"
#include "game/round/board_feature.h"
#include "game/round/patterns/compound_pattern.h"
#include "game/round/patterns/path_pattern.h"
#include "game/round/patterns/random_pattern.h"
#include "game/round/patterns/static_pattern.h"
#include "game/round/room_config.h"
#include "practice/catalogue.h"
#include "practice/rooms/burst_points.h"
#include "practice/rooms/cards.h"
#include "practice/rooms/hand.h"
#include "protocol/sharedBonus.pb.h"
#include "stage/assets/assets.h"
#include "stage/core/stage.h"
#include "stage/screen/texture.h"
#include "stage/sound/audio_clip.h"

namespace Engine {

namespace {

using pellavo::PurchaseCardsResponse;

// Makes a card with two free squares in the fourth column, and numbers from 1 everywhere else.
CardData MakeCard(int columns, int rows) {
    auto card = std::make_shared<CardData::Message>();
    int number = 0;
    for (int column = 1; column <= columns; ++column) {
        auto& numbers = *card->add_card();
        // Numbers run down each column and skip the two free squares, which get 0. With five rows,
        // the columns hold 1 to 5, 6 to 10, 11 to 15, then 0, 0, 16, 17, 18, and 19 to 23.
        for (int row = 1; row <= rows; ++row) numbers.add_numbers(column == 4 && row <= 2 ? 0 : ++number);
    }
    auto& coins = *card->add_bonuses();
    coins.set_type("coins");
    // The first value of a bonus is its amount and the rest are positions, so these 250 coins lie
    // on square 7.
    coins.add_square(250);
    coins.add_square(7);
    auto& nowhere = *card->add_bonuses();
    nowhere.set_type("house");
    nowhere.add_square(1);
    auto& point = *card->add_burstpoints();
    // x stays 0 and y counts from 0, so the burst point is in the first column and fourth row, at
    // position 4.
    point.add_positions()->set_y(3);
    return CardData(card, 1);
}

// `rows` is a picture of the card, where '#' is a daubed square.
void Daub(const CardData& card, const std::vector<std::string>& rows) {
    // Each square is written, so a '.' also clears an earlier daub. `rows` needs a string for each
    // row and a character for each column, because the indices aren't checked.
    for (int y = 0; y < card.Rows; ++y)
        for (int x = 0; x < card.Columns; ++x)
            card.FindSquare(SquarePositionUtils::ConvertFromGrid(card, x, y))->IsDaub =
                rows[static_cast<std::size_t>(y)][static_cast<std::size_t>(x)] == '#';
}

}  // namespace

// Some burst points can burst twice, and their squares count as daubed from the start. All others burst once, and their
// squares count only after that.
TEST(BurstPoints, BurstAsOftenAsTheCardAllows) {
    // A pot needs three daubs beside it to burst. In six daubs, the one that comes back reports
    // two dots and a burst, then two dots and its end. The other is gone after the third daub, and
    // the last three add nothing to `told`.
    for (const bool comesBack : {false, true}) {
        practice::Chance chance(1);
        practice::PlayedCard card{.card = practice::DealCard(practice::PopcornPalace, chance)};
        card.card.mutable_burstpoints(0)->set_despawnaftertrigger(comesBack ? 2 : 1);
        card.card.mutable_burstpoints(0)->set_countsasdaub(comesBack);
        practice::SetUpPots(card);
        const int pot = card.charges.begin()->first, beside = card.NeighboursOf(pot).front();
        std::string told;
        for (int daub = 0; daub < 6; ++daub) {
            pellavo::SharedBonus confirmed;
            practice::FillPots(card, 1, beside, confirmed);
            // A daub can charge other pots near it as well, so only reports about this pot count.
            // Their coordinates start at 0: x 2 and y 3 are position 2 * 5 + 3 + 1 = 14.
            for (const auto& report : confirmed.triggeredburstpoints())
                if (report.position().x() * 5 + report.position().y() + 1 == pot)
                    told += report.despawned() ? "gone" : report.triggered() ? "burst " : ".";
            EXPECT_EQ(card.IsCovered(pot), comesBack || daub >= 2) << daub;
        }
        EXPECT_EQ(told, comesBack ? "..burst ..gone" : "..gone");
    }
}

TEST(CardDataTest, PositionsRunDownTheColumns) {
    // With four rows, the columns begin at 1, 5, 9, 13 and 17. A mix-up of rows and columns shows
    // here, while a square card could hide it.
    const CardData card = MakeCard(5, 4);
    EXPECT_EQ(SquarePositionUtils::ConvertToGrid(card, 5), (GridCell{2, 1}));
    EXPECT_EQ(SquarePositionUtils::ConvertFromGrid(card, GridCell{2, 1}), 5);
    // Row positions count from 0 along the rows: 1 is the second square of the top row, position
    // 5, and 5 is the first square of the second row, position 2.
    EXPECT_EQ(SquarePositionUtils::ConvertFromRowPos(card, 1), 5);
    EXPECT_EQ(SquarePositionUtils::ConvertFromRowPos(card, 5), 2);
    EXPECT_TRUE(card.IsSquareUpBorder(5) && card.IsSquareDownBorder(4) && card.IsSquareRightBorder(17));
    EXPECT_FALSE(card.IsSquareRightBorder(16) || card.IsSquareUpBorder(4));
    EXPECT_EQ(card.FindSquare(7)->Bonus->Amount, 250);
}

TEST(CardDataTest, AShuffleLosesNoSquare) {
    CardData card = MakeCard(5, 5);
    // Column 4 holds positions 16 to 20, so this is its second square. A shift by 1 moves it to
    // 18, while adding up both shifts would move it to 20.
    card.FindSquare(17)->SetFreeDaub();
    // Both shifts start from the order in which the squares were dealt, so the second one replaces the first.
    for (const int shift : {2, 1}) EXPECT_TRUE(card.ShiftColumn(4, shift));
    // Pointers tell squares apart even if their contents are equal. A square that was overwritten
    // or entered twice would leave fewer than 25.
    std::set<const SquareData*> squares;
    for (const auto& [position, square] : card.ShuffledSquares()) squares.insert(square.get());
    EXPECT_EQ(squares.size(), 25u);
    EXPECT_TRUE(card.FindSquare(18)->IsFreeDaub);
    EXPECT_EQ(card.OriginPosition(18), 17);
    EXPECT_EQ(card.CurrentPosition(17), 18);
    EXPECT_EQ(card.CurrentPosition(20), 16);

    // Burst points are keyed by their current position, so they move with their column: row 4
    // shifted by 3 is row 7, which wraps round to row 2.
    EXPECT_TRUE(card.BurstPoints().contains(4));
    EXPECT_TRUE(card.ShiftColumn(1, 3));
    EXPECT_TRUE(card.BurstPoints().contains(2));

    // Columns are numbered from 1 to 5 here. A shift of 6 exceeds the five rows, and a negative
    // one isn't accepted either.
    EXPECT_FALSE(card.ShiftColumn(6, 1) || card.ShiftColumn(0, 1) || card.ShiftColumn(1, 6) || card.ShiftColumn(1, -1));
}

TEST(PathPatternTest, PathsFollowDaubedSquares) {
    using enum PathPatternDirection;
    // A path is listed from the side that `direction` names and leaves out its last square, on the
    // opposite side. In the first case, squares 11 to 15 are daubed, and the path ends with 14.
    // Two possible starts and two possible ends give four paths.
    const struct {
        PathPatternDirection direction;
        std::vector<std::string> card;
        std::vector<std::vector<int>> paths;
    } cases[] = {
        {Top, {"..#..", "..#..", "..#..", "..#..", "..#.."}, {{11, 12, 13, 14}}},
        // The path steps aside where it must, and never moves diagonally.
        {Top, {"..#..", ".##..", ".#...", ".##..", "..#.."}, {{11, 12, 7, 8, 9, 14}}},
        {Top, {"..#..", "..#..", ".#...", "..#..", "..#.."}, {}},
        {Top, {".....", "#####", "#####", "#####", "#####"}, {}},
        // Two squares where a path can start, and two where it can end.
        {Bottom, {"##...", "#....", "#....", "#....", "##..."},
            {{5, 4, 3, 2}, {10, 5, 4, 3, 2}, {5, 4, 3, 2, 1}, {10, 5, 4, 3, 2, 1}}},
        {Right, {".....", ".....", "#####", ".....", "....."}, {{23, 18, 13, 8}}},
    };
    for (const auto& example : cases) {
        const CardData card = MakeCard(5, 5);
        Daub(card, example.card);
        PathPattern pattern;
        pattern.InjectDirection(example.direction);
        std::vector<std::vector<int>> paths;
        for (const PatternResult& result : pattern.Check(card).PatternResults) paths.push_back(result.Positions);
        EXPECT_EQ(paths, example.paths) << testing::PrintToString(example.card);
    }
    const CardData card = MakeCard(5, 5);
    Daub(card, cases[0].card);
    // The two cells are the ends of the path, as column and row: the bottom and the top of column
    // 3. The optional last argument names cells to avoid. Only column 3 is daubed, so barring its
    // middle leaves no way through.
    EXPECT_TRUE(PathPattern().CheckPath(card, {3, 5}, {3, 1}));
    EXPECT_FALSE(PathPattern().CheckPath(card, {3, 5}, {3, 1}, {{3, 3}}));
}

TEST(PatternTest, FirstRoomShowsItsWinningPatterns) {
    stage::Stage stage({.drivenClocks = true, .assets = "assets"});
    const auto room = stage.Get<stage::Assets>().Load<RoomIdConfigNew>("rooms/RoomId_1");
    const auto& hints = dynamic_cast<const PatternClassicConfig&>(*room->PatternConfig);
    std::set<std::vector<bool>> shown, winning;
    for (const auto& pattern : hints.GetPatterns()) shown.insert(pattern);
    practice::Chance chance(1);
    const practice::Card card = practice::DealCard(1, chance);
    for (const auto& target : card.patterntargets())
        for (const auto& pattern : practice::Catalogue().patterns()) {
            if (pattern.id() != target.pattern()) continue;
            // The catalogue lists the cells of a pattern, counted from 0. As 25 flags, they can be
            // compared with the hints whatever the order of the list.
            std::vector<bool> cells(25);
            for (const int cell : pattern.data()) cells[static_cast<std::size_t>(cell)] = true;
            winning.insert(cells);
        }
    EXPECT_EQ(shown, winning);
}

// The practice server has its own code to find bingos. For each kind of pattern, client and server must find the same
// ones.
TEST(PatternTest, ClientAndServerFindTheSameBingos) {
    StaticPattern classic;
    RandomPattern scattered;
    PathPattern path;
    CompoundPattern compound;
    // Each pattern object is used for all 40 rounds of its room, so CreateData must replace what
    // the round before has left in it.
    const std::pair<int, BasePattern*> rooms[] = {{1, &classic}, {8, &scattered}, {9, &path}, {10, &compound}};
    practice::Chance chance(7);
    for (const auto& [roomId, pattern] : rooms) {
        int bingos = 0;
        for (int round = 0; round < 40; ++round) {
            auto purchase = std::make_shared<PurchaseCardsResponse>();
            *purchase->add_cards() = practice::DealCard(roomId, chance);
            const BoardData board(purchase);
            pattern->CreateData(board, practice::Catalogue());
            CardData& card = *board.FindCard(1);
            practice::PlayedCard played{.card = purchase->cards(0)};
            card.FindSquare(13)->SetFreeDaub();
            std::set<int> called;
            for (const int ball : practice::DrawBalls(chance)) {
                called.insert(ball);
                // From time to time, shuffle the card.
                for (int column = 1; column <= card.Columns && called.size() % 7 == 0; ++column) {
                    // Both sides get the same shift, from 0 to 4. Each shift counts from the dealt
                    // order, so storing it over the old one is enough.
                    played.shifts[column] = static_cast<int>(chance() % 5);
                    card.ShiftColumn(column, played.shifts[column]);
                }
                for (const auto& [position, square] : card.ShuffledSquares())
                    if (square->Number == ball) square->SetDaub();
                const bool isBingo = pattern->Check(card).Successful;
                // The client looks at the squares daubed so far, while the server works from the
                // layout and all called balls. Comparing after each ball also catches a bingo that
                // one side finds too late.
                ASSERT_EQ(isBingo, practice::HasBingo(played.Layout(), called)) << "room " << roomId;
                bingos += isBingo;
                if (isBingo) break;
            }
        }
        // Each round must reach a bingo. Otherwise, two searches that find nothing at all would
        // agree, too.
        EXPECT_EQ(bingos, 40) << "room " << roomId;
    }
}

TEST(PatternTest, DisqualifyingGroupIgnoresDummies) {
    pellavo::GameContent content;
    auto& pattern = *content.add_patterns();
    pattern.set_id("mines");
    auto& group = *pattern.add_groups();
    group.set_id("mine");
    group.set_requiredcount(2);
    group.set_disqualify(true);
    auto purchase = std::make_shared<PurchaseCardsResponse>();
    auto& message = *purchase->add_cards() = MakeCard(5, 5).Dealt();
    for (int y = 0; y < 3; ++y) {
        auto& target = *message.add_patterntargets();
        target.set_pattern("mines");
        target.set_group("mine");
        target.set_y(y);
        target.set_dummy(y == 1);
    }
    const BoardData board(purchase);
    RandomPattern mines;
    mines.CreateData(board, content);
    const CardData& card = *board.FindCard(1);
    card.FindSquare(1)->SetDaub();
    card.FindSquare(2)->SetDaub();
    EXPECT_FALSE(mines.Check(card).Successful);
    card.FindSquare(3)->SetDaub();
    // Squares 1 and 3 now fill the group of two. Square 2 is daubed as well, but as a dummy it
    // must not be named.
    EXPECT_TRUE(mines.Check(card).HasDisqualifying());
    EXPECT_EQ(mines.Check(card).PatternResults[0].Positions, (std::vector{1, 3}));
}

TEST(PatternTest, EachRequiredPictureMustBeComplete) {
    pellavo::GameContent content;
    auto& pattern = *content.add_patterns();
    pattern.set_id("album");
    auto& group = *pattern.add_groups();
    group.set_id("picture");
    group.set_instancesrequired(2);
    auto purchase = std::make_shared<PurchaseCardsResponse>();
    auto& message = *purchase->add_cards() = MakeCard(5, 5).Dealt();
    for (int y = 0; y < 2; ++y) {
        auto& target = *message.add_patterntargets();
        target.set_pattern("album");
        target.set_group("picture");
        target.set_y(y);
        target.set_instance(y);
    }
    const BoardData board(purchase);
    CompoundPattern album;
    album.CreateData(board, content);
    const CardData& card = *board.FindCard(1);
    // Only the first picture, square 1, is complete. The second check must not count it again, or
    // one picture would pass for two.
    card.FindSquare(1)->SetDaub();
    // The game checks the card after each daub.
    for (int check = 0; check < 2; ++check) EXPECT_FALSE(album.Check(card).Successful);
    card.FindSquare(2)->SetDaub();
    EXPECT_EQ(album.Check(card).PatternResults.at(0).Positions, (std::vector{1, 2})) << "each square lights up once";
}

TEST(PatternTest, EmptyPatternWinsAndInvalidOneNever) {
    for (const auto& [cells, isComplete] :
        std::vector<std::pair<std::vector<int>, bool>>{{{}, true}, {{25}, false}, {{0}, false}}) {
        // Nothing is daubed here. A pattern without cells is complete because nothing is missing.
        // Cells run from 0 to 24, so 25 lies outside the card, while 0 is a real square that isn't
        // daubed.
        pellavo::GameContent content;
        auto& row = *content.add_patterns();
        row.set_id("row");
        row.mutable_data()->Add(cells.begin(), cells.end());
        auto purchase = std::make_shared<PurchaseCardsResponse>();
        *purchase->add_cards() = MakeCard(5, 5).Dealt();
        purchase->mutable_cards(0)->add_patterntargets()->set_pattern("row");
        const BoardData board(purchase);
        StaticPattern pattern;
        pattern.CreateData(board, content);
        EXPECT_EQ(pattern.Check(*board.FindCard(1)).Successful, isComplete) << testing::PrintToString(cells);
    }
}

TEST(PatternTest, ClosestDaubNeedsTheFewestSquares) {
    auto purchase = std::make_shared<PurchaseCardsResponse>();
    practice::Chance chance(3);
    for (int i = 0; i < 3; ++i) *purchase->add_cards() = practice::DealCard(1, chance);
    const BoardData board(purchase);
    StaticPattern classic;
    classic.CreateData(board, practice::Catalogue());
    // Card 1 lacks only square 11 for its top row. Card 2 has three corners and lacks the fourth,
    // square 25. Both are one daub away, and with all cards open, the hint goes to card 1.
    Daub(*board.FindCard(1), {"##.##", ".....", ".....", ".....", "....."});
    Daub(*board.FindCard(2), {"#...#", ".....", ".....", ".....", "#...."});
    const auto hint = [&](std::set<int> open) {
        const auto found = classic.ClosestDaub(board, [&](int card) { return open.contains(card); });
        return found ? std::pair(found->CardPosition, found->SquarePosition) : std::pair(-1, -1);
    };
    EXPECT_EQ(hint({1, 2, 3}), std::pair(1, 11));
    EXPECT_EQ(hint({2, 3}), std::pair(2, 25));
    EXPECT_EQ(hint({}), std::pair(-1, -1));
    // A square with an instance bingo goes before cards that are one daub away, although card 3
    // hasn't been given any daubs.
    board.FindCard(3)->FindSquare(8)->SetInstanceBingo();
    EXPECT_EQ(hint({1, 2, 3}), std::pair(3, 8));
}

// The last daub can complete two lines. Both must light up.
TEST(PatternTest, BothCompleteLinesAreFound) {
    auto purchase = std::make_shared<PurchaseCardsResponse>();
    practice::Chance chance(3);
    *purchase->add_cards() = practice::DealCard(1, chance);
    const BoardData board(purchase);
    StaticPattern classic;
    classic.CreateData(board, practice::Catalogue());
    // The top row and the first column share square 1. A search that stops at the first complete
    // line would return one result.
    Daub(*board.FindCard(1), {"#####", "#....", "#....", "#....", "#...."});
    EXPECT_EQ(classic.Check(*board.FindCard(1)).PatternResults.size(), 2U);
}

}  // namespace Engine
