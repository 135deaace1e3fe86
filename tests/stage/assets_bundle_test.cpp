/*
 * Packs small assets into bundles, in memory or from folders on disk, and checks what can be
 * loaded from them. Packed() supplies the bytes that the first three tests open, damage or save as
 * a file, while the later tests write their own asset files through the fixture. Star and Sky are
 * registered so that the "class" key of a JSON file can select them. The fixture collects log
 * lines in `_log`, so a test can also demand silence or exactly one complaint.
 */
#include "stage/assets/bundle.h"

#include <chrono>
#include <thread>

#include <gtest/gtest.h>

#include "stage/assets/assets.h"
#include "stage/assets/bundle_packer.h"
#include "stage/assets/template.h"
#include "stage/assets/text_asset.h"
#include "stage/core/json.h"
#include "tests/stage/assets_fixture.h"

namespace {

using namespace stage;

struct Star : Asset {
    // Polaris sets 9 in its file, so reading 9 back proves that the value was not this default.
    int Points = 5;
    STAGE_DESCRIBE(Star, (Asset), Points)
};
STAGE_REGISTER(Star);

// An asset that contains other assets.
struct Sky : Asset {
    std::vector<int> Stars;
    std::shared_ptr<const Star> Brightest;
    // Builds new stars at each call, so two calls give different objects with equal values. The
    // name set here is what follows the colon in a path: Stars [5, 7] yields "night/North:star5"
    // and "night/North:star7".
    std::vector<std::shared_ptr<const Asset>> SubAssets() const override {
        std::vector<std::shared_ptr<const Asset>> parts;
        for (const int points : Stars) {
            auto star = std::make_shared<Star>();
            star->Points = points;
            star->SetAssetName("star" + std::to_string(points));
            parts.push_back(std::move(star));
        }
        return parts;
    }
    STAGE_DESCRIBE(Sky, (Asset), Stars, Brightest)
};
STAGE_REGISTER(Sky);

// Gives the bytes of a bundle that holds a Sky, the Star it refers to, a template and a text. The
// poem has to stay the last file, because DamagedBundlesAreRefused changes the final byte and
// expects to lose only the poem.
std::string Packed() {
    return PackBundle(
        "night", {
                     {"night/North.json", R"({ "class": "Sky", "Stars": [5, 7], "Brightest": "night/Polaris" })"},
                     {"night/Polaris.json", R"({ "class": "Star", "Points": 9 })"},
                     {"night/Field.json", R"({ "children": [{ "name": "Tent" }] })"},
                     {"night/poem.txt", std::string(1000, 'z')},
                 });
}

TEST_F(AssetsTest, BundlesContainThePackedAssets) {
    auto& assets = Get<Assets>();
    // Before the bundle is open, the load gives null. It must not log anything either, since
    // `_log` has to be empty at the end of the test.
    EXPECT_EQ(assets.Load<Sky>("night/North"), nullptr);
    // The poem alone has 1000 characters, so the whole bundle can only be smaller than that if its
    // contents are compressed.
    EXPECT_LT(Packed().size(), 1000u);
    const auto bundle = assets.OpenBundle(Packed());
    ASSERT_TRUE(bundle);
    EXPECT_EQ(bundle->Name(), "night");
    // Find turns a short name into the full path, and gives nullopt for a name that the bundle
    // doesn't have.
    EXPECT_EQ(bundle->Find("Polaris"), "night/Polaris");
    EXPECT_EQ(bundle->Find("Sirius"), std::nullopt);

    const auto sky = assets.Load<Sky>("night/North");
    ASSERT_TRUE(sky);
    EXPECT_EQ(sky->Brightest->Points, 9);
    EXPECT_EQ(sky->Brightest, assets.Load<Star>("night/Polaris")) << "all references must share one asset";
    EXPECT_EQ(assets.Load<Star>("night/North"), nullptr) << "the asset has another class";
    // North lists the points 5 and 7, so it has a part "star7" but no "star8".
    EXPECT_EQ(assets.Load<Star>("night/North:star7")->Points, 7);
    EXPECT_EQ(assets.Load<Star>("night/North:star8"), nullptr);
    EXPECT_EQ(assets.Load<TextAsset>("night/poem")->Text(), std::string(1000, 'z'));
    EXPECT_TRUE(assets.Load<Template>("night/Field")->Root().Child("Tent"));

    assets.CloseBundle(bundle);
    // After closing, the path leads nowhere again, although `sky` still holds the asset that was
    // loaded from it.
    EXPECT_EQ(assets.Load<Sky>("night/North"), nullptr);
    EXPECT_EQ(sky->Brightest->Points, 9) << "an asset that is still held must stay usable";
    EXPECT_TRUE(_log.empty()) << _log.front();
}

TEST_F(AssetsTest, DamagedBundlesAreRefused) {
    const std::string good = Packed();
    // Returns a copy of the good bundle in which one byte is raised by one. `good` itself stays
    // intact for the next case.
    const auto changed = [&](std::size_t place) {
        std::string bytes = good;
        bytes[place] = static_cast<char>(bytes[place] + 1);
        return bytes;
    };
    // Covers an empty input, two that are cut short, one with a byte too many, and four with a
    // single changed byte. Each must be refused with null and exactly one log line, which is why
    // the log is cleared every time.
    for (const std::string& bytes : {std::string(), good.substr(0, 10), good.substr(0, good.size() - 1), good + "x",
             changed(0), changed(8), changed(13), changed(20)}) {
        _log.clear();
        EXPECT_EQ(Get<Assets>().OpenBundle(bytes), nullptr);
        EXPECT_EQ(_log.size(), 1u);
    }
    // If a single file is damaged, the others can still be used.
    ASSERT_TRUE(Get<Assets>().OpenBundle(changed(good.size() - 1)));
    // The final byte belongs to the poem, so the bundle opens and only this file is lost.
    EXPECT_EQ(Get<Assets>().Load<TextAsset>("night/poem"), nullptr);
    EXPECT_TRUE(Get<Assets>().Load<Star>("night/Polaris"));
}

TEST_F(AssetsTest, AsyncLoadsCallBackOnceInALaterFrame) {
    std::filesystem::create_directories(_folder);
    // The stream is a temporary, so the file is flushed and closed at the end of this statement,
    // before anything opens it. Binary mode keeps the packed bytes unchanged on every platform.
    std::ofstream(_folder / "night.bundle", std::ios::binary) << Packed();
    auto& assets = Get<Assets>();
    std::string answers;
    // Writes the bar before the frame runs. A callback that came within the call that asked for it
    // would therefore show up before the bar of its frame.
    const auto step = [&] {
        answers += "| ";
        Get<Loop>().Step();
    };
    assets.OpenBundleLater(
        _folder / "lost.bundle", InAnyCase([&](auto bundle) { answers += bundle ? "lost! " : "none "; }));
    assets.OpenBundleLater(_folder / "night.bundle", InAnyCase([&](auto bundle) {
        // These four requests are made inside a callback of the first frame, so their answers
        // belong to the second one.
        answers += bundle->Name() + " ";
        assets.LoadLater<Star>("night/Polaris", InAnyCase([&](auto star) { answers += star ? "star " : "? "; }));
        assets.LoadLater<TextAsset>("night/poem", InAnyCase([&](auto poem) { answers += poem ? "poem " : "? "; }));
        assets.LoadLater<Star>("night/North:star5", InAnyCase([&](auto star) { answers += star ? "part " : "? "; }));
        assets.LoadLater<Star>("night/lost", InAnyCase([&](auto star) { answers += star ? "? " : "nothing "; }));
    }));
    step();
    step();
    step();
    // Polaris has been loaded by now, and still the answer has to wait for the next frame.
    assets.LoadLater<Star>("night/Polaris", InAnyCase([&](auto star) { answers += star ? "again " : "? "; }));
    step();
    // The first frame answers both bundle requests, the second the four loads, the third nothing,
    // and the fourth the repeated load. An extra callback would add a word, and a missing one
    // would remove it.
    EXPECT_EQ(answers, "| none night | star poem part nothing | | again ");
}

// With real clocks, as on a player's device, a frame must not wait until all parts are loaded.
TEST_F(AssetsTest, LargeTemplatesLoadOverSeveralFrames) {
    std::string people;
    // Each round ends with a comma, and Write adds a last "{}" to close the list properly. That
    // makes 20000 + 1 = 20001 children in each half.
    for (int i = 0; i < 20000; ++i) people += "{},";
    for (const char* part : {"street/left", "street/right"})
        Write(std::string(part) + ".json", R"({ "children": [)" + people + "{}] }");
    Write("street/all.json", R"({ "children": [{ "template": "street/left" }, { "template": "street/right" }] })");

    // A second stage on the same folder, because the fixture's own stage has driven clocks and
    // this test needs real ones.
    Stage device({.assets = _folder, .data = _folder / "data"});
    auto& assets = device.Get<Assets>();
    bool wasHalfThere = false;
    std::shared_ptr<const Template> street;
    assets.LoadLater<Template>("street/all", InAnyCase([&](auto screen) { street = screen; }));
    // The limit of 1000 frames turns a load that never finishes into a failed assertion instead of
    // an endless loop.
    for (int frame = 0; frame < 1000 && !street; ++frame) {
        device.Get<Loop>().Step();
        // Looks after each frame whether the left half is there without the right one. If both
        // halves arrived in the same frame, this would stay false and the test would fail.
        wasHalfThere |= assets.FindLoaded<Template>("street/left") && !assets.FindLoaded<Template>("street/right");
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    ASSERT_TRUE(street);
    EXPECT_EQ(street->Root().Child(1)->ChildCount(), 20001u);
    EXPECT_TRUE(wasHalfThere);
}

TEST_F(AssetsTest, FoldersArePackedWithTheirDependencies) {
    Write("rooms/paris/Room.json",
        R"({ "children": [{ "template": "rooms/common/Card" }, { "template": "lamps/red" }] })");
    Write("rooms/paris/Room_tablet.json", "{}");
    Write("rooms/common/Card.json", R"({ "Image": { "_sprite": "sheets/cards:front" } })");
    Write("rooms/common/info.txt", "rooms/paris/Room");
    Write("rooms/paris/info.txt", "");
    Write("lamps/red.json", "{}");
    Write("sheets/cards.json", "{}");
    Write("sheets/cards.png", "picture");
    Write("unused.txt", "");

    // Room uses a card from the other folder and a lamp from neither. The card stays in the bundle
    // of its own folder, the lamp joins the bundle of the room that needs it, and unused.txt is
    // left out.
    const PackedBundles packed = PackFolders(_folder, {"rooms/paris", "rooms/common"});
    EXPECT_EQ(packed.files, PackFolders(_folder, {"rooms/common", "rooms/paris"}).files)
        << "the same files must make the same bundles";
    ASSERT_EQ(packed.files.size(), 2u);
    // The files are sorted by bundle name, so "rooms_common" comes first and "rooms_paris" last.
    const auto common = Bundle::FromMemory(packed.files.begin()->second);
    const auto paris = Bundle::FromMemory(packed.files.rbegin()->second);
    EXPECT_EQ(common->FileNames(), (std::vector<std::string>{"rooms/common/Card.json", "rooms/common/info.txt",
                                       "sheets/cards.json", "sheets/cards.png"}));
    EXPECT_EQ(paris->FileNames(), (std::vector<std::string>{"lamps/red.json", "rooms/paris/Room.json",
                                      "rooms/paris/Room_tablet.json", "rooms/paris/info.txt"}));

    const Json manifest = Json::parse(packed.manifest);
    const std::string commonName = packed.files.begin()->first, parisName = packed.files.rbegin()->first;
    EXPECT_TRUE(parisName.starts_with("rooms_paris~")) << parisName;
    EXPECT_EQ(manifest["bundleNamesMap"]["rooms_paris"], parisName);
    EXPECT_EQ(manifest["bundlesMap"][parisName]["directDependencies"], Json::array({commonName}));
    // Assets are listed by path and, where it is unique, also by short name. Both folders have an
    // "info", so that short name is missing. The lamp and the sheet were only packed as
    // dependencies and are not listed.
    EXPECT_EQ(manifest["assetsMap"],
        Json({{"rooms/common/Card", commonName}, {"Card", commonName}, {"rooms/common/info", commonName},
            {"rooms/paris/Room", parisName}, {"Room", parisName}, {"rooms/paris/Room_tablet", parisName},
            {"Room_tablet", parisName}, {"rooms/paris/info", parisName}}));
    // Room has a variant, Room_tablet, and is therefore named here in both its long and its short
    // form.
    EXPECT_EQ(manifest["assetsVariantMap"], Json::array({"rooms/paris/Room", "Room"}));
}

TEST_F(AssetsTest, RenderedPicturesReplaceTheirShapes) {
    Write("assets/hosts/b7.svg", "shape");
    Write("assets/theme/ball.svg", "shape");
    Write("drawn/hosts/b7.png", "picture");
    Write("drawn/hosts/retired.png", "picture");
    // The picture of b7 takes the place of its shape. The ball has no picture and keeps its shape,
    // while retired.png has no shape to replace and is left out.
    const auto all = Bundle::FromFolder(_folder / "assets", "", _folder / "drawn");
    EXPECT_EQ(all->FileNames(), (std::vector<std::string>{"hosts/b7.png", "theme/ball.svg"}));
    EXPECT_EQ(all->Read("hosts/b7.png"), "picture");
}

}  // namespace
