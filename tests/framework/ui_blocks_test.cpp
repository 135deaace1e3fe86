// Blocks: components that connect events with operations in templates, as docs/templates.md explains.
#include "framework/ui/blocks/event_blocks.h"
#include "framework/ui/blocks/rect_param_states.h"
#include "framework/ui/blocks/small_blocks.h"
#include "framework/ui/blocks/state_blocks.h"
#include "framework/ui/blocks/value_blocks.h"
#include "stage/assets/template.h"
#include "stage/screen/text.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {

// Records the calls that it gets.
class Diary final : public stage::Component {
public:
    // Each entry ends with a space, and so do the expected strings in the tests.
    void Note(const std::string& text) { Text += text + " "; }
    void NoteLong(std::int64_t number) { Note(std::to_string(number)); }
    // std::to_string writes six decimals, so 0.25 becomes "0.250000" and the first four characters
    // leave "0.25".
    void NoteFloat(float number) { Note(std::to_string(number).substr(0, 4)); }
    // Empties the diary as well, so each check sees only what happened since the one before.
    std::string Take() { return std::exchange(Text, {}); }
    std::string Text;
    STAGE_DESCRIBE(Diary, (stage::Component), Note, NoteLong, NoteFloat)
};
STAGE_REGISTER(Diary);

class TestEnumerator final : public BaseEnumeratorWithDelay<int> {
    // Looks for the diary on its own object, where Make puts both components.
    void EnumerationStep(const int& item) override { GetObject().Find<Diary>()->NoteLong(item); }
    STAGE_DESCRIBE(TestEnumerator, (BaseEnumeratorWithDelay<int>))
};
STAGE_REGISTER(TestEnumerator);

namespace {

class BlocksTest : public ClientTest {
protected:
    // Creates an object with a diary and the block that `json` describes. In `json`, "@word" is short for a call that
    // writes this word into the diary. "@NoteLong" and "@NoteFloat" write down the number that the event passes.
    template <class T>
    T& Make(std::string json) {
        // Each pass replaces one quoted word, quotes included: "@open" turns into { "call":
        // "Note", "with": "open" }. The replacement contains no new "@word", so the search can go
        // on from the same place and comes to an end.
        for (std::size_t at = json.find("\"@"); at != json.npos; at = json.find("\"@", at)) {
            const std::size_t end = json.find('"', at + 1);
            const std::string word = json.substr(at + 2, end - at - 2);
            // Words that start with "Note" are taken as names of operations and get no "with",
            // which leaves room for the number of the event. A plain word for the diary must
            // therefore not start with "Note".
            const bool isOperation = word.starts_with("Note");
            json.replace(at, end + 1 - at,
                isOperation ? R"({ "call": ")" + word + "\" }" : R"({ "call": "Note", "with": ")" + word + "\" }");
        }
        stage::Object& object = stage::ParseTemplate("{ \"Diary\": {}, " + json + " }", "blocks")->Instantiate();
        // From here on, _diary and After refer to the newest object. Entries of earlier blocks
        // have to be read before the next call of Make.
        _diary = object.Find<Diary>();
        return *object.FindInChildren<T>();
    }
    // Lets this time pass in frames of 0.05 s. Returns what the diary recorded.
    std::string After(double seconds) {
        // Rounding keeps an inexact product from costing a frame: 1.1 s gives 22 frames.
        Step(0.05, static_cast<int>(std::lround(seconds * 20)));
        return _diary->Take();
    }
    stage::Ref<Diary> _diary;
};

TEST_F(BlocksTest, StatesAreChosenByName) {
    // Names are compared without regard to case, so "OPEN" fits both states. The first one wins,
    // and listeners get the name as the template spells it.
    auto& text = Make<StateString>(R"("StateString": { "OnWillChanged": "@will", "_states": [
        { "Name": "Open", "OnSetState": "@open" }, { "Name": "open", "OnSetState": "@second" }] })");
    std::string completed;
    const auto listening = text.OnStateCompleted.Subscribe([&](const std::string& name) { completed += name; });
    text.SetState("OPEN");
    EXPECT_EQ(_diary->Take(), "will open ");
    EXPECT_EQ(completed, "Open");
    EXPECT_TRUE(TakeErrors().empty());
    // OnWillChanged is raised before the state is looked up, so even an unknown name leaves a
    // "will".
    text.SetState("Ajar");
    EXPECT_EQ(_diary->Take(), "will ");
    const auto errors = TakeErrors();
    ASSERT_EQ(errors.size(), 1u);
    EXPECT_TRUE(errors[0].starts_with("StateString: can't find state")) << errors[0];

    auto& number = Make<StateLong>(
        R"("StateLong": { "OnWillChanged": "@will", "_states": [{ "Name": 5, "OnSetState": "@five" }] })");
    number.SetState(5);
    number.SetState(6);
    EXPECT_EQ(_diary->Take(), "will five will ");
    EXPECT_TRUE(TakeErrors().empty()) << "an unknown number is not an error";
}

TEST_F(BlocksTest, NewStateInterruptsTheRunningTween) {
    // Returns two states, A and B, that differ in one value.
    const auto states = [](const std::string& a, const std::string& b) {
        // Linear easing makes the value halfway through a tween easy to predict.
        const std::string common = R"("Duration": 1, "Ease": "Linear", )";
        return R"("_states": [{ "Name": "A", )" + common + a +
               R"(, "Events": { "OnStartTween": "@a>", "OnFinishTween": "@a.", "OnSetState": "@a!" } }, { "Name": "B", )" +
               common + b + R"(, "Events": { "OnStartTween": "@b>", "OnFinishTween": "@b.", "OnSetState": "@b!" } }])";
    };
    auto& scale = Make<StateTweenScale>(
        "\"StateTweenScale\": { " + states(R"("Value": [2, 2, 2])", R"("Value": [3, 3, 3])") + " }");
    scale.TweenToState("a");
    EXPECT_EQ(After(0.5), "a> ");
    scale.TweenToState("b");
    EXPECT_EQ(_diary->Take(), "a. b> ") << "an interrupted scale tween jumps to its end";
    EXPECT_EQ(scale.GetTransform().LocalScale().x, 2);
    // SetState writes 2 at once, but the tween to B has not run a frame yet. The second that
    // follows is just long enough for it to finish and leave 3.
    scale.SetState("a");
    EXPECT_EQ(After(1), "a! b. ") << "the running tween overwrites the new state";
    EXPECT_EQ(scale.GetTransform().LocalScale().x, 3);
    scale.TweenToState("a");
    // Destroying the object in the middle of a tween does not count as finishing it, so no "a."
    // follows. The diary sits on the same object and is read before the next frame.
    scale.GetObject().Destroy();
    EXPECT_EQ(_diary->Take(), "a> ");

    auto& alpha = Make<StateTweenCanvasGroup>("\"CanvasGroup\": {}, \"StateTweenCanvasGroup\": { \"_target\": \".\", " +
                                              states(R"("Alpha": 1)", R"("Alpha": 0)") + " }");
    // Starts from alpha 0, so half of the one-second fade to A leaves about 0.5. The tolerance of
    // 0.06 covers one frame, which changes the alpha by 0.05.
    alpha.SetState("b");
    alpha.TweenToState("a");
    EXPECT_EQ(After(0.5), "b! a> ");
    alpha.TweenToState("b");
    EXPECT_NEAR(alpha.Find<stage::CanvasGroup>()->Alpha(), 0.5f, 0.06f) << "the new fade starts at the current alpha";
    // There is no "a." here: unlike the scale tween, an interrupted fade is dropped without being
    // finished.
    EXPECT_EQ(After(1.1), "b> b. ");

    auto& rect =
        Make<StateTweenRectTransform>("\"StateTweenRectTransform\": { \"_target\": \".\", " +
                                      states(R"("SizeDelta": [200, 200])", R"("SizeDelta": [300, 300])") + " }");
    rect.TweenToState("a");
    EXPECT_EQ(After(1.1), "a> a. ") << "four properties count as one tween";
    EXPECT_EQ(rect.GetRect()->Width(), 200);
}

TEST_F(BlocksTest, PropertiesTweenOnTheirOwnAxes) {
    // Right and Up each switch off one axis and give it the target 900, so a tween that touched
    // the wrong axis would be noticed at once.
    auto& block =
        Make<StateTweenRectTransformV2>(R"("StateTweenRectTransformV2": { "_targetRectTransform": ".", "_states": [
        { "_stateName": "Right", "_paramsToTween": [{ "_paramToTween": "AnchoredPosition", "_target": [100, 900, 0], "_changeY": false,
            "_duration": 1, "_delay": 0.5, "_ease": "Linear", "_events": { "OnStartTween": "@start", "OnFinishTween": "@finish", "OnSetState": "@set" } }] },
        { "_stateName": "Up", "_paramsToTween": [{ "_paramToTween": "AnchoredPosition", "_target": [900, 100, 0], "_changeX": false, "_duration": 1, "_ease": "Linear" }] },
        { "_stateName": "Home", "_paramsToTween": [{ "_paramToTween": "AnchoredPosition", "_duration": 0.2 }] },
        { "_stateName": "Turned", "_paramsToTween": [{ "_paramToTween": "Rotation", "_target": [0, 0, 350], "_duration": 1, "_ease": "Linear" }] }] })");
    const auto& rect = *block.GetRect();
    // Up moves y from 0 s to 1 s, while Right waits 0.5 s and then moves x until 1.5 s. The checks
    // come at 0.4 s, 1.1 s and 1.6 s: before the start, after Up has ended, and after Right has
    // ended.
    block.TweenToState("Right");
    block.TweenToState("Up");
    EXPECT_EQ(After(0.4), "");
    EXPECT_EQ(After(0.7), "start ");
    EXPECT_EQ(rect.AnchoredPosition().y, 100);
    EXPECT_EQ(After(0.5), "finish ");
    EXPECT_EQ(rect.AnchoredPosition(), stage::Vector2(100, 100))
        << "tweens of different axes must not interrupt each other";

    block.SetState("Home");
    block.TweenToState("Right");
    // Right is halfway by now, 0.5 s after its delay. Its "start" is dropped with this result, so
    // the next check would catch a late "finish". Home has both axes switched on and therefore
    // replaces the tween.
    After(1);
    block.TweenToState("Home");
    EXPECT_EQ(After(2), "") << "the latest state wins, and the interrupted tween never finishes";
    EXPECT_EQ(rect.AnchoredPosition(), stage::Vector2());
    block.SetState("Right");
    EXPECT_EQ(_diary->Take(), "set ");
    // The rect is already in this state, so tweening to it raises no events.
    block.TweenToState("right");
    EXPECT_EQ(After(2), "");

    block.TweenToState("Turned");
    After(0.5);
    // From 0 to 350 degrees the shorter way is 10 degrees backwards, so half the time gives -5.
    // The long way would give 175. The tolerance covers one frame of 0.5 degrees.
    EXPECT_NEAR(rect.LocalRotation().z, -5, 0.6f) << "the rotation takes the shorter way";
}

TEST_F(BlocksTest, TimersCountSeconds) {
    auto& timer =
        Make<TimerLong>(R"("TimerLong": { "_events": { "OnStart": "@start", "OnStop": "@stop", "OnComplete": "@end",
        "OnChange": "@NoteLong", "OnChangeInverted": "@NoteLong" } })");
    timer.Set(3);
    timer.Run();
    // Each second writes a pair, the seconds gone and the seconds left: "1 2", "2 1" and "3 0".
    // Run raises OnStop before OnStart, even on the first run.
    EXPECT_EQ(After(3.1), "stop start 1 2 2 1 3 0 end ");
    timer.Run();
    EXPECT_EQ(After(1.5), "stop start 1 2 ");
    timer.Pause(true);
    EXPECT_EQ(After(5), "");
    timer.Pause(false);
    EXPECT_EQ(After(0.1), "1 2 ") << "the interrupted second is repeated";
    EXPECT_EQ(After(1), "2 1 ");
    // With nothing to count, Run starts and ends within the call and writes no pair. That is why
    // the diary is read without a step.
    timer.Set(0);
    timer.Run();
    EXPECT_EQ(_diary->Take(), "stop start end ");
}

TEST_F(BlocksTest, AmountsRollToTheirValue) {
    auto& amount = Make<TweenLongInUpdate>(R"("TweenLongInUpdate": { "OnChanged": "@NoteLong" })");
    struct Case {
        std::int64_t from, to;
        double seconds;
    };
    // The time depends on the distance: 5 units take 0.8 s and 20 take 1 s, but 1000 and the huge
    // amount both take 2 s. The last amount is 2^53 + 1, which a double can't hold, so the roll
    // has to end on the exact integer.
    for (const auto& [from, to, seconds] :
        {Case{0, 5, 0.8}, {0, 20, 1}, {10, 7, 0.6}, {0, 1000, 2}, {0, 9007199254740993, 2}}) {
        amount.SetValue(from);
        amount.TweenValue(to);
        // The leading space keeps "15 " from passing as 5. It also means that a number must come
        // before the last one in the same record.
        const std::string end = " " + std::to_string(to) + " ";
        // Checks 0.1 s before the expected end, and then 0.05 s after it.
        EXPECT_FALSE(After(seconds - 0.1).ends_with(end)) << to;
        EXPECT_TRUE(After(0.15).ends_with(end)) << to;
    }
    amount.SetValue(5);
    amount.TweenValue(10);
    _diary->Take();
    // The amount is sent back before any frame has passed, so a leftover of the roll to 10 would
    // add more numbers to the single "5 ".
    amount.TweenValue(5);
    EXPECT_EQ(After(2), "5 ") << "the amount must not roll on to the old value";
}

TEST_F(BlocksTest, SecondSliderTweenReplacesTheFirst) {
    auto& slider = Make<TweenSlider>(R"("Slider": { "_value": 0.5 }, "TweenSlider": { "_target": ".", "_duration": 1,
        "_events": { "OnStart": "@start", "OnComplete": "@end" } })");
    slider.AnimateAddFromCurrentValue(0.25f);
    // Drops the "start" of the first tween. A single "start end" afterwards shows that the first
    // tween never completes, and the value 1 instead of 0.75 that the second one wins.
    After(0.5);
    slider.AnimateFillToMaxValue();
    EXPECT_EQ(After(1.1), "start end ");
    EXPECT_EQ(slider.Find<stage::Slider>()->Value(), 1);
}

TEST_F(BlocksTest, DelayedEventsFireOnTime) {
    auto& late = Make<EventsWithDelay>(R"("EventsWithDelay": { "OnEvent": "@now" })");
    late.TriggerWithDelay(1);
    late.TriggerWithDelay(1);
    // Cancels only the latest call. The first one still fires, so exactly one "now" is left.
    late.StopDelay();
    EXPECT_EQ(After(1.1), "now ") << "the second call was cancelled";

    auto& steps = Make<SequenceDelay>(R"("SequenceDelay": { "_delays": [
        { "Delay": 0.5, "OnStart": "@1>", "OnComplete": "@1." }, { "Delay": 1, "OnStart": "@2>", "OnComplete": "@2." }],
        "_events": { "OnSequenceRun": "@run", "OnSequenceComplete": "@end", "OnSequenceStop": "@stop" } })");
    // Stopping a sequence that isn't running must stay silent: the next record begins with "run",
    // not with "stop".
    steps.Stop();
    steps.Run();
    // The second delay starts as soon as the first ends, at 0.5 s, and runs until 1.5 s. The next
    // check is at 1.7 s.
    EXPECT_EQ(After(0.6), "run 1> 1. 2> ");
    EXPECT_EQ(After(1.1), "2. end ");
    steps.Run();
    After(0.7);
    // At 0.7 s the second delay is under way. Stopping drops both its "2." and the "end" of the
    // sequence.
    steps.Stop();
    EXPECT_EQ(After(2), "stop ");
    steps.Run();
    // Running a sequence that already runs is reported as an error.
    steps.Run();
    EXPECT_EQ(TakeErrors().size(), 1u);

    auto& walk =
        Make<TestEnumerator>(R"("TestEnumerator": { "_delayOnBegin": 1, "_delayPerItem": 0.5, "_delayOnComplete": 2,
        "_events": { "OnInit": "@init", "OnBegin": "@begin", "OnComplete": "@complete", "OnEnd": "@end" } })");
    // OnInit comes at once, OnBegin and the first item at 1 s, and the second item at 1.5 s. The
    // last item has its own delay too, so OnComplete comes at 2 s and OnEnd at 4 s. The checks are
    // at 1.1, 1.6, 2.2 and 4.2 s.
    walk.Enumerate({7, 8});
    EXPECT_EQ(After(1.1), "init begin 7 ");
    EXPECT_EQ(After(0.5), "8 ");
    EXPECT_EQ(After(0.6), "complete ");
    EXPECT_EQ(After(2), "end ");

    Make<EventsMono>(
        R"("EventsMono": { "_events": { "OnAwake": "@awake", "OnStart": "@start", "OnEnable": "@on", "OnDisable": "@off" } })");
    // OnStart needs a frame, and it comes after OnEnable. Hiding the object raises OnDisable at
    // once.
    Step();
    _diary->GetObject().Hide();
    EXPECT_EQ(_diary->Take(), "awake on start off ");
}

TEST_F(BlocksTest, BlocksPassResultsToOtherComponents) {
    // Makes a new block for each call, passes it one value and returns what it sent on. The value
    // has a type of its own instead of V, so a plain int also fits methods that take another
    // number type.
    const auto result = [&]<class T, class V>(const std::string& block, void (T::*call)(V), auto value) {
        (Make<T>(block).*call)(value);
        return _diary->Take();
    };
    // The block passes on the larger of its limit and the value: 10 for 3, and 12 for 12.
    // MathMinLong below passes on the smaller one.
    EXPECT_EQ(result(R"("MathMaxLong": { "_max": 10, "OnSetValue": "@NoteLong" })", &MathMaxLong::SetMax, 3), "10 ");
    EXPECT_EQ(result(R"("MathMaxLong": { "_max": 10, "OnSetValue": "@NoteLong" })", &MathMaxLong::SetMax, 12), "12 ");
    EXPECT_EQ(result(R"("MathMinLong": { "_min": 10, "OnSetValue": "@NoteLong" })", &MathMinLong::SetMin, 3), "3 ");
    EXPECT_EQ(result(R"("MathMinLong": { "_min": 10, "OnSetValue": "@NoteLong" })", &MathMinLong::SetMin, 12), "10 ");
    // The JSON is left open here, and each case adds its maximum and the closing brace. A maximum
    // of 0 must give 0 and not a division by zero.
    const std::string ratio = R"("MathPercentsToRatio": { "OnSetValue": "@NoteFloat", "_max": )";
    EXPECT_EQ(result(ratio + "100 }", &MathPercentsToRatio::SetValue, 25), "0.25 ");
    EXPECT_EQ(result(ratio + "0 }", &MathPercentsToRatio::SetValue, 25), "0.00 ");
    auto& random = Make<MathRandomLong>(R"("MathRandomLong": { "_min": 1, "_max": 3, "OnSetValue": "@NoteLong" })");
    for (int i = 0; i < 200; ++i) random.Generate();
    const std::string drawn = _diary->Take();
    // Compares the set of characters, so both limits have to be drawn and nothing beyond them.
    // With even chances, 200 draws practically never miss one of three numbers.
    EXPECT_EQ(std::set<char>(drawn.begin(), drawn.end()), (std::set<char>{' ', '1', '2', '3'}));

    // The number goes from Coins through the formatter in Words to the text in Amount. Each event
    // finds its target by the name of a sibling.
    auto& chain = Make<TweenLongInUpdate>(R"("children": [
        { "name": "Coins", "TweenLongInUpdate": { "OnChanged": { "target": "Words", "call": "Format" } } },
        { "name": "Words", "FormatterString": { "OnFormatted": { "target": "Amount", "call": "SetText" } } },
        { "name": "Amount", "Text": {} }])");
    chain.SetValue(25);
    EXPECT_EQ(_diary->GetObject().Child("Amount")->Find<stage::Text>()->GetText(), "25");

    auto& parent = Make<GetterRectTransform>(
        R"("children": [{ "name": "Box", "rect": { "size": [300, 200] } }, { "name": "Thing" },
        { "name": "Getter", "GetterRectTransform": { "_target": "Thing", "_events": { "OnGet": { "target": "Setter", "call": "AddChild" } } } },
        { "name": "Setter", "SetterParent": { "_container": "Box" } },
        { "name": "Destroyer", "DestroyerSceneObject": {} }])");
    stage::Object& root = _diary->GetObject();
    // The getter passes the rect of Thing to Setter, which moves it into Box. Thing starts as a
    // sibling of Box, so the path Box/Thing exists only if both blocks worked.
    parent.GetRectTransform();
    EXPECT_TRUE(root.Descendant("Box/Thing"));
    root.Child("Destroyer")->Find<DestroyerSceneObject>()->DestroyObject(stage::Ref<stage::Object>(root.Child("Box")));
    // The object is looked for only after a frame, which gives the destruction time to take
    // effect.
    Step();
    EXPECT_FALSE(root.Child("Box"));
}

}  // namespace
}  // namespace Foundation
