// The player's data, level and tier, tested in the running game.
#include <map>

#include "content/gcMain.pb.h"
#include "framework/core/operations_queue.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/player/blocked_user.h"
#include "game/player/level_tier_popup.h"
#include "game/player/profile_picture.h"
#include "game/player/profile_picture_feature.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/round/room_feature.h"
#include "game/session/marketing_analytics.h"
#include "game/shell/steps.h"
#include "practice/player.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Each test runs on its own Game, because the test framework builds a new fixture for every
// TEST_F. The constructor has already entered the lobby, so the sign-in steps and whatever they
// grant lie behind when a test body begins.
class PlayerTest : public testing::Test {
protected:
    PlayerTest() { _game.EnterLobby(); }

    // Repeats the steps between sign-in and lobby, as after a lost connection.
    void ConnectAgain() {
        // The callback writes to a local by reference, so this method must wait for the queue here
        // and not return early. A run that fails leaves isDone false, and then the wait is what
        // reports it.
        const auto services = Client::BaseInstance()->GetServiceResolver();
        bool isDone = false;
        OperationsQueue queue;
        for (const Steps* steps : {&LoadContent, &SocketInitialization, &InitializePreFeatures, &FetchFeatures})
            AddSteps(queue, *steps, services);
        queue.Finally([&](const Result<>& result) { isDone = result.Success(); }).Run("again");
        _game.WaitUntil([&] { return isDone; }, "a second connection");
        _game.Pass(1);
    }
    // Hides all screens and allows popups, as if the loading screen had just closed.
    static void LetPopupsIn() {
        // Root objects without a canvas are left as they are. Popups that were queued while the
        // block was on can appear from here on, so tests raise their level-ups first and call this
        // afterwards.
        stage::Object& scene = stage::Get<stage::Scene>().Root();
        for (std::size_t i = 0; i < scene.ChildCount(); ++i)
            if (scene.Child(i)->FindInChildren<stage::Canvas>()) scene.Child(i)->Hide();
        Game::GetService<IPopupService>()->ChangeBlockState(false);
    }
    // The two values differ in kind: xp is a gain that is added to what the player has, while
    // level is the final level. Summary(0, 30) therefore means 30 more experience and no news
    // about the level.
    static pellavo::GameSummaryResponse Summary(int level, int xp = 0) {
        pellavo::GameSummaryResponse summary;
        summary.mutable_deltas()->set_xp(xp);
        summary.mutable_finaluserstate()->mutable_level()->set_current(level);
        return summary;
    }

    Game _game;
};

TEST_F(PlayerTest, ReconnectingKeepsThePlayersData) {
    const auto content = Game::GetFeature<GameContentFeature>();
    // A plain pointer into the content model, kept across the reconnection on purpose. It is
    // compared with the new record and then read, which works only while the old records stay
    // alive.
    const GameContentRoom* const room = content->GetGameContentModel().Rooms.Find(1);
    const std::int64_t coins = Game::Held(ItemType::Coins), gems = Game::Held(ItemType::Gems),
                       powerUps = Game::Held(ItemType::PowerUp);
    // Without these checks, an account that was empty from the start would pass the comparisons
    // below as 0 equal to 0.
    ASSERT_GT(coins, 0);
    ASSERT_GT(gems, 0);
    ASSERT_GT(powerUps, 0);

    ConnectAgain();
    EXPECT_EQ(Game::Held(ItemType::Coins), coins);
    EXPECT_EQ(Game::Held(ItemType::Gems), gems);
    EXPECT_EQ(Game::Held(ItemType::PowerUp), powerUps);
    EXPECT_NE(content->GetGameContentModel().Rooms.Find(1), room);
    EXPECT_EQ(room->Name, "The Harbour Light") << "old records must stay readable";

    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(PlayerTest, RestartReleasesPendingPictureRequests) {
    _game.StartAgain();
    // A weak pointer, so that the test itself does not keep the feature alive. The lock() below
    // lasts for one statement.
    const std::weak_ptr<ProfilePictureFeature> faces = Game::GetFeature<ProfilePictureFeature>();
    bool isLoaded = false;
    faces.lock()->GetAvatarById("1", [&](const auto&) { isLoaded = true; });
    // The request must still be open when the game restarts. If the picture had already arrived,
    // the test would say nothing about pending callbacks that hold on to the feature.
    ASSERT_FALSE(isLoaded);
    _game.StartAgain();
    EXPECT_TRUE(faces.expired());
}

TEST_F(PlayerTest, ChosenPictureReplacesThePhoto) {
    const auto faces = Game::GetFeature<ProfilePictureFeature>();
    ProfilePictureFeature::Sprite chosen, shown;
    faces->GetAvatarById("ball_crown", stage::InAnyCase([&](const auto& ball) { chosen = ball.SharedData(); }));
    // The player has both a chosen picture and a social network id, and the chosen picture must
    // win. The comparison is by identity of the sprite, not by its pixels.
    faces->FetchProfilePicture(
        {.PictureId = "ball_crown", .Fbuid = "12345"}, [](const auto&) {},
        stage::InAnyCase([&](const auto& picture) { shown = picture; }), FacebookProfilePictureResolution::High);
    _game.Pass(1);
    // Two sprites that never loaded would also be equal, so at least one must be proven to exist.
    ASSERT_TRUE(chosen);
    EXPECT_EQ(shown, chosen);
}

// Players can change their photos at any time.
TEST_F(PlayerTest, PhotosAreLoadedAgainForANewRoom) {
    // Returns an empty sprite if the photo has not arrived after Pass(1), which is why the first
    // result is asserted. The second call must yield the very same sprite, and a new one is due
    // only after a room was joined.
    const auto load = [&] {
        ProfilePictureFeature::Sprite photo;
        Game::GetFeature<ProfilePictureFeature>()->FetchProfilePicture(
            {.FileName = "mabel.png"}, [](const auto&) {},
            stage::InAnyCase([&](const auto& loaded) { photo = loaded; }), FacebookProfilePictureResolution::High);
        _game.Pass(1);
        return photo;
    };
    const auto former = load();
    ASSERT_TRUE(former);
    EXPECT_EQ(load(), former);
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    _game.WaitFor("Buy 1");
    EXPECT_NE(load(), former);
}

// A social network in which everybody has the same photo: a white rectangle with a dark left edge.
class PhotoNetwork final : public stage::wire::Service {
public:
    void OnRequest(stage::wire::Request, std::function<void(stage::wire::Answer)> reply) override {
        stage::Texture photo(64, 48, stage::Pixel{255, 255, 255, 255});
        const auto pixels = photo.Write();
        // Blackens the first pixel of each row, at index y * 64. Cutting the 64 by 48 photo to a
        // centred square removes 8 columns on each side and this edge with them, which the round
        // photo test relies on.
        for (int y = 0; y < 48; ++y) pixels[y * 64] = {0, 0, 0, 255};
        const auto file = photo.EncodePng();
        reply({.body = std::string(reinterpret_cast<const char*>(file.data()), file.size())});
    }
    void OnSocket(std::string, std::shared_ptr<stage::wire::WebSocket>) override {}
};

TEST_F(PlayerTest, PhotosAreRound) {
    // This is a local object and _game outlives it, so it has to be taken off the network before
    // the test returns.
    PhotoNetwork network;
    _game.network->Listen("graph.facebook.com", network);
    auto& face = *stage::Get<stage::Scene>().Find("Player")->FindInChildren<ProfilePictureView>();
    // Lets time pass before it looks, so that a picture still on its way can arrive, and finds the
    // image anew on each call.
    const auto shown = [&] {
        _game.Pass(1);
        return face.GetObject().FindInChildren<stage::Image>()->GetSprite();
    };
    // The first player has a chosen picture, the second only a photo from the network. The order
    // matters: the check after the loop needs the network photo to be the one on display.
    for (const PlayerPicture& player :
        {PlayerPicture{.PictureId = "ball_crown", .FileName = "mabel.png"}, {.Fbuid = "12345"}}) {
        face.Show(player);
        const auto photo = shown()->Texture()->Pixels();
        EXPECT_EQ(photo.front().a, 0) << player.FileName;
        // The first pixel is a corner, outside the circle. The one at size / 2 is the left end of
        // the middle row: in a 48 by 48 picture, 1152 is row 24, column 0. The circle touches the
        // edge there, so it must be opaque.
        EXPECT_GT(photo[photo.size() / 2].a, 250) << player.FileName;
    }
    const auto photo = face.GetObject().FindInChildren<stage::Image>()->GetSprite()->Texture()->Pixels();
    // The same pixel at the left edge would be black if the photo had been cut on the right side
    // alone.
    EXPECT_GT(photo[photo.size() / 2].r, 250) << "a wide photo loses the same on both sides";
    // A row of a list shows one player, and soon another one. The first photo arrives late.
    _game.network->SetFaults({.shortestDelay = 0.3, .longestDelay = 0.3});
    face.Show({.Fbuid = "67890"});
    // The second request overtakes the first. shown() waits longer than the delay of 0.3, so the
    // late photo has had time to arrive and would be on display if it were not ignored.
    face.Show({.PictureId = "ball_crown"});
    EXPECT_EQ(shown()->AssetName(), "balls/ball_crown");
    _game.network->StopListening("graph.facebook.com");
}

TEST_F(PlayerTest, LevelUpAppearsOnceAfterReconnecting) {
    ConnectAgain();
    ConnectAgain();
    // Two reconnections precede a single level-up. A handler left over from an earlier connection
    // would queue the popup again, and the end of the test looks for such a repeat.
    Game::GetFeature<UserLevelFeature>()->OnRideFinished(Summary(5));
    LetPopupsIn();
    _game.WaitFor("Level 5");
    SoundRecorder sounds(_game);
    _game.Pass(0.5);
    // Drops the sounds of the level popup, so that what is heard after Ok belongs to the popup
    // about the room.
    sounds.Take();
    _game.Press("Ok");
    _game.Pass(1);
    EXPECT_TRUE(sounds.Heard("sfx_congratulations_popups")) << "for the new room";
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", "Lemon Steps"}, {"Picture/Place", "lobby/places/lemon-steps"},
                  {"Picture/Collection", "collections/icons/dynamic_collection_102"}}),
        "");
    while (_game.Shows("RoomUnlockedPopup")) {
        _game.CheckScreen("room-unlocked");
        _game.Press("Ok");
        _game.Pass(1);
    }
    _game.Pass(2);
    EXPECT_FALSE(_game.Shows("Level 5"));
    EXPECT_FALSE(Game::GetService<IPopupService>()->IsActiveAnyPopup());
}

// Writes each event as its name, followed by the level if one was sent: "levelUp" with level 5
// becomes "levelUp 5", while "access_to_2nd_room" stays as it is. The map is taken by value
// because operator[] needs a mutable one.
class MilestoneRecorder final : public BaseService<>, public IMarketingAnalyticsService {
public:
    void SendEvent(const std::string& name, std::map<std::string, std::string> parameters) override {
        Told.push_back(name + (parameters.contains("level") ? " " + parameters["level"] : ""));
    }
    std::vector<std::string> Told;
};

TEST_F(PlayerTest, NewLevelsAreReportedAndCelebrated) {
    ServiceResolver& services = *Client::BaseInstance()->GetServiceResolver();
    services.DisposeService<IMarketingAnalyticsService>();
    // The reference points into the recorder, so it stays valid only as long as that service is
    // registered.
    auto& told = services.Inject<IMarketingAnalyticsService>(std::make_shared<MilestoneRecorder>())->Told;
    const auto levels = Game::GetFeature<UserLevelFeature>();
    // Listeners and analytics write to one list, which lets the test check their order: the
    // reports of a level come before the notice to listeners.
    const auto listening =
        levels->OnUserLevelChanged.Subscribe([&](int level) { told.push_back("here is " + std::to_string(level)); });
    // The repeated 5 must leave no trace. The jump from 5 to 40 gives one report for the level
    // reached, not one for each level between.
    for (const int level : {5, 5, 40, 45}) levels->OnRideFinished(Summary(level));
    EXPECT_EQ(
        told, (std::vector<std::string>{"levelUp 5", "access_to_2nd_room", "here is 5", "levelUp 40",
                  "access_to_4th_continent", "levelUp40", "here is 40", "levelUp 45", "levelUp45", "here is 45"}));

    LetPopupsIn();
    std::map<std::string, std::string> rooms;
    // Each popup shows the prizes of all levels that were passed.
    for (const auto& [title, prizes] :
        {std::pair("Level 5", "2700|9|3|2"), {"Level 40", "306K|217|15|30||||"}, {"Level 45", "74.5K|51|6"}}) {
        _game.WaitFor(title);
        // The daub alert is free below level 10. The popup for level 40 says that this has ended.
        EXPECT_EQ(_game.Shows("daub alert"), title == std::string_view("Level 40")) << title;
        _game.Pass(1);
        EXPECT_EQ(CompareWithScreen({{"InventoryItemPair/InventoryItemPair text", prizes},
                      {"Ball/Number", std::string(title).substr(6)},
                      {"UserLevelUpPopup/Paper/Ball", title == std::string_view("Level 5") ? "ball-b" : "ball-n"}}),
            "");
        if (std::getenv("PICTURES")) {
            _game.CheckScreen(title);
        }
        _game.Press("Ok");
        _game.Pass(1);
        // Close the popups about rooms that the new level has unlocked.
        for (; _game.Shows("RoomUnlockedPopup"); _game.Press("Ok"), _game.Pass(1)) {
            EXPECT_TRUE(rooms.emplace(TextAt("Ribbon/Title"), TextAt("Paper/Way")).second) << "announced twice";
        }
    }
    // A room that was never announced yields an empty text here, so the comparison fails instead
    // of the lookup.
    EXPECT_EQ(rooms["River Run"], "In the lobby, tap World tour, then Mossy Heights.");
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(PlayerTest, TiersFollowTheServer) {
    const auto tiers = Game::GetFeature<LevelTierFeature>();
    EXPECT_EQ(tiers->CurrentTierId(), 1);
    // Tiers are looked up by level, and levels below the first tier have none. Level 4 is the last
    // of tier 1 and level 5 the first of tier 2.
    EXPECT_FALSE(tiers->TryGetLevelTier(0));
    EXPECT_EQ(tiers->TryGetLevelTier(4)->Id, 1);
    EXPECT_EQ(tiers->TryGetLevelTier(5)->Id, 2);
    EXPECT_EQ(tiers->TryGetLevelTier(100)->Id, 8);
    EXPECT_EQ(tiers->TryGetNextLevelTier()->Id, 2);

    std::string told;
    const auto listening = tiers->OnLevelTierChanged.Subscribe([&](const auto& reached, const auto* previous) {
        told += std::to_string(previous ? previous->Id : 0) + " to " + std::to_string(reached.Id) + ", ";
    });
    practice::Player& player = _game.OnServer();
    // The first push moves the player from tier 1 to 3 but is told as "2 to 3": the previous tier
    // is the one below the new one, not the one held before. Repeating 3 tells it again. Tier 1
    // has none below, hence 0. Tier 9 is stored as current although nobody is told.
    for (const int tier : {3, 0, 3, 1, 9}) {
        pellavo::PlayerStateChange push;
        push.set_leveltier(tier);
        player.Push(push);
        _game.Pass(0.1);
    }
    EXPECT_EQ(told, "2 to 3, 2 to 3, 0 to 1, ") << "0 means no change, and tier 9 is unknown";
    EXPECT_EQ(tiers->CurrentTierId(), 9);

    // Popups about new tiers wait until the lobby is open, and then appear one after the other.
    for (const char* const waiting : {"3", "3", "1"}) {
        _game.WaitFor("LevelTierUpPopup");
        _game.Pass(2);
        EXPECT_EQ(CompareWithScreen({{"Shield/Number", waiting}}), "");
        _game.Press("Ok");
    }
    // Opens the popup without the server, for any pair of tiers. Both ids must be in the
    // catalogue, because the results of the lookup are dereferenced unchecked.
    const auto show = [&](int reached, int previous) {
        Game::GetService<IPopupService>()->Show(
            Game::GetService<IControllerFactory>()->Create<LevelTierUpPopupController>(
                LevelTierChange{*tiers->TryGetTierModelByTierId(reached), *tiers->TryGetTierModelByTierId(previous)}));
        _game.WaitFor("LevelTierUpPopup");
        // Twice, so that the number on the shield is checked: it is filled in, and must not count as never set.
        for (int i = 0; i < 2; ++i) _game.Pass(0.6);
        if (std::getenv("PICTURES")) {
            _game.CheckScreen("Tier " + std::to_string(reached));
        }
    };
    SoundRecorder sounds(_game);
    show(7, 6);
    EXPECT_TRUE(sounds.Heard("sfx_congratulations_popups"));
    EXPECT_EQ(CompareWithScreen({{"Shield/Number", "7"}, {"Credits/Words", ""},
                  {"Coins/Words", "+3000 coins every day"}, {"Spin/Words", "+30% on the daily spin"},
                  {"Shop/Words", "Shop: +12% coins and credits"}, {"Gifts/Words", "Gifts from friends per day: +6"},
                  {"Stakes/Words", "Stakes up to ×7"}, {"CardPrice/Words", "Coins for full sets: ×7"}}),
        "");
    // The first popup must be closed before the next show(), whose wait would otherwise be
    // satisfied by the one still open.
    _game.Press("Ok");
    // With the same tier on both sides nothing differs, so the lines that depend on a change must
    // be absent.
    show(1, 1);
    EXPECT_FALSE(_game.Shows("coins every day")) << "a tier without daily coins must not mention them";
    EXPECT_FALSE(_game.Shows("Stakes")) << "unchanged prizes must not be listed";
}

TEST_F(PlayerTest, WelcomeGiftIsGrantedOnce) {
    const auto state = Game::GetFeature<UserStateFeature>();
    const std::int64_t coins = Game::Held(ItemType::Coins), daily = Game::Held(ItemType::DailyCoin),
                       gems = Game::Held(ItemType::Gems);
    // The gift was already granted on the way into the lobby, so the amounts read above include
    // it.
    EXPECT_FALSE(state->GrantWelcomeGift());
    Game::GetService<InventoryBingoService>()->Reset();
    // Refills the emptied inventory from the player's state. Gems return but coins stay at 0,
    // which shows that the coins come from the gift alone.
    state->UpdateInventoryService(false);
    EXPECT_EQ(Game::Held(ItemType::Coins), 0);
    EXPECT_EQ(Game::Held(ItemType::Gems), gems);
    state->GrantWelcomeGift();
    EXPECT_EQ(Game::Held(ItemType::Coins), coins);
    EXPECT_EQ(Game::Held(ItemType::DailyCoin), daily);
    EXPECT_FALSE(state->GrantWelcomeGift());

    // Request the player's data again, as if the connection had broken while the lobby was opening.
    state->UpdateInventoryService(false);
    state->GetUserStateBefore([](const Result<>&) {});
    _game.Pass(1);
    EXPECT_FALSE(state->GrantWelcomeGift());
}

TEST_F(PlayerTest, BlockedPlayersStayBlocked) {
    const auto state = Game::GetFeature<UserStateFeature>();
    int unblocked = 0;
    const auto listening = state->OnRemoveBlockedUser.Subscribe([&] { ++unblocked; });
    const BlockedUser ann("fb", "LEE", "Ann", 7, "", "");
    // The fetch is started first and the player is blocked before its answer arrives. The answer
    // must not wipe out the new entry, and blocking the same player twice must not add a second
    // one.
    state->GetUserStateAfter();
    state->TryAddBlockedUser(ann);
    _game.Pass(1);
    state->TryAddBlockedUser(ann);
    ASSERT_EQ(state->GetBlockedList().size(), 1u) << "although the server's answer came later";
    EXPECT_EQ(state->GetBlockedList()[0].LastName, "lee");

    _game.server.RefuseNext("UserStateGetAfter", 1);
    int announced = 0;
    const auto hearing = state->OnUserStateAfterFetched.Subscribe([&](const auto&) { ++announced; });
    state->GetUserStateAfter();
    _game.Pass(1);
    EXPECT_EQ(announced, 1) << "a failed fetch announces an empty answer";

    state->TryAddBlockedUser(ann);
    // Id 8 is not on the list: player 7 stays blocked, yet listeners are still called, which makes
    // two calls together with the real removal.
    state->RemoveFromBlockedList(8);
    EXPECT_TRUE(state->IsUserBlocked(7));
    state->RemoveFromBlockedList(7);
    EXPECT_FALSE(state->IsUserBlocked(7));
    EXPECT_EQ(unblocked, 2) << "even if nothing has changed";
}

TEST_F(PlayerTest, LevelsFollowExperience) {
    const auto levels = Game::GetFeature<UserLevelFeature>();
    pellavo::GameContent catalogue;
    for (const int xp : {0, 100, 300, 600}) {
        auto& row = *catalogue.add_c_level();
        // The size is read after the row was added, so the ids run from 1 to 4.
        row.set_id(catalogue.c_level_size());
        row.set_min_xp(xp);
    }
    Game::GetFeature<GameContentFeature>()->Install(catalogue);
    struct {
        int xp, level;
        float progress;
    } const cases[]{{0, 1, 0}, {50, 1, 0.5f}, {100, 2, 0}, {200, 2, 0.5f}, {599, 3, 299 / 300.0f}, {600, 4, 1}};
    for (const auto& [xp, level, progress] : cases) {
        SCOPED_TRACE(xp);
        levels->Init(xp);
        EXPECT_EQ(levels->Userlevel(), level);
        EXPECT_FLOAT_EQ(levels->GetUserLevelProgress(), progress);
    }
    EXPECT_EQ(levels->TryGetLevel(3)->id(), 3);
    EXPECT_FALSE(levels->TryGetLevel(9));

    // A summary without a level must not change the player's level.
    levels->OnRideFinished(Summary(0, 30));
    // The last case left the player at 600, so a gain of 30 makes 630.
    EXPECT_EQ(std::pair(levels->UserExp(), levels->Userlevel()), std::pair(630, 4));
    // With no levels in the catalogue, any experience gives level 1 and full progress.
    Game::GetFeature<GameContentFeature>()->Install(pellavo::GameContent());
    EXPECT_EQ(levels->GetUserLevel(5000), 1);
    EXPECT_EQ(levels->GetUserLevelProgress(), 1);
}

}  // namespace
}  // namespace Engine
