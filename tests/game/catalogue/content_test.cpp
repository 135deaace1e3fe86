// How the client gets the catalogue, and what players see if that fails.
#include "content/gcAchievementPayouts.pb.h"
#include "content/gcMain.pb.h"
#include "framework/net/feature_cache.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/collections/achievement_feature.h"
#include "game/player/level_tier_feature.h"
#include "game/session/login_feature.h"
#include "practice/catalogue.h"
#include "protocol/cmdDataLogin.pb.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// Starts the game as a guest and counts how often the catalogue is downloaded. Until `Publish` is
// called, the practice server answers and `onTraffic` counts. Afterwards the proxy answers, and
// its handler counts. The first test expects a total of 2 after one download of each kind, so a
// download must not be counted on both ways.
class ContentTest : public testing::Test {
protected:
    ContentTest() {
        // Set before the guest signs in, because the first download happens during that sign-in.
        // The comparison adds 1 for a catalogue download and 0 for other traffic.
        _game.server.onTraffic = [this](const practice::Traffic& traffic) {
            _downloads += traffic.name == "/content/game";
        };
        _game.Press("Guest");
        _game.WaitFor("The Harbour Light");
    }

    // Makes the server announce another version of the catalogue when the game starts again. `page` is its answer to
    // the download.
    void Publish(const std::string& version, stage::wire::Answer page = {}) {
        // Starts from a copy of the last login answer, so that only the fields about content
        // differ. The player must therefore be signed in already.
        pellavo::LoginResponse answer = *Game::GetFeature<LoginFeature>()->LoginData();
        // The version is only the query of the address. Another version thus means another
        // address, and the same version means the same address.
        answer.set_gamecontentversion("http://practice/content/game?" + version);
        // This exact text is both a version and a switch: with any other version, the flag for new
        // players is cleared.
        answer.set_isnew(version == "for a new player");
        if (!_commonPayouts.empty()) (*answer.mutable_featurecontentversions())["achievementPayouts"] = _commonPayouts;
        // The handlers run after this function has returned, so they hold their own copies of the
        // answers. They stay in place until the next `Publish` replaces them.
        _game.proxy.onSignIn = [body = answer.SerializeAsString()](
                                   const ServerProxy::Reply& reply) { reply({.body = body}); };
        _game.proxy.onContent = [this, page = std::move(page)](const ServerProxy::Reply& reply) {
            ++_downloads;
            reply(page);
        };
    }
    // Renames only the first room, so the screen tells which catalogue is in use: "The Harbour
    // Light" stands for the original one and "The Other Light" for the published one.
    static std::string Page(const std::string& firstRoom) {
        pellavo::GameContent content = practice::Catalogue();
        content.mutable_c_continent_room(0)->set_name(firstRoom);
        return content.SerializeAsString();
    }

    Game _game;
    int _downloads = 0;
    // The address of the rewards for players without rewards of their own tier. Set it before
    // `Publish`, which copies it into the login answer. If it is empty, the answer keeps the
    // addresses it had.
    std::string _commonPayouts;
};

TEST_F(ContentTest, CatalogueIsDownloadedOnlyWhenChanged) {
    EXPECT_EQ(_downloads, 1);
    _game.StartAgain();
    _game.WaitFor("The Harbour Light");
    EXPECT_EQ(_downloads, 1) << "an unchanged catalogue must not be downloaded again";

    Publish("2", {.body = Page("The Other Light")});
    _game.StartAgain();
    _game.WaitFor("The Other Light");
    EXPECT_EQ(_downloads, 2);

    // No page is passed here. If the client did ask for the catalogue, the count would rise to 3.
    Publish("for a new player");
    _game.StartAgain();
    _game.WaitFor("The Harbour Light");
    EXPECT_EQ(_downloads, 2) << "new players must use the catalogue that the game came with";
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(ContentTest, CatalogueProvidesUrlsOfFeatureContent) {
    const auto content = Game::GetFeature<GameContentFeature>();
    // The key joins the name of the content and the tier, here 3. The loaded file is checked for
    // the same tier below.
    const std::string* const address = content->TryGetFeatureContentUrl("achievementPayouts_levelTier_3");
    ASSERT_TRUE(address);
    std::shared_ptr<const pellavo::AchievementPayouts> payouts;
    // The callback may run later, so the test waits until the pointer is set. `SharedData` keeps
    // the payouts alive after the callback has ended.
    Game::GetService<FeatureCacheService>()->Load<pellavo::AchievementPayouts>(
        "achievementPayouts3", *address, [&](const auto& loaded) { payouts = loaded.SharedData(); });
    _game.WaitUntil([&] { return payouts != nullptr; }, "the payouts");
    EXPECT_EQ(payouts->achievements_size(), content->GameContent().c_achievement_size());
    EXPECT_EQ(payouts->achievements(0).leveltiers(0).leveltier(), 3);

    // An unknown name gives null and logs one error. As the errors are taken only here, a count of
    // 1 also shows that the steps above logged none.
    EXPECT_FALSE(content->TryGetFeatureContentUrl("somethingElse"));
    EXPECT_EQ(_game.TakeErrors().size(), 1u);
}

// The catalogue that `Page` returns has no rewards for individual tiers.
TEST_F(ContentTest, TiersWithoutRewardsUseCommonOnes) {
    // The tier is read while the first session still runs, and the address must be set before
    // `Publish` puts it into the login answer.
    _commonPayouts = "http://practice/content/achievementPayouts?" +
                     std::to_string(Game::GetFeature<LevelTierFeature>()->CurrentTierId());
    Publish("2", {.body = Page("The Other Light")});
    _game.StartAgain();
    _game.WaitFor("The Other Light");
    const GameContentAchievement& known =
        *Game::GetFeature<GameContentFeature>()->GetGameContentModel().Achievements.begin()->second;
    // The two pointers are compared, not the contents: a reward from the common payouts is another
    // object than the package in the catalogue.
    const auto* const reward = Game::GetFeature<AchievementFeature>()->TryGetPackageByAchievementId(known.Id);
    EXPECT_NE(reward, known.Package);
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST(PayoutsTest, LaterAchievementRowOverridesEarlierOne) {
    // Filled in when the server sends the payouts, so they are valid only after the game has
    // loaded them.
    int id = 0, other = 0;
    Game game([&](Game& game) {
        // Sees other messages of the server too, so the cast picks out the payouts and leaves the
        // rest unchanged.
        game.server.quirks.change = [&](google::protobuf::Message& message) {
            auto* const payouts = dynamic_cast<pellavo::AchievementPayouts*>(&message);
            if (!payouts) return;
            // A copy, so that the first row keeps its own reward and the two rows really differ.
            pellavo::AchievementPayouts::Achievement later = payouts->achievements(0);
            // The first reward is for players of another tier.
            auto& higher = *later.add_leveltiers();
            // One above the tier of the first reward: if that is tier 3, this is tier 4.
            higher.set_leveltier(later.leveltiers(0).leveltier() + 1);
            higher.mutable_payout()->set_hri("of a higher tier");
            later.mutable_leveltiers(0)->mutable_payout()->set_hri("later");
            // Moves the reward of the higher tier to the front. A client that took the first
            // reward without comparing tiers would show "of a higher tier" instead of "later".
            later.mutable_leveltiers()->SwapElements(0, later.leveltiers_size() - 1);
            *payouts->add_achievements() = later;
            id = later.id();
            // Add a second row without rewards for another achievement. It replaces the first row, so the player must
            // get the reward from the main catalogue.
            other = payouts->achievements(1).id();
            payouts->add_achievements()->set_id(other);
        };
    });
    game.Press("Guest");
    game.WaitFor("The Harbour Light");
    EXPECT_EQ(Game::GetFeature<AchievementFeature>()->TryGetPackageByAchievementId(id)->hri(), "later");
    EXPECT_EQ(Game::GetFeature<AchievementFeature>()->TryGetPackageByAchievementId(other),
        Game::GetFeature<GameContentFeature>()->GetGameContentModel().Achievements.Find(other)->Package);
}

TEST_F(ContentTest, BrokenCatalogueIsReplacedAtNextStart) {
    // Valid as a message, but its first room is listed twice.
    pellavo::GameContent contradicting = practice::Catalogue();
    *contradicting.add_c_continent_room() = contradicting.c_continent_room(0);
    const std::string whole = Page("The Other Light");
    const std::map<std::string, stage::wire::Answer> troubles{
        {"missing", {.status = 404}},
        // Cut off only the last byte: a catalogue that ends between two records would still be valid.
        {"cut", {.body = whole.substr(0, whole.size() - 1)}},
        {"contradicting", {.body = contradicting.SerializeAsString()}},
    };
    // Each trouble is published twice under the same version, first with the bad page and then
    // with the good one. The good page can only arrive if the client did not record the version of
    // the bad one as downloaded.
    for (const auto& [trouble, page] : troubles) {
        SCOPED_TRACE(trouble);
        Publish(trouble, page);
        _game.StartAgain();
        _game.WaitFor("DefaultSystemAlert");
        Publish(trouble, {.body = whole});
        _game.StartAgain();
        _game.WaitFor("The Other Light");
    }

    const std::filesystem::path file = stage::Get<stage::Folders>().Data() / "gameContent.bin";
    // Damages the stored file while the announced version stays the same. The next start still
    // shows a lobby, with the original catalogue, and the start after it shows the published one
    // again.
    stage::WriteFile(file, "no catalogue");
    _game.StartAgain();
    _game.WaitFor("The Harbour Light");
    _game.StartAgain();
    _game.WaitFor("The Other Light");

    // The first byte ends the message, so the file parses as an empty catalogue.
    stage::WriteFile(file, "\x0C" + whole);
    _game.StartAgain();
    // Unlike the damaged file above, this one leads to a message that the player confirms. The
    // published catalogue then appears without another `StartAgain`.
    _game.Press("Ok");
    _game.WaitFor("The Other Light");
}

}  // namespace
}  // namespace Engine
