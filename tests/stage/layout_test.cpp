/*
 * Builds small trees of rectangles, lets layouts arrange them and compares the places and sizes
 * with numbers worked out by hand. The tests change a size, a setting or the children and then
 * step the loop, which brings the layouts up to date, or call Rebuild to get the result without a
 * step. Places are measured from the upper left corner of the parent with y pointing down,
 * although the scene's own y points up.
 */
#include "stage/widgets/layout.h"

#include <gtest/gtest.h>

#include "stage/assets/template.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "stage/widgets/flow_layout.h"

namespace {

using namespace stage;

class LayoutTest : public testing::Test {
protected:
    static RectTransform& Box(Object& parent, Vector2 size) {
        RectTransform& box = *Object::Create("box", &parent).GetRect();
        box.SetSize(size);
        return box;
    }
    // The upper left corner and the size of a child, measured from the upper left corner of its parent.
    static Rect PlaceOf(const RectTransform& child) {
        // The child must have a parent with a rectangle, as neither pointer is checked.
        const Rect area = child.GetObject().Parent()->GetRect()->LocalRect();
        const Rect own = child.LocalRect();
        const Vector2 at = child.LocalPosition().XY() + own.Min();
        // The distance from the top is the parent's upper edge minus the child's upper edge. In a
        // parent that reaches from -50 to 50, a child 50 high with its lower edge at -25 has its
        // upper edge at 25, which gives 50 - 25 = 25.
        return {at.x - area.x, area.y + area.height - at.y - own.height, own.width, own.height};
    }

    Stage _stage{{.drivenClocks = true}};
    Object& _panel = Object::Create("panel");
};

TEST_F(LayoutTest, RowsPlaceAndStretchTheirChildren) {
    _panel.GetRect()->SetSize({500, 100});
    auto& row = _panel.Add<RowLayout>();
    row.SetPadding({.Left = 10, .Right = 10});
    row.SetSpacing(20);
    row.SetChildAlignment(Alignment::MiddleCenter);
    const RectTransform &a = Box(_panel, {100, 50}), &hidden = Box(_panel, {100, 50}), &b = Box(_panel, {60, 30});
    hidden.GetObject().SetActive(false);

    Get<Loop>().Step();
    // The padding leaves 480 of the 500 units. The two visible boxes and one gap take 100 + 20 +
    // 60 = 180, so the row starts at 10 + (480 - 180) / 2 = 160, and the second box at 160 + 100 +
    // 20 = 280. The hidden box takes neither room nor a gap.
    EXPECT_EQ(PlaceOf(a), (Rect{160, 25, 100, 50}));
    EXPECT_EQ(PlaceOf(b), (Rect{280, 35, 60, 30}));

    row.SetControlsChildSize(true, true);
    row.SetExpandsChildren(true, true);
    Get<Loop>().Step();
    // Without the gap, 460 units are left for two children, so each gets 230, and the second
    // starts at 10 + 230 + 20 = 260.
    EXPECT_EQ(PlaceOf(a), (Rect{10, 0, 230, 100}));
    EXPECT_EQ(PlaceOf(b), (Rect{260, 0, 230, 100}));

    hidden.GetObject().SetActive(true);
    Get<Loop>().Step();
    // Three children have two gaps between them, so 480 - 40 = 440 units are shared by three.
    EXPECT_NEAR(PlaceOf(b).width, 440.0f / 3, 0.01f) << "a child that appears must get its share";

    row.SetEnabled(false);
    const Rect before = PlaceOf(a);
    _panel.GetRect()->SetSize({900, 100});
    Get<Loop>().Step();
    EXPECT_EQ(PlaceOf(a).width, before.width) << "a disabled layout must not move its children";
}

TEST_F(LayoutTest, RowBecomesAColumnOnUprightScreens) {
    Object& panel = ParseTemplate(R"({ "rect": { "size": [200, 100] }, "RowLayout": { "_turnsWithScreen": true },
        "children": [{ "rect": { "size": [50, 20] } }, { "rect": { "size": [50, 20] } }] })",
        "panel")
                        ->Instantiate();
    const RectTransform& second = *panel.Child(1)->GetRect();
    // The screen is wide, then upright, then wide again, so the way back is tested, too. The
    // second child starts where the first one ends: at x = 50 in the row and at y = 20 in the
    // column.
    for (const auto& [screen, place] : {std::pair{Vector2{1000, 500}, Rect{50, 0, 50, 20}},
             {{500, 1000}, {0, 20, 50, 20}}, {{1000, 500}, {50, 0, 50, 20}}}) {
        Get<Surface>().Resize(static_cast<int>(screen.x), static_cast<int>(screen.y));
        Get<Loop>().Step();
        EXPECT_EQ(PlaceOf(second), place) << screen.x;
    }
}

// A copy that is made on an upright phone must also keep its place for wide screens: the phone may be turned later.
TEST_F(LayoutTest, CopiesMadeOnANarrowScreenKeepTheirWidePlace) {
    Get<Surface>().Resize(500, 1000);
    Object& screen = ParseTemplate(R"({ "Canvas": {}, "CanvasScaler": { "_turnsWithScreen": true }, "children": [
        { "name": "Below", "active": false, "rect": { "anchor": "bottom", "size": [80, 40] } },
        { "rect": { "anchor": "top", "size": [50, 20] }, "NarrowPlace": { "_place": "Below" } }] })",
        "screen")
                         ->Instantiate();
    Get<Loop>().Step();
    // The original has the narrow size, 80 by 40, at this moment. If the copy took that for its
    // wide size, it would not become 50 by 20 when the screen turns.
    const RectTransform& copy = *screen.Child(1)->Clone(&screen).GetRect();
    for (const auto& [width, height] : {std::pair{500, 1000}, {1000, 500}, {500, 1000}}) {
        Get<Surface>().Resize(width, height);
        Get<Loop>().Step();
        EXPECT_EQ(copy.Size(), width < height ? Vector2(80, 40) : Vector2(50, 20)) << width;
    }
}

TEST_F(LayoutTest, RowWithFewItemsIsEnlarged) {
    Object& panel =
        ParseTemplate(R"({ "rect": { "size": [400, 200] }, "children": [{ "rect": "stretch", "RowLayout": {},
        "FittedScale": { "_maxScale": 3 }, "children": [{ "rect": { "size": [80, 50] } }] }] })",
            "panel")
            ->Instantiate();
    const RectTransform& row = *panel.Child(0)->GetRect();
    // The scale is the room divided by the width of the items: 400 / 160 = 2.5 for two, 400 / 400
    // = 1 for five and 400 / 800 = 0.5 for ten. A single item could grow 4 times before it reaches
    // the height of 200, but the maximum is 3.
    for (const auto& [count, scale] : {std::pair{1, 3.0f}, {2, 2.5f}, {5, 1.0f}, {10, 0.5f}}) {
        while (static_cast<int>(panel.Child(0)->ChildCount()) < count) Box(*panel.Child(0), {80, 50});
        for (int frame = 0; frame < 3; ++frame) Get<Loop>().Step();
        EXPECT_FLOAT_EQ(row.LocalScale().x, scale) << count;
        // The row's own width must shrink as its scale grows: at a scale of 2.5 it is 160.
        EXPECT_NEAR(row.Width() * scale, 400, 0.1f) << "the row must fill its parent";
    }
}

// The line through the price has a scale of its own. It still has to be as long as the price, plus the overhang at both
// ends.
TEST_F(LayoutTest, StrikeLineIsAsLongAsItsPrice) {
    Object& price = ParseTemplate(R"({ "rect": { "size": [400, 60] }, "Text": { "_wraps": false }, "children": [
        { "rect": { "size": [150, 5], "scale": 0.5 }, "StrikeLine": { "_overhang": 5 } }] })",
        "price")
                        ->Instantiate();
    auto& text = *price.Find<Text>();
    for (const char* const amount : {"2", "12,500", "A price that is wider than its room"}) {
        text.SetText(amount);
        Get<Loop>().Step();
        // The line has a scale of 0.5, so half of its width is the length seen in the parent. A
        // price that is too wide counts as the 400 units of its room, and the overhang of 5 at
        // both ends adds 10.
        EXPECT_FLOAT_EQ(price.Child(0)->GetRect()->Width() / 2, std::min(text.PreferredWidth(), 400.0f) + 10) << amount;
    }
}

TEST_F(LayoutTest, GridsWrapTheirCells) {
    struct Case {
        GridConstraint constraint;
        int count;
        Rect last;
    };
    // The fifth cell tells how the grid wraps. Four cells with gaps take 230 of 235 units, so the
    // flexible grid puts the fifth in a second row, at y = 60. With two columns it is in the third
    // row, at y = 120. With one row it is at x = 4 * 60 = 240, even though that is outside the
    // panel.
    for (const Case& c :
        {Case{GridConstraint::Flexible, 0, {0, 60, 50, 50}}, Case{GridConstraint::FixedColumns, 2, {0, 120, 50, 50}},
            Case{GridConstraint::FixedRows, 1, {240, 0, 50, 50}}}) {
        Object& panel = Object::Create("grid");
        panel.GetRect()->SetSize({235, 300});
        auto& grid = panel.Add<GridLayout>();
        grid.SetCellSize({50, 50});
        grid.SetSpacing({10, 10});
        grid.SetConstraint(c.constraint, c.count);
        const RectTransform* last = nullptr;
        // The size of 1 by 1 must not matter, because the grid gives each child the size of a
        // cell.
        for (int i = 0; i < 5; ++i) last = &Box(panel, {1, 1});
        Get<Layouts>().Rebuild(*panel.GetRect());
        EXPECT_EQ(PlaceOf(*last), c.last) << EnumName(c.constraint);
    }
}

TEST_F(LayoutTest, FlowLayoutCentersItsLines) {
    _panel.GetRect()->SetSize({130, 300});
    _panel.Add<FlowLayout>().SetChildAlignment(Alignment::MiddleCenter);
    const auto box = [&](Vector2 size) -> const RectTransform& {
        RectTransform& box = Box(_panel, size);
        box.GetObject().Add<LayoutElement>().SetPreferredSize(size);
        return box;
    };
    const RectTransform& first = box({50, 40});
    box({50, 40});
    const RectTransform& last = box({50, 60});
    Get<Loop>().Step();
    // Two boxes fill 100 of 130 units, and a third doesn't fit. The first line starts at (130 -
    // 100) / 2 = 15 and the second at (130 - 50) / 2 = 40. The lines are 40 and 60 high, so they
    // start at (300 - 100) / 2 = 100.
    EXPECT_EQ(PlaceOf(first), (Rect{15, 100, 50, 40}));
    EXPECT_EQ(PlaceOf(last), (Rect{40, 140, 50, 60}));
    // If there is too little room, the first line must stay visible.
    _panel.GetRect()->SetSize({130, 80});
    Get<Loop>().Step();
    // Centering lines of 100 units in a height of 80 would put the first one at -10.
    EXPECT_EQ(PlaceOf(first).y, 0);
    // Five children are placed as three and two, not as four and one.
    _panel.GetRect()->SetSize({210, 300});
    box({50, 40});
    const RectTransform& fifth = box({50, 40});
    Get<Loop>().Step();
    // Four boxes would fit into 210 units. With three and two, the second line starts at (210 -
    // 100) / 2 = 55, so its second box is at 105. A box alone in its line would be at 80.
    EXPECT_EQ(PlaceOf(fifth).x, 105);
}

TEST_F(LayoutTest, RebuildFitsPanelsToTheirContent) {
    auto& column = _panel.Add<ColumnLayout>();
    column.SetSpacing(-10);
    column.SetControlsChildSize(true, true);
    _panel.Add<ContentSizeFitter>().SetFit(FitMode::Preferred, FitMode::Preferred);
    Object& inner = Object::Create("inner", &_panel);
    inner.Add<RowLayout>().SetPadding({5, 5, 5, 5});
    Box(inner, {200, 40});
    auto& element = Box(_panel, {}).GetObject().Add<LayoutElement>();
    element.SetPreferredSize({120, 60});

    Get<Layouts>().Rebuild(*_panel.GetRect());
    // The inner row needs 200 + 10 by 40 + 10 units with its padding. The column takes the greater
    // width, 210 rather than 120, and the sum of the heights with the negative gap: 50 + 60 - 10 =
    // 100.
    EXPECT_EQ(_panel.GetRect()->Size(), (Vector2{210, 100}));
    element.SetPreferredSize({300, 60});
    Get<Loop>().Step();
    EXPECT_EQ(_panel.GetRect()->Size(), (Vector2{300, 100}));
}

TEST_F(LayoutTest, ResizingTriggersANewLayout) {
    _panel.GetRect()->SetSize({600, 100});
    auto& row = _panel.Add<RowLayout>();
    row.SetControlsChildSize(true, true);
    row.SetExpandsChildren(true, true);
    // Put an object without a layout between two that have one.
    Object& plain = Object::Create("plain", &_panel);
    Object& inner = Object::Create("inner", &plain);
    inner.GetRect()->Stretch();
    auto& column = inner.Add<ColumnLayout>();
    column.SetControlsChildSize(true, true);
    column.SetExpandsChildren(true, true);
    const RectTransform& box = Box(inner, {});
    Get<Loop>().Step();
    // The row gives the new width to "plain". "inner" follows by its anchors and not through a
    // layout, and its column must still notice the change and pass the 300 on to the box.
    _panel.GetRect()->SetSize({300, 100});
    Get<Loop>().Step();
    EXPECT_EQ(PlaceOf(box).width, 300);

    Object& page = Object::Create("page");
    page.GetRect()->SetSize({900, 600});
    Object& label = Object::Create("label", &page);
    // These anchors tie the label to both ends of the page's upper edge, so its width follows the
    // page from 900 to 450. Its height comes from the fitter, which has to measure the text again
    // at the new width.
    label.GetRect()->SetAnchors({0, 1}, {1, 1});
    label.GetRect()->SetSize({900, 0});
    label.Add<Text>().SetText("A word or two about the rules of the house");
    label.Add<ContentSizeFitter>().SetFit(FitMode::None, FitMode::Preferred);
    Get<Loop>().Step();
    const float oneLine = label.GetRect()->Height();
    page.GetRect()->SetWidth(450);
    Get<Loop>().Step();
    EXPECT_EQ(label.GetRect()->Height(), 2 * oneLine) << "narrower text needs more height";
}

}  // namespace
