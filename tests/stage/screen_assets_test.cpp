// Pictures and shapes that are loaded from files.
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/picture.h"
#include "stage/screen/text.h"
#include "stage/screen/texture.h"
#include "tests/stage/assets_fixture.h"

using namespace stage;

namespace {

// Stands in for an asset that refers to pictures in two ways: by pointer, which loads the sprite
// along with the poster, and by plain name, which loads nothing.
struct Poster : Asset {
    std::shared_ptr<const Sprite> Front;
    // The name of a picture that isn't loaded with the poster.
    std::string Back;
    STAGE_DESCRIBE(Poster, (Asset), Front, Back)
};
// Makes the type known by name, so that "class": "Poster" in a JSON file can create one.
STAGE_REGISTER(Poster);

}  // namespace

TEST_F(AssetsTest, SpritesLoadFromPicturesAndSheets) {
    const auto png = Texture(64, 32, Pixel{255, 0, 0, 255}).EncodePng();
    Write("icons.png", std::string(reinterpret_cast<const char*>(png.data()), png.size()));
    // The sheet cuts the 64 by 32 picture into two halves. Only "gem" sets its own density.
    Write("sheet.json", R"({ "class": "Atlas", "_texture": "icons", "_pieces": [
        { "Name": "coin", "Rect": [0, 0, 32, 32] }, { "Name": "gem", "Rect": [32, 0, 32, 32], "PixelsPerUnit": 50 }] })");
    // The bleed of 5 is taken off on each side, so the 40 by 20 view box yields a sprite of 30 by
    // 10.
    Write(
        "shape.svg", R"(<svg viewBox="0 0 40 20" data-bleed="5" data-border="4"><rect width="40" height="20"/></svg>)");
    Write("broken.png", "no picture");

    Assets& assets = _stage.Get<Assets>();
    EXPECT_EQ(assets.Load<Texture>("icons")->Size(), (Vector2{64, 32}));
    EXPECT_EQ(assets.Load<Sprite>("icons")->Size(), (Vector2{64, 32}));
    EXPECT_EQ(assets.Load<Sprite>("sheet:gem")->PixelsPerUnit(), 50);
    EXPECT_EQ(assets.Load<Atlas>("sheet")->Find("coin")->Size(), (Vector2{32, 32}));
    // Names are matched with their case. The miss returns null and must not log anything either,
    // as the check of the log below shows.
    EXPECT_FALSE(assets.Load<Sprite>("sheet:Coin"));
    EXPECT_EQ(assets.Load<Sprite>("shape")->Size(), (Vector2{30, 10}));
    EXPECT_EQ(assets.Load<Sprite>("shape")->Border(), (Border{4, 4, 4, 4}));
    // Has to stay ahead of the broken picture, which is expected to fill the log.
    EXPECT_TRUE(_log.empty()) << _log.front();
    EXPECT_FALSE(assets.Load<Texture>("broken"));
    EXPECT_FALSE(_log.empty());
}

TEST_F(AssetsTest, OnlyReferencedPicturesAreLoaded) {
    const auto png = Texture(8, 4, Pixel{255, 0, 0, 255}).EncodePng();
    for (const char* file : {"art/front.png", "art/back.png"})
        Write(file, std::string(reinterpret_cast<const char*>(png.data()), png.size()));
    Write("poster.json", R"({ "class": "Poster", "Front": "art/front", "Back": "art/back" })");

    Assets& assets = _stage.Get<Assets>();
    std::shared_ptr<const Poster> poster;
    // The callback stores the poster in a local variable, which must have happened by the end of
    // one loop step.
    assets.LoadLater<Poster>("poster", InAnyCase([&](auto loaded) { poster = loaded; }));
    _stage.Get<Loop>().Step();
    ASSERT_TRUE(poster);
    EXPECT_EQ(poster->Front, assets.FindLoaded<Sprite>("art/front"));
    // The file exists on disk, so null means that nobody loaded it, not that it is missing.
    EXPECT_EQ(assets.FindLoaded<Sprite>("art/back"), nullptr);
}

TEST_F(AssetsTest, MaterialsTintTheirImages) {
    Write("glow.json", R"({ "class": "Material", "_color": "#FF0000" })");
    Write("card.json", R"({ "Image": { "_material": "glow" } })");

    const auto card = _stage.Get<Assets>().Load<Template>("card");
    ASSERT_TRUE(card);
    // The image sets no colour itself, so the material's red shows unchanged, with full alpha.
    EXPECT_EQ(card->Root().Find<Image>()->ShownColor(), (Color{1, 0, 0, 1}));
}

TEST_F(AssetsTest, UnsupportedPicturesAreRefused) {
    const auto png = Texture(2, 3, Pixel{255, 0, 0, 255}).EncodePng();
    const std::string picture(reinterpret_cast<const char*>(png.data()), png.size());
    std::string wide = picture;
    // A PNG stores its width in bytes 16 to 19, highest byte first, so these two make it 0x1001,
    // which is 4,097.
    wide[18] = 0x10, wide[19] = 0x01;
    // The length is given because the data contains zero bytes, at the first of which a plain
    // literal would end.
    const std::string webp =
        std::string("RIFF\x1a\0\0\0WEBPVP8L\x0d\0\0\0\x2f\0\0\0\x10\x07\x10\x11\x11\x88\x88\xfe\x07\0", 34);
    std::string huge = webp;
    // The low 14 bits from byte 21 on hold the width minus one. All of them set means 16,383 + 1 =
    // 16,384.
    huge[21] = '\xff', huge[22] = '\x3f';
    const struct {
        const char* what;
        std::string file;
        // 0 marks a file that must be refused; the texture then stays empty.
        int width;
    } cases[] = {
        {"PNG", picture, 2},
        {"WebP", webp, 1},
        {"4,097 pixels wide", wide, 0},
        {"16,384 pixels wide", huge, 0},
        {"a shape", R"(<svg viewBox="0 0 9 9" width="9" height="9"><rect width="9" height="9"/></svg>)", 0},
        {"a bitmap", "BM", 0},
        {"cut off", picture.substr(0, 20), 0},
        {"JPEG without a picture", "\xFF\xD8\xFF\xE0", 0},
        {"nothing", "", 0},
    };
    for (const auto& row : cases) {
        Texture texture;
        EXPECT_EQ(texture.Decode(std::as_bytes(std::span(row.file))), row.width > 0) << row.what;
        EXPECT_EQ(texture.Width(), row.width) << row.what;
    }
}

TEST_F(AssetsTest, ShapesAndLettersFitOnATexturePage) {
    Write("speck.svg", R"(<svg viewBox="0 0 4 2" data-shadow="1e30 1e30 1e30 50"><rect width="4" height="2"/></svg>)");
    Write("plain.svg", R"(<svg viewBox="0 0 1e9 1e9"><rect width="4" height="2"/></svg>)");
    for (const char* name : {"speck", "plain"}) {
        // The huge shadow, view box and requested scale must all be cut down to a piece that fits
        // on a page but isn't empty.
        const auto piece = _stage.Get<Assets>().Load<Sprite>(name)->PieceFor(1e9f);
        EXPECT_LE(piece.texture->Width(), 2048) << name;
        EXPECT_GT(piece.part.width, 0) << name;
    }
    Object& screen = Object::Create("Screen");
    screen.Add<Canvas>();
    Object& object = Object::Create("Text", &screen);
    // Enlarges the letter a million times, far beyond any page, and the picture must still be
    // saved.
    object.GetTransform().SetLocalScale({1e6f, 1e6f, 1});
    object.Add<Text>().SetText("O");
    EXPECT_TRUE(SavePicture(_folder / "letter.png"));
}
