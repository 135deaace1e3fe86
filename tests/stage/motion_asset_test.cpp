/*
 * Loads a popup from files and plays its animation, to check that the template, the controller and
 * the clip find each other by name. The test writes the files, instantiates the template, triggers
 * a state and compares the animated values after two steps.
 */
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/motion/animator.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "tests/stage/assets_fixture.h"

namespace {

using namespace stage;

// The object tree, its animator and the clips are all loaded from files.
TEST_F(AssetsTest, AnimationsLoadByName) {
    Write("popup/in.json", R"({ "Tracks": [
        { "Property": "alpha", "Keys": [[0, 0], [1, 1]] },
        { "Path": "Glow", "Property": "alpha", "Keys": [[0, 0.5]] },
        { "Path": "Glow", "Property": "color", "Keys": [[0, "#FF0000"], [1, "#0000FF"]] }
    ] })");
    // "Idle" comes first and is the starting state, so nothing moves before the trigger. Assets
    // are named by their path without the extension.
    Write("popup/states.json",
        R"({ "Layers": [{ "States": [{ "Name": "Idle" }, { "Name": "In", "Clip": "popup/in" }] }] })");
    Write("popup.json", R"({
        "CanvasGroup": {}, "Animator": { "_controller": "popup/states" },
        "children": [{ "name": "Glow", "Image": {} }]
    })");
    const auto popup = Get<Assets>().Load<Template>("popup");
    ASSERT_TRUE(popup);
    Object& copy = popup->Instantiate();
    copy.Find<Animator>()->SetTrigger("In");
    Get<Loop>().Step(0.1);
    // The first step only enters the state, at time 0.
    EXPECT_EQ(copy.Find<CanvasGroup>()->Alpha(), 0);
    Get<Loop>().Step(0.5);
    EXPECT_FLOAT_EQ(copy.Find<CanvasGroup>()->Alpha(), 0.5f);
    // Halfway from red to blue. The alpha is that of the two colours, not the 0.5 of the alpha
    // track.
    EXPECT_EQ(copy.Child("Glow")->Find<Image>()->GetColor(), (Color{0.5f, 0, 0.5f, 1}));
    // The message is evaluated only on failure, so front() isn't called on an empty log.
    EXPECT_TRUE(_log.empty()) << _log.front();
}

}  // namespace
