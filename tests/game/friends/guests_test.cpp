// Invitations, and the rewards for friends who follow them.
#include "practice/features/guests.h"
#include "framework/core/ab_testing_service.h"
#include "framework/ui/popups/popup_service.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/engagement_key_feature.h"
#include "game/friends/invite_feature.h"
#include "game/friends/kin_feature.h"
#include "game/friends/private_chat_feature.h"
#include "game/friends/share_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/button_counts.h"
#include "game/session/login_feature.h"
#include "practice/accounts.pb.h"
#include "practice/company.h"
#include "practice/deeds.h"
#include "practice/features/accounts.h"
#include "practice/features/friends.h"
#include "practice/features/mail.h"
#include "practice/guests.pb.h"
#include "practice/levels.h"
#include "protocol/cmdDataBuddyBlock.pb.h"
#include "protocol/cmdDataCreateEngagementKey.pb.h"
#include "protocol/cmdDataEngagementKeyActivate.pb.h"
#include "protocol/cmdDataInviterBoard.pb.h"
#include "protocol/cmdDataInviterClaimSlot.pb.h"
#include "protocol/cmdDataKinAdd.pb.h"
#include "protocol/cmdDataKinLeaderClaim.pb.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataPassportUpdateDisplayName.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/system/device.h"
#include "tests/game/game.h"
#include "tests/game/guest.h"
#include "tests/game/reading.h"
#include "tests/game/sound_recorder.h"

namespace Engine {

namespace {

// The player's id is a number, but the requests and links in these tests carry ids as text. Where
// a helper needs the number again, the tests convert this text with std::stoi. It reads the
// LoginFeature, so call it only once the client is signed in.
std::string OwnId() { return std::to_string(Game::GetFeature<LoginFeature>()->UserId()); }

// The guest sends the request itself, straight to the server, so this works even while the
// player's own client is offline. A refused request throws practice::Refusal: wrap the call in
// EXPECT_THROW to test a refusal, otherwise it fails the test.
void AcceptInvitation(Guest& guest, const std::string& inviterId) {
    pellavo::KinAddRequest request;
    request.set_leaderuserid(inviterId);
    guest.Ask<pellavo::KinAddResponse>("KinAdd", request);
}

// Two features load separately: InviteFeature for the seats and KinFeature for the guests. A test
// that reads or claims either must wait for both, or it may look at data that hasn't arrived yet.
void WaitForInvitationBoard(Game& game) {
    game.WaitUntil(
        [] {
            return Game::GetFeature<InviteFeature>()->IsInitialized() &&
                   Game::GetFeature<KinFeature>()->IsInitialized();
        },
        "the invitation board");
}

// Searches chat session "-1" for a message that equals one of the given lines exactly. The caller
// picks the list and so the kind of answer: errands() when the Messenger does as asked,
// vainerrands() when he can't. An empty session gives false.
bool HasMessengerAnswered(const practice::Lines& lines) {
    return std::ranges::any_of(Game::GetFeature<PrivateChatFeature>()->GetSessionMessages("-1"),
        [&](const auto& line) { return std::ranges::count(lines, line->Message) > 0; });
}

}  // namespace

TEST(InvitationsTest, InvitedFriendTakesSeatAndEarnsRewards) {
    Game game;
    game.EnterLobby();
    WaitForInvitationBoard(game);
    // The balances are taken before Ann joins, so the checks below compare differences, 3 gems for
    // the seat and 5 credits for the tier, and don't depend on what a new player starts with.
    const std::int64_t gems = Game::Held(ItemType::Gems), credits = Game::Held(ItemType::BingoCredits);
    Guest ann(game.server, "Ann");
    AcceptInvitation(ann, OwnId());

    game.WaitFor("Ann");
    game.Press("Claim");
    game.WaitUntil([&] { return Game::Held(ItemType::Gems) == gems + 3; }, "the reward for the seat");
    const auto kin = Game::GetFeature<KinFeature>();
    const auto onButton = [] { return Game::GetFeature<ButtonCounts>()->Get(BingoActions::ShowFriendsList); };
    EXPECT_EQ(kin->GetCompletedCount(), 0);
    // This is read after the seat has been claimed, so the seat's own entry no longer counts. The
    // number on the button must go up by one when the tier is completed, and return to this value
    // when the tier is claimed.
    const std::int64_t before = onButton();

    // Five rounds, three bingos and level 3 finish the first tier.
    practice::Player& player = *game.server.FindPlayer(ann.Id());
    // Ann never plays: her progress is written straight into her record on the server.
    // NotifyInviter comes last, so that the inviter hears of bingos, rounds and level together and
    // the tier is completed in one go.
    practice::Count(player, "bingos", 3);
    practice::Count(player, "rounds", 5);
    player.Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info()->set_xp(70);
    practice::NotifyInviter(player);
    game.WaitUntil([&] { return kin->GetCompletedCount() == 1; }, "the first tier to be completed");
    EXPECT_EQ(onButton(), before + 1);
    // A popup announces the first completed tier. The connection breaks before the answer to the claim arrives.
    game.WaitFor("3/3");
    // This must be set before the press, because it applies to the next answer. The claim itself
    // reaches the server and only the answer is lost, so the client has to find out about its
    // reward after reconnecting.
    game.server.DropNextAnswer("KinLeaderClaim");
    game.Press("Claim");
    // Gives the claim time to reach the server before the connection is cut. Without this pause,
    // the test might cut off the request and not the answer.
    game.Pass(1);
    game.OnServer().Drop();
    game.WaitUntil([&] { return Game::Held(ItemType::BingoCredits) == credits + 5; }, "the reward for the tier");
    EXPECT_EQ(onButton(), before);
    // The next tier appears.
    game.WaitFor("0/3");
    game.Press("More");
    // The pause is shorter than the full second used elsewhere, so the next tap follows quickly,
    // as a double tap does. Such a tap must be ignored, while the later press after a longer wait
    // does close the list.
    game.Pass(0.3);
    game.TapSamePlaceAgain();
    game.Pass(1);
    EXPECT_TRUE(game.Shows("Plays 20 rounds")) << "the second tap must not close it again";
    // The earlier 5 rounds still count: 5 + 15 = 20, which fulfils "Plays 20 rounds". The other
    // two tasks of the second tier stay open, hence 1/3.
    practice::Count(player, "rounds", 15);
    practice::NotifyInviter(player);
    game.WaitFor("1/3");
    game.Press("More");
    game.Pass(1);
    // CompareWithScreen returns an empty string if everything matches, and otherwise describes the
    // difference. An empty text next to a widget's name means that this widget must not be
    // visible.
    EXPECT_EQ(CompareWithScreen({{"Quest1/What", ""}}), "") << "another press must hide the tasks again";
    game.Press("More");
    game.Pass(1);
    // Reads all visible widgets as lines of text, and counts the tasks that show a check mark.
    // There must be exactly one, in agreement with the 1/3 above.
    const std::vector<std::string> quests = ReadWidgets(stage::Get<stage::Scene>().Root());
    EXPECT_EQ(std::ranges::count_if(
                  quests, [](const auto& line) { return line.starts_with("Quests/") && line.ends_with("Done check"); }),
        1);
    // The lost answer and the broken connection above are expected events, so the client must have
    // coped with them without reporting an error.
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

TEST(InvitationsTest, FriendInvitedDuringDisconnectAppearsAfterReconnect) {
    Game game;
    game.EnterLobby();
    WaitForInvitationBoard(game);
    game.network->SetReachable(false);
    // Lets the client notice that it is offline before Ann accepts. Her request still reaches the
    // server, but the news can't reach the player, so the client must ask for it when the
    // connection returns.
    game.Pass(1);
    Guest ann(game.server, "Ann");
    AcceptInvitation(ann, OwnId());
    game.network->SetReachable(true);
    game.WaitFor("FriendJoined");
    // Ann must be listed once, even though the client could learn of her both from a message and
    // from reloading the board. Accepting an invitation also makes the two players buddies, which
    // the next line checks.
    EXPECT_EQ(Game::GetFeature<KinFeature>()->GetKinUsers().size(), 1U);
    EXPECT_TRUE(Game::GetFeature<BuddyFeature>()->IsYourBuddy(ann.Id()));
}

TEST(InvitationsTest, ClaimedSeatIsNotOfferedAgain) {
    Game game;
    game.EnterLobby();
    WaitForInvitationBoard(game);
    const std::int64_t gems = Game::Held(ItemType::Gems);
    // The argument is the tab to open: 1 shows the row of seats, 0 the list of guests.
    Game::GetFeature<KinFeature>()->ShowFriendsRewardsPopup(1);
    game.WaitFor("Invite");
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Seat1/Plate/Name", "1st friend"}, {"InviteTab/News", ""}}), "");
    Guest ann(game.server, "Ann");
    // The recorder must exist before Ann accepts, or it would miss the sound of her sitting down.
    SoundRecorder sounds(game);
    AcceptInvitation(ann, OwnId());
    game.WaitFor("Ann");
    game.Pass(0.5);
    EXPECT_TRUE(sounds.Heard("sfx_guest_sits"));
    // Ann has taken the first seat, so the free one beside it now reads "2nd friend". The number 1
    // on the tab stands for her seat, whose reward is still waiting.
    EXPECT_EQ(CompareWithScreen({{"Taken/Guest/Ball", "balls/ball_violet"}, {"Seat2/Plate/Name", "2nd friend"},
                  {"InviteTab/News/Number", "1"}}),
        "");
    // The answer is held back so that it arrives after the popup has been closed. The gems must
    // still be added, and the late answer must not bring a popup back.
    game.server.DelayNext("InviterClaimSlot", 2);
    game.Press("Claim");
    game.Press("Close");
    game.Pass(5);
    EXPECT_FALSE(Game::GetService<IPopupService>()->IsActiveAnyPopup());
    EXPECT_EQ(Game::Held(ItemType::Gems), gems + 3);
    Game::GetFeature<KinFeature>()->ShowFriendsRewardsPopup(1);
    game.Pass(2);
    // Once claimed, the seat shows its mark and has neither a button nor a glow. The second seat
    // is still free, so it must not look finished.
    EXPECT_EQ(
        CompareWithScreen({{"Seat1/Done", "disc"}, {"Seat1/Claim", ""}, {"Seat2/Done", ""}, {"Seat1/Glow", ""}}), "");
    game.Press("Close");
    game.OnServer().Drop();
    game.Pass(10);
    EXPECT_FALSE(Game::GetService<IPopupService>()->IsActiveAnyPopup()) << "no popup must open after a reconnection";
}

TEST(InvitationsTest, PendingSeatClaimDoesNotLeakAfterRestart) {
    Game game;
    game.EnterLobby();
    WaitForInvitationBoard(game);
    // A weak pointer lets the test see whether the feature is destroyed without keeping it alive
    // itself.
    const std::weak_ptr<InviteFeature> row = Game::GetFeature<InviteFeature>();
    game.server.DelayNext("InviterClaimSlot", 60);
    // Each callback holds a strong pointer to the feature it was given to. If the feature kept a
    // waiting callback beyond the restart, the two would keep each other alive and the pointer
    // would never expire. The second claim is made while the first is still waiting.
    for (int times = 0; times < 2; ++times) row.lock()->ClaimSlot("1", [held = row.lock()](const auto&) {});
    game.StartAgain();
    EXPECT_TRUE(row.expired());
}

TEST(InvitationsTest, RefusedSeatRewardCanBeClaimedLater) {
    Game game;
    game.EnterLobby();
    WaitForInvitationBoard(game);
    const std::int64_t gems = Game::Held(ItemType::Gems);
    Guest ann(game.server, "Ann");
    AcceptInvitation(ann, OwnId());
    game.WaitFor("FriendJoined");
    // The refusal applies to a single request. The announcement closes anyway and a message with
    // an Ok button appears, but the seat must stay unclaimed: the Friends screen shows 1, and the
    // claim through that screen succeeds.
    game.server.RefuseNext("InviterClaimSlot", 1);
    game.Press("Claim");
    game.WaitUntil([&] { return !game.Shows("FriendJoined"); }, "the announcement to close");
    game.Press("Ok");
    game.Press("Friends");
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Invite/News/Number", "1"}}), "");
    // The order is the player's way to the reward: open the invitations, change to the tab with
    // the seats, then claim.
    for (const char* const button : {"Invite", "InviteTab", "Claim"}) game.Press(button);
    game.WaitUntil([&] { return Game::Held(ItemType::Gems) == gems + 3; }, "the reward for the seat");
}

TEST(InvitationsTest, InviteReportsWhetherItWasShared) {
    Game game;
    game.EnterLobby();
    WaitForInvitationBoard(game);
    const auto invitations = Game::GetFeature<InviteFeature>();
    std::vector<bool> answers;
    // Collects every answer in order, so the test can check both the results and that each attempt
    // is answered exactly once.
    const auto remember = [&](const Result<>& shared) { answers.push_back(shared.Success()); };
    invitations->SendInvite(remember);
    game.WaitFor("Copy");
    game.Press("Close");
    // Closing the popup without copying the link must also produce an answer, with Success()
    // false. Otherwise a caller would wait forever for an invitation that was given up.
    game.WaitUntil([&] { return answers.size() == 1; }, "the result of sharing");
    EXPECT_FALSE(game.Shows("Invite sent!"));

    invitations->SendInvite(remember);
    game.Press("Copy");
    game.WaitFor("Copied. Send it to a friend!");
    EXPECT_EQ(answers, (std::vector{false, true}));

    const std::string link = stage::Get<stage::Device>().Clipboard();
    // The link carries the sender's id, which is how the server later knows whose guest the new
    // player becomes. FollowingInviteLinkMakesFriends opens a link with the same parameter.
    EXPECT_NE(link.find("deep_link_value=" + OwnId()), std::string::npos) << link;
}

TEST(InvitationsTest, FollowingInviteLinkMakesFriends) {
    Game game;
    Guest bob(game.server, "Bob");
    // Bob is created before the restart, so the id in the link belongs to a player the server
    // knows. The link is handed over at the start, before anyone has signed in, and so must be
    // remembered until the press on Guest.
    game.StartAgain("pellavo://click?deep_link_value=" + std::to_string(bob.Id()) + "&deep_link_sub1=invite");
    game.Press("Guest");
    game.WaitUntil([&] { return Game::GetFeature<BuddyFeature>()->IsYourBuddy(bob.Id()); }, "Bob to become a friend");
    // The client has seen the friendship already. These checks look at the server's side: Bob has
    // one guest, and the two are friends in his record too.
    practice::Player& inviter = *game.server.FindPlayer(bob.Id());
    EXPECT_EQ(inviter.Recall<practice::Guests>().guests_size(), 1);
    EXPECT_TRUE(practice::AreFriends(inviter, std::stoi(OwnId())));

    // The player signs in with another account on the same device. This account hasn't accepted Bob's invitation, so it
    // must not become his guest.
    Game::GetFeature<LoginFeature>()->ReLoginToFacebook();
    for (const char* const button : {"Facebook", "OldFriend", "Keep"}) game.Press(button);
    game.WaitFor("WorldTour");
    // Gives a leftover invitation time to be sent. Without this pause, the check would pass before
    // a wrong request could do any harm.
    game.Pass(2);
    EXPECT_EQ(inviter.Recall<practice::Guests>().guests_size(), 1);
}

TEST(InvitationsTest, InviterSeesNewNameAndNetwork) {
    Game game;
    game.EnterLobby();
    WaitForInvitationBoard(game);
    Guest ann(game.server, "Ann");
    AcceptInvitation(ann, OwnId());
    game.Pass(1);
    // Fetches the guest anew at each call and returns a copy, so the checks further down see the
    // updated data and not the state from before the change.
    const auto guest = [] { return Game::GetFeature<KinFeature>()->GetKinUsers().front(); };
    EXPECT_EQ(guest().Provider, "");

    pellavo::PassportUpdateDisplayNameRequest name;
    name.set_displayname("Annabel");
    ann.Ask<pellavo::PassportUpdateDisplayNameResponse>("PassportUpdateDisplayName", name);
    pellavo::LoginRequest signIn;
    // Signing in with the key of Ann's existing account connects the Facebook id to it, instead of
    // starting a new one. The ASSERT below confirms this, since the remaining checks would make no
    // sense for another player.
    signIn.set_serverkey(game.server.FindPlayer(ann.Id())->GetAccount().serverkey());
    signIn.set_fbuid("17");
    signIn.set_access_token("token");
    pellavo::LoginResponse answer;
    practice::SignIn(game.server, signIn, answer);
    ASSERT_EQ(answer.userid(), ann.Id());
    game.Pass(1);
    EXPECT_EQ(guest().Nickname, "Annabel");
    EXPECT_EQ(guest().Provider + ":" + guest().Puid, "facebook:17");
    // KinFeature and InviteFeature each keep their own record of a guest. Both must take over the
    // new name and network, or the two tabs would show different friends.
    const pellavo::SharedInvitee& invitee = *Game::GetFeature<InviteFeature>()->GetInvitee(std::to_string(ann.Id()));
    EXPECT_EQ(invitee.nickname(), "Annabel");
    EXPECT_EQ(invitee.provider().name() + ":" + invitee.provider().puid(), "facebook:17");
}

// Some players get their links from the server.
TEST(InvitationsTest, ServerGeneratedLinksCanBeSharedAndFollowed) {
    Game game({}, "assets", {.seed = 1, .flags = {"kube"}});
    game.Press("Facebook");
    game.Press("Newcomer");
    game.WaitFor("WorldTour");
    WaitForInvitationBoard(game);
    std::vector<bool> answers;
    const auto remember = [&](const Result<>& shared) { answers.push_back(shared.Success()); };
    // Presses Copy in the sharing popup that is already open and returns what was copied. It
    // remembers the number of answers first and waits for one more, so it can be used repeatedly
    // with the same list. The popup must have been opened with the callback above.
    const auto copy = [&] {
        const std::size_t before = answers.size();
        game.Press("Copy");
        game.WaitUntil([&] { return answers.size() > before; }, "the result of sharing");
        game.Pass(1);
        return stage::Get<stage::Device>().Clipboard();
    };
    Game::GetFeature<InviteFeature>()->SendInvite(remember);
    game.WaitFor("Copy");
    EXPECT_EQ(TextAt("Paper/Words"), "Guest invited you to play PELLAVO!");
    const std::string invitation = copy();
    EXPECT_EQ(CompareWithScreen({{"ToasterInbox(Clone)/Place/Note", "panel"}, {"Note/Message", "Invite sent!"}}), "");
    EXPECT_NE(invitation.find("deep_link_value=" + OwnId()), std::string::npos) << invitation;

    const auto sharing = Game::GetFeature<ShareFeature>();
    sharing->ShareFacebook("level", "share", "7", remember);
    const std::string link = copy();
    const std::size_t key = link.find("pk=");
    ASSERT_NE(key, std::string::npos) << link;
    Guest ann(game.server, "Ann");
    pellavo::EngagementKeyActivateRequest follow;
    // Cuts out the text between "pk=" and the next '&'. In "?pk=abc&x=1", key is 1 and '&' is at
    // 7, so 7 - 1 - 3 = 3 characters are taken from position 4: "abc". If no '&' follows, the
    // length becomes huge and substr stops at the end of the link.
    follow.set_key(link.substr(key + 3, link.find('&', key) - key - 3));
    ann.Ask<pellavo::EngagementKeyActivateResponse>("EngagementKeyActivate", follow);
    EXPECT_EQ(game.server.FindPlayer(ann.Id())->Recall<practice::SharedLinks>().followed_size(), 1);

    game.server.RefuseNext("FacebookStoryFetch", 1);
    sharing->ShareFacebook("level", "share", "8", remember);
    // No button is pressed here: without a link there is nothing to copy, so the refusal alone
    // must bring the third answer, false.
    game.WaitUntil([&] { return answers.size() == 3; }, "the request to be refused");
    EXPECT_EQ(answers, (std::vector{true, true, false}));
}

TEST(InvitationsTest, SharedLinkBringsAGift) {
    Game game;
    game.EnterLobby();
    Guest ann(game.server, "Ann");
    pellavo::CreateEngagementKeyRequest key;
    key.set_uid("from-ann");
    // The key is made without an item, unlike in FollowingGiftLinkBringsGiftOnce. It has to exist
    // on the server before the game starts again with the link that contains it.
    ann.Ask<pellavo::CreateEngagementKeyResponse>("CreateEngagementKey", key);
    game.StartAgain("pellavo://click?pk=from-ann");
    game.WaitFor("You found our link! This is for you.");
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Items/InventoryItemPair/InventoryItemPair text", "200"}}), "");
}

TEST(InvitationsTest, MessengerBringsOneNewPlayerADay) {
    Game game;
    game.EnterLobby();
    WaitForInvitationBoard(game);
    // Sends an invitation and chooses Give in the sharing popup, which hands it to the Messenger.
    // The callback is empty, so SendInvite must cope with a caller who doesn't want the result.
    const auto invite = [&] {
        Game::GetFeature<InviteFeature>()->SendInvite({});
        game.Press("Give");
    };
    invite();
    game.WaitUntil([] { return HasMessengerAnswered(practice::TheCompany().errands()); }, "the Messenger's answer");
    game.WaitFor("Poppy");
    game.Press("Claim");
    game.Pass(3);
    invite();
    // The wait is long on purpose: it gives a second newcomer plenty of time to arrive. None may,
    // as the first one came on the same day.
    game.Pass(120);
    EXPECT_EQ(Game::GetFeature<KinFeature>()->GetKinUsers().size(), 1u);
    // The newcomer is a bot, and plays whenever the player does. Five rounds complete the first tier.
    practice::Count(*game.server.FindPlayer(std::stoi(OwnId())), "rounds", 5);
    game.WaitUntil([] { return Game::GetFeature<KinFeature>()->GetCompletedCount() == 1; },
        "the new player to complete the first tier");
}

TEST(InvitationsTest, MessengerDeclinesWhenNoNewPlayersAreLeft) {
    Game game;
    game.EnterLobby();
    WaitForInvitationBoard(game);
    // Makes every newcomer a guest of this player already, from the first index to the last, so
    // nobody remains whom the Messenger could bring.
    for (int i = 0; i < practice::TheCompany().newcomers_size(); ++i)
        game.OnServer().Change<practice::Guests>().add_guests()->set_userid(practice::NewcomerId(i));
    Game::GetFeature<InviteFeature>()->SendInvite({});
    game.Press("Give");
    game.WaitUntil([] { return HasMessengerAnswered(practice::TheCompany().vainerrands()); }, "the Messenger's answer");
}

TEST(InvitationsTest, MessengerAcceptsFacebookInvitations) {
    Game game;
    game.Press("Facebook");
    game.Press("Newcomer");
    game.WaitFor("WorldTour");
    // This invitation starts in BuddyFeature and not in InviteFeature, but it ends in a popup with
    // the same Give button, and the Messenger must answer it in the same way.
    Game::GetFeature<BuddyFeature>()->RequestInviteFacebookFriends({});
    game.Press("Give");
    game.WaitUntil([] { return HasMessengerAnswered(practice::TheCompany().errands()); }, "the Messenger's answer");
}

TEST(InvitationsTest, MessengerDeliversRequestedGiftOnce) {
    Game game;
    game.Press("Facebook");
    game.Press("Newcomer");
    game.WaitFor("WorldTour");
    const auto countCoins = [] { return Game::GetFeature<InboxFeature>()->GetMessages("gift", "coin").size(); };
    // The comparison starts from the coins already in the inbox, so other gifts that a new player
    // may have don't disturb it.
    const std::size_t before = countCoins();
    game.Press("Inbox");
    game.Press("GiftsTab");
    game.Press("Ask");
    game.Press("Give");
    game.WaitUntil([&] { return countCoins() == before + 1; }, "the requested coins");
    // Ask for coins again. It is too early for a second gift of coins, so the player gets none.
    game.Press("Ask");
    game.Press("Give");
    game.Pass(20);
    EXPECT_EQ(countCoins(), before + 1);
    // Coins and credits each have an Ask button, and the presses above reached the one for coins.
    // This one is looked up inside the Credits menu. The request must succeed although coins were
    // given just before, as the waiting time applies to each kind separately.
    game.Press(*stage::Get<stage::Scene>().Find("Menus")->Descendant("Credits")->Descendant("Ask"));
    game.Press("Give");
    game.WaitUntil([] { return !Game::GetFeature<InboxFeature>()->GetMessages("gift", "bingoCredit").empty(); },
        "the requested credits");
}

TEST(InvitationsTest, OnlyNewPlayersCountAndEachSeatPaysOnce) {
    Game game;
    game.EnterLobby();
    Guest ann(game.server, "Ann"), bob(game.server, "Bob");
    // Three invitations that can't work: Ann's own, one from an unknown player, and one whose id
    // isn't a number. None of them may use up her only chance, so the real invitation below still
    // succeeds. After that she has an inviter and can't accept again, neither from Bob nor from
    // someone else.
    EXPECT_THROW(AcceptInvitation(ann, std::to_string(ann.Id())), practice::Refusal);
    EXPECT_THROW(AcceptInvitation(ann, "1"), practice::Refusal);
    EXPECT_THROW(AcceptInvitation(ann, "nonsense"), practice::Refusal);
    AcceptInvitation(ann, std::to_string(bob.Id()));
    EXPECT_THROW(AcceptInvitation(ann, std::to_string(bob.Id())), practice::Refusal);
    EXPECT_THROW(AcceptInvitation(ann, OwnId()), practice::Refusal);

    pellavo::KinLeaderClaimRequest tier;
    tier.set_kinuserid(std::to_string(ann.Id()));
    tier.set_tier(1);
    // Ann is Bob's guest but hasn't completed her first tier, so there is nothing to claim yet.
    EXPECT_THROW(bob.Ask<pellavo::KinLeaderClaimResponse>("KinLeaderClaim", tier), practice::Refusal);

    pellavo::InviterClaimSlotRequest seat;
    // Claims the seat of the given guest for Bob and returns the time at which the closed row
    // opens again, or 0 while it stays open. A refusal passes through as an exception, which the
    // checks below rely on.
    const auto claim = [&](const Guest& guest) {
        seat.set_inviteeuserid(std::to_string(guest.Id()));
        return bob.Ask<pellavo::InviterClaimSlotResponse>("InviterClaimSlot", seat).cooldownexpiresat();
    };
    EXPECT_EQ(claim(ann), 0);
    EXPECT_THROW(claim(ann), practice::Refusal);
    // Friends who accept an invitation take seats in the front row. After the fifth claim, this row is closed for four
    // weeks.
    for (int seatNumber = 2; seatNumber <= 5; ++seatNumber) {
        // Ann's claim above was the first, so the loop starts at 2 and makes claims two to five.
        // Only the fifth may return a time greater than 0.
        Guest guest(game.server, "Guest");
        AcceptInvitation(guest, std::to_string(bob.Id()));
        EXPECT_EQ(claim(guest) > 0, seatNumber == 5);
    }
    // A friend may still accept while the row is closed; only the reward for a seat is refused.
    Guest late(game.server, "Late");
    AcceptInvitation(late, std::to_string(bob.Id()));
    EXPECT_THROW(claim(late), practice::Refusal);
    const auto lookAtRow = [&] {
        return bob.Ask<pellavo::InviterBoardResponse>("InviterBoard", pellavo::InviterBoardRequest()).invitees_size();
    };
    // This refers to Bob's record on the server itself, so the changes below take effect at once
    // for the requests that follow them.
    auto& guests = game.server.FindPlayer(bob.Id())->Change<practice::Guests>();
    // Older accounts may contain guests who took a seat while the row was closed.
    guests.mutable_guests()->rbegin()->set_seat(1);
    EXPECT_EQ(lookAtRow(), 0);
    // Moves the end of the pause far into the past, so the row is open again. Late now appears on
    // the board and can be claimed. The claim returns 1, the time stored here: it starts the count
    // anew, so it doesn't close the row again.
    guests.set_rowrestsuntil(1);
    EXPECT_EQ(lookAtRow(), 1);
    EXPECT_EQ(claim(late), 1);

    Guest troll(game.server, "Troll");
    pellavo::BuddyBlockRequest block;
    block.set_userid(troll.Id());
    bob.Ask<pellavo::BuddyBlockResponse>("BuddyBlock", block);
    EXPECT_THROW(AcceptInvitation(troll, std::to_string(bob.Id())), practice::Refusal);

    // After a day, players no longer count as new.
    Guest old(game.server, "Old");
    // A creation time of 0 lies far more than a day in the past, whatever the server's clock says.
    game.server.FindPlayer(old.Id())->ChangeAccount().set_createdat(0);
    EXPECT_THROW(AcceptInvitation(old, std::to_string(bob.Id())), practice::Refusal);
}

TEST(InvitationsTest, FollowingGiftLinkBringsGiftOnce) {
    Game game;
    game.EnterLobby();
    Guest ann(game.server, "Ann");
    pellavo::CreateEngagementKeyRequest key;
    key.set_uid("ann's key");
    // With an item named, the key carries a gift: whoever follows it receives 200 coins, and its
    // maker gets mail in return.
    key.set_itemtype("currency");
    key.set_itemid("1");
    ann.Ask<pellavo::CreateEngagementKeyResponse>("CreateEngagementKey", key);
    const auto keys = Game::GetFeature<EngagementKeyFeature>();
    const std::int64_t coins = Game::Held(ItemType::Coins);
    // The connection is bad: the request fails three times before the client waits and tries again.
    for (int i = 0; i < 3; ++i) game.server.RefuseNext("EngagementKeyActivate", 666);
    keys->Activate("ann's key");
    game.Press("Claim");
    game.WaitUntil([&] { return Game::Held(ItemType::Coins) == coins + 200; }, "the gift");
    // The key of a gift works only once, and an unknown key doesn't work at all.
    keys->Activate("ann's key");
    keys->Activate("");
    // Leaves time for both activations, including any repeated attempts, before the balance is
    // checked. It must not have changed since the first gift.
    game.Pass(30);
    EXPECT_EQ(Game::Held(ItemType::Coins), coins + 200);
    // Ann has asked for coins with this key, and gets them.
    practice::Player& asker = *game.server.FindPlayer(ann.Id());
    // FindMailFrom returns an empty text if there is no such mail. The gift must come from the
    // player who followed the key.
    EXPECT_NE(practice::FindMailFrom(asker, Game::GetFeature<LoginFeature>()->UserId(), "gift"), "");
}

TEST(InvitationsTest, CompletedTiersCanBeClaimed) {
    KinUser user;
    // CurrentTier is the tier a guest is working on, so the ones below it are finished, and
    // IsCompleted adds the current one. A prize waits if more tiers are finished than claimed.
    // With tier 3 and 2 claimed, 2 > 2 gives nothing, but once completed, 3 > 2 does. With 3
    // claimed, everything is collected.
    const struct {
        int current, claimed;
        bool isCompleted, canCollect, isFullyCollected;
    } cases[] = {
        {1, 0, false, false, false},
        {2, 0, false, true, false},
        {3, 1, false, true, false},
        {3, 2, false, false, false},
        {3, 2, true, true, false},
        {3, 3, true, false, true},
    };
    for (const auto& row : cases) {
        user.CurrentTier = row.current;
        user.LastClaimedTier = row.claimed;
        user.IsCompleted = row.isCompleted;
        EXPECT_EQ(user.IsTierCompleted(), row.canCollect) << row.current << " " << row.claimed;
        EXPECT_EQ(user.IsFullyCollected(), row.isFullyCollected) << row.current << " " << row.claimed;
    }
}

// Tests that compare pictures start from the same point: a player in the lobby whose invitation
// board has loaded. The helpers open the popup, bring in guests and take the picture.
class InvitationsLooksTest : public testing::Test {
protected:
    InvitationsLooksTest() {
        _game.EnterLobby();
        WaitForInvitationBoard(_game);
    }
    void CheckScreen(const std::string& name) {
        // Lets running animations settle first, so that the picture is the same in every run.
        _game.Pass(1);
        _game.CheckScreen("guests-" + name);
    }
    // New players follow the player's invitation. The popups that announce them wait while another one is open.
    void Invite(const std::vector<std::string>& names) {
        for (const std::string& name : names) {
            // Guests are added at the end and kept, so their index follows the order of invitation
            // over several calls. The vector may move them as it grows, so take their ids rather
            // than hold references to them across a call.
            _guests.emplace_back(_game.server, name);
            AcceptInvitation(_guests.back(), OwnId());
        }
        _game.Pass(2);
    }
    static void Open(int tab) { Game::GetFeature<KinFeature>()->ShowFriendsRewardsPopup(tab); }

    // The game is declared before the guests, so they are destroyed first. They are created from
    // its server and must not outlive it.
    Game _game;
    std::vector<Guest> _guests;
};

TEST_F(InvitationsLooksTest, InvitationPopupFitsAllScreens) {
    Open(0);
    CheckScreen("nobody");
    EXPECT_EQ(CompareWithScreen({{"Nobody/Object", "Friends who accept your invite show up here."},
                  {"Guests/Header", ""}, {"Who/Name", ""}}),
        "");
    _game.Press("InviteTab");
    CheckScreen("row-empty");
    // A free seat invites, like the button below.
    _game.Press(*stage::Get<stage::Scene>().Find("Seat3")->Descendant("Press"));
    CheckScreen("share-sheet");
    _game.Press("Close");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"FrontRow/Invite", "button-blue"}}), "");
    _game.Press("Close");
    _game.Pass(1);

    Invite({"Ann"});
    CheckScreen("joined");
    EXPECT_EQ(CompareWithScreen({{"Guest/Ball", "balls/ball_violet"}}), "");
    _game.Press("Claim");
    _game.Pass(3);
    // The list is opened before the two friends arrive, so their announcements wait behind it and
    // the open list has to take them in by itself.
    Open(0);
    Invite({"Bartholomew the Great", "Cleo"});
    // Index 2 is Cleo, as Ann was invited first and Bartholomew second. Cleo finishes all three
    // tasks, while Bartholomew does nothing, so the list shows every stage at once.
    practice::Player& cleo = *_game.server.FindPlayer(_guests[2].Id());
    practice::Count(cleo, "bingos", 3);
    cleo.Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info()->set_xp(70);
    practice::Count(cleo, "rounds", 5);
    // Ann has played, and called two of three bingos.
    practice::Player& ann = *_game.server.FindPlayer(_guests[0].Id());
    practice::Count(ann, "rounds", 5);
    practice::LiftToLevel(ann, 2);
    // The bingos are reported one by one, so the open list is updated twice. Two of three leave
    // the second task open, and level 2 is too low for the third, so Ann ends at 1/3.
    for (int i = 0; i < 2; ++i) {
        practice::Count(ann, "bingos", 1);
        practice::NotifyInviter(ann);
    }
    _game.Press("More");
    CheckScreen("guests");
    // Values of widgets that occur several times are joined with '|'. Progress gives Ann 1/3,
    // Bartholomew 0/3 and Cleo 3/3. The level appears for the first two only, as Cleo has a prize
    // to claim.
    EXPECT_EQ(CompareWithScreen({{"Quest1/What", "Plays 5 rounds"}, {"Quest1/Done", "check"}, {"Quest1/Open", ""},
                  {"Quest2/Open", "ring-gold"}, {"Quest2/What", "Calls 3 bingos"}, {"Progress/Words", "1/3|0/3|3/3"},
                  {"Facts/Level", "Level 2|Level 1"}}),
        "");
    _game.Press("InviteTab");
    CheckScreen("row");
}

TEST_F(InvitationsLooksTest, EachClaimLowersTheCounters) {
    Invite({"Ann", "Bob"});
    practice::Player& ann = *_game.server.FindPlayer(_guests.front().Id());
    practice::Count(ann, "bingos", 3);
    practice::Count(ann, "rounds", 5);
    ann.Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info()->set_xp(70);
    practice::NotifyInviter(ann);
    _game.Pass(2);
    const auto popups = Game::GetService<IPopupService>();
    // Closing one announcement lets the next one open, so a single call isn't enough. The pause
    // after each round gives the next popup time to appear before the loop asks whether any is
    // left.
    for (; popups->IsActiveAnyPopup(); _game.Pass(2)) popups->CloseAllPopups(PopupCloseCommand::Close);
    _game.Press("Friends");
    _game.Pass(1);
    // Three prizes are waiting: the seats of Ann and Bob, and Ann's first tier.
    EXPECT_EQ(CompareWithScreen({{"Invite/News/Number", "3"}}), "");
    _game.Press("Invite");
    _game.Pass(1);
    // Ann has finished her first tasks, and Bob hasn't begun.
    EXPECT_EQ(CompareWithScreen({{"Guests/Header", "Your next prize from each friend"}, {"Nobody/Object", ""},
                  {"Who/Name", "Bob|Ann"}, {"Facts/Level", "Level 1"}, {"Next/Progress/Words", "0/3|3/3"},
                  {"Row/Gold", "row-own"}, {"What/More", "button-white"}, {"GuestsTab/News/Number", "1"}}),
        "");
    // Each row names the tab to open, and what must be visible after one claim there. Ann's tier
    // clears the number on its own tab and leaves the seats at 2; the two seats then lower that to
    // 1 and to nothing.
    const std::pair<const char*, Sights> claims[] = {
        {"GuestsTab",
            {{"GuestsTab/News/Number", ""}, {"InviteTab/News/Number", "2"}, {"Who/Facts/Tier", "Step 1|Step 2"}}},
        {"InviteTab", {{"InviteTab/News/Number", "1"}, {"Seat1/Done/Object", "check"}, {"Seat2/Done/Object", ""}}},
        {"InviteTab", {{"InviteTab/News/Number", ""}, {"Seat2/Done/Object", "check"}, {"Seat1/Plate/Name", "Ann"},
                          {"Seat2/Plate/Name", "Bob"}}},
    };
    for (const auto& [tab, sights] : claims) {
        _game.Press(tab);
        _game.Press("Claim");
        _game.Pass(4);
        EXPECT_EQ(CompareWithScreen(sights), "") << tab;
    }
    _game.Press("Close");
    _game.Press("Friends");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Invite/News/Number", ""}}), "");
}

TEST_F(InvitationsLooksTest, GuestWithoutFurtherPrizesIsMarkedAsDone) {
    Open(0);
    _game.WaitFor("Nobody");
    Invite({"Ann"});
    EXPECT_EQ(CompareWithScreen({{"Nobody/Object", ""}, {"Who/Name", "Ann"}}), "");
    practice::Player& ann = *_game.server.FindPlayer(_guests.front().Id());
    // This is enough for all three tiers at once, so the test needs no further progress between
    // the claims.
    practice::Count(ann, "bingos", 30);
    practice::Count(ann, "rounds", 60);
    practice::LiftToLevel(ann, 10);
    practice::NotifyInviter(ann);
    _game.Pass(2);
    const auto popups = Game::GetService<IPopupService>();
    for (; popups->IsActiveAnyPopup(); _game.Pass(2)) popups->CloseAllPopups(PopupCloseCommand::Close);
    Open(0);
    // Although everything is finished, each tier must be claimed on its own. The guest may be
    // marked as done only after the third claim, so the mark must be missing before each of them.
    for (int tier = 1; tier <= 3; ++tier) {
        EXPECT_EQ(CompareWithScreen({{"What/Done", ""}}), "") << tier;
        _game.Press("Claim");
        _game.Pass(4);
    }
    EXPECT_EQ(CompareWithScreen({{"Who/Name", "Ann"}, {"What/Done", "check"}, {"Next/Progress/Words", ""},
                  {"Row/Gold", ""}, {"InventoryItemPair/InventoryItemPair text", ""}}),
        "");
}

TEST_F(InvitationsLooksTest, EachSeatShowsItsOwnPrize) {
    // Changes the server's messages before the client sees them. Only the invitation board is
    // affected, as the cast gives null for other types. Slots count from 0, so slot 1 is the
    // second seat, which now pays 5 credits and not 3 gems.
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        if (auto* const row = dynamic_cast<pellavo::InviterBoardResponse*>(&message))
            row->mutable_board()->mutable_slots(1)->mutable_basepackage()->set_id("guest_tier_1");
    };
    // The board was loaded when the fixture was set up, before the change above, so it has to be
    // requested again.
    Game::GetFeature<InviteFeature>()->InitializeInviteBoard();
    _game.Pass(1);
    Invite({"Ann", "Bob"});
    for (const auto& [name, prize] : {std::pair("Ann", "3 gems"), {"Bob", "5 credits"}}) {
        _game.WaitFor(name);
        _game.Pass(1);
        EXPECT_EQ(CompareWithScreen({{"Paper/Name", name}, {"Paper/Reward", prize}}), "");
        // Closing doesn't claim, so the next friend's announcement can open and both seats still
        // show their prizes at the end.
        _game.Press("Close");
        _game.Pass(1);
    }
    Open(1);
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Seat1/Reward", "3 gems"}, {"Seat2/Reward", "5 credits"}}), "");
}

// The curtain falls after the row's last prize, and also if the row was full before the game started.
TEST_F(InvitationsLooksTest, FrontRowShowsItsCooldown) {
    Invite({"Ann"});
    _game.Press("Close");
    // Seats 2 to 5 are filled and marked as claimed on the server only. Together with Ann's open
    // seat, this makes her claim the fifth, which closes the row.
    auto& guests = _game.OnServer().Change<practice::Guests>();
    for (int seat = 2; seat <= 5; ++seat) {
        auto& guest = *guests.add_guests();
        guest.set_seat(seat);
        guest.set_isseatclaimed(true);
    }
    Open(1);
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Curtain/Time/Time", ""}, {"Seat1/Plate/Name", "Ann"}}), "");
    _game.Press("Claim");
    _game.Pass(4);
    // The pause lasts 28 days. A little time has passed since the claim, and only full days are
    // shown, hence 27d. The same rounding turns the 20 days below into 19d.
    EXPECT_EQ(CompareWithScreen({{"Curtain/Time/Time", "27d"}, {"Seat1/Plate/Name", ""}}), "");

    _game.Press("Close");
    guests.set_rowrestsuntil((_game.server.UtcNow() + std::chrono::days(20)).time_since_epoch().count());
    // Loads the board again with the row already closed, as at the start of a game. The curtain
    // must come down without any claim in this session.
    Game::GetFeature<InviteFeature>()->InitializeInviteBoard();
    _game.Pass(1);
    Open(1);
    CheckScreen("row-rests");
    EXPECT_EQ(CompareWithScreen({{"Curtain/Time/Time", "19d"}, {"Seat1/Plate/Name", ""}}), "");
}

// Each guide waits until the player has read the one before.
TEST(InvitationsGuideTest, GuidesExplainInvitations) {
    Game game;
    game.EnterLobby();
    auto& state = game.server.FindPlayer(std::stoi(OwnId()))->Change<pellavo::UserStateGetBeforeResponse>();
    // The guides are entered into the player's state on the server, and the game starts again
    // afterwards so that the new session loads them.
    for (const char* const guide : {"tooltip_kin_1", "tooltip_kin_2", "tooltip_kin_3"}) state.add_guides(guide);
    game.StartAgain();
    game.WaitFor("WorldTour");
    WaitForInvitationBoard(game);
    // Checks one guide: its words, the picture, and which widget it leaves lit. Pressing GoOn at
    // the end is essential, since the next guide doesn't appear before this one has been read.
    const auto look = [&](const std::string& words, const std::string& name, const std::string& lit) {
        game.WaitFor(words);
        game.Pass(1);
        game.CheckScreen("guests-" + name);
        EXPECT_EQ(LitByGuide(), lit);
        game.Press("GoOn");
        game.Pass(1);
    };
    game.Press("Inbox");
    look("guide.tooltip_kin_1", "guide-inbox", "Invite");
    game.Press("Invite");
    // The last two guides belong to the same popup. Nothing is pressed between them except GoOn,
    // so the third must follow the second by itself.
    look("guide.tooltip_kin_2", "guide-row", "InviteTab");
    look("guide.tooltip_kin_3", "guide-guests", "GuestsTab");
}

}  // namespace Engine
