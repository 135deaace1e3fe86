// How guests and members of a social network sign in, merge their accounts, and delete them.
#include "framework/assets/asset_folder_service.h"
#include "game/round/room_feature.h"
#include "game/session/login_feature.h"
#include "practice/accounts.pb.h"
#include "practice/album.pb.h"
#include "practice/cashback.pb.h"
#include "practice/clock.h"
#include "practice/daily.pb.h"
#include "practice/features/maintenance.h"
#include "practice/features/tournaments.h"
#include "practice/gift_cards.pb.h"
#include "practice/island.pb.h"
#include "practice/levels.h"
#include "practice/mail.pb.h"
#include "practice/piggy_bank.pb.h"
#include "practice/player.h"
#include "practice/rooms.pb.h"
#include "practice/shop.pb.h"
#include "practice/stamp_card.pb.h"
#include "practice/tournaments.pb.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGarageFetchCosmetics.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/core/clock.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "stage/widgets/input.h"
#include "tests/game/busy_door.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// Drives the real login screens of a Game by pressing widgets by name, then compares what the
// client shows with what the server holds. A test gets its own fixture object, so the game and the
// remembered friend id start afresh each time. The helpers build on one another: SignIn ends in
// WaitForLobby, and SignInAsGuestAfterFacebook combines two sign-ins with a SignOut between them.
class AccountsTest : public testing::Test {
protected:
    // Presses the named login button and returns the id of the account that reaches the lobby. For
    // "Facebook" it waits to be asked who the player is and answers "OldFriend". So it suits a
    // device on which the player isn't logged in to the social network yet. Where they still are,
    // or where "Newcomer" is wanted, tests press the buttons themselves.
    int SignIn(const std::string& way) {
        // The client may still be restarting.
        _game.Pass(5);
        _game.Press(way);
        if (way == "Facebook") {
            _game.WaitFor("OldFriend");
            _game.Press("OldFriend");
        }
        return WaitForLobby();
    }
    // The id comes from the client's login feature, not from the server, so comparing it shows
    // which account the client believes it is using. It is read after the lobby has appeared and
    // the game has run on for a while.
    int WaitForLobby() {
        _game.WaitFor("WorldTour");
        _game.Pass(2);
        return Game::GetFeature<LoginFeature>()->UserId();
    }
    // Signs in as a guest, on a device where the player has used a social network account before.
    int SignInAsGuestAfterFacebook() {
        // The order matters. Signing in with Facebook first makes the friend's account known and
        // leaves the player logged in to the social network. A later "SignIn" in the settings then
        // leads straight to the question whether to merge.
        _friendId = SignIn("Facebook");
        SignOut();
        return SignIn("Guest");
    }
    // Confirms the question with "Out" and returns at once. It doesn't wait for the login screen,
    // which is why SignIn begins by letting time pass.
    void SignOut() {
        PressInSettings("SignOut");
        _game.Press("Out");
    }
    // Stops with the question still open, so that the caller decides what happens: "ForGood"
    // deletes the account, while "Stay" or the Escape key leaves it alone.
    void AskForDeletion() {
        PressInSettings("Delete");
        _game.WaitFor("ForGood");
        _game.Pass(1);
    }
    // The argument becomes a rate of 1.0 or 0.0, so either every request is hit or none is. The
    // other faults keep the defaults of their type.
    void LoseRequests(bool areLost) { _game.network->SetFaults({.lostRequests = areLost ? 1.0 : 0.0}); }
    // Closes the alert with this text, which is in front of everything else.
    void CloseAlert(const std::string& text) {
        // The wait must come first, because the next line dereferences the dialog it finds in the
        // scene.
        _game.WaitFor(text);
        _game.Press(*stage::Get<stage::Scene>().Root().Descendant("Dialog")->Descendant("Close"));
        _game.Pass(1);
    }
    // Expects the "Settings" button to be on the screen. If the settings are already open, tests
    // press the inner button directly instead.
    void PressInSettings(const std::string& button) {
        _game.Press("Settings");
        _game.Press(button);
    }
    // Reads the balance on the server, so it works for either account, whichever one is signed in.
    // The account must exist there, as the result of the lookup is dereferenced.
    std::int64_t Coins(int userId) { return practice::Held(*_game.server.FindPlayer(userId), "coins"); }

    Game _game;
    // Set by SignInAsGuestAfterFacebook and 0 until then. Tests that don't call it have to keep
    // the id themselves.
    int _friendId = 0;
};

// The same account has to come back after a sign-out and after a start at which the server can't
// be reached, but not on a different device.
TEST_F(AccountsTest, NewFacebookAccountIsKnownOnlyOnItsDevice) {
    _game.Press("Facebook");
    _game.Press("Newcomer");
    const int userId = WaitForLobby();
    SignOut();
    _game.Press("Facebook");
    EXPECT_EQ(WaitForLobby(), userId);
    _game.network->StopListening("practice");
    _game.StartAgain();
    _game.TapRepeatedly("Close");
    _game.WaitFor("DefaultSystemAlert");
    // The server has to listen again before the alert is closed, since the game must get from
    // there to the lobby without another alert.
    _game.network->Listen("practice", _game.proxy);
    _game.Press("Close");
    EXPECT_EQ(WaitForLobby(), userId);
    _game.Kill(1);
    // SignIn waits for "OldFriend", so this also checks that the new device asks again who the
    // player is.
    EXPECT_NE(SignIn("Facebook"), userId) << "another device must not find this account";
}

// Fills both accounts directly on the server, merges them through the screens and checks what the
// friend's account then holds. The expected values follow different rules: coins and stamps are
// added up, daubers are united without duplicates, and a reward that both have earned counts once.
TEST_F(AccountsTest, MergeMovesEverythingTheGuestOwns) {
    const int friendId = SignIn("Facebook");
    _game.Press("Settings");
    _game.WaitFor("SignOut");
    EXPECT_FALSE(_game.Shows("SignIn"));
    _game.Press("SignOut");
    _game.WaitFor("Out");
    _game.Pass(1);
    _game.CheckScreen("sign-out");
    _game.Press("Out");
    const int guestId = SignIn("Guest");
    // Must stop the test on failure. With a single account, the sum below would count the same
    // coins twice and the later comparisons would mean nothing.
    ASSERT_NE(guestId, friendId);
    const std::int64_t both = Coins(friendId) + Coins(guestId);
    // Returns a reference into the server's own record, so adding to the list changes the account
    // itself.
    const auto daubers = [&](int userId) -> auto& {
        return *_game.server.FindPlayer(userId)->Change<pellavo::UserStateGetAfterResponse>().mutable_daubers();
    };
    daubers(friendId).Add()->set_dauber_id(4);
    // Dauber 4 is now in both accounts and 5 only in the guest's. Uniting {4} and {4, 5} gives 2
    // entries, whereas joining the lists would give 3.
    for (const int dauber : {4, 5}) daubers(guestId).Add()->set_dauber_id(dauber);
    // Marks the achievement as completed and grants its item as well, because the two are stored
    // separately. Both accounts get it, so a merge that simply added items up would end with 2
    // instead of 1.
    const auto completeSet = [&](int userId) {
        practice::Player& player = *_game.server.FindPlayer(userId);
        auto& progress = *player.Change<pellavo::UserStateGetAfterResponse>().add_achievements_progress();
        progress.set_achievement_id(10101);
        progress.set_completed(true);
        practice::Grant(player, practice::MakeItems({{"achievements/10101", 1}}));
    };
    completeSet(guestId);
    completeSet(friendId);
    practice::Player& guest = *_game.server.FindPlayer(guestId);
    // In milliseconds, like the end of the shield in the status test below. Counted from 1970 this
    // falls in the year 2096, so nothing that ends then can expire while the test runs.
    constexpr std::int64_t LongAfterTheTest = 4'000'000'000'000;
    guest.Change<practice::StatusPoints>().set_points(300);
    guest.Change<practice::StatusPoints>().set_shieldendsat(LongAfterTheTest);
    for (practice::Player* const player : {&guest, _game.server.FindPlayer(friendId)}) {
        player->Change<practice::StampCard>().set_endsat(LongAfterTheTest);
        player->Change<practice::StampCard>().set_stamps(3);
    }
    guest.Change<practice::MoneyBox>().set_credits(120);
    guest.Change<practice::MoneyBox>().set_endsat(LongAfterTheTest);
    // The piggy bank of the other account has more credits, but is from an earlier week.
    _game.server.FindPlayer(friendId)->Change<practice::MoneyBox>().set_credits(150);
    guest.Change<practice::ShopMemory>().add_intents()->set_shoppack("money_box");
    guest.Change<practice::ChangeJar>().set_stamps(5);
    guest.Change<practice::ChangeJar>().set_cents(120);
    guest.Change<practice::AlbumProgress>().add_wildcards()->set_variety("plain");
    // A new album has begun since the player last used the other account.
    constexpr const char* Card = "globalCollectibles/fog_bell";
    practice::Grant(guest, {{Card, 1}});
    _game.server.FindPlayer(friendId)->Change<practice::AlbumProgress>().clear_since();
    (*guest.Change<practice::Presents>().mutable_thanks())[1] = 4;
    guest.Change<practice::DailyRewards>().set_placedsince(_game.server.GetOptions().start.time_since_epoch().count());
    guest.Change<practice::DailyRewards>().set_days(5);
    guest.Change<practice::DailyRewards>().set_nextdayat(LongAfterTheTest);
    guest.Change<practice::Island>().set_endsat(LongAfterTheTest);
    guest.Change<practice::Island>().set_level(2);
    guest.Change<practice::GiftCards>().add_numbers("10-mine");
    guest.Change<practice::UsedPowerUps>().add_kinds(3);
    guest.Change<pellavo::GarageFetchCosmeticsResponse>().add_savedcosmetics()->set_caravatar("tin_runabout");
    (*guest.Change<pellavo::UserStateGetAfterResponse>().mutable_cardminigames())["lantern_race"] = 40;
    auto& info = *guest.Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info();
    info.set_name("Ada");
    info.set_displaynameupdatecount(1);
    info.set_isinvisible(true);
    info.set_hideplaying(true);
    info.set_passport_view_permission_id(1);
    // Buy a bingo card, but don't play it.
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    _game.Press("Buy 1");
    // Waiting for the sum to drop is essential. Before the purchase it already equals the old
    // total, so the wait for the refund below would succeed at once without any refund.
    _game.WaitUntil([&] { return Coins(friendId) + Coins(guestId) < both; }, "the card to be paid for");
    _game.Press("Leave");
    _game.Press("Leave");
    WaitForLobby();
    _game.Press("Claim");
    // The refund has to arrive before the merge, so that the friend's balance can be compared with
    // the full total afterwards.
    _game.WaitUntil([&] { return Coins(friendId) + Coins(guestId) == both; }, "the refund to arrive");
    _game.Pass(2);

    PressInSettings("SignIn");
    // The social network doesn't ask who the player is, because they are still logged in there.
    _game.WaitFor("Merge");
    _game.Pass(1);
    _game.CheckScreen("merge");
    _game.Press("Merge");
    EXPECT_EQ(WaitForLobby(), friendId);
    EXPECT_EQ(Coins(friendId), both);
    EXPECT_EQ(daubers(friendId).size(), 2) << "each dauber once";
    EXPECT_EQ(practice::Held(*_game.server.FindPlayer(friendId), "achievements/10101"), 1);
    practice::Player& whole = *_game.server.FindPlayer(friendId);
    EXPECT_EQ(practice::Held(whole, "dailyBingoCredits"), 3) << "one day's credits, not those of both accounts";
    EXPECT_EQ(whole.Recall<practice::StatusPoints>().points(), 300);
    // Both cards were still running with 3 stamps, so they add up: 3 + 3 = 6.
    EXPECT_EQ(whole.Recall<practice::StampCard>().stamps(), 6);
    // The guest's current piggy bank wins: neither the larger 150 nor the sum of 270 is expected.
    EXPECT_EQ(whole.Recall<practice::MoneyBox>().credits(), 120);
    EXPECT_EQ(whole.Recall<practice::ShopMemory>().intents_size(), 1) << "the guest may have paid already";
    EXPECT_EQ(whole.Recall<practice::ChangeJar>().stamps(), 5);
    EXPECT_EQ(whole.Recall<practice::ChangeJar>().cents(), 120);
    EXPECT_EQ(whole.Recall<practice::AlbumProgress>().wildcards_size(), 1);
    EXPECT_EQ(practice::Held(whole, Card), 1);
    EXPECT_EQ(whole.Recall<practice::Presents>().thanks().at(1), 4);
    EXPECT_EQ(whole.Recall<practice::DailyRewards>().days(), 5);
    EXPECT_EQ(whole.Recall<practice::Island>().level(), 2);
    EXPECT_EQ(whole.Recall<practice::GiftCards>().numbers_size(), 1) << "a used gift card must stay used";
    EXPECT_EQ(whole.Recall<practice::UsedPowerUps>().kinds_size(), 1) << "what only the guest has is kept";
    EXPECT_EQ(whole.Recall<pellavo::GarageFetchCosmeticsResponse>().savedcosmetics_size(), 1);
    EXPECT_EQ(whole.Recall<pellavo::UserStateGetAfterResponse>().cardminigames().at("lantern_race"), 40);
    const auto& passport = whole.Recall<pellavo::UserStateGetBeforeResponse>().base_info();
    EXPECT_EQ(passport.name(), "Ada");
    EXPECT_TRUE(passport.isinvisible() && passport.hideplaying()) << "the guest's privacy settings are kept";
    EXPECT_EQ(passport.passport_view_permission_id(), 1);
    // The server still finds the guest's record after the merge, but without a key. The deletion
    // tests below recognize a deleted account by the same sign.
    EXPECT_TRUE(_game.server.FindPlayer(guestId)->GetAccount().serverkey().empty());
}

// The 140 points are scored directly on the server as the guest. They are looked up again once the
// lobby has confirmed that the friend's account is signed in.
TEST_F(AccountsTest, MergeKeepsTournamentPoints) {
    practice::Player& guest = *_game.server.FindPlayer(SignInAsGuestAfterFacebook());
    practice::LiftToLevel(guest, 11);
    practice::ScoreInTournament(guest, "weekly", 140);
    PressInSettings("SignIn");
    _game.Press("Merge");
    EXPECT_EQ(WaitForLobby(), _friendId);
    EXPECT_EQ(_game.OnServer().Recall<practice::TournamentScores>().scores().at("weekly").score(), 140);
}

// However often the player has to try, everything is merged exactly once.
TEST_F(AccountsTest, FailedMergeLosesNothing) {
    const int guestId = SignInAsGuestAfterFacebook();
    const std::int64_t both = Coins(_friendId) + Coins(guestId);
    PressInSettings("SignIn");
    _game.WaitFor("Merge");
    _game.Pass(1);

    // All these requests fail. But the server carries out about half of them, and only their answers are lost.
    LoseRequests(true);
    // Several rounds make it likely that the server has carried out at least one merge without the
    // client learning of it. Pressing "Keep" in between must not rule out a later merge either.
    for (int attempt = 0; attempt < 4; ++attempt) {
        _game.Press("Merge");
        _game.Press("Merge");
        _game.Press("Keep");
        CloseAlert("DefaultSystemAlert");
    }
    LoseRequests(false);
    _game.Press("Merge");
    // One press is enough in the other tests. The second one here must not move the coins again.
    _game.Press("Merge");
    EXPECT_EQ(WaitForLobby(), _friendId);
    EXPECT_EQ(Coins(_friendId), both);
}

TEST_F(AccountsTest, MergeCanBeRetriedAfterAMissingPopup) {
    SignInAsGuestAfterFacebook();
    bool isLost = true;
    // Runs again and again rather than once, because the service that delivers files may not exist
    // yet, or may be a new object after the client has restarted.
    const auto frames = stage::Get<stage::Loop>().At(stage::Phase::Arrivals).Subscribe([&] {
        const Client* const client = Client::BaseInstance();
        // While the client restarts there may be no instance, or one whose resolver doesn't have
        // the service yet. Both are checked before the service is requested.
        if (!client || !client->GetServiceResolver()->Has<IAssetBundlesService>()) return;
        const auto files = std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>());
        if (files)
            files->DebugDelivery = [&](const std::string& file) -> std::optional<double> {
                // An empty result stands for a file that doesn't arrive. This affects the merge
                // popup alone, and only while isLost is set; other files get 0.0.
                return isLost && file.ends_with("MergePopup") ? std::nullopt : std::optional(0.0);
            };
    });
    PressInSettings("SignIn");
    _game.WaitFor("Continue with Facebook");
    // Must change before "Try again" is pressed, or the popup would go missing once more.
    isLost = false;
    _game.Press("Try again");
    _game.Press("Merge");
    EXPECT_EQ(WaitForLobby(), _friendId);
}

// The question is already open when maintenance begins, so it is the merge request itself that
// gets turned away. Afterwards the same question must still be there to be answered again.
TEST_F(AccountsTest, MergeWaitsForMaintenanceToEnd) {
    const int guestId = SignInAsGuestAfterFacebook();
    const std::int64_t both = Coins(_friendId) + Coins(guestId);
    PressInSettings("SignIn");
    _game.WaitFor("Merge");
    EXPECT_TRUE(_game.Shows("this FACEBOOK account"));
    auto& maintenance = _game.server.Part<practice::Maintenance>();
    maintenance.Announce();
    // The announcement alone doesn't start the maintenance, so the test waits until the server is
    // really resting before it presses "Merge".
    _game.WaitUntil([&] { return maintenance.IsResting(); }, "the maintenance to begin");
    _game.Press("Merge");
    _game.WaitFor("UnderMaintenanceAlert");
    EXPECT_EQ(Coins(_friendId) + Coins(guestId), both);
    // The alert stays open until the maintenance is over, so that the next attempt meets a working
    // server.
    _game.WaitUntil([&] { return !maintenance.IsResting(); }, "the maintenance to end");
    CloseAlert("UnderMaintenanceAlert");
    _game.Press("Merge");
    EXPECT_EQ(WaitForLobby(), _friendId);
    EXPECT_EQ(Coins(_friendId), both);
}

TEST_F(AccountsTest, RefusingAMergeKeepsBothAccounts) {
    const int guestId = SignInAsGuestAfterFacebook();
    const std::int64_t coins = Coins(_friendId);
    PressInSettings("SignIn");
    // The social network doesn't ask who the player is, because they are still logged in there.
    _game.Press("Keep");
    EXPECT_EQ(WaitForLobby(), _friendId);
    // An unchanged balance shows that none of the guest's coins were moved.
    EXPECT_EQ(Coins(_friendId), coins);
    // At the next start, the game must not ask again whether to merge the accounts.
    _game.StartAgain();
    EXPECT_EQ(WaitForLobby(), _friendId);
    SignOut();
    // The device still knows its guest account, although another account was signed in there in
    // the meantime.
    EXPECT_EQ(SignIn("Guest"), guestId);
    // Signs out through the feature itself rather than through the settings, then expects the same
    // guest once more.
    Game::GetFeature<LoginFeature>()->Logout();
    EXPECT_EQ(SignIn("Guest"), guestId) << "a guest who signs out keeps the account";
}

TEST_F(AccountsTest, UnsentSupportMessageIsHiddenFromOtherAccounts) {
    SignInAsGuestAfterFacebook();
    PressInSettings("Support");
    _game.Press("Story");
    stage::Get<stage::Input>().FeedText("My lantern is crooked.");
    _game.Pass(0.1);
    _game.PressKey(stage::Key::Escape);
    // Escape has led from the support form back to the settings, so the button can be pressed
    // without opening them again.
    _game.Press("SignIn");
    _game.Press("Keep");
    EXPECT_EQ(WaitForLobby(), _friendId);
    PressInSettings("Support");
    // Waits for the form to appear. Otherwise the text would be absent merely because nothing is
    // open yet, and the check below would prove nothing.
    _game.WaitFor("Story");
    EXPECT_FALSE(_game.Shows("My lantern is crooked."));
}

// Linking a guest to a social network account that has no game account yet keeps the user id and
// asks no merge question. From then on the account belongs to that login, and "Guest" on the same
// device has to start a new one.
TEST_F(AccountsTest, NewGuestDoesntInheritALinkedAccount) {
    const int userId = SignIn("Guest");
    PressInSettings("SignIn");
    for (const char* const button : {"Facebook", "Newcomer"}) _game.Press(button);
    EXPECT_EQ(WaitForLobby(), userId);
    SignOut();
    EXPECT_NE(SignIn("Guest"), userId) << "a new guest must not get the old account";
    PressInSettings("SignIn");
    // The new guest now meets the linked account, so this time there is a question. Refusing the
    // merge leads back to the first id.
    _game.Press("Keep");
    EXPECT_EQ(WaitForLobby(), userId);
}

// The player has a guest account on each of two devices, and refuses to merge the second one. This must not count as a
// refusal to merge the first.
TEST_F(AccountsTest, RefusedMergeAppliesToOneGuestOnly) {
    SignInAsGuestAfterFacebook();
    PressInSettings("SignIn");
    _game.WaitFor("Merge");
    // The question is left open on the first device, so the first guest is neither merged nor
    // refused when the second one appears.
    _game.Kill(1);
    SignIn("Guest");
    PressInSettings("SignIn");
    // Unlike on the first device, the player isn't logged in to the social network here and has to
    // say who they are.
    _game.Press("Facebook");
    _game.Press("OldFriend");
    _game.Press("Keep");
    EXPECT_EQ(WaitForLobby(), _friendId);
    // The refusal must last beyond a restart: the lobby has to appear without the question being
    // answered again.
    _game.StartAgain();
    EXPECT_EQ(WaitForLobby(), _friendId);
}

// Uses its own Game instead of the fixture, because the player has to start at level 12. The
// friend raises the stake from 1 to 2, the guest must still see 1, and the friend must find 2 on
// returning.
TEST(AccountsStakeTest, EachAccountHasItsOwnStake) {
    Game game({}, "assets", {.seed = 1, .level = 12});
    // Waits for the lobby first, so it can be called right after any sign-in, and returns the
    // stake that the room then shows.
    const auto enterRoom = [&] {
        game.WaitFor("WorldTour");
        game.Pass(2);
        Game::GetFeature<RoomFeature>()->ForceJoinRoom(1);
        game.WaitFor("Buy 1");
        return Game::GetFeature<RoomFeature>()->Data()->ShadowTier;
    };
    game.Press("Facebook");
    game.Press("OldFriend");
    EXPECT_EQ(enterRoom(), 1);
    game.Press("Plus");
    game.Press("Settings");
    game.Press("SignOut");
    game.Press("Out");
    // Gives the client time to restart after the sign-out, as SignIn does in the fixture.
    game.Pass(5);
    game.Press("Guest");
    EXPECT_EQ(enterRoom(), 1);
    game.Press("Settings");
    game.Press("SignIn");
    game.Press("Keep");
    EXPECT_EQ(enterRoom(), 2) << "the other account must keep its own stake";
}

TEST(AccountsStatusTest, EachAccountIsWarnedBeforeItsStatusExpires) {
    Game game({}, "assets", {.seed = 1, .level = 16});
    // Prepares whichever account is signed in, then restarts the game and reports whether the
    // reminder appears. The status is changed on the server, so the client has to start again to
    // meet it.
    const auto isWarned = [&] {
        game.WaitFor("WorldTour");
        practice::Player& player = game.OnServer();
        // Milliseconds: 864,000,000. The product is computed as int before it is converted, which
        // fits for ten days but would overflow from 25 days on, at 2,160,000,000.
        constexpr std::int64_t TenDays = 10 * 24 * 3600 * 1000;
        player.Change<practice::StatusPoints>().set_points(1500);
        player.Change<practice::StatusPoints>().set_shieldendsat(practice::Now(player) + TenDays);
        game.StartAgain();
        game.WaitFor("WorldTour");
        game.Pass(2);
        return game.Shows("LoyaltyRemindPopup");
    };
    game.Press("Guest");
    EXPECT_TRUE(isWarned());
    game.Press("Close");
    // Restarts without calling isWarned, so the status stays as it was and the only difference is
    // that the reminder has been shown once already.
    game.StartAgain();
    game.WaitFor("WorldTour");
    game.Pass(2);
    EXPECT_FALSE(game.Shows("LoyaltyRemindPopup")) << "once a day is enough";
    game.Press("Settings");
    game.Press("SignIn");
    game.Press("Facebook");
    game.Press("OldFriend");
    game.Press("Keep");
    EXPECT_TRUE(isWarned()) << "accounts on the same device are warned separately";
}

TEST(AccountsLaterTest, FacebookAccountIsFoundAfterMonths) {
    std::chrono::days away{0};
    // The callback holds a reference to the variable, so a later change takes effect when it next
    // runs. At the first start it adds 0 days and leaves the clock as it is.
    Game game([&](Game&) { stage::Get<stage::Clock>().SetUtc(stage::Get<stage::Clock>().UtcNow() + away); });
    game.Press("Facebook");
    game.Press("Newcomer");
    game.WaitFor("WorldTour");
    const int userId = Game::GetFeature<LoginFeature>()->UserId();
    // Has to be set before the restart, which then moves the clock 100 days ahead.
    away = std::chrono::days(100);
    game.StartAgain();
    game.WaitFor("WorldTour");
    EXPECT_EQ(Game::GetFeature<LoginFeature>()->UserId(), userId);
}

TEST_F(AccountsTest, ADeletedAccountIsGone) {
    const int userId = SignIn("Guest");
    AskForDeletion();
    _game.CheckScreen("delete");
    _game.Press("Stay");
    // "Stay" returns to the settings, which are still open, so AskForDeletion isn't used here.
    _game.Press("Delete");
    // The button must also be visible in portrait layout.
    stage::Get<stage::Surface>().Resize(1080, 2400);
    _game.Press("ForGood");
    _game.WaitFor("Your account has been successfully deleted!");
    _game.Press("Ok");
    EXPECT_NE(SignIn("Guest"), userId);
}

TEST_F(AccountsTest, RefusedDeletionIsReported) {
    SignIn("Guest");
    BusyDoor door(_game.proxy);
    door.refusals = {{"/user/delete-account", 1}};
    // Puts the door between the client and the usual proxy under the same name, so that the
    // deletion request is refused while the rest of the session can go on.
    _game.network->Listen("practice", door);
    AskForDeletion();
    _game.Press("ForGood");
    _game.WaitFor("There was a problem deleting your account. Please contact support");
    _game.Press("Ok");
    _game.Pass(1);
    EXPECT_TRUE(IsIn(StateId::Lobby)) << "the player must not be signed out";
    // The door is a local variable and is destroyed before the fixture's game, so the network must
    // be pointed back at the proxy before the test ends.
    _game.network->Listen("practice", _game.proxy);
}

TEST_F(AccountsTest, DeletionDuringADisconnectSignsOut) {
    const int userId = SignIn("Guest");
    AskForDeletion();
    // The fixed delay opens a gap between the moment the server deletes the account and the moment
    // the client hears of it. The test needs that gap to cut the connection at the right time.
    _game.network->SetFaults({.shortestDelay = 0.5, .longestDelay = 0.5});
    _game.Press("ForGood");
    _game.WaitUntil(
        [&] { return _game.server.FindPlayer(userId)->GetAccount().serverkey().empty(); }, "the account to be deleted");
    // The server has deleted the account by now, but its answer is still on the way and gets lost.
    // The client can't tell whether its request succeeded.
    _game.network->SetReachable(false);
    _game.Pass(0.1);
    _game.network->EndFaults();
    _game.WaitFor("We don't know yet if your account is gone");
    _game.Press("Ok");
    EXPECT_NE(WaitForLobby(), userId);
}

TEST_F(AccountsTest, CancelledOrLostDeletionCanBeRepeated) {
    const int userId = SignIn("Guest");
    AskForDeletion();
    // The back key closes the question without deleting the account.
    _game.PressKey(stage::Key::Escape);
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("ForGood"));
    const auto isThere = [&] { return !_game.server.FindPlayer(userId)->GetAccount().serverkey().empty(); };
    EXPECT_TRUE(isThere());
    // Closes the settings, which were still open behind the question, because AskForDeletion opens
    // them itself.
    _game.Press("Close");

    // All these requests fail. But the server carries out about half of them, and only their answers are lost. The
    // player finds out at the next start whether the account still exists.
    while (isThere()) {
        AskForDeletion();
        // Losses begin after the question has opened and end shortly after the button is pressed.
        // So they hit the deletion, while the next start can reach the server again.
        LoseRequests(true);
        _game.Press("ForGood");
        _game.Pass(0.1);
        LoseRequests(false);
        CloseAlert("We don't know yet if your account is gone");
        // Client and server must agree after every round. If the request never arrived, the key is
        // still there, the id is the same and the loop goes on. If only the answer was lost, the
        // key is empty, the id is new and the loop ends.
        EXPECT_EQ(WaitForLobby() == userId, isThere());
    }
}

}  // namespace
}  // namespace Engine
