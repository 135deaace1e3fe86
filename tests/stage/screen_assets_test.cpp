// Pictures and shapes as files.
#include "stage/assets/assets.h"
#include "stage/screen/texture.h"
#include "tests/stage/assets_fixture.h"

using namespace stage;

TEST_F(AssetsTest, PicturesLoadAsSpritesAlsoFromASheet) {
    const auto png = Texture(64, 32, Pixel{255, 0, 0, 255}).EncodePng();
    Write("icons.png", std::string(reinterpret_cast<const char*>(png.data()), png.size()));
    Write("sheet.json", R"({ "class": "Atlas", "_texture": "icons", "_pieces": [
        { "Name": "coin", "Rect": [0, 0, 32, 32] }, { "Name": "gem", "Rect": [32, 0, 32, 32], "PixelsPerUnit": 50 }] })");
    Write("shape.svg",
          R"(<svg viewBox="0 0 40 20" data-bleed="5" data-border="4"><rect width="40" height="20"/></svg>)");
    Write("broken.png", "no picture");

    Assets& assets = _stage.Get<Assets>();
    EXPECT_EQ(assets.Load<Texture>("icons")->Size(), (Vector2{64, 32}));
    EXPECT_EQ(assets.Load<Sprite>("icons")->Size(), (Vector2{64, 32}));
    EXPECT_EQ(assets.Load<Sprite>("sheet:gem")->PixelsPerUnit(), 50);
    EXPECT_EQ(assets.Load<Atlas>("sheet")->Find("coin")->Size(), (Vector2{32, 32}));
    EXPECT_FALSE(assets.Load<Sprite>("sheet:Coin"));
    EXPECT_EQ(assets.Load<Sprite>("shape")->Size(), (Vector2{30, 10}));
    EXPECT_EQ(assets.Load<Sprite>("shape")->Border(), (Border{4, 4, 4, 4}));
    EXPECT_TRUE(_log.empty()) << _log.front();
    EXPECT_FALSE(assets.Load<Texture>("broken"));
    EXPECT_FALSE(_log.empty());
}
