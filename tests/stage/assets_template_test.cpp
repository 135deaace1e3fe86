/*
 * Checks how hand-written JSON becomes objects: references by name, wired events, error messages
 * and the short form of rectangles. Most tests write a "tower" with Bell components, load it and
 * look at the template or at a copy of it. Bells note their calls in one shared string, which
 * shows which object was called and in what order. Because the loader reports mistakes through the
 * log and carries on, the tests check both the messages and what was loaded in spite of them.
 */
#include "stage/assets/template.h"

#include <gtest/gtest.h>

#include "stage/assets/assets.h"
#include "stage/assets/wired_event.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "tests/stage/assets_fixture.h"

namespace stage {
// Writes a rectangle into the message of a failed comparison.
void PrintTo(const Rect& rect, std::ostream* out) {
    *out << rect.x << ", " << rect.y << ", " << rect.width << " x " << rect.height;
}
}  // namespace stage

namespace {

using namespace stage;

struct Melody : Asset {
    std::string Title;
    std::vector<int> Notes;
    STAGE_DESCRIBE(Melody, (Asset), Title, Notes)
};
STAGE_REGISTER(Melody);

class Bell : public Component {
public:
    int Loudness = 1;
    Ref<Object> Rope;
    std::vector<Ref<Bell>> Others;
    std::shared_ptr<const Melody> Song;
    WiredEvent<> OnRing;
    WiredEvent<std::string> OnSong;

    // Uses the object's name at the time of the call, so renaming an object afterwards shows which
    // one an event really reaches.
    void Ring() { heard += GetObject().Name() + " "; }
    void Sing(const std::string& text) { heard += text + " "; }
    void Answer(const Ref<Bell>& other) { other->Ring(); }
    // Shared by all bells and kept between tests, so it must be cleared before each use.
    static inline std::string heard;

    // The methods are listed along with the fields, so that templates can name them under "call".
    STAGE_DESCRIBE(Bell, (Component), Loudness, Rope, Others, Song, OnRing, OnSong, Ring, Sing, Answer)
};
STAGE_REGISTER(Bell);

namespace east {
// Shares its short name with the Gate in the other namespace, so a template that just says "Gate"
// is ambiguous.
struct Gate : Component {
    STAGE_DESCRIBE(Gate, (Component))
};
STAGE_REGISTER(Gate);
}  // namespace east
namespace west {
struct Gate : Component {
    STAGE_DESCRIBE(Gate, (Component))
};
STAGE_REGISTER(Gate);
}  // namespace west

// No template here contains it, so asking a template for it must fail.
class Deaf : public Component {};

TEST_F(AssetsTest, TemplateReferencesResolveInTheCopy) {
    Write("songs/evening.json", R"({ "class": "Melody", "Title": "Evening", "Notes": [3, 2, 1] })");
    // People write templates by hand, so these may contain comments.
    Write("tower.json", R"({
        // A person writes this.
        "Bell": [{ "Loudness": 5, "Rope": "Low/Rope", "Others": ["Low", "High"] }, { "Loudness": 6, "Rope": ".", "Others": ["Bell"] }],
        "children": [
            { "name": "Low", "Bell": { "Rope": "Rope", "Song": "songs/evening" }, "children": [{ "name": "Rope" }, { "name": "Bell" }] },
            { "name": "Bell", "Bell": {} },
            { "name": "High", "active": false, "Bell": {}, "children": [{ "name": "Rope" }] }
        ]
    })");
    const auto tower = Get<Assets>().Load<Template>("tower");
    ASSERT_TRUE(tower);
    Object& copy = tower->Instantiate(nullptr, {10, 20}, 90);
    EXPECT_EQ(copy.Name(), "tower(Clone)");
    EXPECT_EQ(copy.GetTransform().Position(), Vector3(10, 20));

    const auto bells = copy.FindAll<Bell>();
    // Three children have bells too, but FindAll looks only at the object itself.
    ASSERT_EQ(bells.size(), 2u);
    Object* low = copy.Child("Low");
    EXPECT_EQ(bells[0]->Rope, low->Child("Rope"));
    // High is inactive and must be found all the same.
    EXPECT_EQ(bells[0]->Others, (std::vector<Ref<Bell>>{low->Find<Bell>(), copy.Child("High")->Find<Bell>()}));
    EXPECT_EQ(bells[1]->Rope, &copy);
    EXPECT_EQ(low->Find<Bell>()->Rope, low->Child("Rope")) << "a name means the nearest object";
    EXPECT_EQ(bells[1]->Others, std::vector<Ref<Bell>>{copy.Child("Bell")->Find<Bell>()})
        << "a deeper object of the same name is ignored";
    EXPECT_EQ(low->Find<Bell>()->Song->Title, "Evening");
    EXPECT_FALSE(copy.Child("High")->IsActive());
    EXPECT_TRUE(_log.empty()) << _log.front();
}

TEST_F(AssetsTest, RequestedTypeDecidesTheResult) {
    Write("tower.json", R"({ "Bell": {} })");
    // The file has no "class" key, so the requested type alone makes it a Melody.
    Write("Melody.json", R"({ "Title": "Evening" })");
    const auto tower = Get<Assets>().Load(AssetClassFor<Bell>(), "tower");
    const auto melody = Get<Assets>().Load(AssetClassFor<Melody>(), "Melody");
    Object& parent = Object::Create("parent");

    // With true, a copy is made under the given parent. With false, as below, the result is the
    // template's own component, whose object has no "(Clone)" in its name.
    EXPECT_EQ(AssetAs<Bell>(tower, true, &parent)->GetObject().Path(), "parent/tower(Clone)");
    EXPECT_EQ(AssetAs<Object>(tower)->Name(), "tower(Clone)");
    EXPECT_EQ(AssetAs<Bell>(tower, false)->GetObject().Name(), "tower");
    EXPECT_EQ(AssetAs<Melody>(melody)->Title, "Evening");

    // Counted after the successful requests, so that only objects left by the failing ones could
    // change it.
    const std::size_t count = Get<Scene>().Root().ChildCount();
    EXPECT_FALSE(AssetAs<Deaf>(tower)) << "the template has no such component";
    EXPECT_FALSE(AssetAs<Bell>(melody));
    EXPECT_FALSE(AssetAs<Melody>(tower));
    EXPECT_FALSE(AssetAs<Object>(nullptr));
    EXPECT_EQ(Get<Scene>().Root().ChildCount(), count) << "a failed request must leave no object behind";
}

TEST_F(AssetsTest, WiredEventsCallTheirTargets) {
    // A call without a target goes to the event's own object, and "with" can hold a value or the
    // name of an object. "OnSong" shows that a single call needs no list. "Bell.SetEnabled" names
    // the class, because SetEnabled alone would fit several components.
    Write("tower.json", R"({
        "Bell": {
            "OnRing": [
                { "target": "Low", "call": "Ring" },
                { "target": "High", "call": "Sing", "with": "ding" },
                { "call": "Answer", "with": "High" },
                { "target": "Low", "call": "Hide" },
                { "target": "High", "call": "Bell.SetEnabled", "with": false }
            ],
            "OnSong": { "target": "Low", "call": "Sing" }
        },
        "children": [{ "name": "Low", "Bell": {} }, { "name": "High", "Bell": {} }]
    })");
    Object& original = Get<Assets>().Load<Template>("tower")->Instantiate();
    Object& copy = original.Clone();
    // Renamed after cloning, so the calls can only arrive if the copy holds references to its
    // objects and doesn't look up names again.
    copy.Child("Low")->SetName("Lowest");
    copy.Child("High")->SetName("Highest");
    const Bell& bell = *copy.Find<Bell>();

    Bell::heard.clear();
    bell.OnRing.Raise();
    bell.OnSong.Raise("dong");
    // Low rings, High sings "ding", and Answer makes High ring. Then Low is hidden and High's bell
    // disabled, yet the hidden Low still sings "dong".
    EXPECT_EQ(Bell::heard, "Lowest ding Highest dong ") << "in the order of the file, within the copy";
    EXPECT_FALSE(copy.Child("Lowest")->IsActive());
    EXPECT_FALSE(copy.Child("Highest")->Find<Bell>()->IsEnabled());
    EXPECT_TRUE(original.Child("Low")->IsActive());

    copy.Child("Lowest")->Destroy();
    // The object is only gone at the end of a frame, so one step is needed before raising the
    // event again.
    Get<Loop>().Step();
    Bell::heard.clear();
    bell.OnRing.Raise();
    // Ring and Hide on Low are left out. The two calls that reach High still work, although its
    // bell is disabled.
    EXPECT_EQ(Bell::heard, "ding Highest ") << "calls to destroyed objects are skipped";
    EXPECT_TRUE(_log.empty()) << _log.front();
}

TEST_F(AssetsTest, TemplateErrorsAreReportedAndTheRestLoads) {
    // The comma after 2 promises another key, so the error is noticed at the bracket on the third
    // line.
    Write("broken.json", "{\n  \"Bell\": { \"Loudness\": 2,\n } }");
    // Nearly every line holds a mistake, and the messages below give its line number. Adding or
    // removing a line here shifts all the numbers after it. The comment over two lines checks that
    // comments don't disturb the counting.
    Write("tower.json", R"({
        "Bell": {
            "Loudnes": 3,
            "Rope": "Roope",
            /* A comment with { brackets } and "quotes"
               over two lines */
            "Others": ["Low", "Twin"],
            "Song": "songs/lost",
            "OnRing": [
                { "target": "Low", "call": "Ring" },
                { "target": "Low", "call": "SetEnabled", "with": true },
                { "target": "Low", "call": "Sing" }
            ]
        },
        "Trumpet": {}, "Gate": {},
        "colour": "red",
        "rect": { "anchor": "topp" },
        "children": [
            { "name": "Low", "Bell": { "Loudness": "very" } },
            { "name": "Twin", "Bell": {} },
            { "name": "Twin" },
            { "template": "broken" },
            { "template": "tower" }
        ]
    })");
    const auto tower = Get<Assets>().Load<Template>("tower");
    ASSERT_TRUE(tower);
    // Each message must match exactly one log line, which is then removed. As the log has to be
    // empty afterwards, an additional complaint fails the test as well. Places in lists count from
    // zero, so "Others/1" is "Twin".
    for (const char* problem : {
             "broken.json:3: this is no JSON",
             "tower refers to itself",
             "tower.json:3: \"Loudnes\": Bell has no field",
             "tower.json:4: \"Rope\": there is no object \"Roope\"",
             "tower.json:7: \"Others/1\": \"Twin\" names 2 objects",
             "tower.json:8: \"Song\": there is no asset \"songs/lost\"",
             "tower.json:11: \"call\": SetEnabled on \"Low\" fits several",
             "tower.json:12: \"call\": Sing on \"Low\" needs a value",
             "tower.json:15: \"Trumpet\": there is no component class",
             "tower.json:15: \"Gate\": this name is ambiguous: write (anonymous namespace)::east::Gate or ",
             "tower.json:16: \"colour\": objects have no such key",
             "tower.json:17: \"anchor\": \"topp\"",
             "tower.json:19: \"Loudness\": expected a whole number",
             "tower.json:22: \"template\": there is no asset \"broken\"",
             "tower.json:23: \"template\": there is no asset \"tower\"",
         })
        EXPECT_EQ(std::erase_if(_log,
                      [&](const std::string& line) { return line.starts_with(std::string("[Assets] ") + problem); }),
            1u)
            << problem;
    EXPECT_TRUE(_log.empty()) << _log.front();
    // The two children whose templates can't be loaded still exist as objects, so all five are
    // there.
    EXPECT_EQ(tower->Root().ChildCount(), 5u);
    // The wrong second entry of "Others" doesn't cost the first one.
    EXPECT_EQ(tower->Root().Find<Bell>()->Others[0], tower->Root().Child("Low")->Find<Bell>());
}

TEST_F(AssetsTest, ContradictoryTemplatesLoadInPart) {
    std::string deep = "{}";
    // Wraps the text from the inside out, which gives 20,000 nested objects. The loader has to
    // stop at some depth with a message instead of running out of stack.
    for (int i = 0; i < 20'000; ++i) deep = R"({"children":[)" + deep + "]}";
    // In "spelled", the short and the full name mean the same class, so its field is given twice.
    // In "overridden", the second value of the list comes from an override.
    const struct {
        const char* file;
        std::string text;
        const char* complaint;
    } cases[] = {
        {"spelled", R"({ "Bell": { "Others": ["."] }, "(anonymous namespace)::Bell": { "Others": ["."] } })", "twice"},
        {"overridden",
            R"({ "children": [{ "name": "Low", "Bell": { "Others": ["."] } }],
              "overrides": { "Low": { "Bell": { "Others": [".", "."] } } } })",
            "twice"},
        {"deep", deep, "nested"},
    };
    for (const auto& row : cases) {
        _log.clear();
        Write(std::string(row.file) + ".json", row.text);
        EXPECT_TRUE(Get<Assets>().Load<Template>(row.file)) << row.file;
        ASSERT_FALSE(_log.empty()) << row.file;
        // Only the first message is compared, so a case may cause further ones.
        EXPECT_NE(_log.front().find(row.complaint), std::string::npos) << _log.front();
    }
}

TEST_F(AssetsTest, RectanglesHaveAShortForm) {
    struct Case {
        const char* rect;
        Rect expected;  // inside a panel of 400 by 200, from its lower left corner
    };
    // For "right" with size 40 and margin 10, x is 400 - 10 - 40 = 350 and y is (200 - 40) / 2 =
    // 80. A position moves the pivot, which is the middle by default: [0.5, 0] with [0, 80] puts
    // the middle at (200, 80), so the corner is at (180, 70).
    for (const auto& [rect, expected] : {
             Case{R"({ "size": [40, 20] })", {180, 90, 40, 20}},
             Case{R"({ "anchor": "top left", "size": 40 })", {0, 160, 40, 40}},
             Case{R"({ "anchor": "right", "size": 40, "margin": 10 })", {350, 80, 40, 40}},
             Case{R"({ "anchor": [0.5, 0], "size": [40, 20], "position": [0, 80] })", {180, 70, 40, 20}},
             Case{R"({ "anchor": "bottom", "size": 40, "pivot": [0, 0], "position": [5, 5] })", {205, 5, 40, 40}},
             Case{R"("stretch")", {0, 0, 400, 200}},
             Case{R"({ "anchor": "stretch", "margin": { "left": 30, "top": 5 } })", {30, 0, 370, 195}},
             Case{R"({ "anchor": "top stretch", "height": 50, "margin": 10 })", {10, 140, 380, 50}},
             Case{R"({ "anchor": [[0, 0], [0.5, 1]], "pivot": [1, 0] })", {0, 0, 200, 200}},
         }) {
        const auto panel = ParseTemplate(
            std::string(R"({ "rect": { "size": [400, 200] }, "children": [{ "rect": )") + rect + "}] }", rect);
        // Placing the middle of the 400 by 200 panel at (200, 100) puts its lower left corner at
        // the origin, so world corners can be compared directly with the expected numbers.
        Object& copy = panel->Instantiate(nullptr, {200, 100});
        const auto corners = copy.Child(0)->GetRect()->WorldCorners();
        // Corner 0 is the lower left and corner 2 the upper right.
        EXPECT_EQ(Rect::FromCorners(corners[0].XY(), corners[2].XY()), expected) << rect;
    }

    const auto card = ParseTemplate(R"({
        "children": [{ "name": "Title", "rect": { "anchor": "stretch", "margin": { "left": 30, "right": 50, "top": 5 } } },
                     { "name": "Close", "rect": { "anchor": "top right", "size": 40, "margin": 10 } }],
        "rect": { "size": [400, 200] },
        "overrides": { "Title": { "rect": { "margin": { "right": 20 } } }, "Close": { "rect": { "margin": { "top": 0 } } } }
    })",
        "card");
    const auto& [title, close] =
        std::pair(card->Root().Child("Title")->GetRect(), card->Root().Child("Close")->GetRect());
    // The right margin changes from 50 to 20, and left 30 and top 5 remain: -(30 + 20) = -50 and
    // -5.
    EXPECT_EQ(title->SizeDelta(), Vector2(-50, -5)) << "margins that the override doesn't name must stay";
    // The right margin stays 10 and the top one becomes 0. Measured to the middle of the 40 wide
    // button, that gives -(10 + 20) = -30 and -(0 + 20) = -20.
    EXPECT_EQ(close->AnchoredPosition(), Vector2(-30, -20));
    EXPECT_TRUE(_log.empty()) << _log.front();
}

}  // namespace
