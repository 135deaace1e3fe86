// The rules of sets: their order on a shelf, their images, and what may be traded.
#include <set>

#include "content/gcCollectible.pb.h"
#include "content/gcCollection.pb.h"
#include "game/catalogue/collection.h"
#include "game/collections/collection_data.h"
#include "game/collections/collection_type_view.h"
#include "game/collections/puzzle.h"

#include <gtest/gtest.h>

namespace Engine {
namespace {

// Each object is beside the next one, and no two are in the same place.
TEST(SetsTest, ShelfPlacesFormAContinuousChain) {
    // The chain runs in alternating directions: with three columns, places 0 to 2 go right along
    // row 0, and place 3 stays in column 2 and drops to row 1, which then runs back to the left.
    const ShelfPlace three[] = {{0, 0}, {1, 0}, {2, 0}, {2, 1}, {1, 1}, {0, 1}, {0, 2}};
    for (int i = 0; i < std::ssize(three); ++i) EXPECT_EQ(PlaceOnShelf(i, 3), three[i]) << i;
    for (int columns = 1; columns <= 6; ++columns)
        for (int i = 1; i < 20; ++i) {
            const ShelfPlace from = PlaceOnShelf(i - 1, columns), to = PlaceOnShelf(i, columns);
            // The column distance is absolute but the row distance is signed. As rows never
            // decrease, a sum of 1 means one step sideways in the same row or one step straight
            // down. With one column, every step goes down.
            EXPECT_EQ(std::abs(from.Column - to.Column) + to.Row - from.Row, 1) << i << " of " << columns;
            EXPECT_EQ(to.Row, i / columns);
        }
}

TEST(SetsTest, AdjacentPuzzlePiecesFitTogether) {
    for (const std::size_t pieces : {4, 6, 8, 9, 10, 12, 15, 16, 18, 20}) {
        const auto puzzle = TryGetPuzzleConfig(pieces);
        ASSERT_TRUE(puzzle) << pieces;
        const auto expectFits = [&](int piece, PuzzleSide side, bool isEdge, int neighbour, PuzzleSide opposite) {
            const PuzzleCut cut = CutOf(*puzzle, piece, side);
            // Checked in both directions: a side on the border must be straight, and a side within
            // the puzzle must not be.
            EXPECT_EQ(cut == PuzzleCut::Straight, isEdge) << piece << " of " << pieces;
            // A border side has no neighbour. For piece 0, the left neighbour would be -1, so
            // return before its cut is looked up.
            if (isEdge) return;
            EXPECT_NE(cut, CutOf(*puzzle, neighbour, opposite)) << piece << " of " << pieces;
        };
        for (int i = 0; i < puzzle->PuzzleLength(); ++i) {
            expectFits(i, PuzzleSide::Left, puzzle->Column(i) == 0, i - 1, PuzzleSide::Right);
            expectFits(i, PuzzleSide::Right, puzzle->Column(i) == puzzle->PuzzleWidth - 1, i + 1, PuzzleSide::Left);
            expectFits(i, PuzzleSide::Top, puzzle->Row(i) == 0, i - puzzle->PuzzleWidth, PuzzleSide::Bottom);
            expectFits(i, PuzzleSide::Bottom, puzzle->Row(i) == puzzle->PuzzleHeight - 1, i + puzzle->PuzzleWidth,
                PuzzleSide::Top);
        }
    }
    EXPECT_FALSE(TryGetPuzzleConfig(7));
}

TEST(SetsTest, SeamsSeparateAllPuzzlePieces) {
    const PuzzleConfigData puzzle = *TryGetPuzzleConfig(12);
    std::set<std::pair<int, int>> seams;
    // The set drops a pair that is reported twice, but (0, 1) and (1, 0) would count as two seams.
    // So each seam has to be reported in one order only.
    DrawSeams({240, 114}, puzzle, [&](int piece, int neighbour) {
        seams.emplace(piece, neighbour);
        return stage::Color();
    });
    // In a grid of 4 by 3, there are 3 * 3 = 9 seams between columns and 4 * 2 = 8 between rows.
    EXPECT_EQ(seams.size(), 17u) << "between twelve pieces";
}

TEST(SetsTest, PuzzlePiecesCoverTheWholeImage) {
    // Each pixel of the image has its own colour, so that a piece with another part of the image is noticed.
    stage::Texture picture(240, 114);
    // Red holds the column and green the row. Both fit in a byte, as the highest values are 239
    // and 113; a picture wider than 256 would repeat its colours.
    for (int i = 0; auto& pixel : picture.Write()) {
        pixel = {
            static_cast<std::uint8_t>(i % picture.Width()), static_cast<std::uint8_t>(i / picture.Width()), 50, 255};
        ++i;
    }
    const PuzzleConfigData puzzle = *TryGetPuzzleConfig(12);
    const stage::Vector2 size = puzzle.PieceSize(picture.Size());
    const float margin = PuzzleMargin(size);
    // The sum of the alpha values of all pieces at each pixel of the image. Where soft edges meet,
    // 30 + 30 is enough not to count as a hole.
    std::vector<int> covered(static_cast<std::size_t>(picture.Width() * picture.Height()));
    int misplaced = 0;
    for (int i = 0; i < puzzle.PuzzleLength(); ++i) {
        const stage::Texture piece = CutPiece(picture, puzzle, i);
        for (int y = 0; y < piece.Height(); ++y)
            for (int x = 0; x < piece.Width(); ++x) {
                const stage::Pixel pixel = piece.Pixels()[static_cast<std::size_t>(y * piece.Width() + x)];
                // A piece's texture starts one margin before its cell, so subtract the margin to
                // get back to image coordinates. Adding 0.5 before the cast rounds to the nearest
                // pixel.
                const int left = static_cast<int>(
                              size.x * static_cast<float>(puzzle.Column(i)) - margin + static_cast<float>(x) + 0.5f),
                          top = static_cast<int>(
                              size.y * static_cast<float>(puzzle.Row(i)) - margin + static_cast<float>(y) + 0.5f);
                // Margins of border pieces reach outside the image, where the index into covered
                // would be invalid.
                if (pixel.a == 0 || left < 0 || top < 0 || left >= picture.Width() || top >= picture.Height()) continue;
                covered[static_cast<std::size_t>(top * picture.Width() + left)] += pixel.a;
                // Even a faint pixel must have the exact colour of its place, so soft edges may
                // change only alpha.
                misplaced += pixel.r != left || pixel.g != top;
            }
    }
    // Allow a few gaps: the pieces have soft edges, and their positions are rounded to whole pixels.
    const auto holes = std::ranges::count_if(covered, [](int alpha) { return alpha < 60; });
    EXPECT_LT(holes, 40);
    EXPECT_EQ(misplaced, 0) << "each piece must show its own part of the image";
}

class CollectionRulesTest : public testing::Test {
protected:
    // Sets of two: 11 and 12, 21 and 22, 31 and 32.
    CollectionRulesTest() {
        for (int tier = 1; tier <= 3; ++tier)
            for (int place = 1; place <= 2; ++place) {
                auto& row = rows.emplace_back();
                row.set_id(10 * tier + place);
                row.set_rolling_group_id(tier);
                things.emplace_back(row);
                // The collection points into things. A deque keeps its elements in place when it
                // grows at the end; a vector could move them and leave these pointers dangling.
                collection.Collectibles[tier].push_back(&things.back());
            }
    }
    const GameContentCollectible& Thing(int id) const {
        // The id must be one of the six above, as the result of the search is dereferenced
        // unchecked.
        return *std::ranges::find(things, id, &GameContentCollectible::Id);
    }
    static CollectibleDictionary Held(const std::map<int, int>& counts) {
        CollectibleDictionary held;
        for (const auto& [id, count] : counts) held.Set(id, count);
        return held;
    }

    // Must stay declared before collection, which is initialised from it: members are initialised
    // in the order of declaration.
    pellavo::Collection row = [] {
        pellavo::Collection made;
        made.set_collectibles_tradeup_ratio(3);
        made.set_puzzle_texture("puzzle_201");
        made.set_collection_display_type_id(3);
        return made;
    }();
    std::deque<pellavo::Collectible> rows;
    std::deque<GameContentCollectible> things;
    GameContentCollection collection{row};
};

TEST_F(CollectionRulesTest, EachSetHasItsOwnImage) {
    EXPECT_EQ(PostcardOf(collection, 1), "puzzle_201");
    // The first set uses the plain texture name; later ones append the tier minus one, so tier 2
    // adds "1".
    EXPECT_EQ(PostcardOf(collection, 2), "puzzle_2011");
    EXPECT_EQ(PostcardOf(collection, 3), "puzzle_2012");
    EXPECT_EQ(BallOf(collection, Thing(21))->Number, 16);
    EXPECT_EQ(BallOf(collection, Thing(32))->Letter, 'N');
}

TEST_F(CollectionRulesTest, TradeKeepsOneCopyAndNeedsNextSouvenir) {
    // With a ratio of 3, trading three copies would leave none, so four are needed.
    EXPECT_FALSE(CanTradeUp(collection, Held({{11, 3}}), Thing(11)));
    EXPECT_TRUE(CanTradeUp(collection, Held({{11, 4}}), Thing(11)));
    // Nine copies are plenty, but 12 is the last of its set. That 21 follows in the next set
    // doesn't help.
    EXPECT_FALSE(CanTradeUp(collection, Held({{12, 9}}), Thing(12)));
}

TEST_F(CollectionRulesTest, AceNeedsPreviousSetToBeComplete) {
    // A set is allowed if the one before it is whole and it isn't whole itself, except that the
    // last set stays allowed when whole. Only the set directly before counts: in the third case,
    // set 3 is allowed despite the gap in set 1.
    const struct {
        const char* what;
        std::map<int, int> held;
        std::vector<int> allowed;
    } cases[] = {
        {"nothing yet", {}, {1}},
        {"the first is whole", {{11, 1}, {12, 1}}, {2}},
        {"a gap was left behind", {{11, 1}, {21, 1}, {22, 1}}, {1, 3}},
        {"all are whole", {{11, 1}, {12, 1}, {21, 1}, {22, 1}, {31, 1}, {32, 1}}, {3}},
    };
    for (const auto& c : cases)
        for (const int tier : {1, 2, 3})
            EXPECT_EQ(
                CanUseAce(collection, Held(c.held), Thing(10 * tier + 1)), std::ranges::count(c.allowed, tier) > 0)
                << c.what << ", set " << tier;
}

}  // namespace
}  // namespace Engine
