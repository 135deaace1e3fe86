// Pictures and shapes as files.
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/screen/image.h"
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

TEST_F(AssetsTest, MaterialsAreWrittenInFilesAndNamedByTemplates) {
    const auto png = Texture(8, 4, Pixel{255, 0, 0, 255}).EncodePng();
    Write("map.png", std::string(reinterpret_cast<const char*>(png.data()), png.size()));
    Write("glow.json", R"({ "class": "Material", "_shader": "puzzle", "_textureScale": [0.5, 1],
        "_settings": { "_Strength": 0.5, "_Color": "#FF0000", "_Place": [1, 2, 3, 4], "_MainTex": "map" } })");
    Write("card.json", R"({ "Image": { "_material": "glow" } })");

    const auto card = _stage.Get<Assets>().Load<Template>("card");
    ASSERT_TRUE(card);
    const auto& glow = card->Root().Find<Image>()->GetMaterial();
    ASSERT_TRUE(glow) << (_log.empty() ? "" : _log.front());
    EXPECT_EQ(glow->Shader(), "puzzle");
    EXPECT_EQ(glow->Float("_Strength"), 0.5f);
    EXPECT_EQ(glow->GetColor("_Color"), (Color{1, 0, 0, 1}));
    EXPECT_EQ(glow->Vector("_Place"), (Rect{1, 2, 3, 4}));
    EXPECT_EQ(glow->GetTexture("_MainTex")->Width(), 8);
    EXPECT_EQ(glow->TextureScale(), (Vector2{0.5f, 1}));
}
