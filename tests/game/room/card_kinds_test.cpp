// The kinds of cards, and what each of them does with daubed squares.
#include "content/gcMain.pb.h"
#include "framework/states/fsm.h"
#include "game/catalogue/game_content_feature.h"
#include "game/minigames/tokens/token_targets.h"
#include "game/room/board/board_controller.h"
#include "game/room/board/board_view.h"
#include "game/room/board/burst_point_controller.h"
#include "game/room/board/card_image_reveal.h"
#include "game/room/board/card_path.h"
#include "game/room/board/card_shuffle.h"
#include "game/room/board/token_pieces.h"
#include "game/room/effects/effect_views.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/daub_feature.h"
#include "game/round/patterns/compound_pattern.h"
#include "game/round/patterns/random_pattern.h"
#include "game/round/room_feature.h"
#include "practice/rooms/rooms.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "protocol/sharedBonus.pb.h"
#include "stage/assets/assets.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/draw_list.h"
#include "stage/screen/graphic.h"
#include "stage/screen/image.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "tests/game/flight.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"
#include "tests/game/sample_round.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Plays rounds with one card in rooms of different kinds, and checks what daubs, shuffles and
// confirmed bingos change on that card. Begin() must come first: it creates `_round`, buys the
// card and waits for the board, which the other helpers need. Daub() then calls a number and
// presses its square, while Shown() and Walkers() read the result from the scene. Positions run
// down the columns from 1, so with five rows, position 9 is row 4 of column 2. Tests that need two
// cards, or no round at all, do without the fixture.
class CardKindsTest : public testing::Test {
protected:
    // `change` edits the server's answer to the purchase before the client gets it. Tests use it
    // to put a chest on the card or to change a pot. The room number decides the kind of card.
    void Begin(int room, const std::function<void(pellavo::PurchaseCardsResponse&)>& change = {}) {
        _game.EnterLobby();
        _game.Pass(0.5);
        _round.emplace(room);
        _game.WaitFor("Buy 1");
        _game.Pass(1);
        _round->Buy(1, change);
        _round->Begin();
        // Board() is null until the room has built its board, and the board may have no cards at
        // first. Both are checked, because the helpers dereference them without asking.
        _game.WaitUntil([] { return Board() && !Board()->CardControllers().empty(); }, "the bingo card to appear");
        _game.Pass(1);
    }
    void Daub(int position) {
        const int number = _round->NumberAt(1, position);
        // Free squares have the number 0. Skipping them lets a test pass whole columns or groups
        // without sorting them out.
        if (number == 0) return;
        // A number that is already out isn't called a second time.
        if (!Game::GetFeature<BallsLineFeature>()->IsAppearedNumber(number)) _round->CallBall(number);
        _game.Press("1:" + std::to_string(number));
    }
    // Looks up the board of the current state anew at each call, so there is no pointer to keep up
    // to date. Returns null while there is no board.
    static std::shared_ptr<BoardController> Board() {
        return Game::GetService<ClientFSM>()->CurrentState()->Container().GetChildInHierarchy<BoardController>();
    }
    // Returns null both if the square has no such part and if the part or something above it is
    // inactive. A test that expects nothing can't tell these cases apart, so check the spelling of
    // `part` when you add one.
    static const stage::Object* Shown(int position, const std::string& part) {
        stage::Object& square = Board()->GetSquare(1, position)->View()->GetObject();
        stage::Object* const found = square.Descendant(part);
        return found && found->IsActiveInHierarchy() ? found : nullptr;
    }
    // Returns the column and row of each figure on the card.
    static std::set<std::pair<int, int>> Walkers() {
        std::set<std::pair<int, int>> cells;
        const auto& view = *Board()->GetCard(1)->GetCardBaseView()->GetObject().Find<CardPathView>();
        for (const auto& walker : view.MovingObjects()) {
            if (!walker->IsActiveInHierarchy()) continue;
            for (const auto& square : Board()->GetCard(1)->SquareControllers()) {
                const auto way = square->View()->GetTransform().Position() - walker->GetTransform().Position();
                const GridCell cell =
                    SquarePositionUtils::ConvertToGrid(*Board()->GetCard(1)->Data(), square->Position());
                // A figure counts only while it stands on the centre of a square. One that is
                // still walking is in no cell and is missing from the result, so callers let time
                // pass first. Two figures on the same square would count as one.
                if (std::abs(way.x) + std::abs(way.y) < 0.1f) cells.emplace(cell.x, cell.y);
            }
        }
        return cells;
    }

    Game _game;
    // Empty until Begin() knows the room.
    std::optional<SampleRound> _round;
};

// Some cards have other objects among their squares. Effects must still fly to the square in the middle.
TEST_F(CardKindsTest, CardEffectsAimAtTheMiddleSquare) {
    for (const std::string kind : {"CardStandard", "CardBalloon", "CardIcicle", "CardPuzzle"}) {
        const auto look = stage::Get<stage::Assets>().Load<stage::Template>("room/" + kind);
        // Of 25 squares numbered down the columns, 13 is the third in the third column.
        EXPECT_EQ(look->Instantiate().Find<CardBaseView>()->GetCenterSquareRect()->GetObject().Name(), "13") << kind;
    }
}

// Tests three rooms that differ: rounds in rooms 7 and 9 begin with a callout, and cards in room 9 have no bingo
// button.
TEST(CardLootTest, CollectiblesAndChestsAppearOnTheirCard) {
    for (const int room : {1, 7, 9}) {
        SCOPED_TRACE(room);
        Game game({}, "assets", {.seed = 1, .level = 30});
        // Replaces what the server deals, so it has to be set before the purchase. The chest goes
        // to the first card only, but both cards get a collectible. Its id depends on the room:
        // room 7 gives 107101. `room` is captured by value because the server keeps the function.
        game.server.Part<practice::Rooms>().rigging.deal = [room](std::vector<practice::Card>& cards) {
            cards[0].set_chest("oak");
            for (practice::Card& card : cards) card.mutable_shadow_card()->set_collectibleid(100101 + 1000 * room);
        };
        game.EnterLobby(1);
        Game::GetFeature<RoomFeature>()->ForceJoinRoom(room);
        RoomPlayer(game, 1).Buy(2);
        auto& root = stage::Get<stage::Scene>().Root();
        game.WaitUntil([&] { return root.FindInChildren<CollectiblesAnimationView>(); }, "the collectible's flight");
        EXPECT_EQ(root.FindAllInChildren<CollectiblesAnimationView>().size(), 1u) << "they fly one after the other";
        // Enough for both collectibles to land, one after the other.
        game.Pass(4);
        std::set<std::string> shown;
        root.ForEach([&](stage::Object& object) {
            // Only objects below a card are collected. A chest that is shown elsewhere on the
            // screen doesn't make the test pass.
            if (object.IsActiveInHierarchy() && object.FindInParents<CardBaseView>()) shown.insert(object.Name());
        });
        EXPECT_TRUE(shown.contains("Chest"));
        EXPECT_TRUE(shown.contains("CardCollectible(Clone)"));
        game.CheckScreen("card-loot-" + std::to_string(room));
    }
}

// Figures walk from the bottom of the card to its top, over daubed squares that are side by side.
TEST_F(CardKindsTest, WalkersStopAtTheFirstGap) {
    Begin(9);
    const struct {
        std::vector<int> daubs;
        std::set<std::pair<int, int>> stand;
    } Steps[] = {
        {{4, 2}, {}},              // no figure starts in the middle
        {{5}, {{1, 4}}},           // up to the gap
        {{10}, {{1, 4}, {2, 5}}},  // a second one starts
        {{3}, {{1, 2}, {1, 3}}},   // both go on, one behind the other
    };
    // The steps build on each other. After 4 and 2, the bottom square 5 is still open, so nobody
    // can start. With 5, a figure walks up to 4 and stops, because 3 is open. With 10, a second
    // one starts at the bottom of column 2. Once 3 is daubed, 2 to 5 are joined: the first figure
    // goes to 2, and the second follows to 3.
    for (const auto& step : Steps) {
        for (const int position : step.daubs) Daub(position);
        _game.Pass(2);
        EXPECT_EQ(Walkers(), step.stand) << "after " << step.daubs.front();
    }
    // 16 and 21 are the top squares of columns 4 and 5, so they are neighbours. They touch no daub
    // of the figures' path and don't disturb it.
    Daub(16);
    EXPECT_TRUE(Shown(16, "Ripples")) << "around a single stone";
    Daub(21);
    EXPECT_FALSE(Shown(16, "Ripples")) << "there is a stone on its right";
    EXPECT_FALSE(Shown(21, "Ripples")) << "there is a stone on its left";
    // 6 is the top of column 2, next to 1. The first figure must end on 1 and not go on sideways
    // to 6.
    Daub(6);
    Daub(1);
    _game.Pass(2);
    EXPECT_EQ(Walkers(), (std::set<std::pair<int, int>>{{1, 1}, {1, 2}})) << "the first figure has reached the top";
}

// Two figures can reach the free square in the middle.
TEST_F(CardKindsTest, TheNearestWalkerGoes) {
    Begin(9);
    // 5 and 4 bring the first figure to row 4 of column 1. It stays there although 9 beside it is
    // daubed, since that leads no higher. 15 lets the second one start at the bottom of column 3.
    for (const int position : {5, 4, 9, 15}) Daub(position);
    _game.Pass(2);
    EXPECT_EQ(Walkers(), (std::set<std::pair<int, int>>{{1, 4}, {3, 5}}));
    // 14 joins both paths to the free square 13. The first figure would need three steps, over 9
    // and 14, but the second needs only two, over 14. So the second one goes.
    Daub(14);
    _game.Pass(2);
    EXPECT_EQ(Walkers(), (std::set<std::pair<int, int>>{{1, 4}, {3, 3}}));
}

// The server confirms the bingo before the figure has taken a step. The banner must wait until the figure has flown up.
TEST_F(CardKindsTest, BingoBannerWaitsForTheWalker) {
    Begin(9, [](auto& purchase) { purchase.mutable_cards(0)->set_chest("oak"); });
    _game.Pass(3);
    EXPECT_TRUE(_game.Shows("ChestPlace"));
    // The bottom square comes last, so the figure can start only with the final daub, and the
    // answer follows at once.
    for (const int position : {1, 2, 3, 4, 5}) Daub(position);
    _round->AnswerBingo(1);
    const stage::Object& card = Board()->GetCard(1)->GetCardBaseView()->GetObject();
    _game.WaitUntil([&] { return card.FindInChildren<BingoAnimationView>(); }, "the bingo banner to appear");
    const stage::Transform& winner = card.Find<CardPathView>()->MovingObjects().front()->GetTransform();
    EXPECT_GT(winner.LocalScale().x, 2) << "the winning figure has flown up";
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("ChestPlace")) << "the chest is won";
    EXPECT_FALSE(winner.GetObject().IsActive());
    // The same figure is used again after a bingo. If it kept its size from the flight, it would
    // be far too large on the redrawn card.
    Board()->GetCard(1)->Redraw();
    EXPECT_EQ(winner.LocalScale().x, 1) << "redrawing the card must reset the figure";
}

TEST_F(CardKindsTest, SquaresOfAColumnMeltOneAfterTheOther) {
    Begin(12);
    const auto heightOf = [](int position) {
        return Board()->GetSquare(1, position)->View()->GetRect()->AnchoredPosition().y;
    };
    // Noted before the first daub, because the squares move afterwards. A lower square has a
    // smaller y, so `third - second` is one row downwards and negative.
    const float second = heightOf(2), third = heightOf(3);
    // Both squares are in column 1 and are daubed without a pause. The second must wait, still
    // undaubed to the eye, until the first has melted.
    Daub(1);
    Daub(3);
    EXPECT_TRUE(Shown(1, "Daub"));
    EXPECT_FALSE(Shown(3, "Daub"));
    _game.WaitUntil([] { return Shown(3, "Daub"); }, "the second square to melt");
    EXPECT_FALSE(Shown(1, "Daub"));
    _game.Pass(1);
    EXPECT_FALSE(Shown(3, "Daub")) << "the second daub must disappear, too";
    // Square 2 lay above the melted 3, so it sinks by one row, into the place where 3 was.
    EXPECT_FLOAT_EQ(heightOf(2), third) << "the square above has moved down";
    const auto* const icicle = stage::Get<stage::Scene>().Find("Icicle1")->Descendant("Ice")->GetRect();
    EXPECT_NEAR(icicle->AnchoredPosition().y, 2 * (third - second), 10) << "as long as two squares";
    // 7 is in column 2, whose own icicle has to grow by a single row and isn't affected by the two
    // daubs in column 1.
    Daub(7);
    _game.Pass(1);
    const auto* const next = stage::Get<stage::Scene>().Find("Icicle2")->Descendant("Ice")->GetRect();
    EXPECT_NEAR(next->AnchoredPosition().y, third - second, 10) << "as long as one square";
}

// A daubed number floats away. Those below it move up, and a balloon fills the last place of the column.
TEST_F(CardKindsTest, BalloonsFillTheirColumnFromBelow) {
    Begin(11);
    const auto placeOf = [](int position) {
        return Board()->GetSquare(1, position)->View()->GetRect()->AnchoredPosition().y;
    };
    // The heights of column 2 from top to bottom, before anything moves. Later checks compare
    // against these and not against the squares, which change places.
    const std::vector<float> places{placeOf(6), placeOf(7), placeOf(8), placeOf(9), placeOf(10)};
    // Lists the places that show a balloon, in rising order and each followed by a space, such as
    // "10 ".
    const auto balloons = [this] {
        std::string shown;
        for (int place = 1; place <= 25; ++place)
            if (_game.Shows("Gone" + std::to_string(place))) shown += std::to_string(place) + " ";
        return shown;
    };
    Daub(7);
    _game.Pass(0.1);
    EXPECT_LT(placeOf(8), places[2]) << "the numbers swing down before they move up";
    _game.Pass(1);
    // With 7 gone, 6 stays where it is, and 8, 9 and 10 take the places of 7, 8 and 9. That leaves
    // place 10 for the balloon.
    EXPECT_EQ((std::vector{placeOf(6), placeOf(8), placeOf(9), placeOf(10)}),
        (std::vector{places[0], places[1], places[2], places[3]}));
    EXPECT_EQ(balloons(), "10 ");
    for (const int position : {6, 8, 9, 10}) Daub(position);
    _game.Pass(4);
    // Column 2 is now full of balloons. The free square 13 has left column 3, where the balloon
    // takes the last place, which is 15.
    EXPECT_EQ(balloons(), "6 7 8 9 10 15 ") << "the free square in the middle floats away, too";
}

// Four parts make a clock. No part may appear twice until the clock is complete. After that, at most one part may
// appear again.
TEST_F(CardKindsTest, ClockPartsDontRepeatUntilComplete) {
    Begin(13);
    const auto& groups = Game::GetFeature<BingoFeature>()->Pattern<RandomPattern>()->Cards().at(1);
    std::vector<std::string> parts;
    for (const auto& place : groups.begin()->second.Positions) {
        Daub(place.Position);
        // A daubed square may show no part at all, so the list can be shorter than the group. Its
        // order is the order of the daubs, which the checks below need.
        for (const char* const part : {"Cog", "Dial", "Pendulum", "Bell"})
            if (Shown(place.Position, part)) parts.emplace_back(part);
    }
    ASSERT_GE(parts.size(), 4u);
    EXPECT_EQ(std::set<std::string>(parts.begin(), parts.begin() + 4).size(), 4u);
    EXPECT_LE(parts.size(), 5u);
}

// Seven numbers hide a large die, and five a small one. Six large dice win, or four small ones.
TEST_F(CardKindsTest, NoMoreDiceAppearThanAreNeeded) {
    Begin(8);
    for (const auto& [id, group] : Game::GetFeature<BingoFeature>()->Pattern<RandomPattern>()->Cards().at(1)) {
        std::size_t dice = 0;
        for (const auto& place : group.Positions) {
            Daub(place.Position);
            // Each group has one square more than it needs dice. After all seven or five daubs,
            // one of them must have brought up nothing.
            dice += Shown(place.Position, id == "small" ? "Small" : "Large") != nullptr;
        }
        EXPECT_EQ(dice, id == "small" ? 4u : 6u) << id;
    }
}

// The shuffle moves all daubs away from the clock's squares. Four new daubs must then show all four parts.
TEST_F(CardKindsTest, ShuffleHidesTheClockParts) {
    Begin(13);
    std::vector<int> places;
    // Takes the first group of the card and leaves out its dummy places, which would never show a
    // part.
    for (const auto& place :
        Game::GetFeature<BingoFeature>()->Pattern<RandomPattern>()->Cards().at(1).begin()->second.Positions)
        if (!place.Dummy) places.push_back(place.Position);
    const auto parts = [&] {
        std::multiset<std::string> shown;
        for (const int place : places)
            for (const char* const part : {"Cog", "Dial", "Pendulum", "Bell"})
                if (Shown(place, part)) shown.insert(part);
        return shown;
    };
    ASSERT_GE(places.size(), 4u);
    for (int i = 0; i < 3; ++i) Daub(places[i]);
    EXPECT_EQ(parts().size(), 3u);
    // In each column, find a shift that leaves no daub on a square of the clock.
    std::map<std::string, int> shifts;
    for (int column = 0; column < 5; ++column) {
        int& shift = shifts[std::to_string(column + 1)];
        // Tells whether a daub of this column would land on the clock with the present shift.
        // Squares wrap around within their column: with a shift of 2, position 7 goes to 9, and 10
        // goes to 7. Daubs of other columns don't count, so a column without one keeps the shift
        // 0. The search ends at 4 even if no shift fits, and the check for hidden parts then
        // fails.
        const auto isOnClock = [&](int daubed) {
            return (daubed - 1) / 5 == column &&
                   std::ranges::count(places, column * 5 + (daubed - 1 + shift) % 5 + 1) > 0;
        };
        while (shift < 4 && std::any_of(places.begin(), places.begin() + 3, isOnClock)) ++shift;
    }
    // The feature moves the squares in the data, and the card then shows the move. Shuffling only
    // the card would leave the data as it was.
    Game::GetFeature<BoardFeature>()->Shuffle(1, shifts);
    Board()->GetCard(1)->Shuffle();
    _game.Pass(3);
    EXPECT_EQ(parts().size(), 0u);
    // Goes through the clock's squares from the last one backwards.
    for (int i = 0; i < 4; ++i) Daub(places[places.size() - 1 - static_cast<std::size_t>(i)]);
    // A multiset, so that a part shown twice fails the test just as a missing one does.
    EXPECT_EQ(parts(), (std::multiset<std::string>{"Cog", "Dial", "Pendulum", "Bell"}));
}

// Each daub reveals a part of a hidden image, but only until a shuffle moves the daub away.
TEST_F(CardKindsTest, ShuffleHidesRevealedPictures) {
    Begin(14);
    // Returns the alpha of the image that is most visible on the card. One number is enough,
    // because a single daub has to raise it and the shuffle has to bring it back down.
    const auto clearest = [] {
        float alpha = 0;
        const auto card = Board()->GetCard(1)->GetCardBaseView();
        for (const auto* const picture : card->GetObject().FindAllInChildren<ImageRevealView>())
            alpha = std::max(alpha, picture->GetObject().Find<stage::CanvasGroup>()->Alpha());
        return alpha;
    };
    const float hidden = clearest();
    const auto pattern = Game::GetFeature<BingoFeature>()->Pattern<CompoundPattern>();
    // A square has an image if the pattern finds a shape for its position.
    const auto isBelowOne = [&](int position) { return pattern->FindShape(1, position).Instance != nullptr; };
    int below = 1;
    while (!isBelowOne(below)) ++below;
    Daub(below);
    _game.Pass(1);
    EXPECT_GT(clearest(), hidden);
    // Shift the daub to a square without an image.
    const int column = (below - 1) / 5;
    // Starts at 1, since 0 would leave the daub on its image. For a daub on 3, the candidates are
    // 4, 5, 1 and 2. The loop needs a square without an image in this column, or it would never
    // end.
    int shift = 1;
    while (isBelowOne(column * 5 + (below - 1 + shift) % 5 + 1)) ++shift;
    Game::GetFeature<BoardFeature>()->Shuffle(1, {{std::to_string(column + 1), shift}});
    Board()->GetCard(1)->Shuffle();
    _game.Pass(3);
    EXPECT_FLOAT_EQ(clearest(), hidden);
}

TEST_F(CardKindsTest, NumbersStayAbovePicturesUntilComplete) {
    Begin(14);
    const auto pattern = Game::GetFeature<BingoFeature>()->Pattern<CompoundPattern>();
    int first = 1;
    while (!pattern->FindShape(1, first).Instance) ++first;
    const auto card = Board()->GetCard(1);
    const auto square = card->GetSquare(first)->View();
    // Lists what is drawn on this square, from back to front: P for the image, N for the number.
    const auto drawn = [&] {
        // An image spans several squares and belongs to none of them, so it counts if the centre
        // of this square lies within its rectangle. A number counts if it is below this very
        // square. The draw list is sorted from back to front, which gives the letters their order.
        std::string order;
        for (const auto& item : stage::Get<stage::DrawList>().Items()) {
            const stage::Object& object = item.graphic->GetObject();
            if (object.Name() == "Picture" && object.FindInParents<ImageRevealView>()) {
                const auto middle = object.GetRect()->PointToLocal(square->GetTransform().Position());
                if (object.GetRect()->LocalRect().Contains({middle.x, middle.y})) order += 'P';
            }
            if (object.Find<stage::Text>() && object.FindInParents<SquareBaseView>() == square.Get()) order += 'N';
        }
        return order;
    };
    EXPECT_EQ(drawn(), "PN");
    for (const int position : pattern->FindShape(1, first).Instance->Positions) Daub(position);
    _game.Pass(1);
    // The completed image has moved in front of its numbers.
    EXPECT_EQ(drawn(), "NP");
    EXPECT_EQ(CompareWithScreen({{"Frame", "focus-gold"}}), "") << "all of it can be seen";
}

TEST_F(CardKindsTest, PicturesFlashUntilTheCompleteCardWins) {
    Begin(14);
    for (const auto& [id, group] : Game::GetFeature<BingoFeature>()->Pattern<CompoundPattern>()->Cards().at(1))
        for (const auto& [number, instance] : group.Instances)
            for (const int position : instance.Positions) Daub(position);
    const auto countFlashing = [] {
        const auto pictures = Board()->GetCard(1)->GetCardBaseView()->GetObject().FindAllInChildren<ImageRevealView>();
        // The state of the animator is the only sign of flashing here, so renaming that state in
        // the animation would break this count.
        return std::ranges::count_if(pictures, [](const ImageRevealView* picture) {
            return picture->GetObject().Find<stage::Animator>()->CurrentState().Name == "Bingo";
        });
    };
    // The card is complete, but the server hasn't confirmed a bingo yet. The images may flash only
    // in this gap.
    _game.Pass(0.5);
    EXPECT_GT(countFlashing(), 0);
    _round->AnswerBingo(1);
    _game.Pass(0.5);
    EXPECT_EQ(countFlashing(), 0);
}

TEST_F(CardKindsTest, CompleteCrossIsLitUntilItWins) {
    Begin(7);
    // The fifth square of the cross is free.
    for (const int position : {1, 3, 7, 11}) {
        EXPECT_FALSE(_game.Shows("CrossLight(Clone)")) << position;
        Daub(position);
    }
    ASSERT_TRUE(_game.Shows("CrossLight(Clone)"));
    const auto& light = stage::Get<stage::Scene>().Find("CrossLight(Clone)")->GetTransform();
    // 7 is the centre, in row 2 of column 2. The other four squares touch it at its corners: 1 and
    // 3 in column 1, 11 and the free 13 in column 3.
    const auto way = light.Position() - Board()->GetSquare(1, 7)->View()->GetTransform().Position();
    EXPECT_LT(std::abs(way.x) + std::abs(way.y), 0.1f) << "it is in the middle of the cross";
    _round->AnswerBingo(1);
    _game.Pass(0.5);
    EXPECT_FALSE(_game.Shows("CrossLight(Clone)"));
}

// When the card is ready for a bingo, only the winning patches shine.
TEST_F(CardKindsTest, OnlyWinningPatchesShine) {
    Begin(10);
    const auto& groups = Game::GetFeature<BingoFeature>()->Pattern<CompoundPattern>()->Cards().at(1);
    // The first patch of each group goes to `winning` and the remaining ones to `others`.
    // Comparing addresses picks the set.
    std::set<int> winning, others;
    for (const auto& [id, group] : groups)
        for (const auto& [number, instance] : group.Instances)
            (&instance == &group.Instances.begin()->second ? winning : others)
                .insert(instance.Positions.begin(), instance.Positions.end());
    others.erase(std::prev(others.end()));
    for (const int position : winning) Daub(position);
    // One daub outside the winning patches shows the difference: it must get its cloth like the
    // rest, but no shine.
    Daub(*others.begin());
    const auto patterns = Game::GetFeature<BingoFeature>()->AvailablePatterns(1);
    ASSERT_TRUE(patterns.Successful);
    // Starts the alert directly with the patterns that have just been found, so the test doesn't
    // depend on when the game would do so.
    Board()->GetCard(1)->PlayAlerts(patterns.PatternResults, true);
    _game.Pass(2);
    _game.TakePicture("patches-ready");
    for (const int position : winning) EXPECT_TRUE(Shown(position, "Cloth") && Shown(position, "Shine")) << position;
    // Each square shows its part of the same picture.
    const auto placeOfPatch = [](int position) {
        // Every square of a patch holds the whole picture and shows only its own part of it. The
        // centres must therefore coincide when they are measured in the space of the board, which
        // is the same for all squares.
        return Shown(position, "Cloth")->GetRect()->BoundsIn(*Board()->View()->GetRect()).Center();
    };
    for (const auto& [id, group] : groups)
        for (const int position : group.Instances.begin()->second.Positions) {
            const stage::Vector2 way =
                placeOfPatch(position) - placeOfPatch(group.Instances.begin()->second.Positions.front());
            EXPECT_LT(std::abs(way.x) + std::abs(way.y), 1) << position;
        }
    EXPECT_TRUE(Shown(*others.begin(), "Cloth"));
    EXPECT_FALSE(Shown(*others.begin(), "Shine"));
}

// While the squares of a bingo blink, each must show its own number, even after a shuffle.
TEST_F(CardKindsTest, DaubedSquaresShowTheirNumberAfterAShuffle) {
    Begin(13);
    // The whole column is daubed, so the shift by 2 puts a daubed square in each place again, but
    // with another number. The number that was at 1 is now at 3.
    for (const int position : {1, 2, 3, 4, 5}) Daub(position);
    Game::GetFeature<BoardFeature>()->Shuffle(1, {{"1", 2}});
    Board()->GetCard(1)->Shuffle();
    _game.Pass(3);
    for (const auto& square : Board()->GetCard(1)->SquareControllers()) {
        square->View()->AnimateBingoAlert(true);
        const stage::Object* const winning = Shown(square->Position(), "Winning");
        ASSERT_TRUE(winning);
        const auto* const number = winning->FindInChildren<stage::Text>();
        // Some squares have no number to show while they blink. They are skipped, but must still
        // have the blinking part.
        if (!number || !number->GetObject().IsActiveInHierarchy()) continue;
        EXPECT_EQ(number->GetText(), std::to_string(square->Data()->Number)) << square->Position();
    }
}

// Some numbers are wrapped in another one. That one comes off first, and the square isn't daubed until both are called.
TEST_F(CardKindsTest, WrappedSquaresNeedTwoNumbers) {
    Begin(15);
    const auto squares = Board()->GetCard(1)->SquareControllers();
    const auto wrapped =
        std::ranges::find_if(squares, [](const auto& square) { return square->Data()->IsLayeredNumber; });
    ASSERT_NE(wrapped, squares.end());
    // Refers to the live data, so the check of `IsDaub` after the first press sees the current
    // value and not a copy.
    const SquareData& square = *(*wrapped)->Data();
    // The square is named after the inner number even while the outer one covers it. Both presses
    // therefore use the same name.
    const std::string name = "1:" + std::to_string(square.Number), outside = std::to_string(square.LayerNumber);
    EXPECT_EQ(CompareWithScreen({{name + "/Wrapper/Text", outside}, {name + "/Number/Text", ""}}), "");
    // Only the outer number is out, so this press may take off the wrapper and nothing more.
    _round->CallBall(square.LayerNumber);
    _game.Press(name);
    _game.Pass(0.5);
    EXPECT_EQ(
        CompareWithScreen({{name + "/Wrapper/Text", ""}, {name + "/Number/Text", std::to_string(square.Number)}}), "");
    EXPECT_FALSE(square.IsDaub);
    _round->CallBall(square.Number);
    _game.Press(name);
    _game.Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{name + "/Corn/Salted", "cards/popcorn"}, {name + "/Number/Text", ""}}), "");
}

// The marker of a burst point shows the charge that the server has reported last. It replays its entrance animation
// with each ball, and must then still show the same charge.
TEST_F(CardKindsTest, BurstPointsFollowTheServersReports) {
    Begin(15, [](pellavo::PurchaseCardsResponse& purchase) {
        auto& pot = *purchase.mutable_cards(0)->mutable_burstpoints(0);
        pot.set_triggerlimited(true);
        pot.set_despawnafterball(75);
    });
    const auto card = Board()->GetCard(1);
    const auto pot = card->GetBurstPoint(card->Data()->BurstPoints().begin()->first);
    ASSERT_TRUE(pot && pot->View());
    auto& animator = *pot->View()->GetObject().Find<stage::Animator>();
    SoundRecorder sounds(_game);
    int appeared = 0;
    const auto appearances = animator.OnStateEntered.Subscribe([&](const auto&) { ++appeared; });
    // The pot bursts at 6. It is then empty again, unless the server has removed it.
    constexpr struct {
        float value;
        bool triggered, despawned;
        const char *state, *sound;
    } Reports[] = {
        {1, false, false, "Empty", ""},
        {2, false, false, "Little", "sfx_Game_pot_fills"},
        {2.5f, false, false, "Little", ""},
        {4, false, false, "Half", "sfx_Game_pot_fills"},
        {6, true, false, "Empty", "sfx_Game_pot_bursts"},
        {1.6f, false, false, "Little", "sfx_Game_pot_fills"},
        {9, true, true, "Burst", "sfx_Game_pot_bursts"},
        {9, true, true, "Burst", "sfx_Game_pot_bursts"},
    };
    // The reports reach the same pot one after the other. A sound is heard when the pot fills to a
    // new stage: 2 gives one, 2.5 stays at the same stage and is silent, and 4 gives one again. At
    // 6 it bursts and is empty, so 1.6 fills it anew. The last two reports remove the pot, and the
    // repeated one must change nothing.
    for (const auto& step : Reports) {
        pellavo::SharedBonus_BurstPoint report;
        report.set_value(step.value);
        report.set_triggered(step.triggered);
        report.set_despawned(step.despawned);
        int completed = 0;
        // Throws away what was heard since the last step, such as sounds of the ball.
        sounds.Take();
        pot->Trigger([] { return stage::Vector3(); }, report, [&](bool) { ++completed; });
        _game.Pass(1);
        EXPECT_EQ(CompareWithScreen({{"PopcornPot(Clone)/Corn", ""}}), "") << "the flying corn has arrived";
        std::string heard;
        for (const SoundRecorder::Effect& effect : sounds.Take())
            if (effect.name.starts_with("sfx_Game_pot")) heard += effect.name;
        EXPECT_EQ(heard, step.sound) << step.value;
        // The callback has to come exactly once, even for a report that changes nothing to see.
        EXPECT_EQ(completed, 1) << step.value;
        EXPECT_EQ(animator.CurrentState().Name, step.state) << step.value;
        // Set to zero right before the ball, so that only the replayed entrance counts, and not
        // the states entered by the report. A removed pot must not appear again.
        appeared = 0;
        _round->CallNextBall();
        _game.Pass(1);
        EXPECT_EQ(appeared, step.despawned ? 0 : 1) << step.value;
        EXPECT_EQ(animator.CurrentState().Name, step.state) << step.value;
    }
}

TEST_F(CardKindsTest, SquaresBesidePotsAreGoldAfterAShuffle) {
    Begin(15);
    const auto card = Board()->GetCard(1);
    const auto expectGoldAroundPots = [&] {
        for (const auto& square : card->SquareControllers()) {
            const GridCell cell = SquarePositionUtils::ConvertToGrid(*card->Data(), square->Position());
            // A pot colours its own square and the ones around it, including the diagonal ones.
            // The pots are read from the data at each call, so the same check serves before and
            // after the shuffle.
            const bool isNear = std::ranges::any_of(card->Data()->BurstPoints(), [&](const auto& pot) {
                const GridCell place = SquarePositionUtils::ConvertToGrid(*card->Data(), pot.first);
                return std::abs(place.x - cell.x) <= 1 && std::abs(place.y - cell.y) <= 1;
            });
            const stage::Color color = square->View()->GetObject().Find<stage::Image>()->GetColor();
            // Gold is recognized by its low share of blue. Both directions are checked: squares
            // away from a pot must not be gold.
            EXPECT_EQ(color.b < 0.9f, isNear) << square->Position();
        }
    };
    expectGoldAroundPots();
    // Every column turns by two rows, so the squares next to the pots are different ones
    // afterwards.
    Game::GetFeature<BoardFeature>()->Shuffle(1, {{"1", 2}, {"2", 2}, {"3", 2}, {"4", 2}, {"5", 2}});
    card->Shuffle();
    _game.Pass(3);
    expectGoldAroundPots();
    _game.CheckScreen("pots-shuffled");
}

// In some rooms, a card that completes a certain group of squares is closed.
TEST_F(CardKindsTest, DisqualifiedCardIsClosed) {
    Begin(13);
    const auto pattern = Game::GetFeature<BingoFeature>()->Pattern<RandomPattern>();
    pellavo::GameContent content;
    *content.mutable_patterns() = Game::GetFeature<GameContentFeature>()->GameContent().patterns();
    for (auto& changed : *content.mutable_patterns())
        for (auto& group : *changed.mutable_groups()) group.set_disqualify(true);
    // Builds the pattern of the existing card again from the changed content. This has to happen
    // before the first daub, or the groups in play wouldn't disqualify the card.
    pattern->CreateData(*Game::GetFeature<BoardFeature>()->Data(), content);
    for (const auto& place : pattern->Cards().at(1).begin()->second.Positions) Daub(place.Position);
    // Completing the group doesn't close the card yet. The mark is still visible, and only the
    // press on the bingo button closes it.
    EXPECT_EQ(CompareWithScreen({{"Content/Blocked", ""}, {"Winning/Mark", "cell"}}), "");
    _game.Press("Bingo 1");
    _game.Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{"Content/Blocked", "option"}, {"Winning/Mark", ""}}), "");
    for (const auto& [position, square] : Game::GetFeature<BoardFeature>()->FindCard(1)->Squares()) {
        if (square->IsDaubOrFree()) continue;
        // The ball is called first, so that a refusal can't come from a number that isn't out. One
        // open square is enough.
        _round->CallBall(square->Number);
        EXPECT_FALSE(Game::GetFeature<DaubFeature>()->CanDaub(1, position)) << "a closed card takes no daubs";
        break;
    }
}

// If a pot's spark didn't leave out daubed squares, it would run over them for three seconds.
TEST_F(CardKindsTest, PotSparkSkipsDaubedSquares) {
    Begin(15, [](auto& purchase) { purchase.mutable_cards(0)->mutable_shadow_card()->set_collectibleid(101201); });
    const auto card = Board()->GetCard(1)->Data();
    DaubFeature::ChargedBurstPoints points;
    auto& report = *points.Add();
    // Turns a position into the column and row of the protocol, which both begin at 0. With five
    // rows, 19 becomes x 3 and y 3.
    const auto place = [&](int position, pellavo::SharedCardPosition& told) {
        const int rows = card->Rows;
        told.set_card(1);
        told.set_x((position - 1) / rows);
        told.set_y((position - 1) % rows);
    };
    place(card->BurstPoints().begin()->first, *report.mutable_position());
    // The only two squares that are still open when the spark sets out. They are neighbours in
    // column 4.
    constexpr int First = 19, Open = 20;
    for (int position = 1; position <= Open; ++position) {
        if (card->FindSquare(position)->Number == 0) continue;
        // The report names these squares, too, but they are already daubed in the data. The spark
        // has to pass over them and visit only the two open ones.
        if (position < Open && position != First) card->FindSquare(position)->SetDaub();
        auto& bonus = *report.add_triggeredbonuses();
        bonus.set_effect("daubs");
        place(position, *bonus.mutable_position());
    }
    Game::GetFeature<DaubFeature>()->OnBurstPointsTriggered.Raise(1, Open, points);
    const double burst = _game.network->Now();
    std::vector<DaubBonusAppearView*> sparks;
    // Fills `sparks` as a side effect, so the two views are at hand after the wait. The second one
    // must start at the first square and not at the pot.
    const auto flyOn = [&] {
        sparks = stage::Get<stage::Scene>().Root().FindAllInChildren<DaubBonusAppearView>();
        return sparks.size() == 2;
    };
    _game.WaitUntil(flyOn, "the spark to reach the second square");
    const stage::RectTransform& first = *Board()->GetSquare(1, First)->View()->GetRect();
    EXPECT_TRUE(first.LocalRect().Contains(first.PointToLocal(sparks[1]->GetTransform().Position()).XY()))
        << "the spark flies on from the first square";
    _game.WaitUntil([&] { return !Shown(Open, "Number"); }, "the last daub");
    EXPECT_LT(_game.network->Now(), burst + 2);
    EXPECT_EQ(CompareWithScreen({{"Corn/Caramel", "cards/popcorn"}, {"Corn/Salted", ""},
                  {"Pot/PopcornPot(Clone)/Pot", "cards/pot-0"}, {"BurstPoints/PopcornPot(Clone)/Pot", ""}}),
        "")
        << "the pot is back on its square";
}

TEST(TokenPieces, JoinWhenTheRecipeIsComplete) {
    const TokenPieces::Recipe recipe{{"shell", 1}, {"pearl", 2}};
    const struct {
        // Both numbers count pieces, not what the pieces are worth: one piece can stand for
        // several pearls.
        std::vector<TokenPieces::Piece> pieces;
        std::size_t joined, left;
    } Cases[] = {
        {{{"shell"}, {"pearl"}}, 0, 2},
        {{{"shell"}, {"shell"}, {"pearl"}, {"pearl"}}, 3, 1},
        {{{"pearl", 2}, {"shell"}}, 2, 0},
        {{{"coral"}, {"pearl", 5}, {"shell"}}, 2, 1},
    };
    // One shell and one pearl lack a pearl, so nothing is taken. With two of each, three pieces
    // join and a shell is left. A piece worth two pearls fills that part of the recipe alone, and
    // one worth five is taken whole. The coral isn't in the recipe and stays.
    for (const auto& c : Cases) {
        TokenPieces pieces;
        for (const auto& piece : c.pieces) pieces.Add(piece);
        EXPECT_EQ(pieces.TakeWhole(recipe).size(), c.joined) << c.pieces.size();
        EXPECT_EQ(pieces.Count(), c.left) << c.pieces.size();
    }
}

// Tokens count as soon as they are daubed. Those of the room's minigame stop counting once the player has enough for
// it, others count without a limit.
TEST_F(CardKindsTest, TokensCountWhenTheyAreDaubed) {
    // The index in `tokens` is the position minus 1, and an empty name leaves its square alone.
    // The bonus must be on the square before the daub, because that is when it is counted. Returns
    // the totals of the round so far, not only those of this call.
    const auto daubTokens = [&](const std::vector<std::string>& tokens) {
        const auto card = Board()->GetCard(1)->Data();
        for (std::size_t i = 0; i < tokens.size(); ++i) {
            if (tokens[i].empty()) continue;
            card->FindSquare(static_cast<int>(i) + 1)
                ->AddBonus({.Effect = BonusEffectType::minigameTokens, .Amount = 15, .Id = tokens[i]});
            Daub(static_cast<int>(i) + 1);
        }
        return Game::GetFeature<BoardFeature>()->Data()->AmountByRoundSquareTokenId();
    };
    Begin(1);
    daubTokens({"shell"});
    // Has to follow the daub directly, while the token is still on its way to its target.
    EXPECT_EQ(CompareFlight(_game, "TokenFlight(Clone)", Board()->GetSquare(1, 1)->View()->GetObject(),
                  Game::GetFeature<TokenTargets>()->Find("shell")->Place->GetObject()),
        "");
    const std::map<std::string, int> some{{"shell", 15}, {"label", 45}};
    EXPECT_EQ(daubTokens({"", "label", "label", "label"}), some);
    // The player lacked 20 shells. The first token brought 15, and the next one makes 30, which is
    // enough, so the last two add nothing. Counting them all would give 60.
    const std::map<std::string, int> full{{"shell", 30}, {"label", 45}};
    EXPECT_EQ(daubTokens({"", "", "", "", "shell", "shell", "shell"}), full) << "the player had 20 of 40 tokens";
}

TEST(CardShuffle, ColumnsStopAtWholeRows) {
    stage::Stage stage{{.drivenClocks = true}};
    const auto& shuffle = stage::Object::Create("Card").Add<CardShuffleAnimView>();
    for (const int rows : {10, 11, 14}) {
        // Before the start, the column hasn't turned at all. From the end of the animation on, it
        // has turned by exactly its number of rows, so it stops in line with the card.
        EXPECT_EQ(shuffle.Turned(-1, rows), 0);
        EXPECT_NEAR(shuffle.Turned(shuffle.Length(), rows), rows, 1e-4);
        EXPECT_NEAR(shuffle.Turned(100, rows), rows, 1e-4);
        // The column first swings back a little, which makes the value negative.
        float before = shuffle.Turned(0.1f, rows);
        EXPECT_LT(before, 0);
        // From there on it may only go forward. The exchange returns the value of the step before
        // and stores the present one for the next. The first step compares the value at 0.1 with
        // itself, so equality has to be allowed.
        for (float seconds = 0.1f; seconds <= 0.7f; seconds += 0.05f)
            EXPECT_GE(shuffle.Turned(seconds, rows), std::exchange(before, shuffle.Turned(seconds, rows)));
    }
}

}  // namespace
}  // namespace Engine
