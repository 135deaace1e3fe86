/*
 * Follows one component through whole frames, from loading its template to the end of its object.
 * Acrobat and the loop's subscribers all write words into `journal`, so a single string shows the
 * order of phases, callbacks, routines, tweens and clip events. The steps have fixed lengths,
 * which makes every time below exact.
 */
#include <gtest/gtest.h>

#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/motion/clip_player.h"
#include "stage/motion/routine.h"
#include "stage/motion/tween.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "tests/stage/assets_fixture.h"

namespace {

using namespace stage;

std::string journal;

// A component that takes part in every phase of a frame.
class Acrobat final : public Component {
public:
    void OnWake() override { journal += "wake "; }
    void OnEnable() override { journal += "enable "; }
    void OnStart() override {
        journal += "start ";
        // Linear easing makes the position proportional to time, so the test can expect 50 after
        // half of the 0.5 seconds.
        Tween::MoveAnchoredX(GetTransform(), 100, 0.5f).SetEase(Ease::Linear).OnComplete([] { journal += "landed "; });
        _waiting = StartRoutine(*this, Wait());
    }
    void OnUpdate() override { journal += "update "; }
    void OnLateUpdate() override { journal += "late "; }
    void OnDisable() override { journal += "disable "; }
    void OnDestroy() override { journal += "destroy "; }
    // Called by the clip's event, which finds it by the name given in STAGE_DESCRIBE.
    void Bow(const std::string& to) { journal += "bow to " + to + " "; }

private:
    Routine Wait() {
        co_await WaitForSeconds(0.5f);
        journal += "waited ";
    }

    RoutineHandle _waiting;
    STAGE_DESCRIBE(Acrobat, (Component), Bow)
};
STAGE_REGISTER(Acrobat);

TEST_F(AssetsTest, LoadedSceneRunsAllFramePhases) {
    // The clip turns by 360 degrees in 0.75 seconds, and its event at 0.6 falls into the third
    // frame of 0.25.
    Write("circus/somersault.json", R"({
        "class": "AnimationClip",
        "Tracks": [{ "Property": "rotation", "Keys": [[0, 0], [0.75, 360]] }],
        "Events": [{ "Time": 0.6, "Call": "Bow", "Argument": "everybody" }]
    })");
    Write("circus.json", R"({
        "children": [{ "name": "Anna", "Acrobat": {}, "ClipPlayer": { "_clip": "circus/somersault", "_playsAtStart": true } }]
    })");
    journal.clear();
    const auto circus = Get<Assets>().Load<Template>("circus");
    ASSERT_TRUE(circus);
    EXPECT_EQ(journal, "") << "components of a template must not wake";

    Loop& loop = Get<Loop>();
    Subscriptions listening;
    listening += loop.At(Phase::Input).Subscribe([] { journal += "input "; });
    listening += loop.At(Phase::EndOfFrame).Subscribe([] { journal += "end "; });
    listening += loop.At(Phase::Draw).Subscribe([] { journal += "draw "; });
    // Clears the journal first, so the result covers this one frame only. The posted word shows
    // that posted work runs before the input phase.
    const auto frame = [&](double seconds) {
        journal.clear();
        loop.Post([] { journal += "arrival "; });
        loop.Step(seconds);
        return journal;
    };

    Object& copy = circus->Instantiate();
    // A Ref can still be asked after the object has been destroyed, which the end of the test
    // does.
    const Ref<Object> anna = copy.Child("Anna");
    EXPECT_EQ(journal, "wake enable ") << "within the call";

    EXPECT_EQ(frame(0.25), "arrival input start update late end draw ");
    EXPECT_EQ(frame(0.25), "arrival input update late end draw ");
    // The tween began during the first frame, so only the second one counts: 0.25 / 0.5 * 100 =
    // 50. For the clip both frames count: 0.5 / 0.75 * 360 = 240.
    EXPECT_FLOAT_EQ(anna->GetTransform().LocalPosition().x, 50);
    EXPECT_FLOAT_EQ(anna->GetTransform().LocalRotation().z, 240);
    // Everything is due in the same frame: routines run first, then tweens, then animations.
    EXPECT_EQ(frame(0.25), "arrival input update waited landed bow to everybody late end draw ");
    EXPECT_FLOAT_EQ(anna->GetTransform().LocalPosition().x, 100);
    EXPECT_EQ(frame(0.25), "arrival input update late end draw ") << "each callback must run only once";

    copy.Destroy();
    EXPECT_TRUE(anna);
    // Destroy only marks the object. It takes part in one more full frame and is removed after
    // drawing, with OnDisable before OnDestroy.
    EXPECT_EQ(frame(0.25), "arrival input update late end draw disable destroy ");
    EXPECT_FALSE(anna) << "the object must be gone at the end of the frame";
    EXPECT_EQ(frame(0.25), "arrival input end draw ");
    EXPECT_TRUE(_log.empty()) << _log.front();
}

}  // namespace
