#include "stage/assets/plain_template.h"

#include <gtest/gtest.h>

#include "stage/scene/transform.h"
#include "tests/stage/assets_fixture.h"

namespace {

using namespace stage;

class Knob : public Component {
public:
    std::string caption;
    Ref<Object> Cap;  // made by the knob's look
    BOOST_DESCRIBE_CLASS(Knob, (Component), (Cap), (), ())
};

class BigKnob final : public Knob {
public:
    Ref<Object> Handle;
    BOOST_DESCRIBE_CLASS(BigKnob, (Knob), (Handle), (), ())
};

struct Dial {
    virtual ~Dial() = default;
    virtual void Turn() = 0;
    BOOST_DESCRIBE_CLASS(Dial, (), (), (), ())
};

class Clockface final : public Component, public Dial {
public:
    void Turn() override {}
    BOOST_DESCRIBE_CLASS(Clockface, (Component, Dial), (), (), ())
};
STAGE_REGISTER(Clockface);

class Mystery : public Component {
    BOOST_DESCRIBE_CLASS(Mystery, (Component), (), (), ())
};

class Cockpit;
class Panel final : public Component {
public:
    Ref<Component> Anything;
    Ref<Cockpit> Owner;
    std::vector<Ref<Knob>> Knobs;
    BOOST_DESCRIBE_CLASS(Panel, (Component), (Anything, Owner, Knobs), (), ())
};

struct Extras {
    Ref<Dial> Altitude;
    int Count = 0;
    BOOST_DESCRIBE_CLASS(Extras, (), (Altitude, Count), (), ())
};

class Cockpit final : public Component {
public:
    Ref<RectTransform> _viewTarget;
    Ref<BigKnob> _throttleKnob;
    Ref<Panel> _panel;
    Ref<Mystery> _mystery;
    Extras _extras;
    BOOST_DESCRIBE_CLASS(Cockpit, (Component), (_viewTarget, _throttleKnob, _panel, _mystery, _extras), (), ())
};

TEST_F(AssetsTest, ViewsWithoutATemplateGetAPlainOne) {
    SetPlainLook(TypeInfo::Of<Knob>(), [](Component& component, const std::string& caption) {
        auto& knob = dynamic_cast<Knob&>(component);
        knob.caption = caption;
        knob.Cap = &Object::Create("Cap", &component.GetObject());
    });
    SetPlainLook(TypeInfo::Of<Mystery>(), nullptr);

    Object& copy = PlainTemplate(TypeInfo::Of<Cockpit>())->Instantiate();
    const Cockpit& cockpit = *copy.Find<Cockpit>();
    EXPECT_EQ(cockpit._viewTarget, copy.GetRect());
    ASSERT_TRUE(cockpit._throttleKnob);
    EXPECT_EQ(cockpit._throttleKnob->GetObject().Name(), "_throttleKnob");
    EXPECT_EQ(cockpit._throttleKnob->Cap->Name(), "Cap");
    EXPECT_EQ(cockpit._throttleKnob->Handle->Name(), "Handle");
    ASSERT_TRUE(cockpit._panel);
    EXPECT_TRUE(cockpit._panel->Anything);
    EXPECT_EQ(cockpit._panel->Owner, &cockpit) << "parts know their whole";
    ASSERT_EQ(cockpit._panel->Knobs.size(), 3u);
    EXPECT_NE(cockpit._panel->Knobs[0], cockpit._panel->Knobs[2]);
    EXPECT_TRUE(cockpit._panel->Knobs[2]);
    EXPECT_FALSE(cockpit._mystery);
    EXPECT_TRUE(cockpit._extras.Altitude) << "an interface is met by a class that has it";
    EXPECT_TRUE(_log.empty()) << _log.front();

    const auto original = PlainTemplate(TypeInfo::Of<Cockpit>());
    EXPECT_EQ(original->Root().Find<Cockpit>()->_throttleKnob->caption, "Throttle knob");
}

}  // namespace
