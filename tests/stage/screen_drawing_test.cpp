// What reaches the screen, pixel by pixel.
#include <gtest/gtest.h>

#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/screen/effects.h"
#include "stage/screen/painter.h"
#include "stage/screen/picture.h"
#include "stage/screen/picture_pages.h"
#include "stage/screen/scaling.h"
#include "stage/screen/screen_changes.h"
#include "stage/screen/surface.h"
#include "stage/screen/theme.h"
#include "tests/stage/screen_crowd.h"

using namespace stage;

namespace {

// Black is also what the tests expect where nothing is drawn.
constexpr Pixel Red{255, 0, 0, 255}, Green{0, 255, 0, 255}, Blue{0, 0, 255, 255}, Black{0, 0, 0, 255};

// A canvas unit is one pixel; places are measured from the middle.
struct ScreenDrawing : testing::Test {
    Stage stage{{.drivenClocks = true, .width = 2048, .height = 1024}};

    Object& NewScreen() {
        Object& screen = Object::Create("Screen");
        screen.Add<Canvas>();
        return screen;
    }
    // The default colour leaves a sprite's pixels as they are.
    static Image& AddImage(Object& parent, Vector2 position, Vector2 size, Color color = {}) {
        Object& object = Object::Create("Image", &parent);
        object.GetRect()->SetAnchoredPosition(position);
        object.GetRect()->SetSize(size);
        Image& image = object.Add<Image>();
        image.SetColor(color);
        return image;
    }
    // Reads a pixel by its distance from the middle, with y pointing up, while rows are stored
    // from the top. In a picture of 2048 by 1024, (0, 0) is column 1024 of row 511. Nothing checks
    // the range, so x and y must stay within half the width and height.
    static Pixel At(const Texture& picture, int x, int y) {
        return picture.Pixels()[static_cast<std::size_t>(
            (picture.Height() / 2 - 1 - y) * picture.Width() + picture.Width() / 2 + x)];
    }
    // Hands over the encoded file together with a function that supplies the same bytes again
    // later. The function holds its own copy, because the local data is gone by the time the
    // picture is unpacked. Returns whether the file was accepted.
    static bool IsDecodedWhenSeen(Texture& texture, const Texture& picture) {
        const auto file = picture.EncodePng();
        std::string bytes(reinterpret_cast<const char*>(file.data()), file.size());
        return texture.DecodeWhenSeen(file, [bytes] { return bytes; });
    }
    // Nine squares of 10 pixels: red corners, green edges, a blue middle.
    static std::shared_ptr<Sprite> Framed() {
        auto texture = std::make_shared<Texture>(30, 30);
        const auto pixels = texture->Write();
        for (std::size_t i = 0; i < pixels.size(); ++i) {
            // A row has 30 pixels, so 300 pixels are a band of ten rows. Pixel 465 has 465 % 30 /
            // 10 = 1 and 465 / 300 = 1 and is therefore in the blue middle.
            const bool isMiddleColumn = i % 30 / 10 == 1, isMiddleRow = i / 300 == 1;
            pixels[i] = isMiddleColumn && isMiddleRow ? Blue : isMiddleColumn || isMiddleRow ? Green : Red;
        }
        return std::make_shared<Sprite>(
            "framed", texture, Rect{0, 0, 30, 30}, Vector2{0.5f, 0.5f}, 50, Border{10, 10, 10, 10});
    }
};

}  // namespace

TEST_F(ScreenDrawing, OldPictureCopiesAreEvicted) {
    Image& image = AddImage(NewScreen(), {}, {500, 500});
    const std::uint32_t generation = Get<PicturePages>().Generation();
    // A weak pointer, so that the test itself doesn't keep the first copy alive.
    std::weak_ptr<const Texture> first;
    for (int i = 0; i < 100; ++i) {
        const auto original = std::make_shared<Texture>(500, 500);
        image.SetSprite(std::make_shared<Sprite>(original));
        std::shared_ptr<const Texture> shown = original;
        // The painter shows the original until a copy of it is ready. Every round waits for that
        // copy, so that 100 different ones are really made.
        while (shown == original) {
            Get<Loop>().Step();
            shown = Get<Painter>().Paint().front().texture;
        }
        if (i == 0) first = shown;
    }
    EXPECT_TRUE(first.expired());
    EXPECT_EQ(Get<PicturePages>().Generation(), generation) << "the whole screen would be drawn again in one frame";
}

TEST_F(ScreenDrawing, ABusyScreenNeedsFewDrawCalls) {
    MakeCrowdedScreen();
    Get<Loop>().Step();
    const auto batches = Get<Painter>().Paint();
    std::size_t triangles = 0;
    for (const Painter::Batch& batch : batches) triangles += batch.indices.size() / 3;
    // Each label is a child of its picture, so pictures and text alternate in the hierarchy. Drawn
    // strictly one after the other, they would need far more calls.
    EXPECT_LE(batches.size(), 20u);
    // The least that must be there: two triangles for each of the 300 pictures, and two for each
    // of at least four visible letters on 60 labels. This makes sure that the few calls don't come
    // from missing graphics.
    EXPECT_GT(triangles, 2 * 300u + 2 * 60 * 4u);
}

TEST_F(ScreenDrawing, LettersLookTheSameHoweverManyAreNew) {
    const std::string letters = "ABCDEFGHIJKLMNOPQRSTUVWXYZ abcdefghijklmnopqrstuvwxyz 0123456789";
    Object& label = Object::Create("Label", &NewScreen());
    label.GetRect()->SetSize({2000, 100});
    Text& text = label.Add<Text>();
    text.SetFontStyle(FontStyle::BoldItalic);
    text.SetAlignment(HorizontalAlignment::Left, VerticalAlignment::Middle);
    text.SetText(letters);
    const Texture together = TakePicture();
    // Empties the pages, so that the loop below brings in the letters one at a time instead of all
    // in one go. The last round restores the full text, and the picture must then match the first
    // one exactly.
    Get<PicturePages>().StartOver();
    for (std::size_t end = 1; end <= letters.size(); ++end) {
        text.SetText(letters.substr(0, end));
        Get<Painter>().Paint();
    }
    EXPECT_TRUE(std::ranges::equal(TakePicture().Pixels(), together.Pixels()));
}

TEST_F(ScreenDrawing, OnlyChangedAreasAreRedrawn) {
    Object& screen = NewScreen();
    Object& left = AddImage(screen, {-300, 0}, {40, 40}).GetObject();
    Object& middle = AddImage(screen, {0, 0}, {40, 40}).GetObject();
    Object& over = AddImage(screen, {10, 0}, {40, 40}).GetObject();
    AddImage(screen, {300, 0}, {40, 40});
    ScreenChanges changes;
    // Steps, paints and compares with the previous call. The result spans from the first area's
    // lower corner to the last one's upper corner, or is an empty rectangle if nothing has
    // changed.
    const auto changed = [&] {
        Get<Loop>().Step();
        const auto areas = changes.Compare(Get<Painter>().Paint(), {2048, 1024});
        return areas.empty() ? Rect() : Rect::FromCorners(areas.front().Min(), areas.back().Max());
    };
    // The first comparison has nothing to compare with, so it reports the whole screen.
    EXPECT_EQ(changed(), (Rect{0, 0, 2048, 1024}));
    EXPECT_EQ(changed(), Rect());
    // The image's edges with one pixel added on each side: 1024 - 300 - 20 - 1 = 703 and 512 - 20
    // - 1 = 491, with a size of 40 + 2.
    const Rect atLeft{703, 491, 42, 42}, inMiddle{1003, 491, 42, 42};
    left.SetActive(false);
    EXPECT_EQ(changed(), atLeft) << "the removed image, although all others have moved up";
    left.SetActive(true);
    EXPECT_EQ(changed(), atLeft) << "the image that is visible again";
    // Moves the image behind its overlapping neighbour in the list, and thus above it on the
    // screen.
    middle.SetSiblingIndex(over.SiblingIndex());
    EXPECT_EQ(changed(), inMiddle) << "the images whose order has changed";
}

TEST_F(ScreenDrawing, APictureFollowsItsPivot) {
    RectTransform& red = *AddImage(NewScreen(), {0, 0}, {40, 40}, {1, 0, 0, 1}).GetRect();
    // With its pivot in the centre, the image spans -20 to 20. With the pivot on its left edge, it
    // spans 0 to 40 and covers this point.
    EXPECT_NE(At(TakePicture(), 30, 0), Red);
    red.SetPivot({0, 0.5f});
    EXPECT_EQ(At(TakePicture(), 30, 0), Red);
}

TEST_F(ScreenDrawing, DrawsOrderAlphaMasksAndGroups) {
    Object& screen = NewScreen();
    AddImage(screen, {0, 0}, {100, 100}, {1, 0, 0, 1});
    Object& panel = AddImage(screen, {0, 0}, {20, 20}, {0, 1, 0, 1}).GetObject();
    panel.Add<Mask>();
    // Reaches from 0 to 20, but the panel that masks it ends at 10. So it shows at 5 and is cut
    // off at 12.
    AddImage(panel, {10, 0}, {20, 4}, {0, 0, 1, 1});
    EXPECT_EQ(At(TakePicture(), 30, 0), Red);
    EXPECT_EQ(At(TakePicture(), -5, 0), Green);
    EXPECT_EQ(At(TakePicture(), 5, 0), Blue);
    EXPECT_EQ(At(TakePicture(), 12, 0), Red) << "masked";

    panel.Add<CanvasGroup>().SetAlpha(0.5f);
    // Half green over red gives 127.5 for both channels; the tolerance allows for rounding either
    // way.
    const Pixel mixed = At(TakePicture(), -5, 0);
    EXPECT_NEAR(mixed.r, 128, 1);
    EXPECT_NEAR(mixed.g, 128, 1);
    panel.Hide();
    EXPECT_EQ(At(TakePicture(), 0, 0), Red);
}

TEST_F(ScreenDrawing, ThinLinesShowOnSmallScreens) {
    Get<Surface>().Resize(512, 256);
    // On this screen a unit is a quarter of a pixel, so the line is only 0.25 pixels high. It must
    // still fill exactly one row with its full colour, neither vanishing nor blurring over two.
    AddImage(NewScreen(), {0, 2.1f}, {400, 1}, {1, 0, 0, 1});
    const Texture picture = TakePicture();
    int lines = 0;
    for (int y = -10; y < 10; ++y) lines += At(picture, 0, y) == Red;
    EXPECT_EQ(lines, 1);
}

TEST_F(ScreenDrawing, SlicedImagesKeepTheirCorners) {
    Image& image = AddImage(NewScreen(), {0, 0}, {200, 60});
    image.SetSprite(Framed());
    EXPECT_EQ(image.PreferredSize(Axis::Horizontal), 60);
    image.SetNativeSize();
    EXPECT_EQ(image.GetRect()->Size(), (Vector2{60, 60})) << "half the canvas's density makes a sprite twice as large";
    image.GetRect()->SetSize({200, 60});
    image.SetType(ImageType::Sliced);

    struct Case {
        float fill;
        Pixel left, middle, rightEnd, beyond;
    };
    // The image spans -100 to 100, and its corners are 20 units wide, as 10 pixels of the sprite
    // are shown at double size. The height of 27 lies in the top border, so the samples meet a
    // corner, the edge, the other corner and the outside. Half filled, the image ends at 0.
    for (const Case& c :
        {Case{1, Red, Green, Red, Black}, {0.5f, Red, Green, Black, Black}, {0, Black, Black, Black, Black}}) {
        image.SetFillAmount(c.fill);
        const Texture picture = TakePicture();
        EXPECT_EQ(At(picture, -97, 27), c.left) << c.fill;
        EXPECT_EQ(At(picture, -50, 27), c.middle) << c.fill;
        EXPECT_EQ(At(picture, 97, 27), c.rightEnd) << c.fill;
        EXPECT_EQ(At(picture, 103, 27), c.beyond) << c.fill;
    }
    image.SetFillAmount(0.5f);
    // The filled part ends at 0, so its right corner covers -20 to 0.
    EXPECT_EQ(At(TakePicture(), -3, 27), Red) << "a partly filled image must end in a corner";
    image.GetRect()->SetSize({200, 10});
    // A tenth of 200 units ends at -80. Two corners of 20 don't fit into a height of 10, so they
    // have to shrink, and -82 must still be in the right one.
    image.SetFillAmount(0.1f);
    EXPECT_EQ(At(TakePicture(), -82, 3), Red) << "even a low bar that is hardly filled must end in a corner";
}

TEST_F(ScreenDrawing, FilledImagesFillFromEachSide) {
    Image& image = AddImage(NewScreen(), {0, 0}, {100, 100}, {1, 0, 0, 1});
    image.SetType(ImageType::Filled);
    image.SetFillAmount(0.25f);
    struct Case {
        FillFrom side;
        int x, y;
    };
    // A quarter of 100 units is a strip of 25 along one side, from 25 to 50 units off the middle.
    // The sample at 40 is inside it; the middle and the opposite side stay empty.
    for (const auto& [side, x, y] :
        {Case{FillFrom::Left, -40, 0}, {FillFrom::Right, 40, 0}, {FillFrom::Bottom, 0, -40}, {FillFrom::Top, 0, 40}}) {
        image.SetFillFrom(side);
        const Texture picture = TakePicture();
        EXPECT_EQ(At(picture, x, y), Red);
        EXPECT_EQ(At(picture, -x, -y), Black);
        EXPECT_EQ(At(picture, 0, 0), Black);
    }
    // A white sprite, so that the image's red tint shows unchanged.
    image.SetSprite(std::make_shared<Sprite>(std::make_shared<Texture>(4, 4, Pixel{255, 255, 255, 255})));
    image.SetFillFrom(FillFrom::Radial);
    const Texture picture = TakePicture();
    EXPECT_EQ(At(picture, 20, 20), Red) << "the first quarter, clockwise from the top";
    EXPECT_EQ(At(picture, 20, -20), Black);
    EXPECT_EQ(At(picture, -20, 20), Black);
}

TEST_F(ScreenDrawing, ShadowsFadeWithTheirImage) {
    Image& image = AddImage(NewScreen(), {0, 0}, {40, 40}, {1, 0, 0, 1});
    Shadow& shadow = image.GetObject().Add<Shadow>();
    shadow.SetColor({0, 0, 1, 1});
    shadow.SetDistance({10, 0});
    // The shadow spans -10 to 30 and lies below the image, which ends at 20. So 15 shows the image
    // and 25 only the shadow.
    EXPECT_EQ(At(TakePicture(), 15, 0), Red);
    EXPECT_EQ(At(TakePicture(), 25, 0), Blue);
    image.SetAlpha(0);
    EXPECT_EQ(At(TakePicture(), 25, 0), Black);
    image.SetAlpha(1);
    shadow.SetEnabled(false);
    EXPECT_EQ(At(TakePicture(), 25, 0), Black);
}

TEST_F(ScreenDrawing, TexturesCanBeReplacedAndUnloaded) {
    const auto texture = std::make_shared<Texture>(8, 8, Blue);
    AddImage(NewScreen(), {0, 0}, {40, 40}).SetSprite(std::make_shared<Sprite>(texture));
    EXPECT_EQ(At(TakePicture(), 0, 0), Blue);

    const auto file = Texture(2, 3, Green).EncodePng();
    // Replaces the content of the texture that the sprite already uses. The painter has to notice
    // this although the sprite and the texture object stay the same.
    ASSERT_TRUE(texture->Decode(file));
    EXPECT_EQ(texture->Size(), (Vector2{2, 3}));
    EXPECT_EQ(At(TakePicture(), 0, 0), Green);
    EXPECT_FALSE(texture->Decode(std::span(file).first(20)));
    EXPECT_EQ(texture->Width(), 2) << "a broken file must not change the texture";
    ASSERT_TRUE(IsDecodedWhenSeen(*texture, Texture(4, 3, Blue)));
    EXPECT_EQ(texture->Size(), (Vector2{4, 3}));
    EXPECT_EQ(At(TakePicture(), 0, 0), Blue);
    texture->Unload();
    EXPECT_EQ(At(TakePicture(), 0, 0), Black);
}

// When an unloaded picture is shown again, a small copy is visible until another thread has unpacked it.
TEST_F(ScreenDrawing, UnloadedPictureIsDecodedWhenShown) {
    const auto texture = std::make_shared<Texture>();
    ASSERT_TRUE(IsDecodedWhenSeen(*texture, Texture(800, 800, Blue)));
    const std::weak_ptr<const Texture> content = texture->Content();
    // The first call spares a picture that was used since the last one. It takes a second call
    // without any use in between, and here a loop step, until the content is gone.
    texture->ReleaseUnused();
    EXPECT_FALSE(content.expired()) << "the picture was used a moment ago";
    texture->ReleaseUnused();
    Get<Loop>().Step();
    EXPECT_TRUE(content.expired());

    Image& image = AddImage(NewScreen(), {}, {400, 400});
    // Paints and returns the width of the texture that is shown, or 0 if nothing is drawn. The
    // width tells which copy is visible.
    const auto shownWidth = [&] {
        const auto batches = Get<Painter>().Paint();
        return batches.empty() ? 0 : batches.front().texture->Width();
    };
    image.SetSprite(std::make_shared<Sprite>(texture));
    // The first paint can only offer the small copy, half as wide as needed. The step brings the
    // one of full size.
    EXPECT_EQ(shownWidth(), 200);
    Get<Loop>().Step();
    EXPECT_EQ(shownWidth(), 400);
    for (int i = 0; i < 2; ++i) texture->ReleaseUnused();
    image.GetRect()->SetSize({800, 800});
    EXPECT_EQ(shownWidth(), 400) << "the picture must keep its former size for now";
    Get<Loop>().Step();
    EXPECT_EQ(shownWidth(), 800);
    for (int i = 0; i < 2; ++i) texture->ReleaseUnused();
    EXPECT_EQ(At(TakePicture(), 0, 0), Blue);
}

// Small screens show most pictures at a smaller size, and unpack them only as far as they need.
TEST_F(ScreenDrawing, PartlyDecodedPicturesLookTheSame) {
    Texture picture(600, 400);
    std::uint8_t value = 0;
    // The braces are evaluated from left to right, so alpha gets the value after the step: the
    // first pixel is 0, 0, 9, 7. The byte repeats after 256 pixels, which doesn't divide the width
    // of 600, so neighbouring rows differ and a shifted row is noticed.
    for (Pixel& pixel : picture.Write()) pixel = {value, static_cast<std::uint8_t>(value * 3), 9, value += 7};
    // Scales the fully unpacked picture as a reference and demands that the file's own drawing
    // equals it in every pixel.
    const auto isDrawnWell = [&](const Texture& file, Texture::Area part, int width, int height) {
        Texture expected(width, height), drawn(width, height);
        DrawScaled(picture, part, expected);
        file.DrawPart(part, drawn);
        return std::ranges::equal(drawn.Pixels(), expected.Pixels());
    };
    const auto file = std::make_shared<Texture>();
    ASSERT_TRUE(IsDecodedWhenSeen(*file, picture));
    EXPECT_TRUE(isDrawnWell(*file, {0, 0, 600, 400}, 450, 300)) << "directly from the file";
    file->Prepare({1280, 640});
    // Only half the size is kept in memory. That is enough for the drawings at half size below,
    // but the one that is 450 wide needs more detail than this copy has.
    EXPECT_EQ(file->ContentAtHand()->Size(), (Vector2{300, 200}));
    EXPECT_TRUE(isDrawnWell(*file, {0, 0, 600, 400}, 300, 200)) << "at the size in memory";
    EXPECT_TRUE(isDrawnWell(*file, {0, 0, 600, 400}, 450, 300)) << "larger than the size in memory";
    EXPECT_TRUE(isDrawnWell(*file, {30, 20, 200, 100}, 100, 50)) << "a part of the picture";
}

TEST_F(ScreenDrawing, DamagedPictureStaysEmpty) {
    const auto bytes = Texture(600, 400, Blue).EncodePng();
    for (const std::size_t left : {std::size_t{0}, bytes.size() / 2}) {
        int errors = 0;
        const auto listening = OnLogLine().Subscribe([&](const LogLine&) { ++errors; });
        const auto texture = std::make_shared<Texture>();
        std::string rest(reinterpret_cast<const char*>(bytes.data()), left);
        // The complete file is accepted here. Only the later read delivers nothing or half of it,
        // so the damage shows up while drawing.
        ASSERT_TRUE(texture->DecodeWhenSeen(bytes, [rest] { return rest; }));
        // Starts out red, so that an empty pixel proves that the drawing has overwritten it.
        Texture drawn(300, 200, Red);
        texture->DrawPart({0, 0, 600, 400}, drawn);
        // The last pixel is the one that half a file is least able to supply.
        EXPECT_EQ(drawn.Pixels().back(), Pixel{});
        EXPECT_EQ(errors, 1) << left;
    }
}

TEST_F(ScreenDrawing, SeveralThreadsCanDecodeOneSheet) {
    const auto sheet = std::make_shared<Texture>();
    ASSERT_TRUE(IsDecodedWhenSeen(*sheet, Texture(1200, 1200, Blue)));
    Object& screen = NewScreen();
    // All twelve images show different columns of the same sheet, which isn't unpacked yet, so a
    // single picture needs all of these parts at once.
    for (int i = 0; i < 12; ++i)
        AddImage(screen, {static_cast<float>(i) * 100 - 600, 0}, {100, 100})
            .SetSprite(std::make_shared<Sprite>("piece", sheet, Rect{static_cast<float>(i) * 100, 0, 100, 100}));
    const Texture picture = TakePicture();
    for (int i = 0; i < 12; ++i) EXPECT_EQ(At(picture, i * 100 - 600, 0), Blue) << i;
}

TEST_F(ScreenDrawing, EveryThemeShapeCanBeDrawn) {
    int errors = 0;
    const auto listening = OnLogLine().Subscribe([&](const LogLine&) { ++errors; });
    Object& screen = NewScreen();
    // The theme may hold other assets too; the cast skips them.
    for (const auto& part : Theme::Current().SubAssets())
        if (const auto sprite = std::dynamic_pointer_cast<const Sprite>(part))
            AddImage(screen, {}, {100, 100}).SetSprite(sprite);
    // Without this, a theme without sprites would pass unnoticed.
    EXPECT_GT(screen.ChildCount(), 20u);
    const Texture picture = TakePicture();
    EXPECT_NE(At(picture, 0, 0), Black);
    // Read after the picture is taken, since drawing a shape can log errors too.
    EXPECT_EQ(errors, 0);
}
