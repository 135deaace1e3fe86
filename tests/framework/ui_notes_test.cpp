// Notes that look for a place where they hide nothing.
#include "framework/ui/popups/popup_service.h"
#include "stage/screen/surface.h"
#include "tests/framework/ui_fixture.h"

namespace Foundation {
namespace {

// Puts things on the screen, shows a note above them, and measures where the note settles. Show()
// fills the fixture's canvas, while ShowNote() builds a separate canvas and leaves the note's
// rectangle in `_place`, which FromTop() and the tests read, so ShowNote() must run first. A test
// that shows several screens has to destroy both parts in between.
class FreePlaceTest : public CanvasTest {
protected:
    // What is on the screen, as the part of a template.
    void Show(const std::string& what) {
        // An empty text is allowed and gives a screen without children. The screen must be the
        // canvas's first child, as the tests later remove it with Child(0).
        stage::ParseTemplate(R"({ "rect": "stretch", "children": [)" + what + "] }", "screen")->Instantiate(&_canvas);
    }
    // At the upper edge, as all are.
    void ShowNote() {
        stage::Object& layer = stage::Object::Create("notes");
        auto& canvas = layer.Add<stage::Canvas>();
        canvas.SetSortingOrder(10);
        // Left alone, the note covers 24 to 174 units below the upper edge, in the middle. The
        // things that the tests place 60 units below the edge are therefore in its way.
        const auto note = stage::ParseTemplate(R"({ "name": "Place",
            "rect": { "anchor": "top", "pivot": [0.5, 1], "size": [800, 150], "margin": { "top": 24 } },
            "FreePlace": { "_note": "Note" }, "children": [{ "name": "Note", "rect": "stretch", "Image": {} }] })",
            "note");
        _place = note->Instantiate(&layer).GetRect();
        // Half a second gives the note time to look around and move.
        Step(1.0 / 60, 30);
    }
    // The distance between the upper edges of the screen and the note. It grows as the note moves
    // down, because the y axis points up.
    float FromTop() const {
        const stage::RectTransform& screen = *_place->GetObject().Parent()->GetRect();
        return screen.LocalRect().Max().y - _place->BoundsIn(screen).Max().y;
    }

    stage::Ref<stage::RectTransform> _place;
};

// The same as the upper margin in ShowNote().
constexpr float AtTheTop = 24;

TEST_F(FreePlaceTest, HidesNothingThatIsReadOrLookedAt) {
    const struct {
        const char* what;
        const char* screen;
        bool moves;
    } Cases[] = {
        {"nothing", "", false},
        {"a title",
            R"({ "rect": { "anchor": "top", "size": [500, 100], "margin": { "top": 60 } }, "Text": { "_text": "Mail" } })",
            true},
        {"an invisible one",
            R"({ "rect": { "anchor": "top", "size": [500, 100], "margin": { "top": 60 } }, "Text": { "_text": "Mail", "_color": "#FFFFFF00", "_catchesPointer": false } })",
            false},
        {"a prize", R"({ "rect": { "anchor": "top", "size": [200, 200], "margin": { "top": 60 } }, "Image": {} })",
            true},
        {"a coin that flies by",
            R"({ "rect": { "anchor": "top", "size": [80, 80], "margin": { "top": 60 } }, "Image": {} })", false},
        {"a button without words",
            R"({ "rect": { "anchor": "top", "size": [100, 100], "margin": { "top": 60 } }, "Image": {}, "Button": {} })",
            true},
        {"what has been scrolled away",
            R"({ "rect": { "anchor": "bottom stretch", "height": 300 }, "Mask": {}, "children": [
            { "rect": { "anchor": "top", "size": [500, 100], "position": [0, 500] }, "Text": { "_text": "A letter" } }] })",
            false},
        {"a screen below a popup's shade",
            R"({ "rect": { "anchor": "top", "size": [500, 100], "margin": { "top": 60 } }, "Text": { "_text": "Mail" } },
            { "rect": "stretch", "Image": { "_color": "#000000A0" } })",
            false},
    };
    for (const auto& [what, screen, moves] : Cases) {
        Show(screen);
        ShowNote();
        // The title ends at 60 + 100 = 160, so a note further down leaves it readable. The prize
        // reaches down to 260; for it, the check shows merely that the note has moved. The coin,
        // 80 wide, is small enough to be covered, whereas a button of 100 is not.
        if (moves) EXPECT_GT(FromTop(), 160) << what;
        else EXPECT_NEAR(FromTop(), AtTheTop, 1) << what;
        // Removes the note's canvas and then the screen, so that the next case starts with neither
        // and Child(0) is its own screen.
        _place->GetObject().Parent()->Destroy();
        _canvas.Child(0)->Destroy();
        Step();
    }
}

TEST_F(FreePlaceTest, WhereWordsAreEverywhereATitleStaysFree) {
    std::string screen =
        R"({ "rect": { "anchor": "top stretch", "height": 200 }, "Image": { "_type": "Sliced" }, "KeptFree": {} })";
    // The lines are 60 high and begin every 100 units, so the gaps of 40 cannot hold a note 150
    // high. It has to cover some words, but not the header in the upper 200 units.
    for (int line = 2; line < 12; ++line)
        screen += R"(, { "rect": { "anchor": "top stretch", "height": 60, "margin": { "top": )" +
                  std::to_string(line * 100) + R"( } }, "Text": { "_text": "A letter" } })";
    Show(screen);
    ShowNote();
    EXPECT_GE(FromTop(), 200);
}

// A screen full of words leaves a strip at its lower edge, just high enough.
TEST_F(FreePlaceTest, ReachesTheLowerEdge) {
    // The free strip is 170 high and the note 150, which leaves 20 units to spare. A search in
    // coarse steps could miss it.
    Show(
        R"({ "rect": { "anchor": "stretch", "margin": { "bottom": 170 } }, "KeptFree": {}, "Image": { "_type": "Sliced" } })");
    ShowNote();
    const stage::RectTransform& screen = *_place->GetObject().Parent()->GetRect();
    EXPECT_LE(_place->BoundsIn(screen).Max().y, screen.LocalRect().y + 170);
}

TEST_F(FreePlaceTest, StaysOnAScreenThatIsTurned) {
    auto& surface = stage::Get<stage::Surface>();
    surface.Resize(1080, 2400);
    Show(R"({ "rect": { "anchor": "stretch", "margin": { "bottom": 400 } }, "NeverCovered": {} })");
    ShowNote();
    // On the tall screen the note has gone to the lowest 400 units. That distance from the top may
    // lie below the edge of the wide screen, so the note has to look again.
    surface.Resize(2400, 1080);
    Step(1.0 / 60, 30);
    const stage::RectTransform& screen = *_place->GetObject().Parent()->GetRect();
    EXPECT_GE(_place->BoundsIn(screen).y, screen.LocalRect().y);
}

TEST_F(FreePlaceTest, MakesRoomForWhatComesLater) {
    const std::string title =
        R"({ "rect": { "anchor": "top", "size": [500, 100], "margin": { "top": 60 } }, "Text": { "_text": "Mail" } })";
    ShowNote();
    Show(title);
    // The title appears when the note is half a second old. The note must move away and stay
    // visible.
    Step(1.0 / 60, 60);
    EXPECT_GT(FromTop(), 160) << "nobody has read it yet";
    EXPECT_GT(_place->LocalScale().x, 0);

    _place->GetObject().Parent()->Destroy();
    _canvas.Child(0)->Destroy();
    Step();
    ShowNote();
    // This note is one and a half seconds old when the title appears. That age is the difference
    // from the first half of the test, and now the note shrinks to nothing instead of moving.
    Step(1.0 / 60, 60);
    Show(title);
    Step(1.0 / 60, 60);
    EXPECT_EQ(_place->LocalScale().x, 0) << "it was read, and goes";
}

}  // namespace
}  // namespace Foundation
