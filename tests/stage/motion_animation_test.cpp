/*
 * Checks that clips read from JSON move properties, raise events and drive the states of an
 * animator. A clip is applied to the gate object: its tracks reach the child door by path, and its
 * events call methods of the herald, whose journal the tests compare. The clocks are driven by
 * hand, so time passes when a test steps the loop, and the expected values follow from the number
 * of frames. The animator tests reuse these objects, add a controller with three states, and write
 * the entered states into the same journal.
 */
#include <gtest/gtest.h>

#include "stage/core/json.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/motion/animator.h"
#include "stage/motion/clip_player.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"
#include "stage/widgets/input.h"

namespace {

using namespace stage;

// Clip events reach these methods by the names given to STAGE_DESCRIBE. Each method appends its
// word and a space, so the journal shows the order and the number of calls as well as the
// arguments.
class Herald : public Component {
public:
    void Cry() { journal += "cry "; }
    void Count(int number) { journal += std::to_string(number) + " "; }
    void Greet(const std::string& name) { journal += name + " "; }
    std::string journal;

    STAGE_DESCRIBE(Herald, (Component), Cry, Count, Greet)
};

class AnimationTest : public testing::Test {
protected:
    // The number of frames is rounded because the quotient can fall just short: 0.3 / 0.1 is
    // 2.9999999999999996 in doubles and must give three frames, not two.
    void Run(double seconds, double frame = 0.1) {
        for (int i = 0; i < std::lround(seconds / frame); ++i) _loop.Step(frame);
    }
    // EXPECT_TRUE is used because ASSERT_TRUE only works in functions that return void. After
    // invalid text the test is marked as failed but goes on with whatever was read.
    static std::shared_ptr<const AnimationClip> Clip(const char* text) {
        auto clip = std::make_shared<AnimationClip>();
        EXPECT_TRUE(FromJsonText(text, *clip)) << text;
        return clip;
    }

    // The order of these members matters. They are initialised from top to bottom, so the stage
    // exists before the loop is fetched and the objects are created.
    Stage _stage{{.drivenClocks = true}};
    Loop& _loop = Get<Loop>();
    Object& _object = Object::Create("gate");
    RectTransform& _door = *Object::Create("door", &_object).GetRect();
    Herald& _herald = _object.Add<Herald>();
};

TEST_F(AnimationTest, ClipsAnimatePropertiesAndRaiseEvents) {
    const auto opening = Clip(R"({
        "Tracks": [
            { "Path": "door", "Property": "position", "Keys": [[0, [0, 0]], [1, [100, 0]]] },
            { "Path": "door", "Property": "scale", "Keys": [[0, [1, 1]], [0.5, [2, 2], "InQuad"], [1, [1, 1]]] },
            { "Path": "door", "Property": "active", "Keys": [[0, true], [0.9, false]] },
            { "Path": "nowhere", "Property": "rotation", "Keys": [[0, 90]] }
        ],
        "Events": [
            { "Time": 0.5, "Call": "Count", "Argument": 3 }, { "Time": 0, "Call": "Cry" },
            { "Time": 1, "Call": "Greet", "Argument": "Ann" }
        ]
    })");
    // The text gives no length, so it follows from the last keys and the last event, which lie at
    // 1.
    EXPECT_EQ(opening->Length, 1);
    EXPECT_TRUE(opening->HasEvent("Greet"));
    EXPECT_FALSE(opening->HasEvent("Sing"));

    auto& player = _object.Add<ClipPlayer>();
    player.AddClip(opening, "open");
    EXPECT_FALSE(player.Play("close"));
    ASSERT_TRUE(player.Play("open"));
    Run(0.3);
    // After three frames the position is 0.3 of the way to 100. The scale is 0.6 of the way to its
    // key at 0.5, and that key's own ease shapes the way to it: InQuad gives 0.6 * 0.6 = 0.36, so
    // 1.36.
    EXPECT_NEAR(_door.AnchoredPosition().x, 30, 1e-3f);
    EXPECT_NEAR(_door.LocalScale().x, 1.36f, 1e-3f);
    EXPECT_EQ(_herald.journal, "cry ");
    // These eight frames bring the time to 1.1, past the end. The player stops, but the last
    // values stay in place, and the event at exactly 1 is still raised.
    Run(0.8);
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_EQ(_door.AnchoredPosition().x, 100);
    EXPECT_FALSE(_door.GetObject().IsActive());
    EXPECT_EQ(_herald.journal, "cry 3 Ann ");

    // Sampling writes the tracked properties directly, without a player, and so also brings the
    // door back to active. The track for "nowhere" finds no object and doesn't disturb the others.
    opening->Sample(_object, 0);
    EXPECT_EQ(_door.AnchoredPosition().x, 0);
    EXPECT_TRUE(_door.GetObject().IsActive());
    EXPECT_EQ(_herald.journal, "cry 3 Ann ") << "sampling must raise no events";
}

TEST_F(AnimationTest, DecorationsPauseWithoutInput) {
    auto& player = _object.Add<ClipPlayer>();
    player.AddClip(Clip(R"({ "Loop": true, "Tracks": [
        { "Path": "door", "Property": "position", "Keys": [[0, [0, 0]], [1, [100, 0]]] }] })"),
        "swing");
    player.Play("swing");
    _object.Add(*TypeInfo::Find("Decoration"));
    Run(1.5);
    EXPECT_NEAR(_door.AnchoredPosition().x, 50, 11);
    Run(10);
    const float place = _door.AnchoredPosition().x;
    // Without a pause the loop would be at about 50 after 11.5 seconds. A place below 15 shows
    // that the clip was halted near the start of a round, not wherever it happened to be.
    EXPECT_LT(place, 15);
    Run(0.5);
    EXPECT_EQ(_door.AnchoredPosition().x, place);
    // A touch sets the clip going again. Half a second moves the door by up to 50, and from a
    // place below 15 it can't wrap around, so the comparison below holds.
    Get<Input>().FeedTouch(1, TouchPhase::Began, {10, 10});
    Run(0.5);
    EXPECT_GT(_door.AnchoredPosition().x, place + 20);
}

TEST_F(AnimationTest, LongFramesSkipNoEvents) {
    auto& player = _object.Add<ClipPlayer>();
    player.SetClip(Clip(R"({ "Length": 1, "Loop": true, "Events": [{ "Time": 0.2, "Call": "Count", "Argument": 1 },
                                                                    { "Time": 0.6, "Call": "Count", "Argument": 2 }] })"));
    player.Play();
    // A step of 0 lets no time pass, so the long frame covers exactly 0 to 2.5. The events fall at
    // 0.2, 0.6, 1.2, 1.6 and 2.2; the one at 2.6 isn't reached.
    _loop.Step(0);
    _loop.Step(2.5);
    EXPECT_EQ(_herald.journal, "1 2 1 2 1 ") << "once for each loop";
    // The normalized time of a looping clip keeps counting the rounds instead of wrapping to 0.5.
    EXPECT_NEAR(player.States().front().NormalizedTime(), 2.5f, 1e-4f);

    // A clip of length 0 raises its events too, each time it is played.
    _herald.journal.clear();
    player.AddClip(Clip(R"({ "Events": [{ "Call": "Cry" }] })"), "cry");
    // Each round runs two frames, so a clip that raised its event in every frame would be noticed
    // too.
    for (int i = 0; i < 2; ++i) {
        player.Play("cry");
        Run(0.2);
    }
    EXPECT_EQ(_herald.journal, "cry cry ");
}

TEST_F(AnimationTest, ClipPlayersKeepTheirTimeAndSpeed) {
    auto& player = _object.Add<ClipPlayer>();
    player.SetClip(Clip(R"({ "Tracks": [{ "Path": "door", "Property": "rotation", "Keys": [[0, 0], [2, 100]] }] })"));
    player.AddClip(player.Clip(), "alert");
    // The clip lasts 2 seconds, so a normalized time of 0.5 is second 1, where the rotation is 50.
    // At half speed, one more second of the loop leads to 1.5 and a rotation of 75.
    for (ClipState& state : player.States()) state.SetNormalizedTime(0.5f), state.SetSpeed(0.5f);
    player.Play();
    EXPECT_EQ(_door.LocalRotation().z, 50) << "a clip that starts must continue at its own time immediately";
    Run(1);
    EXPECT_NEAR(_door.LocalRotation().z, 75, 1e-3f);
    EXPECT_TRUE(player.IsPlaying("alert"));
    // Deactivating the object ends the playing, and activating it starts the default clip again
    // without a call to Play. Stop also rewinds the state to 0.
    _object.SetActive(false);
    EXPECT_FALSE(player.IsPlaying());
    _object.SetActive(true);
    EXPECT_TRUE(player.IsPlaying());
    player.Stop();
    EXPECT_EQ(player.State("alert")->Time(), 0);
}

TEST_F(AnimationTest, InvalidClipsReportTheirProblems) {
    AnimationClip clip;
    ReadContext context;
    FromJson(Json::parse(R"({ "Tracks": [
        { "Property": "flavour", "Keys": [] },
        { "Property": "scale", "Keys": [[0, 1], [1, [2, 2]], [2, [2, 2], "99"]] }
    ] })"),
        clip, context);
    // The three problems are the unknown property, the scale given as a single number, and the
    // ease "99". Each costs just the smallest part it spoils: a whole track, or one key.
    ASSERT_EQ(context.Problems().size(), 3u);
    EXPECT_EQ(context.Problems()[0].place, "/Tracks/0");
    EXPECT_EQ(context.Problems()[1].place, "/Tracks/1/Keys/0");
    ASSERT_EQ(clip.Tracks.size(), 1u) << "valid tracks must still be loaded";
    // One key is left of the three. A missing path is written as an empty one.
    EXPECT_EQ(ToJson(clip.Tracks[0]).dump(), R"({"Path":"","Property":"scale","Keys":[[1.0,[2.0,2.0]]]})");
}

TEST_F(AnimationTest, EndlessClipsAreRefused) {
    // The huge time comes from the length, a key or an event, and may be negative. 1e39 doesn't
    // even fit into a float, while 1e30 does. Each must give one problem and leave the length at
    // 0.
    for (const char* file : {
             R"({ "Length": 1e30 })",
             R"({ "Length": 1e39 })",
             R"({ "Tracks": [{ "Property": "scale", "Keys": [[1e30, [1, 1]]] }] })",
             R"({ "Events": [{ "Time": -1e30, "Call": "Ring" }] })",
         }) {
        AnimationClip clip;
        ReadContext context;
        FromJson(Json::parse(file), clip, context);
        EXPECT_EQ(context.Problems().size(), 1u) << file;
        EXPECT_EQ(clip.Length, 0) << file;
    }
}

class AnimatorTest : public AnimationTest {
protected:
    // The body can use the animator because the default initialisers of the members below run
    // first. "In" is entered by a trigger of its own name; "Out" plays the same clip at double
    // speed and is entered by the trigger "Leave" or when "Open" is set to false.
    AnimatorTest() {
        auto controller = std::make_shared<AnimatorController>();
        const auto opening =
            Clip(R"({ "Tracks": [{ "Path": "door", "Property": "position", "Keys": [[0, [0, 0]], [1, [100, 0]]] }],
                                       "Events": [{ "Time": 1, "Call": "Cry" }] })");
        controller->Layers = {{{{"Closed"}, {"In", opening}, {"Out", opening, 2, {"Leave", "!Open"}}}}};
        _animator.SetController(controller);
        _subscription = _animator.OnStateEntered.Subscribe([this](const AnimatorStateInfo& state) {
            _herald.journal += std::string(state.Name) + ":" + std::to_string(std::lround(state.Length * 1000)) + " ";
        });
    }

    Animator& _animator = _object.Add<Animator>();
    Subscription _subscription;
};

TEST_F(AnimatorTest, TriggersTakeEffectInTheNextFrame) {
    EXPECT_EQ(_animator.LayerCount(), 1);
    EXPECT_EQ(_animator.CurrentState().Name, "Closed");
    EXPECT_EQ(_animator.CurrentState().NormalizedTime, 1) << "a state without a clip is at its end";

    _animator.SetTrigger("nobody answers");
    EXPECT_FALSE(_animator.IsInTransition());
    constexpr AnimatorKey In = "In";
    _animator.SetTrigger(In);
    EXPECT_TRUE(_animator.IsInTransition());
    EXPECT_EQ(_animator.CurrentState().Name, "Closed");
    // The frame that performs the transition doesn't count towards the new state, which therefore
    // needs ten more frames to reach its end.
    Run(0.1);
    EXPECT_FALSE(_animator.IsInTransition());
    EXPECT_EQ(_animator.CurrentState().Name, "In");
    EXPECT_EQ(_animator.CurrentState().NormalizedTime, 0);
    Run(0.9);
    EXPECT_LT(_animator.CurrentState().NormalizedTime, 1);
    Run(0.1);
    EXPECT_EQ(_animator.CurrentState().NormalizedTime, 1);
    EXPECT_EQ(_herald.journal, "In:1000 cry ");

    // A state that is entered again starts from its beginning.
    _animator.SetTrigger(In.Hash());
    Run(0.1);
    EXPECT_EQ(_door.AnchoredPosition().x, 0);
}

TEST_F(AnimatorTest, BoolsStartTransitionsOnlyFromOtherStates) {
    _animator.SetBool("Open", true);
    EXPECT_FALSE(_animator.IsInTransition());
    _animator.SetBool("Open", false);
    // The first of the three frames enters the state. The other two give 0.2 seconds at speed 2,
    // so 0.4.
    Run(0.3);
    EXPECT_EQ(_animator.CurrentState().Name, "Out");
    EXPECT_NEAR(_animator.CurrentState().NormalizedTime, 0.4f, 1e-4f) << "the state runs at twice the speed";
    _animator.SetBool("Open", false);
    EXPECT_FALSE(_animator.IsInTransition());
    // The speeds of the animator and the state are multiplied: 0.1 * 0.5 * 2 adds 0.1.
    _animator.SetSpeed(0.5f);
    Run(0.1);
    EXPECT_NEAR(_animator.CurrentState().NormalizedTime, 0.5f, 1e-4f);
}

TEST_F(AnimatorTest, PlayChangesTheStateImmediately) {
    _animator.SetTrigger("Leave");
    // Play drops the waiting trigger and applies the clip at its end without waiting for a frame.
    _animator.Play("In", 1);
    EXPECT_EQ(_animator.CurrentState().Name, "In");
    EXPECT_FALSE(_animator.IsInTransition());
    EXPECT_EQ(_door.AnchoredPosition().x, 100);
    Run(0.3);
    EXPECT_EQ(_herald.journal, "In:1000 ") << "skipped events must not be raised";
}

TEST_F(AnimatorTest, ReturnsToItsFirstStateWhenDeactivated) {
    _animator.SetTrigger("In");
    Run(0.2);
    _animator.SetTrigger("Leave");
    _object.SetActive(false);
    // Triggers leave no trace across a deactivation, neither the one set before it nor this one,
    // set while the object is inactive.
    _animator.SetTrigger("In");
    _object.SetActive(true);
    Run(0.2);
    EXPECT_EQ(_animator.CurrentState().Name, "Closed");

    // The animator returns to its first state even if it was disabled while its object was inactive. If only the
    // animator is disabled, it keeps its state.
    _animator.SetTrigger("In");
    Run(0.2);
    _animator.SetEnabled(false);
    _animator.SetEnabled(true);
    EXPECT_EQ(_animator.CurrentState().Name, "In");
    _animator.SetEnabled(false);
    _object.SetActive(false);
    _object.SetActive(true);
    _animator.SetEnabled(true);
    EXPECT_EQ(_animator.CurrentState().Name, "Closed");
}

}  // namespace
