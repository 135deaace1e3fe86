// Strips that page, and long lists that few views serve.
#include "framework/ui/lists/scroll_strip.h"
#include "framework/ui/lists/strip_controllers.h"
#include "stage/assets/template.h"
#include "stage/screen/canvas.h"
#include "stage/screen/surface.h"
#include "stage/system/random.h"
#include "tests/framework/ui_fixture.h"

namespace Foundation {

// A postcard that remembers what it shows.
class TestPostcard final : public ScrollItemSimple {
public:
    void SetData(const std::any& data) override { Room = std::any_cast<int>(data); }
    int Room = -1;
    BOOST_DESCRIBE_CLASS(TestPostcard, (ScrollItemSimple), (), (), ())
};
STAGE_REGISTER(TestPostcard);

namespace {

class ListsTest : public UiTest {
protected:
    ListsTest() {
        stage::Get<stage::Pointers>();
        _canvas.Add<stage::Canvas>();
    }
    template <class T>
    T& Make(const std::string& text) {
        return *stage::ParseTemplate(text, "list")->Instantiate(&_canvas).FindInChildren<T>();
    }
    // 200 wide slots, 25 apart, seen through a window of 500.
    ScrollRectExtended& MakeStrip(const std::string& fields = "") {
        return Make<ScrollRectExtended>(R"({ "rect": { "size": [500, 300] }, "Image": {},
            "ScrollRectExtended": { "_content": "Content", "_buttonNext": "Next", "_buttonBack": "Back")" +
                                        fields + R"( }, "children": [
            { "name": "Content", "rect": { "anchor": "left", "pivot": [0, 0.5], "size": [500, 300] } },
            { "name": "Next", "Button": {} }, { "name": "Back", "Button": {} }] })");
    }
    static ScrollRectExtended::Items AddItems(ScrollRectExtended& strip, int count) {
        ScrollRectExtended::Items items;
        for (int i = 0; i < count; ++i) {
            stage::Object& item = stage::Object::Create("postcard " + std::to_string(i), &strip.Content()->GetObject());
            item.GetRect()->SetAnchors({0, 0.5f}, {0, 0.5f});
            item.GetRect()->SetSize({200, 300});
            items.emplace_back(&item.Add<TestPostcard>());
        }
        return items;
    }
    static void MoveTo(ScrollRectExtended& strip, float position) {
        strip.Content()->SetAnchoredPosition({position, 0});
    }
    void Drag(const stage::Component& widget, stage::Vector2 by, int frames = 6) {
        const stage::Vector2 from = stage::Camera::WorldToScreen(widget.GetTransform().Position());
        const stage::Vector2 to = stage::Camera::WorldToScreen(widget.GetTransform().PointToWorld(by));
        auto& input = stage::Get<stage::Input>();
        input.FeedTouch(1, stage::TouchPhase::Began, from);
        Step();
        for (int i = 1; i <= frames; ++i) {
            input.FeedTouch(1, stage::TouchPhase::Moved,
                            from + (to - from) * (static_cast<float>(i) / static_cast<float>(frames)));
            Step();
        }
        input.FeedTouch(1, stage::TouchPhase::Ended, to);
        Step();
    }
    void TurnWheel(const stage::Component& widget, stage::Vector2 notches) {
        stage::Get<stage::Input>().FeedMouseMove(stage::Camera::WorldToScreen(widget.GetTransform().Position()));
        Step();
        stage::Get<stage::Input>().FeedWheel(notches);
        Step();
    }

    stage::Object& _canvas = stage::Object::Create("canvas");
};

TEST_F(ListsTest, StripsKnowTheirSlots) {
    ScrollRectExtended& strip = MakeStrip();
    for (const auto& [count, size] : {std::pair{3, 650.0f}, {1, 500.0f}, {0, 500.0f}}) {
        strip.SetContentSizeByCount(count);
        EXPECT_EQ(strip.ContentSize(), size) << count;
    }
    for (const auto& [position, index] : {std::pair{100.0f, 0}, {101.0f, 1}, {330.0f, 2}, {-120.0f, 0}, {-130.0f, -1}})
        EXPECT_EQ(strip.GetIndexByItemPosition(position), index) << position;

    ScrollRectExtended& whole = MakeStrip(R"(, "_snapToFullItemSize": true)");
    struct Case {
        float position;
        int min, max, wholeMax;
    };
    for (const auto& [position, min, max, wholeMax] :
         {Case{0, 0, 1, 1}, {-100, 0, 2, 1}, {-101, 1, 2, 1}, {130, -1, 1, 0}}) {
        MoveTo(strip, position);
        MoveTo(whole, position);
        EXPECT_EQ(strip.GetMinVisibleIndex(), min) << position;
        EXPECT_EQ(strip.GetMaxVisibleIndex(), max) << position;
        EXPECT_EQ(whole.GetMaxVisibleIndex(), wholeMax) << position;
    }
    MakeStrip(R"(, "_itemSize": 1)");
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(ListsTest, ButtonsTurnTheWayThatIsLeft) {
    ScrollRectExtended& strip = MakeStrip();
    const auto next = strip.GetObject().Child("Next"), back = strip.GetObject().Child("Back");
    int shown = 0;
    const auto counting = strip.OnScrollButtonShown.Subscribe([&] { ++shown; });
    strip.SettingUpScroll(6, true);
    strip.SettingUpScroll(6, true);
    EXPECT_TRUE(next->IsActive() && !back->IsActive());
    EXPECT_EQ(shown, 2) << "once for each time it was set up";

    Press(*next->Find<stage::Button>());
    Step(0.1, 5);
    EXPECT_EQ(strip.ContentPosition(), -150) << "the third one is whole now: one press turns one page";
    EXPECT_TRUE(next->IsActive() && back->IsActive());
    Press(*next->Find<stage::Button>());
    Press(*next->Find<stage::Button>());
    Step(0.1, 5);
    EXPECT_EQ(strip.ContentPosition(), -600) << "the second press counts from where the first one leads";
    for (int i = 0; i < 3; ++i) Press(*next->Find<stage::Button>());
    Step(0.1, 5);
    EXPECT_EQ(strip.ContentPosition(), -825);
    EXPECT_TRUE(!next->IsActive() && back->IsActive());
    Press(*back->Find<stage::Button>());
    Step(0.1, 5);
    EXPECT_EQ(strip.ContentPosition(), -675) << "the first item in view is whole";
}

TEST_F(ListsTest, PagesOfWholeItemsBeginWithOne) {
    ScrollRectExtended& strip = MakeStrip(R"(, "_snapToFullItemSize": true)");
    strip.SettingUpScroll(20, true);
    for (const float end : {-225.0f, -450.0f, -675.0f}) {
        strip.TweenFrontOn(1);
        Step(0.1, 5);
        EXPECT_EQ(strip.ContentPosition(), end);
    }
    strip.TweenBackOn(2);
    Step(0.1, 5);
    EXPECT_EQ(strip.ContentPosition(), -225);
    strip.TweenFrontOn(50);
    Step(0.1, 5);
    EXPECT_EQ(strip.ContentPosition(), 500 - strip.ContentSize()) << "the end is the end";
}

TEST_F(ListsTest, StripsComeToRestAtAnItem) {
    ScrollRectExtended& strip = MakeStrip(R"(, "_enableSnapping": true)");
    strip.SettingUpScroll(20, true);
    const auto isAtRest = [&] {
        const float begin = -strip.ContentPosition(), end = begin + 500;
        const auto fits = [](float distance) { return std::abs(distance - 225 * std::round(distance / 225)) < 0.01f; };
        return fits(begin) || fits(end - 200);
    };
    for (const float way : {-90.0f, -330.0f, 60.0f, -700.0f, 240.0f}) {
        Drag(strip, {way, 0});
        Step(0.1, 60);
        EXPECT_TRUE(isAtRest()) << "after a drag of " << way << " it rests at " << strip.ContentPosition();
    }
    const float before = strip.ContentPosition();
    TurnWheel(strip, {0, -1});
    Step(0.1, 5);
    EXPECT_LT(strip.ContentPosition(), before - 50) << "the wheel turns pages";
    EXPECT_TRUE(isAtRest());

    strip.TweenFrontOn(4);
    Step(0.05, 2);
    Drag(strip, {0, 0}, 1);
    EXPECT_FALSE(isAtRest()) << "a touch stops it";
    Step(0.1, 5);
    EXPECT_TRUE(isAtRest()) << "and lets it go on to the nearest item";

    strip.SetDraggable(false);
    const float held = strip.ContentPosition();
    Drag(strip, {-300, 0});
    TurnWheel(strip, {0, -1});
    Step(0.1, 30);
    EXPECT_EQ(strip.ContentPosition(), held) << "neither finger nor wheel move what can't be dragged";
}

TEST_F(ListsTest, FewPostcardsServeManyRooms) {
    ScrollRectExtended& strip = MakeStrip();
    const auto items = AddItems(strip, 15);
    std::vector<std::any> rooms;
    for (int i = 0; i < 50; ++i) rooms.emplace_back(i);
    strip.SettingUpScroll(items, rooms, true, 3);
    const auto roomAt = [&](int index) {
        for (const auto& item : items)
            if (item->Index() == index && item->GetObject().IsActive()) return static_cast<TestPostcard&>(*item).Room;
        return -1;
    };
    EXPECT_EQ(roomAt(-1), 49) << "before the first comes the last";
    EXPECT_EQ(roomAt(0), 0);
    MoveTo(strip, -225 * 14);
    Step();
    EXPECT_EQ(roomAt(15), 15);
    EXPECT_EQ(items[0]->Index(), 15) << "the postcards go round";
    MoveTo(strip, -225 * 1'000'049);
    Step();
    EXPECT_EQ(roomAt(1'000'049), 49) << "however far it jumped";

    std::string clicked;
    const auto listening = strip.OnClick.Subscribe(
        [&](ScrollItemSimple& item) { clicked += std::to_string(static_cast<TestPostcard&>(item).Room) + " "; });
    rooms.resize(2);
    strip.SettingUpScroll(items, rooms, false, 3);
    MoveTo(strip, 0);
    Step();
    EXPECT_EQ(roomAt(1), 1);
    EXPECT_EQ(roomAt(2), -1) << "two rooms are two postcards";
    items[0]->OnClick.Raise(*items[0]);
    EXPECT_EQ(clicked, std::to_string(static_cast<TestPostcard&>(*items[0]).Room) + " ") << "once";
}

TEST_F(ListsTest, OnePostcardJumpsAhead) {
    ScrollRectExtended& strip = MakeStrip();
    const auto items = AddItems(strip, 1);
    strip.SettingUpScroll(items, true, 1);
    for (const float position : {-100.0f, -900.0f, 2000.0f, 0.0f}) {
        MoveTo(strip, position);
        Step();
        const float place = items[0]->GetRect()->AnchoredPosition().x + position;
        EXPECT_TRUE(place > -425 && place < 925) << "it stays close at " << position << ": " << place;
    }
}

}  // namespace
}  // namespace Foundation
