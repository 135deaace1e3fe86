/*
 * Checks how scene objects live: the order of component callbacks, cloning, changes made from
 * inside callbacks, destruction, descriptions and the layout of rectangles. Witness writes its
 * callbacks to a shared journal, while Climber and Meddler change the scene in the middle of an
 * operation. Waking and enabling happen at once when an object becomes active, whereas start,
 * update and the end of destroyed objects wait for a step of the loop, so the tests compare the
 * journal before and after stepping.
 */
#include "stage/scene/scene.h"
#include "stage/core/json.h"

#include <stdexcept>

#include <gtest/gtest.h>

#include "stage/core/disposable.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/transform.h"

namespace {

using namespace stage;

std::string journal;

struct Greeting {
    std::string Text = "hello";
    int Times = 1;
    // Makes the two fields known by name, which is what reading and writing them as JSON relies
    // on.
    STAGE_DESCRIBE(Greeting, (), Text, Times)
};

class Witness : public Component {
public:
    void OnWake() override { journal += "wake "; }
    void OnEnable() override { journal += "enable "; }
    void OnStart() override { journal += "start "; }
    void OnUpdate() override { journal += "update "; }
    void OnLateUpdate() override { journal += "late "; }
    void OnDisable() override { journal += "disable "; }
    void OnDestroy() override { journal += "destroy "; }
    void Say(const std::string& text) { journal += text + " "; }

    Ref<Object> Friend;
    Ref<Transform> Outside;
    std::vector<Greeting> Greetings;
    // Say is described along with the fields, so it can be called by name; the references and the
    // list are carried over to clones.
    STAGE_DESCRIBE(Witness, (Component), Say, Friend, Outside, Greetings)
};

class SceneTest : public testing::Test {
protected:
    SceneTest() { journal.clear(); }
    Stage _stage{{.drivenClocks = true}};
    // Must be declared after the stage, from which it is obtained.
    Loop& _loop = Get<Loop>();
};

TEST_F(SceneTest, ComponentCallbacksRunInOrder) {
    Object& object = Object::Create("lamp");
    // Deactivated before the component is added; otherwise Add would wake it at once.
    object.SetActive(false);
    object.Add<Witness>();
    EXPECT_EQ(journal, "") << "components of an inactive object must not wake";
    object.SetActive(true);
    EXPECT_EQ(journal, "wake enable ");

    journal.clear();
    _loop.Step();
    EXPECT_EQ(journal, "start update late ");

    journal.clear();
    const Ref<Witness> witness = object.Find<Witness>();
    witness->SetEnabled(false);
    witness->SetEnabled(true);
    _loop.Step();
    // Both switches take effect immediately, before the step, and the step then brings no second
    // "start ".
    EXPECT_EQ(journal, "disable enable update late ") << "a component wakes and starts only once";

    journal.clear();
    // Destroying only marks the object. The next step still updates it, and disables and destroys
    // it at the end of the frame.
    object.Destroy();
    EXPECT_TRUE(witness) << "the component works until the end of the frame";
    _loop.Step();
    EXPECT_EQ(journal, "update late disable destroy ");
    EXPECT_FALSE(witness);
    // A reference to a destroyed component throws when used instead of leading to freed memory.
    EXPECT_THROW(witness->Say("too late"), std::logic_error);
}

TEST_F(SceneTest, ClonedReferencesPointIntoTheCopy) {
    Object& outside = Object::Create("outside");
    Object& original = Object::Create("original");
    Object& child = Object::Create("child", &original);
    auto& witness = original.Add<Witness>();
    witness.Friend = &child;
    witness.Outside = &outside.GetTransform();
    witness.Greetings = {{"good evening", 2}};

    Object& copy = original.Clone();
    const auto& twin = *copy.Find<Witness>();
    EXPECT_EQ(copy.Name(), "original(Clone)");
    // A reference to something inside the cloned object is redirected to its counterpart in the
    // copy, while one to an object outside, checked next, stays as it was.
    EXPECT_EQ(twin.Friend.Get(), copy.Child("child"));
    EXPECT_EQ(twin.Outside.Get(), &outside.GetTransform());
    EXPECT_EQ(twin.Greetings.at(0).Text, "good evening");
}

TEST_F(SceneTest, ClonesKeepTheirSize) {
    Object& original = Object::Create("original");
    Object& panel = Object::Create("panel", &original);
    panel.GetRect()->SetSize({300, 50});
    Object::Create("filling", &panel).GetRect()->Stretch(5);

    const Object& copy = *original.Clone().Child("panel");
    EXPECT_EQ(copy.GetRect()->Size(), (Vector2{300, 50}));
    // Stretch(5) leaves 5 on each side, so the size is 300 - 10 by 50 - 10.
    EXPECT_EQ(copy.Child("filling")->GetRect()->Size(), (Vector2{290, 40}));
}

// A component that moves its object to the front whenever it is enabled.
class Climber final : public Component {
public:
    void OnEnable() override { GetObject().SetAsLastSibling(); }
    STAGE_DESCRIBE(Climber, (Component))
};

// Each climber moves to the end while the parent goes through its children. From c0 c1 c2 w,
// enabling c0 gives c1 c2 w c0, so a plain walk by index would go on with c2 and miss c1. The
// journal also shows that the witness wakes only once.
TEST_F(SceneTest, ReorderingDuringActivationSkipsNoChild) {
    Object& parent = Object::Create("parent");
    parent.SetActive(false);
    for (int i = 0; i < 3; ++i) Object::Create("climber", &parent).Add<Climber>();
    Object::Create("witness", &parent).Add<Witness>();
    parent.SetActive(true);
    EXPECT_EQ(journal, "wake enable ");
    for (std::size_t i = 0; i < parent.ChildCount(); ++i) EXPECT_TRUE(parent.Child(i)->IsActiveInHierarchy());
}

// A component that runs an action once, when it is enabled, disabled or destroyed, or when the children of its object
// change.
class Meddler final : public Component {
public:
    using Hook = std::function<void()>;
    Hook onEnable, onDisable, onDestroy, onChildren;

    void OnEnable() override { Act(onEnable); }
    void OnDisable() override { Act(onDisable); }
    void OnDestroy() override { Act(onDestroy); }
    void OnChildrenChanged() override { Act(onChildren); }
    void OnUpdate() override { journal += "update "; }

private:
    // The hook is emptied before it runs, so an action that triggers the same callback again does
    // not recurse. The local copy keeps the function alive during the call, and an empty hook does
    // nothing.
    static void Act(Hook& hook) {
        if (const Hook once = std::exchange(hook, nullptr)) once();
    }
    STAGE_DESCRIBE(Meddler, (Component))
};

TEST_F(SceneTest, CallbacksCanRearrangeTheScene) {
    Object &house = Object::Create("house"), &room = Object::Create("room", &house), &garden = Object::Create("garden");
    // While the test moves the house into the garden, a callback moves the garden into the house.
    auto& meddler = Get<Scene>().Root().Add<Meddler>();
    // The hook sits on the root, whose children change as soon as the house leaves it, before the
    // move is complete.
    meddler.onChildren = [&] { garden.SetParent(&room); };
    house.SetParent(&garden);
    // Finishing the move would close a circle, with the house in the garden, the garden in the
    // room and the room in the house. The callback's move wins, and the house stays at the top.
    EXPECT_FALSE(house.Parent());
    EXPECT_EQ(garden.Parent(), &room);

    // When `first` is enabled, it moves `last` to the front, and the room out of the house.
    house.SetActive(false);
    Object &first = Object::Create("first", &house), &last = Object::Create("last", &house);
    // Moves a child that is still to be activated to a place already passed, and removes another,
    // so neither positions nor the number of children can be relied on during the walk.
    first.Add<Meddler>().onEnable = [&] {
        last.SetSiblingIndex(0);
        room.SetParent(nullptr);
    };
    house.SetActive(true);
    EXPECT_TRUE(last.IsActiveInHierarchy());
}

TEST_F(SceneTest, DestroyedComponentsGetNoCalls) {
    Object& object = Object::Create("object");
    auto& stubborn = object.Add<Meddler>();
    // Enabling itself while being destroyed must not bring the component back among those that get
    // updates.
    stubborn.onDestroy = [&] { stubborn.SetEnabled(true); };
    stubborn.Destroy();
    _loop.Step();
    auto& undead = object.Add<Meddler>();
    // Switching the object off and on during its destruction would normally enable its components
    // again.
    undead.onDisable = [&] {
        object.SetActive(false);
        object.SetActive(true);
    };
    object.Destroy();
    _loop.Step();
    // The steps above may still have written updates, so only the frame after the destruction
    // counts.
    journal.clear();
    _loop.Step();
    EXPECT_EQ(journal, "");
}

// Uses no fixture, because the stage must end inside the test.
TEST(StageTest, ReleasesObjectsKeptDuringShutdown) {
    const auto guest = std::make_shared<int>();
    {
        Stage stage{{.drivenClocks = true}};
        // The loop is never stepped, so the deleter runs only when the stage shuts down, and then
        // hands over yet another object to keep. A shared_ptr calls its deleter even for a null
        // pointer.
        KeepUntilEndOfFrame(std::shared_ptr<void>(nullptr, [guest](void*) { KeepUntilEndOfFrame(guest); }));
    }
    // Only the local pointer is left: the copy in the deleter and the one kept during shutdown are
    // both gone.
    EXPECT_EQ(guest.use_count(), 1);
}

TEST_F(SceneTest, DescriptionsSupportJsonAndCalls) {
    const TypeInfo& type = TypeInfo::Of<Witness>();
    auto& witness = Object::Create("w").Add<Witness>();
    // Must be a std::string and not a literal, because the call below receives only the argument's
    // address.
    const std::string text = "at your service";
    ASSERT_NE(type.Operation("Say"), nullptr);
    (*type.Operation("Say"))(witness.Address(), &text);
    EXPECT_EQ(journal, "wake enable at your service ");

    Greeting greeting;
    ReadContext context;
    // Bad input does not stop the reading. "Times" has the wrong type and keeps its default of 1,
    // "Volume" is unknown, and both are reported by their place, in the order of the text.
    FromJson(Json::parse(R"({"Text": "bye", "Times": "many", "Volume": 3})"), greeting, context);
    EXPECT_EQ(greeting.Text, "bye");
    ASSERT_EQ(context.Problems().size(), 2u);
    EXPECT_EQ(context.Problems()[0].place, "/Times");
    EXPECT_EQ(context.Problems()[1].place, "/Volume");
    EXPECT_EQ(ToJson(greeting).dump(), R"({"Text":"bye","Times":1})");
}

TEST_F(SceneTest, RectanglesFollowTheirParent) {
    Object& panel = Object::Create("panel");
    panel.GetRect()->SetSize({400, 200});
    RectTransform& corner = *Object::Create("corner", &panel).GetRect();
    corner.SetAnchors({1, 1}, {1, 1});
    // With the pivot in its own top right corner, the position of the rectangle is that of this
    // corner.
    corner.SetPivot({1, 1});
    corner.SetSize({50, 50});
    corner.SetAnchoredPosition({-10, -10});
    RectTransform& filling = *Object::Create("filling", &panel).GetRect();
    filling.Stretch(20);

    // The panel is centred on the origin, so its top right corner is at (200, 100), and the offset
    // of -10 gives (190, 90). Once the panel is 600 wide, x becomes 300 - 10 = 290.
    EXPECT_EQ(corner.Position(), Vector3(190, 90));
    // A margin of 20 on each side leaves 400 - 40 by 200 - 40.
    EXPECT_EQ(filling.Size(), (Vector2{360, 160}));
    panel.GetRect()->SetSize({600, 200});
    EXPECT_EQ(corner.Position(), Vector3(290, 90));
    EXPECT_EQ(filling.Size(), (Vector2{560, 160}));

    // Positions in the world take the parent's scale into account: at half the scale, a step of 10 is one of 5 in the
    // world.
    panel.GetTransform().SetLocalScale({0.5f, 0.5f, 1});
    corner.SetPosition({100, 50});
    corner.SetAnchoredPosition(corner.AnchoredPosition() + Vector2{10, 0});
    EXPECT_NEAR(corner.Position().x, 105, 1e-4f);

    // An object stays where it is in the world when it gets another parent.
    const Vector3 before = corner.Position();
    corner.GetObject().SetParent(nullptr);
    EXPECT_NEAR((corner.Position() - before).Length(), 0, 1e-4f);
    // The new parent has no scale of its own to pass on, so the corner must have taken over the
    // factor of 0.5.
    EXPECT_NEAR(corner.LossyScale().x, 0.5f, 1e-6f);
}

}  // namespace
