/*
 * Checks the templates that are generated for a view class from nothing but its described fields.
 * PlainTemplate gets the type of Cockpit, creates a part for each reference and fills the
 * reference in, and files in the "plain" folder shape the parts of a class. The small classes
 * below each stand for one kind of field: a derived class, an interface, a list, a nested struct
 * or a way back to the owner.
 */
#include "stage/assets/plain_template.h"

#include <gtest/gtest.h>

#include "stage/scene/transform.h"
#include "tests/stage/assets_fixture.h"

namespace {

using namespace stage;

class Knob : public Component {
public:
    std::string Label;
    Ref<Object> Cap;
    STAGE_DESCRIBE(Knob, (Component), Label, Cap)
};

// Has no file of its own in "plain", so its parts must take the one for the base class Knob.
class BigKnob final : public Knob {
public:
    Ref<Object> Handle;
    STAGE_DESCRIBE(BigKnob, (Knob), Handle)
};
STAGE_REGISTER(Knob);
STAGE_REGISTER(BigKnob);

// Not a component, so a Ref<Dial> can only be filled by finding a component class that implements
// it. Clockface is that class here.
struct Dial {
    virtual ~Dial() = default;
    virtual void Turn() = 0;
    STAGE_DESCRIBE(Dial, ())
};

class Clockface final : public Component, public Dial {
public:
    void Turn() override {}
    STAGE_DESCRIBE(Clockface, (Component, Dial))
};
STAGE_REGISTER(Clockface);

class Mystery : public Component {
    STAGE_DESCRIBE(Mystery, (Component))
};

class Cable : public Component {
    STAGE_DESCRIBE(Cable, (Component))
};

// Cockpit and Panel refer to each other, so one of them has to be declared early.
class Cockpit;
class Panel final : public Component {
public:
    Ref<Component> Anything;
    Ref<Cockpit> Owner;
    std::vector<Ref<Knob>> Knobs;
    STAGE_DESCRIBE(Panel, (Component), Anything, Owner, Knobs)
};

// A plain struct inside a component. The references in it must be filled as well.
struct Extras {
    Ref<Dial> Altitude;
    int Count = 0;
    STAGE_DESCRIBE(Extras, (), Altitude, Count)
};

class Cockpit final : public Component {
public:
    Ref<RectTransform> _viewTarget;
    Ref<BigKnob> _throttleKnob;
    Ref<Panel> _panel;
    Ref<Mystery> _mystery;
    Ref<Cable> _cable;
    Extras _extras;
    STAGE_DESCRIBE(Cockpit, (Component), _viewTarget, _throttleKnob, _panel, _mystery, _cable, _extras)
};

TEST_F(AssetsTest, ViewsWithoutATemplateGetAPlainOne) {
    // "{caption}" is replaced by readable words made from the name of the part: "_throttleKnob"
    // becomes "Throttle knob".
    Write("plain/Knob.json", R"({ "Knob": { "Label": "{caption}", "Cap": "Cap" }, "children": [{ "name": "Cap" }] })");
    // New parts are put under "Parts", and "{class}" becomes the class name, here "Cockpit".
    Write("plain/Screen.json", R"({ "children": [{ "name": "Parts" }, { "name": "{class}" }] })");
    // "none" leaves the reference empty, and "whole" puts the component on the root of the view
    // instead of on a part.
    Write("plain/Mystery.json", R"("none")");
    Write("plain/Cable.json", R"("whole")");

    Object& copy = PlainTemplate(TypeInfo::Of<Cockpit>())->Instantiate();
    const Cockpit& cockpit = *copy.Find<Cockpit>();
    EXPECT_EQ(cockpit._viewTarget, copy.GetRect());
    ASSERT_TRUE(cockpit._throttleKnob);
    EXPECT_EQ(cockpit._throttleKnob->GetObject().Name(), "_throttleKnob");
    EXPECT_EQ(cockpit._throttleKnob->GetObject().Parent()->Name(), "Parts");
    EXPECT_EQ(cockpit._throttleKnob->Label, "Throttle knob");
    EXPECT_EQ(cockpit._throttleKnob->Cap->Name(), "Cap") << "the part must come from its plain template";
    // Knob.json says nothing about a handle, so this object is made from the field and named after
    // it.
    EXPECT_EQ(cockpit._throttleKnob->Handle->Name(), "Handle");
    ASSERT_TRUE(cockpit._panel);
    EXPECT_TRUE(cockpit._panel->Anything);
    EXPECT_EQ(cockpit._panel->Owner, &cockpit) << "parts must know their screen";
    // A list gets three separate parts, so that a view has several rows to show.
    ASSERT_EQ(cockpit._panel->Knobs.size(), 3u);
    EXPECT_NE(cockpit._panel->Knobs[0], cockpit._panel->Knobs[2]);
    EXPECT_TRUE(cockpit._panel->Knobs[2]);
    EXPECT_FALSE(cockpit._mystery);
    EXPECT_EQ(&cockpit._cable->GetObject(), &copy);
    EXPECT_TRUE(copy.Child("Cockpit"));
    EXPECT_TRUE(cockpit._extras.Altitude) << "a class that implements the interface must be found";

    // Here the caption comes from the object's name, and "VolumeSlider" becomes just "Volume".
    const auto screen =
        ParseTemplate(R"({ "children": [{ "name": "VolumeSlider", "template": "plain/Knob" }] })", "Radio");
    EXPECT_EQ(screen->Root().Child("VolumeSlider")->Find<Knob>()->Label, "Volume")
        << "authored templates must use the same parts";
    EXPECT_TRUE(_log.empty()) << _log.front();
}

}  // namespace
