// Strips that scroll by pages, and long lists that reuse a few views.
#include "framework/ui/lists/pooled_list.h"
#include "framework/ui/lists/scroll_strip.h"
#include "framework/ui/lists/strip_controllers.h"
#include "stage/screen/surface.h"
#include "stage/system/random.h"
#include "tests/framework/ui_fixture.h"

namespace Foundation {

// Checks scroll strips and pooled lists by changing them, letting frames pass with Step(), and
// comparing the outcome with numbers worked out from fixed sizes. ListsTest builds strips from a
// template and feeds them finger and wheel input, and LongListsTest extends it with the lists
// described in LongLists. Postcards store the number they were last given and rows expose theirs
// through Data(), so a test can tell what a reused view shows. The random tests work out for
// themselves which slots or rows must be visible, then look for exactly those among the active
// views.
class TestPostcard final : public ScrollItemSimple {
public:
    // The data must hold exactly an int. std::any_cast throws std::bad_any_cast for other types,
    // even for a long, so the tests fill their vectors from int counters.
    void SetData(const std::any& data) override { Room = std::any_cast<int>(data); }
    // -1 means that no data has arrived yet, as the rooms in these tests are numbered from 0.
    int Room = -1;
    STAGE_DESCRIBE(TestPostcard, (ScrollItemSimple))
};
STAGE_REGISTER(TestPostcard);

class TestRow final : public BaseView<const int> {
    STAGE_DESCRIBE(TestRow, (BaseView<const int>))
};
using Rows = PooledLayoutController<const int, TestRow>;
class TestRows final : public Rows {
    STAGE_DESCRIBE(TestRows, (Rows))
};
using Grid = PooledGridController<const int, TestRow>;
class TestGrid final : public Grid {
    STAGE_DESCRIBE(TestGrid, (Grid))
};
// LongLists and MakeList() write these class names into templates as text, so renaming a class
// means changing those strings too.
STAGE_REGISTER(TestRow);
STAGE_REGISTER(TestRows);
STAGE_REGISTER(TestGrid);

namespace {

using Numbers = std::vector<std::shared_ptr<const int>>;
// CountTo(3, 1000) holds 1000, 1001 and 1002, and a count of 0 gives an empty list. Each number
// has its own shared pointer, which is what a test passes to Remove() to pick one element.
Numbers CountTo(int count, int from = 0) {
    Numbers numbers;
    for (int i = 0; i < count; ++i) numbers.push_back(std::make_shared<const int>(from + i));
    return numbers;
}

// Slot k of a strip covers 225k to 225k + 200 of the content, and its centre is at 225k + 100. The
// content position is 0 at the start and falls as the strip scrolls forward, so at position x the
// view shows the range from -x to -x + 500. The numbers in the strip tests follow from this.
class ListsTest : public CanvasTest {
protected:
    // Creates a strip that is 500 wide. Its slots are 200 wide and 25 apart.
    ScrollRectExtended& MakeStrip(const std::string& fields = "") {
        // The text in `fields` lands behind the last field of ScrollRectExtended, so it must begin
        // with a comma. The content is anchored and pivoted at its left edge, which makes its
        // position the plain scroll distance, with a minus sign.
        return Make<ScrollRectExtended>(R"({ "rect": { "size": [500, 300] }, "Image": { "_catchesPointer": true },
            "ScrollRectExtended": { "_content": "Content", "_buttonNext": "Next", "_buttonBack": "Back")" +
                                        fields + R"( }, "children": [
            { "name": "Content", "rect": { "anchor": "left", "pivot": [0, 0.5], "size": [500, 300] } },
            { "name": "Next", "Button": {} }, { "name": "Back", "Button": {} }] })");
    }
    // The postcards become children of the content and are returned in the order of creation. A
    // test passes them to SettingUpScroll(), which gives them their slots.
    static ScrollRectExtended::Items AddItems(ScrollRectExtended& strip, int count) {
        ScrollRectExtended::Items items;
        for (int i = 0; i < count; ++i) {
            stage::Object& item = stage::Object::Create("postcard " + std::to_string(i), &strip.Content()->GetObject());
            // Anchored to the left edge, a postcard has an x that counts from the start of the
            // content. That makes it comparable with GetItemPositionByIndex().
            item.GetRect()->SetAnchors({0, 0.5f}, {0, 0.5f});
            item.GetRect()->SetSize({200, 300});
            items.emplace_back(&item.Add<TestPostcard>());
        }
        return items;
    }
    // This bypasses input and velocity. Tests that look at postcards call Step() afterwards, so
    // that the strip can hand them to the new slots first.
    static void MoveTo(ScrollRectExtended& strip, float position) {
        strip.Content()->SetAnchoredPosition({position, 0});
    }
    // `by` is measured in the widget's own units and converted to screen points, so a drag of -90
    // means 90 units of the strip whatever the canvas scale. The touch takes one frame to begin,
    // `frames` to move and one to end.
    void Drag(const stage::Component& widget, stage::Vector2 by, int frames = 6) {
        const stage::Vector2 from = stage::Camera::WorldToScreen(widget.GetTransform().Position());
        const stage::Vector2 to = stage::Camera::WorldToScreen(widget.GetTransform().PointToWorld(by));
        auto& input = stage::Get<stage::Input>();
        input.FeedTouch(1, stage::TouchPhase::Began, from);
        Step();
        // Counting from 1 to `frames` makes the last move arrive exactly at `to`. With 6 frames
        // and a way of -90, the finger moves 15 units per frame. `frames` must be at least 1, or
        // the finger would leave the start only when it is lifted.
        for (int i = 1; i <= frames; ++i) {
            input.FeedTouch(
                1, stage::TouchPhase::Moved, from + (to - from) * (static_cast<float>(i) / static_cast<float>(frames)));
            Step();
        }
        input.FeedTouch(1, stage::TouchPhase::Ended, to);
        Step();
    }
    void TurnWheel(const stage::Component& widget, stage::Vector2 notches) {
        // The pointer goes to the widget and a frame passes before the wheel turns, so that the
        // notches reach this widget.
        stage::Get<stage::Input>().FeedMouseMove(stage::Camera::WorldToScreen(widget.GetTransform().Position()));
        Step();
        stage::Get<stage::Input>().FeedWheel(notches);
        Step();
    }
};

TEST_F(ListsTest, StripsComputeTheirVisibleSlots) {
    ScrollRectExtended& strip = MakeStrip();
    // The gap after the last slot does not count: 3 * 225 - 25 = 650. One slot needs 200 and none
    // needs nothing, but the content is never smaller than the view, hence 500 for both.
    for (const auto& [count, size] : {std::pair{3, 650.0f}, {1, 500.0f}, {0, 500.0f}}) {
        strip.SetContentSizeByCount(count);
        EXPECT_EQ(strip.ContentSize(), size) << count;
    }
    // The expected index is that of the first slot whose centre is at or behind the position. Slot
    // 0 has its centre at 100, so 100 gives 0 and 101 already gives 1. Slot 1 has its centre at
    // 325, so 330 gives 2. Slots before the start count down: slot -1 has its centre at -125, so
    // -120 gives 0 and -130 gives -1.
    for (const auto& [position, index] : {std::pair{100.0f, 0}, {101.0f, 1}, {330.0f, 2}, {-120.0f, 0}, {-130.0f, -1}})
        EXPECT_EQ(strip.GetIndexByItemPosition(position), index) << position;

    // The second strip differs in one field, so the same positions show how that field changes the
    // last visible index.
    ScrollRectExtended& whole = MakeStrip(R"(, "_snapToFullItemSize": true)");
    struct Case {
        float position;
        int min, max, wholeMax;
    };
    // A slot counts as visible when its centre is in view. At -100 the view shows 100 to 600,
    // which just includes the centres of slot 0 (100) and slot 2 (550); at -101 slot 0 drops out.
    // With whole items the last slot must also end in view: slot 2 ends at 650, so slot 1 is the
    // last. At 130 the view shows -130 to 370, and slot 1 has its centre at 325 but ends at 425.
    for (const auto& [position, min, max, wholeMax] :
        {Case{0, 0, 1, 1}, {-100, 0, 2, 1}, {-101, 1, 2, 1}, {130, -1, 1, 0}}) {
        MoveTo(strip, position);
        MoveTo(whole, position);
        EXPECT_EQ(strip.GetMinVisibleIndex(), min) << position;
        EXPECT_EQ(strip.GetMaxVisibleIndex(), max) << position;
        EXPECT_EQ(whole.GetMaxVisibleIndex(), wholeMax) << position;
    }
    // An `_itemSize` of 1 must be reported as one error.
    MakeStrip(R"(, "_itemSize": 1)");
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(ListsTest, ScrollButtonsHideAtTheEnds) {
    ScrollRectExtended& strip = MakeStrip();
    const auto next = strip.GetObject().Child("Next"), back = strip.GetObject().Child("Back");
    int shown = 0;
    const auto counting = strip.OnScrollButtonShown.Subscribe([&] { ++shown; });
    // Setting up twice in a row checks that the second call starts afresh: the Next button is
    // announced once more, not twice more.
    strip.SettingUpScroll(6, true);
    strip.SettingUpScroll(6, true);
    EXPECT_TRUE(next->IsActive() && !back->IsActive());
    EXPECT_EQ(shown, 2) << "once for each setup";

    // At the start, slot 1 is the last one with its centre in view. The press brings in slot 2,
    // which ends at 650, so the content moves to 500 - 650 = -150.
    Press(*next->Find<stage::Button>());
    Step(0.1, 5);
    EXPECT_EQ(strip.ContentPosition(), -150) << "one press scrolls one page, until the third item is whole";
    EXPECT_TRUE(next->IsActive() && back->IsActive());
    // No frame passes between the two presses, so both start from -150 and aim at slot 3, which
    // ends at 875: 500 - 875 = -375. Were they added up, the strip would go on to -600.
    Press(*next->Find<stage::Button>());
    Press(*next->Find<stage::Button>());
    Step(0.1, 5);
    EXPECT_EQ(strip.ContentPosition(), -375) << "the second press counts from the current position";
    // Two presses reach -600 and then -825, which is the end, as six slots are 1325 long. The
    // third press must change nothing.
    for (int i = 0; i < 3; ++i) {
        Press(*next->Find<stage::Button>());
        Step(0.1, 5);
    }
    EXPECT_EQ(strip.ContentPosition(), -825);
    EXPECT_TRUE(!next->IsActive() && back->IsActive());
    // At -825 the view begins at 825. The centre of slot 3, at 775, is hidden, so slot 4 is the
    // first visible one. Going back shows slot 3 from its beginning at 675.
    Press(*back->Find<stage::Button>());
    Step(0.1, 5);
    EXPECT_EQ(strip.ContentPosition(), -675) << "the first visible item is whole";
}

TEST_F(ListsTest, PagesSnapToWholeItems) {
    ScrollRectExtended& strip = MakeStrip(R"(, "_snapToFullItemSize": true)");
    strip.SettingUpScroll(20, true);
    // In this mode one step is 200, the width of an item without its gap, so the positions are
    // multiples of 200 and not of 225.
    for (const float end : {-200.0f, -400.0f, -600.0f}) {
        strip.TweenFrontOn(1);
        Step(0.1, 5);
        EXPECT_EQ(strip.ContentPosition(), end);
    }
    strip.TweenBackOn(2);
    Step(0.1, 5);
    EXPECT_EQ(strip.ContentPosition(), -200);
    // Fifty steps would lead far past the end. Twenty slots are 4475 long, so the strip must stop
    // at 500 - 4475 = -3975.
    strip.TweenFrontOn(50);
    Step(0.1, 5);
    EXPECT_EQ(strip.ContentPosition(), 500 - strip.ContentSize()) << "scrolling stops at the end";
}

TEST_F(ListsTest, StripsSnapToAnItem) {
    ScrollRectExtended& strip = MakeStrip(R"(, "_enableSnapping": true)");
    strip.SettingUpScroll(20, true);
    // The strip is at rest when a slot begins at the left edge of the view or ends at its right
    // edge. At -225 slot 1 begins on the left; at -150 slot 2, from 450 to 650, ends on the right.
    // The small tolerance absorbs rounding errors of the animation.
    const auto isAtRest = [&] {
        const float begin = -strip.ContentPosition(), end = begin + 500;
        const auto fits = [](float distance) { return std::abs(distance - 225 * std::round(distance / 225)) < 0.01f; };
        return fits(begin) || fits(end - 200);
    };
    // The ways are short and long, in both directions, and no multiples of 225, so the drag alone
    // does not lead to a resting place. Six seconds leave time for the strip to run out and snap.
    for (const float way : {-90.0f, -330.0f, 60.0f, -700.0f, 240.0f}) {
        Drag(strip, {way, 0});
        Step(0.1, 60);
        EXPECT_TRUE(isAtRest()) << "after a drag of " << way << " the strip stops at " << strip.ContentPosition();
    }
    const float before = strip.ContentPosition();
    TurnWheel(strip, {0, -1});
    Step(0.1, 5);
    EXPECT_LT(strip.ContentPosition(), before - 50) << "the wheel scrolls by pages";
    EXPECT_TRUE(isAtRest());

    // Only a tenth of a second passes, so the touch arrives while the strip is still on its way
    // between two slots. A drag by nothing with one move is a mere tap.
    strip.TweenFrontOn(4);
    Step(0.05, 2);
    Drag(strip, {0, 0}, 1);
    EXPECT_FALSE(isAtRest()) << "a touch stops the strip";
    Step(0.1, 5);
    EXPECT_TRUE(isAtRest()) << "the strip goes on to the nearest item";

    strip.SetDraggable(false);
    // Three seconds pass after the input, so a late movement from leftover velocity or snapping
    // would show too.
    const float held = strip.ContentPosition();
    Drag(strip, {-300, 0});
    TurnWheel(strip, {0, -1});
    Step(0.1, 30);
    EXPECT_EQ(strip.ContentPosition(), held) << "neither finger nor wheel may move the strip";
}

TEST_F(ListsTest, PostcardsAreReusedForManyRooms) {
    ScrollRectExtended& strip = MakeStrip();
    const auto items = AddItems(strip, 15);
    std::vector<std::any> rooms;
    for (int i = 0; i < 50; ++i) rooms.emplace_back(i);
    // There are fewer postcards than rooms, so slots have to share them. The strip is infinite
    // here: slot numbers go on in both directions while the rooms repeat.
    strip.SettingUpScroll(items, rooms, true, 3);
    // Finds the room by slot and skips inactive postcards, because a hidden one may still carry an
    // old index. The result is -1 if no postcard occupies the slot.
    const auto roomAt = [&](int index) {
        for (const auto& item : items)
            if (item->Index() == index && item->GetObject().IsActive()) return static_cast<TestPostcard&>(*item).Room;
        return -1;
    };
    EXPECT_EQ(roomAt(-1), 49) << "the last room comes before the first";
    EXPECT_EQ(roomAt(0), 0);
    // Slot 14 is now at the left edge and slot 0 is far behind. The first postcard has moved on by
    // the number of postcards, from slot 0 to slot 15.
    MoveTo(strip, -225 * 14);
    Step();
    EXPECT_EQ(roomAt(15), 15);
    EXPECT_EQ(items[0]->Index(), 15) << "postcards are reused";
    // The distance is 225,011,025, where floats are 16 apart, so the content really lands one unit
    // off, at 225,011,024. Slot 1,000,049 shows room 49, the remainder after division by 50.
    MoveTo(strip, -225.0f * 1'000'049);
    Step();
    EXPECT_EQ(roomAt(1'000'049), 49) << "even after a long jump";

    std::string clicked;
    const auto listening = strip.OnClick.Subscribe(
        [&](ScrollItemSimple& item) { clicked += std::to_string(static_cast<TestPostcard&>(item).Room) + " "; });
    rooms.resize(2);
    // The same postcards are set up a second time. The click below then shows whether the strip
    // listens to them twice, and slot 2 shows whether postcards left without a room are hidden.
    strip.SettingUpScroll(items, rooms, false, 3);
    MoveTo(strip, 0);
    Step();
    EXPECT_EQ(roomAt(1), 1);
    EXPECT_EQ(roomAt(2), -1) << "two rooms need two postcards";
    items[0]->OnClick.Raise(*items[0]);
    EXPECT_EQ(clicked, std::to_string(static_cast<TestPostcard&>(*items[0]).Room) + " ")
        << "a click is reported only once";
}

// Six postcards are enough for the widest view: 640 units can touch at most four slots, since a
// fifth would need more than 4 * 225 - 200 = 700.
TEST_F(ListsTest, RandomScrollingShowsTheRightPostcards) {
    auto& random = stage::Get<stage::Random>();
    for (const bool isInfinite : {true, false}) {
        ScrollRectExtended& strip = MakeStrip(R"(, "_enableSnapping": true)");
        const auto items = AddItems(strip, 6);
        int rooms = 0;
        const auto setUp = [&] {
            // Few rooms matter as much as many. With one or two rooms an infinite strip shows the
            // same room in several slots at once, so postcards have to be told apart by slot.
            rooms = random.Range(1, 30);
            std::vector<std::any> data;
            for (int i = 0; i < rooms; ++i) data.emplace_back(i);
            strip.SettingUpScroll(items, std::move(data), isInfinite, 1);
        };
        setUp();
        for (int step = 0; step < 300; ++step) {
            switch (random.Range(0, 5)) {
                case 0: strip.SetVelocity({random.Range(-9000.0f, 9000.0f), 0}); break;
                // Factor -1 scrolls forward, 0 returns to the start, and 1, which is possible just
                // for infinite strips, leads before the first slot.
                case 1:
                    MoveTo(strip, random.Range(-1, isInfinite ? 2 : 1) *
                                      random.Range(0.0f, strip.ContentSize() - strip.ScrollSize()));
                    break;
                case 2: strip.GetRect()->SetWidth(random.Range(200.0f, 640.0f)); break;
                case 3: strip.TweenFrontOn(random.Range(-3, 4)); break;
                default: setUp();
            }
            Step(1.0 / 60, random.Range(1, 4));
            const float begin = -strip.ContentPosition(), end = begin + strip.ScrollSize();
            // The loop starts with the slot whose 225 units contain the left edge. If the view
            // begins in the gap behind that slot, the slot itself is out of sight and is skipped
            // below.
            for (int slot = static_cast<int>(std::floor(begin / 225)); static_cast<float>(slot) * 225 < end; ++slot) {
                const bool exists = isInfinite || (slot >= 0 && slot < rooms);
                if (static_cast<float>(slot) * 225 + 200 <= begin) continue;
                int seen = 0;
                for (const auto& item : items) {
                    if (!item->GetObject().IsActive() || item->Index() != slot) continue;
                    ++seen;
                    // Adding `rooms` before the second remainder keeps the result from being
                    // negative. With 5 rooms, slot -1 gives -1, then 4, the last room.
                    ASSERT_EQ(static_cast<TestPostcard&>(*item).Room, (slot % rooms + rooms) % rooms)
                        << "step " << step;
                    ASSERT_NEAR(item->GetRect()->AnchoredPosition().x, strip.GetItemPositionByIndex(slot), 0.1f);
                }
                // Two postcards in one slot are as wrong as none. Outside a finite strip there
                // must be none, even when it has been pulled past its ends.
                ASSERT_EQ(seen, exists ? 1 : 0) << "step " << step << ", slot " << slot << " of " << rooms;
            }
        }
    }
}

TEST_F(ListsTest, SinglePostcardStaysNearTheView) {
    ScrollRectExtended& strip = MakeStrip();
    const auto items = AddItems(strip, 1);
    strip.SettingUpScroll(items, true, 1);
    for (const float position : {-100.0f, -900.0f, 2000.0f, 0.0f}) {
        MoveTo(strip, position);
        Step();
        // This is the postcard's centre as seen from the left edge of the view. It may be up to
        // 425 outside the 500 wide view on either side, which is a slot and its gap plus another
        // slot.
        const float place = items[0]->GetRect()->AnchoredPosition().x + position;
        EXPECT_TRUE(place > -425 && place < 925) << "the postcard stays close at " << position << ": " << place;
    }
}

// A list that is 500 long. Its rows are 100 long and 10 apart.
struct LongList {
    // The name appears in failure messages, to tell which of the lists has failed.
    const char* name;
    bool isVertical;
    const char* component;
    // One member of a JSON object without its outer braces, as MakeList() puts it beside the
    // "rect" of the content.
    const char* layout;
    // The number of elements side by side. 0 means as many as fit.
    int across;
};
// Each list has 24 units of padding before its first line and 8 behind its last one. Line k
// therefore begins at 24 + 110k, and n lines make the content 110n - 10 + 32 long.
constexpr LongList LongLists[] = {
    {"column", true, "TestRows", R"("ColumnLayout": { "_spacing": 10, "_padding": { "Top": 24, "Bottom": 8 } })", 1},
    {"row", false, "TestRows", R"("RowLayout": { "_spacing": 10, "_padding": { "Left": 24, "Right": 8 } })", 1},
    {"grid", true, "TestGrid",
        R"("GridLayout": { "_spacing": [10, 10], "_constraint": "FixedColumns", "_constraintCount": 3,
                        "_padding": { "Top": 24, "Bottom": 8 } })",
        3},
    {"sideways grid", false, "TestGrid",
        R"("GridLayout": { "_spacing": [10, 10], "_constraint": "FixedRows", "_constraintCount": 2,
                        "_padding": { "Left": 24, "Right": 8 } })",
        2},
    {"grid that fits", true, "TestGrid",
        R"("GridLayout": { "_spacing": [10, 10], "_padding": { "Top": 24, "Bottom": 8 } })", 0},
};

class LongListsTest : public ListsTest {
protected:
    // T must be the class that `kind.component` names, as the template creates the component by
    // that name.
    template <class T>
    T& MakeList(const LongList& kind) {
        // The content stretches across the scrolling direction, so it changes its width or height
        // with the list. The grid that fits depends on this to get a new number of columns.
        const std::string axes = kind.isVertical ? "" : R"("_horizontal": true, "_vertical": false, )";
        const std::string content = kind.isVertical ? R"("anchor": "top stretch", "pivot": [0.5, 1])"
                                                    : R"("anchor": "left stretch", "pivot": [0, 0.5])";
        // The pieces of text break off inside a key, right after an opening quote, so that the
        // component's name completes it.
        return Make<T>(R"({ "rect": { "size": [500, 500] }, "Image": {}, "ScrollView": { )" + axes +
                       R"("_content": "Content" }, ")" + kind.component +
                       R"(": { "ScrollRect": ".", "Template": "Row" }, "children": [
            { "name": "Row", "rect": { "size": [100, 100] }, "TestRow": {} },
            { "name": "Content", "rect": { )" +
                       content + " }, " + kind.layout + " }] }");
    }
};

TEST_F(LongListsTest, OnlyVisibleRowsHaveViews) {
    auto& list = MakeList<TestRows>(LongLists[0]);
    const auto first = [&] { return *list.ActiveElements().front()->Data(); };
    int made = 0;
    list.OnNewElement = [&](TestRow&) { ++made; };
    list.Initialize(CountTo(100));
    EXPECT_EQ(list.ScrollRect->Content()->Height(), 100 * 110 - 10 + 24 + 8);
    // Five rows are visible at the start, but a view 500 long can touch six, for example when it
    // begins near the end of a row. Six views are therefore made at once and no more later.
    EXPECT_EQ(list.ActiveElements().size(), 6u);
    // Row 9 covers 1014 to 1114, so at 1024 it is the first one in sight. At 1134 row 9 is gone
    // and row 10 is first, still with the view that was second before.
    list.ScrollRect->Content()->SetAnchoredPosition({0, 1024});
    Step();
    EXPECT_EQ(first(), 9);
    const auto kept = list.ActiveElements()[1];
    list.ScrollRect->Content()->SetAnchoredPosition({0, 1134});
    Step();
    EXPECT_EQ(list.ActiveElements()[0], kept) << "a view whose row stays visible is kept";
    // Only rows 95 to 99 touch the view at the end, but six views stay in use. There are no rows
    // behind 99, so the spare one shows row 94.
    list.ScrollRect->SetVerticalPosition(0);
    EXPECT_EQ(first(), 94);
    EXPECT_EQ(made, 6) << "each view is announced once";

    // The content shrinks from 11022 to 5522 units, so the old position lies past the new end. The
    // last six of 50 rows begin with number 44.
    list.Replace(CountTo(50, 1000));
    EXPECT_EQ(first(), 1044) << "a shorter list ends with its last row";
    list.Replace(CountTo(50, 2000));
    EXPECT_EQ(first(), 2044) << "new data must keep the scroll position";
    list.Initialize(CountTo(50, 3000));
    EXPECT_EQ(first(), 3000) << "a new list begins at its first row";
    // Keeps hold of the view of number 3001 before its row is removed. Afterwards the next row,
    // 3002, must take the second place.
    const auto gone = list.ActiveElements()[1];
    list.Remove(list.Data()[1]);
    EXPECT_EQ(*list.ActiveElements()[1]->Data(), 3002);
    EXPECT_FALSE(gone->GetObject().IsActive()) << "the view is hidden, not destroyed: a finger may still touch it";
    list.Clear();
    EXPECT_TRUE(list.ActiveElements().empty());
    list.Add(std::make_shared<const int>(7));
    EXPECT_EQ(first(), 7);
}

TEST_F(LongListsTest, RotationKeepsTheScrolledRow) {
    auto& list = MakeList<TestGrid>(LongLists[4]);
    list.Initialize(CountTo(90));
    stage::RectTransform& content = *list.ScrollRect->Content();
    content.SetAnchoredPosition({0, 24 + 110 * 10});
    for (const auto& [width, line] : {std::pair{500, 10}, {390, 13}, {250, 20}, {700, 6}, {390, 13}, {500, 10}}) {
        list.ScrollRect->GetRect()->SetWidth(static_cast<float>(width));
        Step();
        EXPECT_NEAR(content.AnchoredPosition().y, 24 + 110 * line, 0.1f) << width;
    }
    // If a list has been scrolled to its end and then gets taller, empty space appears at the end until the list
    // rearranges its rows.
    list.ScrollRect->SetVerticalPosition(0);
    list.ScrollRect->GetRect()->SetSize({250, 700});
    Step(0.02, 30);
    EXPECT_NEAR(content.AnchoredPosition().y, 24 + 110 * 36, 0.1f) << "the list must not slide on";
    // The height of the list may change one frame later than its width.
    list.ScrollRect->GetRect()->SetWidth(700);
    Step();
    list.ScrollRect->GetRect()->SetHeight(300);
    Step();
    EXPECT_NEAR(content.AnchoredPosition().y, 24 + 110 * 12, 0.1f);
    // At the large size, all rows fit, so the list moves to its start. Back at the small size, it must return to its
    // old position.
    list.ResetPosition();
    list.Replace(CountTo(12));
    const auto turn = [&](float size, float place) {
        list.ScrollRect->GetRect()->SetSize({size, size});
        Step(0.02, 30);
        EXPECT_NEAR(content.AnchoredPosition().y, place, 0.1f) << size;
    };
    turn(250, 0);
    content.SetAnchoredPosition({0, 24 + 110 * 2});
    Step();
    turn(500, 0);
    turn(250, 24 + 110 * 2);
    turn(500, 0);
    list.ResetPosition();
    turn(250, 0);
}

// Scrolls, changes and resizes the list at random. It must always show its rows in order and without gaps, and never
// create more views than at first.
template <class TList>
void PlayWithList(TList& list, const LongList& kind, const std::function<void()>& step) {
    auto& random = stage::Get<stage::Random>();
    const auto axis = kind.isVertical ? stage::Axis::Vertical : stage::Axis::Horizontal;
    stage::ScrollView& scroll = *list.ScrollRect;
    const auto views = [&] { return scroll.Content()->GetObject().template FindAllInChildren<TestRow>().size(); };
    list.Initialize(CountTo(200));
    // The list has its largest size here and later sizes stay between 150 and 500, so this number
    // of views must suffice for the whole run.
    const std::size_t most = views();
    int next = 1000;
    for (int i = 0; i < 300; ++i) {
        // The upper bound is exclusive, so `place` is a valid index for RemoveAt(). An empty list
        // gives 0, where Insert() can still add.
        const int count = list.TotalElementsCount(), place = random.Range(0, std::max(count, 1));
        const int action = random.Range(0, 7);
        const char* const actions[] = {"flick", "jump", "insert", "remove", "replace", "resize", "clear"};
        switch (action) {
            case 0: scroll.SetVelocity({random.Range(-9000.0f, 9000.0f), random.Range(-9000.0f, 9000.0f)}); break;
            case 1: scroll.SetNormalizedPosition({random.Range(0.0f, 1.0f), random.Range(0.0f, 1.0f)}); break;
            case 2: list.Insert(place, std::make_shared<const int>(next++)); break;
            case 3:
                if (count > 0) list.RemoveAt(place);
                break;
            // Each replacement begins a thousand higher, so a view that still shows old data
            // cannot match by chance.
            case 4: list.Replace(CountTo(random.Range(0, 200), next += 1000)); break;
            case 5: {
                const float size = random.Range(150.0f, 500.0f);
                scroll.GetRect()->SetSize({size, size});
                break;
            }
            default:
                // Clearing at every chance would leave the list empty too often. In the other
                // steps this action just lets frames pass.
                if (i % 10 == 0) list.Clear();
        }
        for (int frames = random.Range(1, 4); frames > 0; --frames) step();

        const std::string when = std::string(kind.name) + ", step " + std::to_string(i) + ": " + actions[action];
        ASSERT_LE(views(), most) << when;
        // The last column needs no gap behind it, hence the 10: a width of 500 gives 510 / 110 = 4
        // columns, and 150 gives 1.
        const int cells = kind.across > 0 ? kind.across : (static_cast<int>(scroll.Content()->Width()) + 10) / 110;
        const int lines = (list.TotalElementsCount() + cells - 1) / cells;
        // An empty list keeps its 32 units of padding. Without the maximum, 0 lines would count as
        // -10.
        ASSERT_NEAR(Along(scroll.Content()->Size(), axis), std::max(110 * lines - 10, 0) + 32, 0.1f) << when;
        std::map<int, int> seen;
        for (const auto& view : list.ActiveElements()) {
            const stage::Rect place = view->GetRect()->BoundsIn(*scroll.Content());
            // The y axis points up, so vertical distances are measured down from the upper edge,
            // and horizontal ones from the left edge.
            const float along = kind.isVertical ? scroll.Content()->LocalRect().Max().y - place.Max().y
                                                : place.x - scroll.Content()->LocalRect().x;
            const float across = kind.isVertical ? place.x - scroll.Content()->LocalRect().x
                                                 : scroll.Content()->LocalRect().Max().y - place.Max().y;
            // Rounding finds the nearest line, and the check below demands that the view is
            // exactly there. A view between two lines fails.
            const int line = static_cast<int>(std::lround((along - 24) / 110));
            ASSERT_NEAR(along, 24 + 110 * static_cast<float>(line), 0.1f) << when;
            const int column = kind.across == 1 ? 0 : static_cast<int>(std::lround(across / 110));
            // emplace() refuses a cell that is already taken, so two views on top of each other
            // are noticed.
            ASSERT_TRUE(seen.emplace(line * cells + column, *view->Data()).second) << when;
        }
        const stage::Rect window = scroll.Viewport().LocalRect(),
                          content = scroll.Content()->BoundsIn(*scroll.GetRect());
        // The length of content that lies before the visible window. It is negative when the
        // content has been pulled past its start.
        const float hidden = kind.isVertical ? content.Max().y - window.Max().y : window.x - content.x;
        for (int row = 0; row < list.TotalElementsCount(); ++row) {
            const float begin = 24 + 110 * static_cast<float>(row / cells) - hidden;
            // Rows outside the window may or may not have a view. Whatever touches the window must
            // have one, with the right number.
            if (begin + 100 <= 0 || begin >= Along(window.Size(), axis)) continue;
            // This check has to come first, because seen[row] would add a missing row with the
            // number 0.
            ASSERT_TRUE(seen.contains(row)) << when << ", row " << row << " is missing";
            ASSERT_EQ(seen[row], *list.Data()[static_cast<std::size_t>(row)]) << when;
        }
    }
}

TEST_F(LongListsTest, RandomChangesShowTheRightRows) {
    for (const LongList& kind : LongLists) {
        // A failed assertion ends just that call of PlayWithList(), so the remaining kinds of
        // lists are still tried.
        if (kind.across == 1) PlayWithList(MakeList<TestRows>(kind), kind, [this] { Step(); });
        else PlayWithList(MakeList<TestGrid>(kind), kind, [this] { Step(); });
    }
}

}  // namespace
}  // namespace Foundation
