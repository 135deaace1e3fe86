/*
 * Checks how canvases fit the screen, how screen and world positions relate, and which graphics a
 * point hits in which order. Each test starts with a square stage of 1024 pixels and one canvas,
 * adds images that catch the pointer, and compares the names of the hit graphics as one string.
 * Most changes are checked without a loop step in between, because they must take effect at once;
 * destroyed components are checked after a step.
 */
#include "stage/screen/canvas.h"

#include <gtest/gtest.h>

#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"
#include "stage/screen/image.h"
#include "stage/screen/surface.h"

using namespace stage;

namespace {

struct ScreenCanvas : testing::Test {
    Stage stage{{.drivenClocks = true, .width = 1024, .height = 1024}};
    // Stays below the stage, since members are created in this order and the canvas needs the
    // stage to exist.
    Object& screen = AddCanvas("Screen", "Default", 0);

    static Object& AddCanvas(const char* name, const char* layer, int order, Object* parent = nullptr) {
        Object& object = Object::Create(name, parent);
        Canvas& canvas = object.Add<Canvas>();
        canvas.SetSortingLayer(layer);
        canvas.SetSortingOrder(order);
        return object;
    }
    static Image& AddImage(const char* name, Object& parent, Vector2 position = {}, Vector2 size = {100, 100}) {
        Object& object = Object::Create(name, &parent);
        object.GetRect()->SetAnchoredPosition(position);
        object.GetRect()->SetSize(size);
        Image& image = object.Add<Image>();
        image.SetCatchesPointer(true);
        return image;
    }
    // Returns the names of the graphics that are hit at this point, topmost first.
    static std::string HitsAt(Vector2 pixels) {
        // Each name is followed by a space, so the expected strings end with one too.
        std::string names;
        for (const Graphic* graphic : GraphicsAt(pixels)) names += graphic->GetObject().Name() + " ";
        return names;
    }
    static std::string HitsInTheMiddle() { return HitsAt(Get<Surface>().Size() * 0.5f); }
};

}  // namespace

TEST_F(ScreenCanvas, CoversScreensOfAnyShape) {
    // The screen is half as wide as the reference size. So a canvas unit is half a pixel, and the canvas gets higher.
    EXPECT_EQ(screen.GetRect()->Size(), (Vector2{2048, 2048}));
    EXPECT_FLOAT_EQ(screen.GetRect()->WorldCorners()[2].y, 5);

    int resizes = 0;
    const auto subscription = Get<Surface>().OnResized.Subscribe([&] {
        ++resizes;
        // Listeners must already see the new canvas size. 4096 / 2048 and 2048 / 1024 both give a
        // scale of 2.
        EXPECT_EQ(screen.GetRect()->Size(), (Vector2{2048, 1024}));
    });
    Get<Surface>().Resize(4096, 2048);
    EXPECT_EQ(resizes, 1);
    EXPECT_FLOAT_EQ(screen.Find<Canvas>()->ScaleFactor(), 2);
    // The world is 10 units high on any screen. Twice as wide as high, it reaches from -10 to 10.
    EXPECT_FLOAT_EQ(screen.GetRect()->WorldCorners()[2].x, 10);

    screen.Add<CanvasScaler>().SetReferenceSize({1024, 1024});
    // The smaller ratio wins: 4096 / 1024 = 4 and 2048 / 1024 = 2 give a scale of 2, thus 2048 by
    // 1024 units.
    EXPECT_EQ(screen.GetRect()->Size(), (Vector2{2048, 1024}));
    screen.Find<CanvasScaler>()->SetReferenceSize({4096, 1024});
    EXPECT_EQ(screen.GetRect()->Size(), (Vector2{4096, 2048}));
}

TEST_F(ScreenCanvas, ConvertsBetweenScreenAndWorld) {
    // 1024 pixels span 10 world units around the origin, so the lower left pixel is at -5, -5.
    EXPECT_EQ(Camera::Main().ScreenToWorld({0, 0}), Vector3(-5, -5));
    EXPECT_EQ(Camera::Main().WorldToScreen({0, 5}), (Vector2{512, 1024}));
}

TEST_F(ScreenCanvas, TopmostGraphicIsHitFirst) {
    AddImage("below", screen);
    AddImage("above", screen);
    // The order of -1 shows that the layer counts before the order.
    Object& popup = AddCanvas("Popup", "Popups", -1);
    AddImage("popup", popup);
    Object& late = AddCanvas("Late", "Default", 1);
    AddImage("late", late);
    EXPECT_EQ(HitsInTheMiddle(), "popup late above below ");

    // Changes take effect immediately.
    late.Find<Canvas>()->SetSortingLayer("Top");
    screen.Child("below")->SetAsLastSibling();
    popup.Hide();
    EXPECT_EQ(HitsInTheMiddle(), "late below above ");

    // An image that is scaled to a height of 0 can't be hit. One that is only scaled to a depth of 0 can.
    screen.Child("below")->GetRect()->SetLocalScale({1, 0, 1});
    screen.Child("above")->GetRect()->SetLocalScale({1, 1, 0});
    EXPECT_EQ(HitsInTheMiddle(), "late above ");
}

TEST_F(ScreenCanvas, ElementsCanBeRaisedAboveOthers) {
    Image& lifted = AddImage("lifted", screen);
    AddImage("cover", screen);
    Canvas& canvas = lifted.GetObject().Add<Canvas>();
    // A nested canvas keeps its place among its siblings until it overrides the sorting.
    EXPECT_EQ(HitsInTheMiddle(), "cover lifted ");
    canvas.SetOverridesSorting(true);
    canvas.SetSortingLayer("Top");
    EXPECT_EQ(HitsInTheMiddle(), "cover ") << "there is no PointerCatcher yet";
    PointerCatcher& catcher = lifted.GetObject().Add<PointerCatcher>();
    EXPECT_EQ(HitsInTheMiddle(), "lifted cover ");

    catcher.Destroy();
    canvas.Destroy();
    Get<Loop>().Step();
    EXPECT_EQ(HitsInTheMiddle(), "cover lifted ");
}

TEST_F(ScreenCanvas, GroupsAndMasksLimitThePointer) {
    Object& panel = Object::Create("Panel", &screen);
    panel.GetRect()->SetSize({200, 200});
    AddImage("inside", panel, {}, {1000, 1000});
    AddImage("outside", panel, {300, 0});
    // A unit is half a pixel here, so 150 pixels are 300 units: the centre of "outside", within
    // the 500 units that "inside" reaches, but beyond the panel's edge at 100.
    EXPECT_EQ(HitsAt({512 + 150, 512}), "outside inside ");
    panel.Add<Mask>();
    EXPECT_EQ(HitsAt({512 + 150, 512}), "");
    EXPECT_EQ(HitsInTheMiddle(), "inside ");

    CanvasGroup& group = panel.Add<CanvasGroup>();
    group.SetAlpha(0);
    EXPECT_EQ(HitsInTheMiddle(), "inside ") << "an invisible group still catches the pointer";
    group.SetCatchesPointer(false);
    EXPECT_EQ(HitsInTheMiddle(), "");
}
