// How players make, find, block and lose friends.
#include "practice/features/friends.h"
#include "content/gcMain.pb.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/friends/buddy_feature.h"
#include "game/friends/buddy_user.h"
#include "game/friends/friends_feature.h"
#include "game/friends/private_chat_feature.h"
#include "game/friends/quibb_buddy_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/mail/mail_message.h"
#include "game/player/blocked_user.h"
#include "game/player/user_state_feature.h"
#include "game/profile/achievements/accomplishment_feature.h"
#include "game/profile/edit_profile_feature.h"
#include "game/profile/passport/passport_feature.h"
#include "game/round/room_feature.h"
#include "game/round/room_leader_board_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/button_counts.h"
#include "game/settings/settings_feature.h"
#include "practice/catalogue.h"
#include "practice/company.h"
#include "practice/features/mail.h"
#include "practice/friends.pb.h"
#include "practice/levels.h"
#include "practice/rooms/rooms.h"
#include "practice/whereabouts.h"
#include "protocol/cmdDataBuddyBlock.pb.h"
#include "protocol/cmdDataBuddyDelete.pb.h"
#include "protocol/cmdDataBuddyFetch.pb.h"
#include "protocol/cmdDataBuddyInRoom.pb.h"
#include "protocol/cmdDataBuddyIsOnline.pb.h"
#include "protocol/cmdDataBuddyLevelUp.pb.h"
#include "protocol/cmdDataBuddyRemove.pb.h"
#include "protocol/cmdDataChatMessageSend.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "protocol/cmdDataMailboxClaim.pb.h"
#include "protocol/cmdDataMailboxSend.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "stage/widgets/input.h"
#include "stage/widgets/scroll_view.h"
#include "tests/game/console_player.h"
#include "tests/game/game.h"
#include "tests/game/guest.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Plays the friend features from both sides. A test presses buttons or calls features of the game,
// while regulars and Guests on the practice server act as the other people, and then it compares
// the screen, the features and the server's records. Changes reach the game later, as answers and
// pushes, so a test waits for an effect before it checks it. RefuseNext, DropNextAnswer, DelayNext
// and AnswerNext affect a coming request, so they must be called before it is sent. Odile is a
// place in the list of regulars, which RegularId turns into a user id.
constexpr int Odile = 3;

// GoogleTest builds a new fixture for each test, so friendships, blocks and settings from one test
// can't reach another. The constructor may use the game although it is declared last, because
// members are built before the constructor's body runs.
class FriendsTest : public testing::Test {
protected:
    FriendsTest() { game.EnterLobby(2); }

    // Looks the feature up again at each call. StartAgain replaces the features, so a pointer kept
    // across a restart would belong to the game before it.
    static std::shared_ptr<BuddyFeature> Friends() { return Game::GetFeature<BuddyFeature>(); }
    // Returns Odile's id.
    int BefriendOdile() {
        const int odile = practice::RegularId(Odile);
        // This changes the server's records, and the game hears of it later. Without the wait
        // below, a test could go on while the game still knows no such friend.
        practice::Befriend(game.OnServer(), odile);
        game.WaitUntil([&] { return Friends()->IsYourBuddy(odile); }, "Odile to become a friend");
        return odile;
    }
    // Ann sends the player a friend request. Waits until the player sees it.
    void ReceiveFriendRequest(Guest& ann) {
        pellavo::MailboxSendRequest question;
        question.set_type("buddy");
        // The receiver is the player's id on the server. The type "buddy" is also the one under
        // which the inbox lists friend requests.
        question.add_receiverids(game.OnServer().Id());
        ann.Ask<pellavo::MailboxSendResponse>("MailboxSend", question);
        // Looks for the name on the screen, so the guest must be called Ann. For a guest with
        // another name, this would wait in vain.
        game.WaitFor("Ann");
    }

    Game game{{}, "assets", {.seed = 1, .bots = 8, .level = 6}};
};

TEST_F(FriendsTest, FriendRequestIsAcceptedAndChatAnswered) {
    const int odile = practice::RegularId(Odile);
    const auto ask = [&] {
        Friends()->RequestAddBuddy({.UserId = odile, .Name = "Odile", .PictureId = "ball_crown"});
        EXPECT_TRUE(Friends()->IsPendingToAddBuddy(odile));
    };
    // If the server doesn't answer the friend request, the player can send another one.
    constexpr int NoAnswer = 4000;
    // Only the next request is refused, so the second call of ask() gets through to the server.
    game.server.RefuseNext("MailboxSend", NoAnswer);
    ask();
    game.WaitUntil([&] { return !Friends()->IsPendingToAddBuddy(odile); }, "the request to fail");
    // The refusal has left an error. Take it away here, because the last line of this test expects
    // that no errors were reported.
    game.TakeErrors();
    Game::GetFeature<SettingsFeature>()->SwitchNotifications(true);
    ask();
    game.WaitFor("got your friend request.");
    EXPECT_EQ(CompareWithScreen({{"Note/Message", "Odile"}, {"Note/Face/Ball", "balls/ball_crown"}}), "");
    game.WaitUntil([&] { return Friends()->IsYourBuddy(odile); }, "Odile to accept the request");
    game.WaitFor("is now your friend.");
    // Adds seven more friends, the regulars 5 to 11, so that the picture shows a list and not a
    // single row.
    for (int i = 5; i < 12; ++i) practice::Befriend(game.OnServer(), practice::RegularId(i));
    game.Press("Friends");
    game.WaitFor("Odile");
    // Lets the popup finish opening before the back key is pressed, so that the key meets the open
    // list.
    game.Pass(1);
    game.PressKey(stage::Key::Escape);
    game.Pass(0.5);
    EXPECT_TRUE(game.Shows("Odile")) << "the back key must not close the friend list";
    game.CheckScreen("friends");
    Game::GetFeature<PrivateChatFeature>()->OpenPrivateChat(odile);
    game.Press("Field");
    stage::Get<stage::Input>().FeedText("Is this seat taken?");
    game.Pass(0.1);
    game.Press("Send");
    // Leaves Odile time to answer, so that the picture can show both sides of the chat.
    game.Pass(15);
    game.CheckScreen("friends-chat");
    const std::vector<std::string> chat = ReadWidgets(stage::Get<stage::Scene>().Root());
    // Counts the line instead of just finding it. If it were shown once when it is sent and again
    // when the server reports it, the count would be 2.
    EXPECT_EQ(std::ranges::count(chat, "OwnLine(Clone)/Bubble/Words \"Is this seat taken?\""), 1);
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

// When a request is accepted, the button that opens the chat takes the place of "Accept".
TEST_F(FriendsTest, DoubleTapOnAcceptOpensNoChat) {
    pellavo::MailboxMessage question;
    question.set_type("buddy");
    question.set_senderid(practice::RegularId(Odile));
    question.set_sendername("Odile");
    // Puts the request straight into the player's mailbox, so that no guest has to join the server
    // and send it.
    practice::SendMail(game.OnServer(), question);
    game.Press("Friends");
    game.WaitFor("Odile");
    game.Press("Accept");
    game.WaitUntil([&] { return Friends()->IsYourBuddy(practice::RegularId(Odile)); }, "Odile to become a friend");
    // Taps the same place instead of looking for a button by its name, because the test is about
    // what is under the finger after the list has changed.
    game.TapSamePlaceAgain();
    // If the second tap had reached the chat button, Odile would now be the companion in the open
    // chat.
    EXPECT_NE(Game::GetFeature<PrivateChatFeature>()->Companion(), practice::RegularId(Odile));
}

TEST_F(FriendsTest, FailedAcceptAddsNoFriend) {
    pellavo::MailboxMessage question;
    question.set_type("buddy");
    question.set_senderid(practice::RegularId(Odile));
    question.set_sendername("Odile");
    pellavo::MailboxClaimResponse answer;
    // SendMail returns the id of the letter, and the prepared answer lists this id among its
    // errors. So the server does answer the request, but the answer says that this one letter
    // couldn't be claimed. The game must look into the errors and not take the arrival of an
    // answer for success.
    answer.add_errors()->set_id(practice::SendMail(game.OnServer(), question));
    game.server.AnswerNext("MailboxClaim", answer);
    game.Press("Friends");
    game.WaitFor("Odile");
    game.Press("Accept");
    // The request disappears although accepting it has failed. So its disappearance doesn't prove
    // a friendship, and the next line has to ask for that separately.
    game.WaitUntil([&] { return !game.Shows("Odile"); }, "the request to disappear");
    EXPECT_FALSE(Friends()->IsYourBuddy(practice::RegularId(Odile)));
}

TEST_F(FriendsTest, NoteAppearsWhenAFriendComesOnline) {
    const int odile = BefriendOdile();
    Game::GetFeature<SettingsFeature>()->SwitchNotifications(true);
    // Gives the notes about the new friendship time to go away, because the first pass of the loop
    // expects that no note is shown.
    game.Pass(40);
    // Odile has to go offline first, so that the second push is a real change. Only coming online
    // may show a note.
    for (const bool isOnline : {false, true}) {
        pellavo::BuddyIsOnline push;
        push.set_userid(odile);
        push.set_state(isOnline);
        game.OnServer().Push(push);
        game.Pass(1);
        EXPECT_EQ(game.Shows("ToasterBuddyOnline(Clone)"), isOnline);
        // An empty text means that no such widget is visible. So the first pass checks that face,
        // name and words are all missing, and the second that all three belong to Odile.
        EXPECT_EQ(CompareWithScreen({{"Note/Face/Ball", isOnline ? "balls/ball_crown" : ""},
                      {"Note/Message", isOnline ? "Odile" : ""}, {"Note/Line", isOnline ? "is online." : ""}}),
            "");
        // Wait: if a friend comes back immediately, no note appears, because they have only switched servers.
        game.Pass(40);
    }
    SoundRecorder sounds(game);
    // Hands the message to the feature directly, as if it had just arrived. The sender is Odile
    // and her chat isn't open, so the game must play the sound for a closed chat and show a note.
    Game::GetFeature<PrivateChatFeature>()->AddMessage(
        {.Id = "1",
            .SessionId = practice::ChatSession(game.OnServer().Id(), odile),
            .SenderUserId = odile,
            .Message = "Well?"},
        false);
    game.Pass(1);
    EXPECT_TRUE(sounds.Heard("sfx_msg_received_chatClosed"));
    EXPECT_EQ(CompareWithScreen({{"Note/Message", "Odile"}, {"Note/Line", "sent you a message."}}), "");
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    game.WaitFor("Buy 1");
    // Lets earlier notes disappear, so that the check below can't read an old one.
    game.Pass(10);
    pellavo::BuddyInRoom push;
    push.set_userid(odile);
    // This is the room that the player has just joined, which is why the note says "your room,
    // too".
    push.mutable_buddyroom()->set_roomid(1);
    push.mutable_buddyroom()->set_instanceid("a1");
    game.OnServer().Push(push);
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Note/Message", "Odile"}, {"Note/Line", "is in your room, too."}}), "");
    EXPECT_TRUE(sounds.Heard("sfx_friendJoinedRoom"));
}

// After a lost connection, the server doesn't report again who is online.
TEST_F(FriendsTest, ReconnectKeepsFriendsOnline) {
    pellavo::BuddyFetchResponse list;
    // The prepared list holds the same eight friends as the server's, but nothing in it tells who
    // is online. If the game took the missing value for "offline", the number below would drop to
    // 0.
    for (int i = 0; i < 8; ++i) {
        practice::Befriend(game.OnServer(), practice::RegularId(i));
        list.add_buddies()->set_id(practice::RegularId(i));
    }
    // Two friends get different marks, so that a mix-up of favourites and Facebook friends would
    // be noticed below.
    list.mutable_buddies(1)->set_is_favorite(true);
    list.mutable_buddies(2)->set_is_fb_friend(true);
    const auto here = [] { return Friends()->GetOnlineIds().size(); };
    // Waits until at least five of the eight are online. With nobody online, an unchanged number
    // would prove nothing.
    game.WaitUntil([&] { return here() > 4; }, "friends to come online");
    const std::size_t before = here();
    // Prepared before the connection is cut, because the game requests the list again as soon as
    // it is back.
    game.server.AnswerNext("BuddyFetch", list);
    game.network->SetReachable(false);
    game.Pass(3);
    game.network->SetReachable(true);
    game.Pass(10);
    EXPECT_EQ(here(), before);
    // The favourite mark exists only in the prepared list, so it proves that the game has really
    // used this list. Without this check, the test would also pass if the game didn't ask for the
    // list at all.
    EXPECT_TRUE(Friends()->TryGetBuddy(practice::RegularId(1))->IsFavorite);
    EXPECT_FALSE(Friends()->TryGetBuddy(practice::RegularId(2))->IsFavorite);
}

// A lost answer is sent again later, without the latest changes.
TEST_F(FriendsTest, OutdatedFriendListKeepsNewerChanges) {
    const int odile = practice::RegularId(Odile), gone = practice::RegularId(Odile + 1);
    // One friend is there before the list is requested and is removed afterwards, and Odile comes
    // the other way round. So the lost answer is wrong about both: it contains the removed friend
    // and lacks Odile.
    practice::Befriend(game.OnServer(), gone);
    game.WaitUntil([&] { return Friends()->IsYourBuddy(gone); }, "the friend to be added");
    game.server.DropNextAnswer("BuddyFetch");
    bool isAnswered = false;
    Friends()->FetchBuddies([&](const Result<>&) { isAnswered = true; });
    // Lets the request reach the server before the changes below, so that the lost answer
    // describes the friends as they were until now.
    game.Pass(1);
    practice::Befriend(game.OnServer(), odile);
    Friends()->RequestToRemoveBuddy(gone);
    game.WaitUntil(
        [&] { return Friends()->IsYourBuddy(odile) && !Friends()->IsYourBuddy(gone); }, "both changes to arrive");
    // The first answer is still missing, so the game must have learned of both changes in another
    // way than from this list.
    EXPECT_FALSE(isAnswered);
    // Request the list again. The new answer arrives first. After it, the server repeats the lost answer, which must
    // not undo the changes.
    Friends()->FetchBuddies();
    // The flag belongs to the first request, not to the second. So this waits for the repeated,
    // outdated answer, and the checks below run after the game has handled it.
    game.WaitUntil([&] { return isAnswered; }, "the friend list to arrive");
    EXPECT_TRUE(Friends()->IsYourBuddy(odile));
    EXPECT_FALSE(Friends()->IsYourBuddy(gone));
}

// Fills the friend list and one chat with more than a screen can hold, including long names and
// long lines. Then it checks that the chat stays at its latest message, on a wide screen and when
// another message arrives.
TEST_F(FriendsTest, FortyFriendsAndLongChatFitAllScreens) {
    std::vector<Guest> guests;
    for (int i = 0; i < 40; ++i) {
        // The remainder is 0 for 0, 7, 14, 21, 28 and 35, so six of the forty guests have the long
        // name. Guest 7, whose chat is opened below, is one of them.
        guests.emplace_back(game.server, (i % 7 ? "Ann " : "Bartholomew the Great ") + std::to_string(i));
        practice::Befriend(game.OnServer(), guests.back().Id());
    }
    game.WaitUntil([] { return Friends()->Friends().size() >= 40; }, "forty friends");
    pellavo::ChatMessageSendRequest line;
    line.set_sessionid(practice::ChatSession(game.OnServer().Id(), guests[7].Id()));
    for (int i = 0; i < 30; ++i) {
        // Every fourth line is the long one: 0, 4, 8 and so on up to 28, which makes eight of the
        // thirty. The mixture shows whether bubbles of different heights are placed correctly.
        line.set_message(
            i % 4
                ? "One more round?"
                : "I had four to go, then three, then somebody else had none. Again! It was a good evening all the same.");
        guests[7].Ask<pellavo::ChatMessageSendResponse>("ChatMessageSend", line);
        game.Pass(0.1);
    }
    game.Press("Friends");
    game.Pass(1);
    game.CheckScreen("friends-forty");
    Game::GetFeature<PrivateChatFeature>()->OpenPrivateChat(guests[7].Id());
    game.Pass(1);
    game.CheckScreen("friends-long-chat");
    // On this wide screen, the list and the chat are visible side by side, so the buttons of the
    // list must remain within reach.
    stage::Get<stage::Surface>().Resize(2400, 1080);
    game.Pass(1);
    EXPECT_TRUE(game.CanPress(*stage::Get<stage::Scene>().Find("FriendBox(Clone)")->Descendant("Chat")))
        << "the chat must not cover the list";
    // Goes up from a line of the chat to the scroll view around it, because the friend list has a
    // scroll view as well.
    auto& lines = *stage::Get<stage::Scene>().Find("OwnLine")->FindInParents<stage::ScrollView>();
    EXPECT_NEAR(lines.NormalizedPosition().y, 0, 0.01f) << "the chat must show its latest message";
    // Position 0 is the bottom and 1 is the top. Scroll up first, or the check below would pass
    // without any scrolling by the game.
    lines.SetVerticalPosition(1);
    // Holds back the answer that confirms the reading for three seconds. The check after one
    // second therefore sees what the game shows on its own, before the server has confirmed
    // anything.
    game.server.DelayNext("ChatMessageRead", 3);
    guests[7].Ask<pellavo::ChatMessageSendResponse>("ChatMessageSend", line);
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Chat/Badge", ""}}), "") << "the player is reading this chat";
    EXPECT_NEAR(lines.NormalizedPosition().y, 0, 0.01f) << "the new message must scroll into view";
    game.WaitUntil([&] { return Friends()->TryGetBuddy(guests[7].Id())->UnreadCount == 0; }, "the message to be read");
}

// Sends a message that the server refuses twice, then one that gets through. The refused text must
// come back for another try, but must not overwrite what the player has typed meanwhile.
// Afterwards the same chat is used to check reading, the friend's status and the history after a
// restart.
TEST_F(FriendsTest, UnsentMessageReturnsToInputField) {
    const int odile = BefriendOdile();
    game.Press("Friends");
    // This switch belongs to the friends popup, so its appearance tells that the popup is open.
    game.WaitFor("HideRoom");
    game.Pass(0.5);
    Game::GetFeature<PrivateChatFeature>()->OpenPrivateChat(odile);
    game.server.RefuseNext("ChatMessageSend", 1);
    game.Press("Field");
    stage::Get<stage::Input>().FeedText("Are you there?");
    // Gives the game a few frames to take the text before "Send" is pressed.
    game.Pass(0.1);
    game.Press("Send");
    game.Pass(1);
    // The text is visible again after the refusal, so the player needn't type it a second time.
    EXPECT_TRUE(game.Shows("Are you there?"));
    // The player has already begun another message when this one fails again.
    game.network->SetFaults({.shortestDelay = 0.2, .longestDelay = 0.2});
    game.server.RefuseNext("ChatMessageSend", 1);
    game.Press("Send");
    // With answers now 0.2 seconds late, this is typed after the message has left the field and
    // before the refusal arrives.
    stage::Get<stage::Input>().FeedText("Hello?");
    game.Pass(1);
    // The refused text must not replace the new one.
    EXPECT_TRUE(game.Shows("Hello?"));
    game.network->SetFaults({});
    // Notes are switched on so that a note could appear. Otherwise the silence checked below would
    // prove nothing.
    Game::GetFeature<SettingsFeature>()->SwitchNotifications(true);
    SoundRecorder sounds(game);
    game.Press("Send");
    const std::string session = practice::ChatSession(game.OnServer().Id(), odile);
    const auto chat = Game::GetFeature<PrivateChatFeature>();
    // Two messages are the one that got through and Odile's answer. If a refused message were kept
    // in the chat, the number would be higher and this wait would fail.
    game.WaitUntil([&] { return chat->GetSessionMessages(session).size() == 2; }, "Odile's answer");
    game.Pass(0.5);
    EXPECT_FALSE(sounds.Heard("sfx_msg_received_chatClosed")) << "no note about a message in the open chat";
    game.WaitUntil([&] { return Friends()->TryGetBuddy(odile)->UnreadCount == 0; }, "the message to be read");
    EXPECT_EQ(CompareWithScreen({{"Head/Status", "ONLINE"}}), "");
    // The state isn't set, and an unset bool in a protobuf message reads as false. So this push
    // says that Odile has gone offline.
    pellavo::BuddyIsOnline push;
    push.set_userid(odile);
    game.OnServer().Push(push);
    game.Pass(0.1);
    EXPECT_EQ(CompareWithScreen({{"Head/Status", "Less than an hour ago"}}), "");
    game.Press("Close");
    game.StartAgain();
    game.WaitFor("WorldTour");
    game.WaitUntil([&] { return Friends()->IsYourBuddy(odile); }, "Odile in the friend list after the restart");
    // Looks the feature up again, because the pointer above belongs to the game before the
    // restart. The new game must get both messages from the server.
    Game::GetFeature<PrivateChatFeature>()->FetchHistory(session);
    game.WaitUntil([&] { return Game::GetFeature<PrivateChatFeature>()->GetSessionMessages(session).size() == 2; },
        "the chat history");
}

// Presses the return key in a chat in three ways. While an alert covers the chat, the key must
// send nothing, and without the alert, two quick presses must send the text once.
TEST_F(FriendsTest, ReturnKeySendsOnceUnlessChatIsCovered) {
    // Ann is a Guest and doesn't answer as Odile does, so the chat holds only the player's own
    // lines and their number can be foretold.
    const Guest ann(game.server, "Ann");
    practice::Befriend(game.OnServer(), ann.Id());
    game.WaitUntil([&] { return Friends()->IsYourBuddy(ann.Id()); }, "Ann to become a friend");
    game.Press("Friends");
    game.WaitFor("HideRoom");
    Game::GetFeature<PrivateChatFeature>()->OpenPrivateChat(ann.Id());
    // Presses the key twice and returns how many messages the chat has afterwards. If the second
    // press sent the text again or sent an empty line, the number would be one too high.
    const auto linesAfter = [&](stage::Key key) {
        game.PressKey(key);
        game.PressKey(key);
        game.Pass(1);
        const std::string session = practice::ChatSession(game.OnServer().Id(), ann.Id());
        return Game::GetFeature<PrivateChatFeature>()->GetSessionMessages(session).size();
    };
    // The first value is what the player touches last. After a press on "Lines", the input field
    // no longer has the focus, and the key must work all the same. The key on the number pad
    // counts as well.
    const struct {
        const char* pressed;
        stage::Key key;
    } cases[] = {{"Field", stage::Key::Return}, {"Lines", stage::Key::Return}, {"Lines", stage::Key::KeypadEnter}};
    std::size_t lines = 0;
    for (const auto& [pressed, key] : cases) {
        SCOPED_TRACE(pressed);
        game.Press("Field");
        stage::Get<stage::Input>().FeedText("Hello");
        game.Pass(1);
        game.Press(pressed);
        // The text is already in the field when the alert covers the chat, so a key that got
        // through would send it.
        Game::GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
        game.Pass(1);
        EXPECT_EQ(linesAfter(key), lines);
        game.Press("Ok");
        game.Pass(1);
        // Closing the alert was a press elsewhere, so choose the field or the lines again to
        // restore the situation of this case.
        game.Press(pressed);
        // The text has survived the alert and is sent now. The number goes from 0 to 1 in the
        // first case, then to 2 and to 3.
        EXPECT_EQ(linesAfter(key), ++lines);
    }
}

// Answers about read messages may be late and may overtake each other. An answer about one message
// must neither mark a newer one as read nor bring back the number from before.
TEST_F(FriendsTest, MessageArrivingDuringReadStaysUnread) {
    const int odile = BefriendOdile();
    const std::string session = practice::ChatSession(game.OnServer().Id(), odile);
    const auto chat = Game::GetFeature<PrivateChatFeature>();
    const auto hear = [&](const char* id) {
        chat->AddMessage({.Id = id, .SessionId = session, .SenderUserId = odile, .Message = "Well?"}, false);
    };
    const auto unread = [&] { return Friends()->TryGetBuddy(odile)->UnreadCount; };
    hear("1");
    game.server.DelayNext("ChatMessageRead", 2);
    chat->ReadMessage("1", session);
    // The second message arrives while the answer about the first is still on its way. That answer
    // speaks only of message 1, so one message must remain unread when it comes.
    hear("2");
    game.Pass(4);
    EXPECT_EQ(unread(), 1);
    // Only the next request is delayed. So the repeated answer about message 1 takes two seconds,
    // while the one about message 2 comes at once and overtakes it.
    game.server.DelayNext("ChatMessageRead", 2);
    chat->ReadMessage("1", session);
    chat->ReadMessage("2", session);
    // After one second, only the answer about message 2 has arrived, and nothing is unread.
    game.Pass(1);
    EXPECT_EQ(unread(), 0);
    // By now the late answer about message 1 has arrived as well. If the game took it for the
    // latest news, it would count message 2 as unread again.
    game.Pass(3);
    EXPECT_EQ(unread(), 0) << "the late answer about an earlier message must not change the count";
}

// The game can hear of the same message from a push, from the list of chats and from the history.
// The test lets an answer arrive before the push in three ways, and the message must be counted
// once each time.
TEST_F(FriendsTest, UnreadMessageIsCountedOnce) {
    const int odile = BefriendOdile();
    const std::string session = practice::ChatSession(game.OnServer().Id(), odile);
    const auto chat = Game::GetFeature<PrivateChatFeature>();
    const auto unread = [&] { return Friends()->TryGetBuddy(odile)->UnreadCount; };
    const auto unreadThere = [&] {
        // This is a copy of the map, because operator[] adds an entry if the chat doesn't exist
        // yet. The server's own records must not change when the test looks at them.
        auto chats = game.OnServer().Recall<practice::PrivateChats>().chats();
        return chats[session].unread();
    };
    const std::function<void()> news[] = {
        [&] { chat->FetchHistory(session); },
        [&] { chat->FetchSessions(); },
        // The push with the message arrives after the answer about the list of chats, and before the answer with the
        // history.
        [&] {
            game.server.DelayNext("ChatHistoryFetch", 8);
            chat->FetchSessions();
        },
    };
    // Holds back the pushes for five seconds, so that the answers requested below can tell the
    // game about the message first.
    game.server.quirks.pushDelay = 5;
    int lines = 0;
    for (const auto& askForNews : news) {
        chat->SendMessage("Well?", session, [](const Result<>&) {});
        // Waits for the number on the server, not in the game. The game isn't supposed to know of
        // the answer before it asks for news.
        game.WaitUntil([&] { return unreadThere() == lines + 1; }, "Odile's answer");
        askForNews();
        // Longer than both the push delay of 5 seconds and the delayed history of 8, so everything
        // about this message has arrived before it is counted.
        game.Pass(15);
        // Nobody reads the messages, so the number grows to 1, 2 and 3. A message that was counted
        // twice would make it 2 after the first pass.
        EXPECT_EQ(unread(), ++lines);
    }
}

// The server deletes old messages.
TEST_F(FriendsTest, DeletedMessagesAreNotUnread) {
    const int odile = practice::RegularId(Odile);
    practice::Befriend(game.OnServer(), odile);
    auto& chats = *game.OnServer().Change<practice::PrivateChats>().mutable_chats();
    // Sets the number of unread messages without adding any lines. This is the state in which the
    // record is left when the messages themselves have been deleted.
    chats[practice::ChatSession(game.OnServer().Id(), odile)].set_unread(2);
    // The restarted game loads its friends and chats from the changed record.
    game.StartAgain();
    game.WaitFor("WorldTour");
    game.WaitUntil([&] { return Friends()->IsYourBuddy(odile); }, "Odile to become a friend");
    game.Pass(1);
    EXPECT_EQ(Friends()->TryGetBuddy(odile)->UnreadCount, 0);
}

// Unread messages belong to the chat, which outlives the friendship. The number must be back when
// the friend is added again, and must not drop to 0 while the game is loading it anew.
TEST_F(FriendsTest, ReaddedFriendKeepsUnreadMessages) {
    const int odile = BefriendOdile();
    const auto unread = [&] { return Friends()->TryGetBuddy(odile)->UnreadCount; };
    // Odile answers messages that are sent to her, and her answer is the unread message of this
    // test.
    Game::GetFeature<PrivateChatFeature>()->SendMessage(
        "Well?", practice::ChatSession(game.OnServer().Id(), odile), [](const Result<>&) {});
    game.WaitUntil([&] { return unread() == 1; }, "Odile's answer");
    Friends()->RequestToRemoveBuddy(odile);
    game.WaitUntil([&] { return !Friends()->IsYourBuddy(odile); }, "Odile to be removed");
    BefriendOdile();
    game.Pass(1);
    EXPECT_EQ(unread(), 1);
    // The answer about the chats is held back for three seconds, and the check comes after one. So
    // the friend list has already been renewed while the number of unread messages is still being
    // requested.
    game.server.DelayNext("ChatSessionsFetch", 3);
    Friends()->FetchBuddies();
    game.Pass(1);
    EXPECT_EQ(unread(), 1) << "the number must stay while the game asks for it again";
}

// The game knows this evening's messages. Older ones arrive when the player opens the chat.
TEST_F(FriendsTest, OpenedChatLoadsOlderMessages) {
    const int odile = BefriendOdile();
    const std::string session = practice::ChatSession(game.OnServer().Id(), odile);
    Game::GetFeature<PrivateChatFeature>()->SendMessage("Well?", session, [](const Result<>&) {});
    game.WaitUntil([&] { return Friends()->TryGetBuddy(odile)->UnreadCount == 1; }, "Odile's answer");
    // Refers to the server's own list of lines, so what is added below is really part of the
    // chat's history.
    auto& lines = *(*game.OnServer().Change<practice::PrivateChats>().mutable_chats())[session].mutable_lines();
    pellavo::SharedChatMessage older = lines[0];
    // Goes back by 86'400'000 ms, which is exactly one day. Both copies get the same time, which
    // the check of the shown times below relies on.
    older.set_createdat(older.createdat() - 24 * 60 * 60 * 1000);
    for (const char* const words : {"Sleep well!", "Good night!"}) {
        // Each copy needs an id of its own, or the game could take it for a message that it
        // already has.
        older.set_id(words);
        older.set_message(words);
        *lines.Add() = older;
        // Moves the line that was added last to the front, because the history begins with the
        // oldest line. After "Sleep well!" and then "Good night!", the order is "Good night!",
        // "Sleep well!", "Well?", as expected below.
        std::rotate(lines.begin(), lines.end() - 1, lines.end());
    }
    game.Press("Friends");
    game.Press("Chat");
    game.WaitFor("Good night!");
    game.Pass(1);
    // Three own lines show only two times: one for the two old messages, which share a minute, and
    // one for "Well?" a day later.
    EXPECT_EQ(CompareWithScreen({{"OwnLine(Clone)/Bubble/Words", "Good night!|Sleep well!|Well?"},
                  {"OwnLine(Clone)/Time", "0:00|0:00"}}),
        "")
        << "messages of the same minute must show the time once";
}

// The player joins one friend from the lobby, and another one during a round in a different room.
TEST_F(FriendsTest, PlayerCanJoinFriendsInTheirRooms) {
    auto& whereabouts = game.server.Part<practice::Whereabouts>();
    const auto befriendSomebodyIn = [&](int roomId) {
        // Gather brings regulars into the room and returns their ids. The first one becomes the
        // friend.
        const int userId = whereabouts.Gather(roomId, 8, game.OnServer()).front();
        practice::Befriend(game.OnServer(), userId);
        // The friendship and the friend's room become known separately. Without the room, there
        // would be no "Join" button to press.
        game.WaitUntil([&] { return Friends()->IsYourBuddy(userId) && Friends()->TryGetBuddy(userId)->IsInTheRoom(); },
            "a friend in the room");
        return userId;
    };
    const auto roomOf = [] { return Game::GetFeature<RoomFeature>()->Data()->RoomId; };
    const auto listsHim = [](int userId) {
        return Game::GetFeature<RoomLeaderBoardFeature>()->Data()->NoRankPlayers.Contains(userId);
    };
    const int first = befriendSomebodyIn(1);
    std::string wanted;
    // Reads the instance from the game's own request as it passes, because roomOf() tells only
    // which room was opened and not which instance the game asked for.
    game.server.onTraffic = [&](const practice::Traffic& traffic) {
        pellavo::JoinRoomRequest request;
        if (traffic.kind == practice::Traffic::Request && request.ParseFromString(traffic.payload) &&
            traffic.name == "join_room")
            wanted = request.instanceid();
    };
    // Remembered before "Join" is pressed, so that the comparison uses the instance that the game
    // knew at that moment.
    const std::string instance = Friends()->TryGetBuddy(first)->BuddyRoom.InstanceId;
    game.Press("Friends");
    game.Press("Join");
    game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    EXPECT_EQ(roomOf(), 1);
    EXPECT_EQ(wanted, instance) << "a room has many instances, and the friend is in one of them";
    // The handler refers to a local variable of this test, while the game belongs to the fixture
    // and lives longer. So it must be removed before the test ends.
    game.server.onTraffic = nullptr;
    game.WaitUntil([&] { return listsHim(first); }, "the friend on the leaderboard");
    Game::GetFeature<FriendsFeature>()->ShowFriendsPopup();
    game.WaitFor("FriendBox(Clone)");
    game.Pass(1);
    // An empty text for the button means that it isn't shown. Nobody needs to join a friend who is
    // already in the same room.
    EXPECT_EQ(CompareWithScreen({{"FriendBox(Clone)/Join", ""}}), "") << "the friend is in this room";
    game.Press("Close");
    game.Pass(1);
    // The player opens the list of players in the room, and adds one of them as a friend.
    const std::size_t friends = Friends()->Friends().size();
    game.Press("RanksTab");
    game.Press("Add");
    // Compares with the number from before, because it doesn't matter which player in the list was
    // added.
    game.WaitUntil([&] { return Friends()->Friends().size() > friends; }, "another friend");

    game.Press("Buy 1");
    game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game; },
        "the round to begin");
    // This friend is made while the player's round is running in room 1, so the game has to learn
    // about a friend's room during a round as well.
    const int second = befriendSomebodyIn(2);
    const BuddyRoom& room = Friends()->TryGetBuddy(second)->BuddyRoom;
    Game::GetFeature<FriendsFeature>()->JoinRoomInstance(room.RoomId, room.InstanceId);
    // The player has bought a card for this round, so the game asks before it leaves. Without this
    // press, it would stay in room 1.
    game.Press("Leave");
    game.WaitUntil([&] { return IsIn(StateId::Room) && roomOf() == 2; }, "the other room to open");
    game.WaitUntil([&] { return listsHim(second); }, "the other friend on the leaderboard");
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

// Cleo has sent a friend request, another friend plays in a room, Odile is online, and Bob isn't.
TEST_F(FriendsTest, ListShowsWhatEachFriendIsDoing) {
    Guest bob(game.server, "Bob"), cleo(game.server, "Cleo");
    // Bob gets a level of his own, so that his number can be told apart from those of the others.
    practice::LiftToLevel(*game.server.FindPlayer(bob.Id()), 9);
    const int playing = game.server.Part<practice::Whereabouts>().Gather(1, 8, game.OnServer()).front();
    for (const int id : {playing, practice::RegularId(Odile), bob.Id()}) practice::Befriend(game.OnServer(), id);
    pellavo::MailboxSendRequest question;
    question.set_type("buddy");
    question.add_receiverids(game.OnServer().Id());
    cleo.Ask<pellavo::MailboxSendResponse>("MailboxSend", question);
    // Waits for the friend's room and not just for the friendship, because the row below must
    // already say where this friend plays.
    game.WaitUntil([&] { return Friends()->IsYourBuddy(playing) && Friends()->TryGetBuddy(playing)->IsInTheRoom(); },
        "a friend in the room");
    game.Press("Friends");
    game.Pass(1);
    // Gather decides who plays in the room, so the name has to be looked up.
    const std::string name = practice::FindRegular(playing)->name();
    // Texts of widgets with the same path are joined by "|" in the order of the rows. The request
    // comes first, then the friend who plays, the one online and the one away. Cleo isn't a friend
    // yet, so "2/3 online" leaves her out, and her row has no chat button, which leaves three. The
    // levels belong to Cleo, the player in the room, Odile and Bob, in this order.
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Online", "2/3 online"}, {"Friends/Badge/Number", "1"},
                  {"Inbox/Badge/Number", "3"}, {"Who/Name", "Cleo|" + name + "|Odile|Bob"},
                  {"Who/Note", "Sent Friend request|Playing in The Harbour Light|ONLINE|Less than an hour ago"},
                  {"FriendBox(Clone)/Asking", "row-own"}, {"Face/Level/Number", "6|14|21|9"},
                  {"FriendBox(Clone)/Add", "button"}, {"FriendBox(Clone)/Join", "button"},
                  {"FriendBox(Clone)/Chat", "button-white|button-white|button-white"}, {"Chat/Badge", ""},
                  {"NoFriends/Words", ""}}),
        "");

    pellavo::ChatMessageSendRequest line;
    line.set_sessionid(practice::ChatSession(game.OnServer().Id(), bob.Id()));
    // Bob's first message moves him up, right below the request, although he is offline. His badge
    // counts messages and goes from 1 to 2. The badge on "Friends" stays at 2, because it counts
    // Cleo's request and one friend with unread messages, however many there are.
    for (const auto& [words, unread] : {std::pair("Good evening!", "1"), {"Coming?", "2"}}) {
        line.set_message(words);
        bob.Ask<pellavo::ChatMessageSendResponse>("ChatMessageSend", line);
        game.Pass(0.5);
        EXPECT_EQ(CompareWithScreen({{"Chat/Badge/Number", unread}, {"Friends/Badge/Number", "2"},
                      {"Who/Name", "Cleo|Bob|" + name + "|Odile"}}),
            "");
    }
    // Presses the first button of this name. Cleo's row has none, so it is Bob's.
    game.Press("Chat");
    game.Press("Field");
    stage::Get<stage::Input>().FeedText("In a minute.");
    game.Pass(0.1);
    // Begins after the typing, so that only sounds from sending the message can be heard here.
    SoundRecorder sounds(game);
    game.Press("Send");
    game.Pass(1);
    EXPECT_TRUE(sounds.Heard("sfx_send_msg"));
    // Bob's two lines and the player's one share two tails: one belongs to "Coming?" and the other
    // to the player's own line.
    EXPECT_EQ(
        CompareWithScreen({{"Head/Name", "Bob"}, {"Head/Status", "Less than an hour ago"},
            {"Line(Clone)/Bubble/Words", "Good evening!|Coming?"}, {"OwnLine(Clone)/Bubble/Words", "In a minute."},
            {"Room/Hint", "Say something"}, {"Bubble/Tail", "friends/tail|friends/tail"}}),
        "")
        << "only the last of Bob's lines has a tail";
    // The same panel then shows the chat with another friend. What Bob writes now doesn't belong there, and neither
    // does what the player wanted to write to him.
    game.Press("Field");
    stage::Get<stage::Input>().FeedText("Dear Bob");
    game.Pass(0.1);
    EXPECT_TRUE(game.Shows("Dear Bob"));
    // Switches the chat without closing the panel. The half-written text was meant for Bob, and
    // must not be offered as a message to Odile.
    Game::GetFeature<PrivateChatFeature>()->OpenPrivateChat(practice::RegularId(Odile));
    game.Pass(1);
    line.set_message("Where are you?");
    bob.Ask<pellavo::ChatMessageSendResponse>("ChatMessageSend", line);
    game.Pass(0.5);
    // The chat with Odile is empty. If the panel kept Bob's old lines or took his new one, they
    // would appear here.
    EXPECT_EQ(CompareWithScreen({{"Head/Name", "Odile"}, {"Head/Status", "ONLINE"}, {"Line(Clone)/Bubble/Words", ""},
                  {"OwnLine(Clone)/Bubble/Words", ""}}),
        "");
    EXPECT_FALSE(game.Shows("Dear Bob"));
    game.Press("Back");
    pellavo::BuddyLevelUp levelUp;
    levelUp.set_userid(bob.Id());
    levelUp.set_level(10);
    game.OnServer().Push(levelUp);
    game.Pass(1);
    // The player has read Bob's first two messages, so only "Where are you?" is unread. Bob still
    // stands right below Cleo, and his number has changed from 9 to 10.
    EXPECT_EQ(CompareWithScreen({{"Chat/Badge/Number", "1"}, {"Friends/Badge/Number", "2"},
                  {"FriendBox(Clone)/Chosen", ""}, {"Face/Level/Number", "6|10|14|21"}}),
        "");
    pellavo::BuddyInRoom push;
    push.set_userid(practice::RegularId(Odile));
    // Without the state, the push would name a room but not say that Odile is in it.
    push.mutable_buddyroom()->set_state(true);
    push.mutable_buddyroom()->set_roomid(2);
    game.OnServer().Push(push);
    game.Pass(0.1);
    // Two friends play now, so there are two "Join" buttons, and Odile has moved up to the friends
    // who are playing. The two strings without a comma between them are one text.
    EXPECT_EQ(CompareWithScreen({{"FriendBox(Clone)/Join", "button|button"},
                  {"Who/Note",
                      "Sent Friend request|Less than an hour ago|Playing in Lemon Steps|"
                      "Playing in The Harbour Light"}}),
        "");

    // One letter finds Bob, Cleo and Odile, whatever its case, and hides the other friend. During
    // a search, the request no longer comes first, so Bob stands before Cleo.
    game.Press("Search");
    stage::Get<stage::Input>().FeedText("O");
    game.Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{"Who/Name", "Bob|Cleo|Odile"}}), "");
}

// Builds buddies by hand and compares the words and colours of their status, first from the lobby
// and then from a room.
TEST_F(FriendsTest, FriendStatusShowsRoomOrLastLogin) {
    // The times of the buddies are derived from the server's clock, so "2 hours ago" doesn't
    // depend on the clock of the machine that runs the test.
    const std::int64_t now = game.server.UtcNow().time_since_epoch().count(), hour = 3'600'000;
    // The rows show what has precedence: a friend request beats being online, and being in a room
    // beats it, too. The last value of BuddyRoom tells whether the friend is really there, so room
    // 1 with false reads "ONLINE". Room 9999 has no name, and the status says only that the friend
    // is playing. The extra 1000 ms put a login clearly beyond the full hour. Without any login
    // time, the status is empty.
    const struct {
        BuddyUser buddy;
        std::string status;
    } cases[] = {
        {{.UserId = 1, .IsOnline = true, .MailMessageId = "1"}, "Sent Friend request"},
        {{.UserId = 1, .IsOnline = true, .BuddyRoom = {1, "a1", true}}, "Playing in The Harbour Light"},
        {{.UserId = 1, .IsOnline = true, .BuddyRoom = {2, "a1", true}}, "Playing in Lemon Steps"},
        {{.UserId = 1, .IsOnline = true, .BuddyRoom = {9999, "a1", true}}, "Playing in the room now"},
        {{.UserId = 1, .IsOnline = true, .BuddyRoom = {1, "a1", false}}, "ONLINE"},
        {{.UserId = 1, .LastLoginAt = now - 2 * hour - 1000}, "2 hours ago"},
        {{.UserId = 1, .LastLoginAt = now - hour - 1000}, "1 hour ago"},
        {{.UserId = 1}, ""},
    };
    const auto friends = Game::GetFeature<FriendsFeature>();
    for (const auto& row : cases) EXPECT_EQ(friends->GetFriendStatus(row.buddy).Status, row.status);
    // The argument is a position in the table above: 1 is playing, 4 is online and 5 is away. If
    // rows are added or moved, these numbers must follow.
    const auto color = [&](int row) { return friends->GetFriendStatus(cases[row].buddy).StatusColor; };
    EXPECT_TRUE(color(1) != color(4) && color(4) != color(5)) << "who is playing, online or away differs in colour";
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    // The same buddy gets different words now, because the status also depends on the room in
    // which the player is.
    EXPECT_EQ(friends->GetFriendStatus(cases[1].buddy).Status, "Playing together in The Harbour Light");
    EXPECT_EQ(friends->GetFriendStatus(cases[2].buddy).Status, cases[2].status) << "this friend is in another room";
}

// Blocks a friend who has an unread message. The friend must vanish from the list and from the
// numbers, and both must return when the block is lifted.
TEST_F(FriendsTest, BlockedFriendIsHiddenUntilUnblocked) {
    const int odile = BefriendOdile();
    const std::string session = practice::ChatSession(game.OnServer().Id(), odile);
    Game::GetFeature<PrivateChatFeature>()->AddMessage(
        {.Id = "1", .SessionId = session, .SenderUserId = odile, .Message = "Well?"}, false);
    // The number on the button that opens the friend list. It is 1 because of the message that was
    // just added.
    const auto onButton = [] { return Game::GetFeature<ButtonCounts>()->Get(BingoActions::ShowFriendsList); };
    EXPECT_EQ(onButton(), 1);
    game.Press("Friends");
    game.WaitFor("Odile");
    Game::GetFeature<PassportFeature>()->ShowFriendPassport(odile);
    game.TapRepeatedly("Block");
    EXPECT_TRUE(game.Shows("Unblock")) << "repeated taps must not press \"Unblock\", which replaces the button";
    EXPECT_EQ(CompareWithScreen({{"Buttons/Block", ""}, {"Buttons/Add", ""}}), "");
    // The message is still unread, but a blocked friend must not call for attention.
    EXPECT_EQ(onButton(), 0);
    game.Press("Close");
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Online", "0/0 online"}, {"Who/Name", ""},
                  {"NoFriends/Words", "Nobody here. Invite a friend!"}}),
        "");
    // Only the name and the user id are filled in. A second blocked player is needed to show that
    // the search leaves somebody out.
    Friends()->AddBlockedUser({"", "", "Ann", practice::RegularId(5), "", ""});
    game.Press("Blocked");
    game.WaitFor("Odile");
    game.Press("Search");
    // The small letters find "Odile", so case doesn't matter here either. Ann's row is gone, which
    // makes "Unblock" below belong to Odile.
    stage::Get<stage::Input>().FeedText("od");
    game.Pass(0.5);
    EXPECT_FALSE(game.Shows("Ann"));
    game.Press("Unblock");
    // The number returns without a new message, so the game must have kept the unread one during
    // the block.
    game.WaitUntil([&] { return onButton() == 1; }, "Odile to count again");
    game.Press("Back");
    game.WaitFor("Odile");
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

// When a player is blocked, their passport is requested as well. The answer may arrive late or never.
TEST_F(FriendsTest, LateBlockAnswerDoesNotUndoUnblocking) {
    const int odile = practice::RegularId(Odile);
    Game::GetFeature<PassportFeature>()->ShowFriendPassport(odile);
    game.WaitFor("Block");
    // Blocking requests the passport again. Set this after the passport has been opened, or the
    // answer for opening it would be the one that gets lost.
    game.server.DropNextAnswer("PassportFetch");
    game.Press("Block");
    game.Pass(1);
    const auto state = Game::GetFeature<UserStateFeature>();
    EXPECT_TRUE(state->IsUserBlocked(odile));
    Friends()->RequestToUnblockBuddy(odile, {});
    // Long enough for the lost answer to be sent again. It was made while Odile was blocked, and
    // must not restore that state.
    game.Pass(60);
    EXPECT_FALSE(state->IsUserBlocked(odile));
}

// Odile received a friend request before she was blocked, and must not be able to accept it.
TEST_F(FriendsTest, BlockedPlayerCannotAcceptOrChat) {
    const int odile = practice::RegularId(Odile);
    // Blocks Odile through her passport, as a player would. The appearance of "Unblock" tells that
    // the game has taken the block.
    const auto block = [&] {
        Game::GetFeature<PassportFeature>()->ShowFriendPassport(odile);
        game.Press("Block");
        game.WaitFor("Unblock");
        game.Pass(1);
    };
    // Odile accepts such requests after a while. Blocking her right afterwards leaves the request
    // open at the moment of the block.
    Friends()->RequestAddBuddy({.UserId = odile, .Name = "Odile"}, {});
    block();
    EXPECT_FALSE(game.Shows("Add"));
    // Gives her more than enough time to accept. Without the block, she would be a friend by now.
    game.Pass(30);
    EXPECT_FALSE(practice::AreFriends(game.OnServer(), odile));
    game.Press("Unblock");
    game.WaitFor("Add");
    game.Press("Close");
    game.Pass(1);

    practice::Befriend(game.OnServer(), odile);
    const std::string session = practice::ChatSession(game.OnServer().Id(), odile);
    const auto write = [&] {
        Game::GetFeature<PrivateChatFeature>()->SendMessage("Well?", session, [](const Result<>&) {});
    };
    const auto lines = [&] {
        // The call of at() needs the chat to exist. The first message has created it before this
        // function is used.
        return game.OnServer().Recall<practice::PrivateChats>().chats().at(session).lines_size();
    };
    game.WaitUntil([&] { return Friends()->IsYourBuddy(odile); }, "Odile to become a friend");
    // This message gets through. The block follows before Odile has answered it, so her answer has
    // to be stopped as well.
    write();
    block();
    // Asks the server how Odile appears to the player. To the one who blocked her, she must look
    // offline.
    EXPECT_FALSE(game.server.Part<practice::Whereabouts>().As(game.OnServer(), odile).isOnline);
    write();
    game.Pass(30);
    // The one line is the first message. An answer from Odile or the second message from the
    // player would make it 2.
    EXPECT_EQ(lines(), 1) << "no message may pass between the player and a blocked one";
}

// A friend plays in a room that is locked for the player. The game shows what the player needs to enter this room, and
// no popup covers it.
TEST_F(FriendsTest, JoiningFriendInLockedRoomShowsTheRoom) {
    constexpr int Belfry = 6;
    // The popup is opened first, so that the test can show that the game closes it on the way to
    // the room.
    game.Press("Friends");
    game.WaitFor("Invite");
    Game::GetFeature<FriendsFeature>()->JoinRoomInstance(Belfry, {});
    game.Pass(2);
    // The description of the room belongs to the lobby and isn't a popup, so none may be active
    // while it is shown.
    EXPECT_FALSE(Game::GetService<IPopupService>()->IsActiveAnyPopup());
    EXPECT_TRUE(game.Shows("The Belfry"));
}

// A player who is already entering a room can't choose another one, and sees no message about that.
TEST_F(FriendsTest, JoiningFriendIsIgnoredWhileEnteringRoom) {
    const auto rooms = Game::GetFeature<RoomFeature>();
    const auto join = [] { Game::GetFeature<FriendsFeature>()->JoinRoomInstance(2, {}); };
    // The player tries to join a friend at two moments: right after asking for room 1, and when
    // the server has let the player in but the room isn't open yet. Both attempts must be ignored.
    rooms->JoinRoom(1);
    join();
    game.WaitUntil([&] { return rooms->IsActiveRoom(); }, "the player to join the room");
    join();
    game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    // Leaves time for a late message or a late change of rooms, which the checks below would then
    // notice.
    game.Pass(2);
    EXPECT_EQ(rooms->Data()->RoomId, 1);
    EXPECT_FALSE(game.Shows("DefaultSystemAlert"));
}

// Changes five settings twice while the first answers are slow. The second choice must remain,
// both in the game and on the server.
TEST_F(FriendsTest, LastChoiceWinsOnSlowServer) {
    const int odile = BefriendOdile();
    // Only the first request of each kind is delayed by four seconds. The second choice is made
    // after one second, so the first one is still unanswered then.
    for (const char* const command : {"BuddyFavorite", "PassportUpdateIsInvisible", "PassportUpdateHidePlaying",
             "PassportUpdatePermissionView", "PassportUpdateProfilePicture"})
        game.server.DelayNext(command, 4);
    const auto choose = [&](bool isFirst) {
        Friends()->RequestBuddyFavorite(odile, isFirst);
        Game::GetFeature<FriendsFeature>()->SetInvisible(isFirst);
        Game::GetFeature<FriendsFeature>()->HideInRoom(isFirst);
        Game::GetFeature<PassportFeature>()->UpdateProfileVisibility(
            isFirst ? PassportViewPermission::Public : PassportViewPermission::Private);
        Game::GetFeature<EditProfileFeature>()->UpdatePictureRequest(isFirst ? "ball_green" : "ball_blue", {});
        game.Pass(1);
    };
    choose(true);
    choose(false);
    // Waits beyond the four seconds, so that the late answers have arrived and had their chance to
    // bring back the first choice.
    game.Pass(10);
    EXPECT_FALSE(Friends()->TryGetBuddy(odile)->IsFavorite);
    EXPECT_FALSE(game.OnServer().Recall<practice::Friendships>().friends(0).isfavorite());
    const auto& here = Game::GetFeature<UserStateFeature>()->UserStateBefore().base_info();
    const auto& there = game.OnServer().Recall<pellavo::UserStateGetBeforeResponse>().base_info();
    // Checks the game and the server alike. A late answer could reset the game, and a lost or
    // swapped request could leave the server with the first choice, while the other side looks
    // right.
    for (const auto* const player : {&here, &there}) {
        EXPECT_FALSE(player->isinvisible());
        EXPECT_FALSE(player->hideplaying());
        EXPECT_EQ(player->passport_view_permission_id(), static_cast<int>(PassportViewPermission::Private));
        EXPECT_EQ(player->profilepicture(), "ball_blue");
    }
}

// Presses each switch and compares the screen with the server. A quick second tap must not switch
// back, but a tap after a pause must.
TEST_F(FriendsTest, DoubleTapOnInvisibleSwitchesOnce) {
    game.Press("Friends");
    // Refers to the server's record instead of copying it, so the checks below see each change.
    const auto& info = game.OnServer().Recall<pellavo::UserStateGetBeforeResponse>().base_info();
    for (const bool isHidden : {true, false}) {
        game.Press("HideRoom");
        game.Pass(1);
        EXPECT_EQ(info.hideplaying(), isHidden);
        // Each switch consists of two widgets, "On" and "Off", of which one is visible at a time.
        // Hiding the room must not touch the switch for being invisible.
        EXPECT_EQ(CompareWithScreen({{isHidden ? "HideRoom/On" : "HideRoom/Off", isHidden ? "switch-on" : "switch"},
                      {isHidden ? "HideRoom/Off" : "HideRoom/On", ""}, {"Invisible/Off", "switch"}}),
            "");
    }
    game.Press("Invisible");
    game.Pass(0.1);
    // The tap comes 0.1 seconds after the first one. It may be ignored, and unlike Press, TryPress
    // allows that.
    game.TryPress("Invisible");
    game.Pass(1);
    EXPECT_TRUE(info.isinvisible());
    // An invisible player's room can't be seen anyway, so the switch for hiding it disappears. It
    // returns below when the player becomes visible again.
    EXPECT_EQ(CompareWithScreen({{"Invisible/On", "switch-on"}, {"Invisible/Off", ""}, {"Bar/HideRoom", ""}}), "");
    game.Press("Invisible");
    game.Pass(1);
    EXPECT_FALSE(info.isinvisible());
    EXPECT_EQ(CompareWithScreen({{"Invisible/On", ""}, {"Invisible/Off", "switch"}, {"HideRoom/Off", "switch"}}), "");
}

TEST_F(FriendsTest, PendingChoiceDoesNotLeakAfterRestart) {
    // A weak pointer doesn't keep the feature alive, so it can tell whether somebody else does.
    const std::weak_ptr<FriendsFeature> feature = Game::GetFeature<FriendsFeature>();
    // The second choice is made before the first has been answered, so one is still pending when
    // the game restarts. If a waiting callback owned the feature, the feature would survive the
    // restart.
    for (const bool isInvisible : {true, false}) feature.lock()->SetInvisible(isInvisible);
    game.StartAgain();
    EXPECT_TRUE(feature.expired());
}

// Players who have bought cards can't leave the room in the last two seconds before the round.
TEST_F(FriendsTest, JoiningFriendFailsJustBeforeRound) {
    const auto rooms = Game::GetFeature<RoomFeature>();
    rooms->JoinRoom(1);
    game.Press("Buy 1");
    // From now on the player has cards for a round that hasn't begun. Leaving is still possible
    // until the last two seconds.
    game.WaitUntil([&] { return rooms->CurrentRoomSubState() == RoomSubState::PreGame; }, "the cards to be dealt");
    // The game asks whether to leave the room for a friend's room. The first time, the player decides to stay.
    Game::GetFeature<FriendsFeature>()->JoinRoomInstance(2, {});
    game.Press("Stay");
    game.Pass(1);
    EXPECT_FALSE(game.Shows("LeaveRoomConfirmationPopupView"));
    Game::GetFeature<FriendsFeature>()->JoinRoomInstance(2, {});
    game.WaitFor("LeaveRoomConfirmationPopupView");
    // The question was opened while the player could still leave, and is answered when this is no
    // longer possible. So the refusal has to come after "Leave", not before the question.
    game.WaitUntil([&] { return rooms->Data()->IntermissionTimer == 2; }, "the last two seconds before the round");
    game.Press("Leave");
    game.WaitFor("Your round is about to start. Join your friend after it.");
    game.Press("Ok");
    game.WaitUntil([&] { return rooms->CurrentRoomSubState() == RoomSubState::Game; }, "the round to begin");
    // The refused attempt must leave the player in the first room, with the round going on.
    EXPECT_EQ(rooms->Data()->RoomId, 1);
    // If a popup covered the round, this press would fail.
    game.Press("RanksTab");
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());

    // The round ends while the player is still being asked whether to leave it.
    Game::GetFeature<FriendsFeature>()->JoinRoomInstance(2, {});
    game.WaitFor("LeaveRoomConfirmationPopupView");
    // Ends the round under the open question. The question has lost its sense, so it must close
    // without an answer.
    rooms->SkipRound();
    game.WaitUntil([] { return IsIn(StateId::EndGame); }, "the ride home to begin");
    game.WaitUntil([&] { return !game.Shows("LeaveRoomConfirmationPopupView"); }, "the question to close");
    // The player must give up the old seat before they can join another room.
    Game::GetFeature<FriendsFeature>()->JoinRoomInstance(2, {});
    game.WaitUntil([&] { return IsIn(StateId::Room) && rooms->Data()->RoomId == 2; }, "the other room to open");

    // The player leaves as the next round ends, and the ride home begins before the server has answered.
    game.network->SetFaults({.shortestDelay = 0.1, .longestDelay = 0.1});
    game.Press("Buy 2");
    game.WaitUntil([&] { return rooms->CurrentRoomSubState() == RoomSubState::Game; }, "the next round to begin");
    Game::GetFeature<FriendsFeature>()->JoinRoomInstance(1, {});
    game.WaitFor("LeaveRoomConfirmationPopupView");
    rooms->SkipRound();
    // Puts the press shortly before the ride home begins. With much less or much more waiting, the
    // two wouldn't overlap, and the test would check something else.
    game.Pass(1.2);
    game.Press("Leave");
    game.WaitUntil([&] { return IsIn(StateId::Room) && rooms->Data()->RoomId == 1; }, "the first room to open");
}

// Some players go straight to a room, for example to join a friend. So the game must request friends and achievements
// before the lobby opens, although it doesn't wait for them.
TEST_F(FriendsTest, FriendsAreLoadedBeforeLobbyOpens) {
    const int odile = practice::RegularId(Odile);
    // Done on the server before the restart, so that the new game gets Odile with the list that it
    // requests while loading.
    practice::Befriend(game.OnServer(), odile);
    game.StartAgain();
    // Right after the restart there may be no client yet, and IsIn is asked only when there is
    // one.
    game.WaitUntil([] { return Client::BaseInstance() && IsIn(StateId::Lobby); }, "the lobby to begin opening");
    // Checked without any further waiting. A pause here would hide that the friends arrived too
    // late.
    EXPECT_TRUE(Friends()->IsYourBuddy(odile));
    EXPECT_FALSE(Game::GetFeature<AccomplishmentFeature>()->AccomplishmentsCategories().empty());
}

// When a row disappears, the next one takes its place.
TEST_F(FriendsTest, RepeatedTapsRefuseAndUnblockOnlyOne) {
    const auto inbox = Game::GetFeature<InboxFeature>();
    // The number of open friend requests. It goes from 7 down to 0 in this test, and each step
    // shows which taps have counted.
    const auto asking = [&] { return inbox->GetMessages("buddy").size(); };
    // The requests come from the regulars 0 to 6, each with a sender of its own, so that accepting
    // one leaves the other six.
    for (int i = 0; i < 7; ++i) {
        pellavo::MailboxMessage question;
        question.set_type("buddy");
        practice::SetSender(game.server, practice::RegularId(i), question);
        practice::SendMail(game.OnServer(), question);
    }
    game.WaitUntil([&] { return asking() == 7; }, "seven friend requests");
    game.Press("Friends");
    game.Press("Add");
    game.WaitUntil([&] { return asking() == 6; }, "the first request to be accepted");
    // Remembers the friends after the one accepted request. The comparison further down shows that
    // none of the refusing taps has accepted or removed anybody.
    const auto friends = practice::FriendsOf(game.OnServer());
    game.Pass(0.1);
    EXPECT_FALSE(game.TryPress("Remove")) << "the row has just moved under the finger, so the press must be ignored";
    game.Pass(1);
    // Collects the visible buttons in the order of the rows, because Press with a name can't
    // choose the second one. The first button is used again after the second row has gone.
    std::vector<const stage::Object*> crosses;
    stage::Get<stage::Scene>().Root().ForEach([&](const stage::Object& object) {
        if (object.Name() == "Remove" && object.IsActiveInHierarchy()) crosses.push_back(&object);
    });
    // Refuses the second request. The rows below it move up, but the first row stays where it is.
    game.Press(*crosses.at(1));
    game.WaitUntil([&] { return asking() == 5; }, "the second request to disappear");
    game.Pass(0.1);
    EXPECT_TRUE(game.TryPress(*crosses[0])) << "this row hasn't moved, so its button must react";
    game.WaitUntil([&] { return asking() == 4; }, "the first request to disappear");
    game.Pass(1);
    // Several quick taps on one place refuse a single request, so the number goes from 4 to 3. The
    // rest must be ignored, because another row has moved under the finger.
    game.TapRepeatedly("Remove");
    EXPECT_EQ(asking(), 3u);
    game.Pass(1);
    game.Press("Remove");
    game.WaitUntil([&] { return asking() == 2; }, "another request to disappear");
    game.Pass(0.1);
    EXPECT_FALSE(game.TryPress("Remove")) << "the rows below have just moved up, so the press must be ignored";
    EXPECT_EQ(practice::FriendsOf(game.OnServer()), friends);
    // The player accepts all friend requests with quick taps. When the last request has disappeared, a button that
    // joins a friend's room is in the same place. The taps must not press it.
    game.TapRepeatedly("Add");
    EXPECT_EQ(asking(), 0u);
    EXPECT_TRUE(IsIn(StateId::Lobby)) << game.ReadScreen();
    // These four players are blocked only in the game's own list, which is enough to fill the
    // rows.
    for (int i = 0; i < 4; ++i) Friends()->AddBlockedUser({"", "", "Ann", practice::RegularId(i), "", ""});
    const auto blocked = [] { return Game::GetFeature<UserStateFeature>()->GetBlockedList().size(); };
    game.Press("Blocked");
    // The quick taps unblock one player, which leaves three.
    game.TapRepeatedly("Unblock");
    EXPECT_EQ(blocked(), 3u);
    game.Pass(1);
    // These taps are further apart, with 0.65 seconds after each one. That is slow enough to be
    // meant for the row that has moved up, so the number goes from 3 to 2 and then to 1.
    for (int tap = 0; tap < 2; ++tap) {
        game.TapSamePlaceAgain();
        game.Pass(0.65);
    }
    EXPECT_EQ(blocked(), 1u) << "each tap must unblock one player";
}

// Follows a friendship from the request to its end, and looks at both players on the server. On
// the way, it checks how repeated requests, tags in names and a block are treated.
TEST_F(FriendsTest, FriendshipsBeginAndEndForBoth) {
    Guest ann(game.server, "<b>Ann");
    practice::Player& hers = *game.server.FindPlayer(ann.Id());
    const int player = game.OnServer().Id();
    pellavo::MailboxSendRequest question;
    question.set_type("buddy");
    question.add_receiverids(player);
    ann.Ask<pellavo::MailboxSendResponse>("MailboxSend", question);
    // The first request is still open, so the server refuses the second. Ask reports a refusal as
    // an exception.
    EXPECT_THROW(ann.Ask<pellavo::MailboxSendResponse>("MailboxSend", question), practice::Refusal);
    // Tags in a player's name are shown as text.
    game.WaitFor("<b>Ann");
    game.Press("Friends");
    game.WaitFor("<b>Ann");
    game.Pass(1);
    game.CheckScreen("friends-request");
    // There may be two requests from Ann: she may have asked both accounts before they were merged.
    pellavo::MailboxMessage another;
    another.set_type("buddy");
    another.set_senderid(ann.Id());
    // Puts the second request into the mailbox directly, because the server has just refused to
    // take it from Ann.
    practice::SendMail(game.OnServer(), another);
    game.Press("Add");
    game.WaitUntil([&] { return Friends()->IsYourBuddy(ann.Id()); }, "Ann to become a friend");
    // Accepting one request must clear away the other one as well. Otherwise a friend would still
    // be asking.
    EXPECT_FALSE(practice::HasMail(game.OnServer(), "buddy"));
    EXPECT_TRUE(practice::AreFriends(hers, player));
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Online", "0/1 online"}, {"FriendBox(Clone)/Asking", ""}}), "");
    game.Press("Close");
    // Lets the notes about Ann disappear. Her name must be gone from the screen, so that finding
    // it below proves that the popup for choosing friends shows it.
    game.Pass(10);
    EXPECT_FALSE(game.Shows("<b>Ann"));
    Game::GetFeature<InboxFeature>()->ShowSelectFriendsPopup(ItemType::Coins, 5, {});
    game.WaitFor("<b>Ann");

    // Messages from a blocked player don't arrive, but the sender isn't told.
    pellavo::BuddyBlockRequest enough;
    enough.set_userid(ann.Id());
    // Sends the block without using a passport, because this part of the test is about what the
    // server does with it.
    Game::GetService<ISocketService>()->Emit<pellavo::BuddyBlockResponse>(enough);
    game.Pass(1);
    pellavo::ChatMessageSendRequest line;
    line.set_sessionid(practice::ChatSession(player, ann.Id()));
    line.set_message("hello?");
    // This call doesn't throw, so Ann sees a normal answer. The next line shows that the message
    // was dropped all the same.
    ann.Ask<pellavo::ChatMessageSendResponse>("ChatMessageSend", line);
    EXPECT_TRUE(game.OnServer().Recall<practice::PrivateChats>().chats().empty());
    // Asks how the player appears to Ann. The block hides the player from her, too.
    EXPECT_FALSE(game.server.Part<practice::Whereabouts>().As(hers, player).isOnline);

    pellavo::BuddyRemoveRequest farewell;
    farewell.set_userid(player);
    ann.Ask<pellavo::BuddyRemoveResponse>("BuddyRemove", farewell);
    game.WaitUntil([&] { return !Friends()->IsYourBuddy(ann.Id()); }, "Ann to end the friendship");
    // Without a friendship, the server refuses the message openly, unlike the silent loss while
    // Ann was only blocked.
    EXPECT_THROW(ann.Ask<pellavo::ChatMessageSendResponse>("ChatMessageSend", line), practice::Refusal);
}

// Odile is removed and added again while she is online. She doesn't newly come online, so her
// state must arrive with the friendship.
TEST_F(FriendsTest, ReaddedFriendAppearsOnline) {
    const int odile = BefriendOdile();
    game.Pass(1);
    Friends()->RequestToRemoveBuddy(odile);
    game.WaitUntil([&] { return !Friends()->IsYourBuddy(odile); }, "Odile to be removed");
    pellavo::MailboxMessage question;
    question.set_type("buddy");
    question.set_senderid(odile);
    practice::SendMail(game.OnServer(), question);
    game.Press("Friends");
    game.Press("Add");
    game.WaitUntil([&] { return Friends()->IsYourBuddy(odile); }, "Odile to become a friend again");
    game.Pass(1);
    EXPECT_TRUE(Friends()->TryGetBuddy(odile)->IsOnline);
}

// The player may have two requests from Odile: she may have asked two accounts that were merged afterwards.
TEST_F(FriendsTest, AcceptingOneRequestRemovesDuplicates) {
    const int odile = practice::RegularId(Odile);
    practice::Befriend(game.OnServer(), odile);
    pellavo::MailboxMessage question;
    question.set_type("buddy");
    question.set_senderid(odile);
    // The two letters differ only in their ids, as the sender is the same.
    for (int i = 0; i < 2; ++i) practice::SendMail(game.OnServer(), question);
    const auto inbox = Game::GetFeature<InboxFeature>();
    // Searches the inbox again at each call, because an iterator from before a change may no
    // longer be valid. If there is no request from Odile, the result is the end of the list.
    const auto hers = [&] {
        return std::ranges::find(
            inbox->GetMessages("buddy"), odile, [](const auto& letter) { return letter->senderId; });
    };
    game.WaitUntil([&] { return hers() != inbox->GetMessages("buddy").end(); }, "Odile's requests");
    // Accepts only the first of the two requests. The game and the server each have to remove the
    // other one.
    inbox->ClaimRequest((*hers())->id, "accept", {});
    game.WaitUntil([&] { return hers() == inbox->GetMessages("buddy").end(); }, "the request to disappear");
    // An empty id means that no request from Odile is left on the server. If one were, it would
    // come back at the next start.
    EXPECT_EQ(practice::FindMailFrom(game.OnServer(), odile, "buddy"), "");
}

// The letter leaves the list while the answer about it is still on its way. The friendship must
// not depend on finding the letter again.
TEST_F(FriendsTest, AcceptWorksAfterRequestDisappeared) {
    Guest ann(game.server, "Ann");
    ReceiveFriendRequest(ann);
    const auto inbox = Game::GetFeature<InboxFeature>();
    const auto& letters = inbox->GetMessages("buddy");
    const auto hers = std::ranges::find(letters, ann.Id(), [](const auto& letter) { return letter->senderId; });
    // Ends the test here if there is no letter, because the next line would otherwise read beyond
    // the list.
    ASSERT_NE(hers, letters.end());
    // Copies the id, as the letter it belongs to is removed from the list below.
    const std::string id = (*hers)->id;
    inbox->ClaimRequest(id, "accept", {});
    // Called right after the request was sent and before any time passes, so the answer finds the
    // letter gone.
    inbox->RemoveMessageFromList(id);
    game.WaitUntil([&] { return Friends()->IsYourBuddy(ann.Id()); }, "Ann to become a friend");
}

// Ann blocks the player after asking, which takes her request back. The game still shows it, and
// accepting it must end quietly, without a friend and without an error.
TEST_F(FriendsTest, AcceptingWithdrawnRequestAddsNoFriend) {
    Guest ann(game.server, "Ann");
    ReceiveFriendRequest(ann);
    pellavo::BuddyBlockRequest enough;
    enough.set_userid(game.OnServer().Id());
    ann.Ask<pellavo::BuddyBlockResponse>("BuddyBlock", enough);
    game.Press("Friends");
    game.Press("Add");
    game.WaitUntil([&] { return !game.Shows("Ann"); }, "the request to disappear");
    EXPECT_FALSE(Friends()->IsYourBuddy(ann.Id()));
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

// Ann's account is deleted while her request is still open. Accepting it must not damage the
// record of the player's friends.
TEST_F(FriendsTest, AcceptingDeletedPlayerKeepsOtherFriends) {
    const int odile = practice::RegularId(Odile);
    practice::Befriend(game.OnServer(), odile);
    Guest ann(game.server, "Ann");
    ReceiveFriendRequest(ann);
    practice::Player& hers = *game.server.FindPlayer(ann.Id());
    // Ends Ann's friendships before her record is emptied. The request in the player's mailbox
    // stays.
    practice::LeaveFriends(hers);
    hers.Forget();
    game.Press("Friends");
    game.Press("Add");
    game.WaitUntil([&] { return !game.Shows("Ann"); }, "the request to disappear");
    // The list in the running game could still be right while the server's is broken. After a
    // restart, the game has only what the server sends, and Odile must be in it.
    game.StartAgain();
    game.WaitFor("WorldTour");
    game.WaitUntil([&] { return Friends()->IsYourBuddy(odile); }, "Odile to become a friend");
}

// Plays three rounds with others and dismisses each friend request that appears. Only the first
// may come, because the rounds are played on the same day.
TEST(FriendRequestTest, DismissedFriendRequestIsNotRepeatedSameDay) {
    ConsolePlayer player;
    // Requests can only come from others in the room, so there have to be some.
    player.server.Part<practice::Rooms>().bots = 8;
    player.Enter(1);
    practice::LiftToLevel(player.OnServer(), 9);
    const auto inbox = player.Feature<InboxFeature>();
    std::size_t questions = 0;
    for (int round = 0; round < 3; ++round) {
        player.PlayRound(1, 1);
        player.Pass(1);
        for (const auto& letter : Mailbox::List(inbox->GetMessages("buddy"))) {
            ++questions;
            inbox->Dismiss({letter->id});
        }
        player.Pass(1);
    }
    // Exactly one is expected. With 0, no request would have come at all, and the test would say
    // nothing about repeating it.
    EXPECT_EQ(questions, 1u);
}

// If there is no friends popup, players find their friends in the inbox.
TEST(InboxFriendsTest, FriendsHaveTabsInTheInbox) {
    Game game({}, "assets", {.seed = 1, .more = {"--inbox-friends"}});
    game.EnterLobby(1);
    practice::Player& player = game.OnServer();
    for (int i = 0; i < 4; ++i) practice::Befriend(player, practice::RegularId(i));
    const auto buddies = Game::GetFeature<BuddyFeature>();
    game.WaitUntil([&] { return buddies->Friends().size() == 4; }, "four friends");
    game.Press("Friends");
    game.WaitFor("Odile");
    // The server refuses to mark the friend as a favourite, so the star must disappear again.
    game.server.RefuseNext("BuddyFavorite", 1);
    game.Press("Favorite");
    game.Pass(1);
    // The refusal is reported as one error. Taking it here also leaves the list empty for the
    // check further down that expects none.
    EXPECT_EQ(game.TakeErrors().size(), 1u);
    game.Press("Favorite");
    game.WaitUntil(
        [&] { return buddies->Friends()[1]->IsFavorite || buddies->Friends()[3]->IsFavorite; }, "a favourite friend");
    // The star in the game could be a promise that isn't kept, so the server's record has to
    // agree.
    EXPECT_TRUE(std::ranges::any_of(
        player.Recall<practice::Friendships>().friends(), [](const auto& buddy) { return buddy.isfavorite(); }));
    // The state isn't set and reads as false, so this friend goes offline. Three of the four then
    // keep the mark that shows who is here.
    pellavo::BuddyIsOnline leaving;
    leaving.set_userid(buddies->Friends()[0]->UserId);
    player.Push(leaving);
    game.Pass(0.5);
    // The favourite friend stands first in the list, so the only star that is on is the first one.
    EXPECT_EQ(CompareWithScreen({{"BuddyBox(Clone)/Favorite", "on|off|off|off"}, {"Face/Here", "pill|pill|pill"}}), "");
    game.Pass(1.5);
    game.Press("Cross");
    game.Pass(0.5);
    EXPECT_TRUE(game.TryPress("Unfriend")) << "the list hasn't moved, so the button must react";
    game.WaitUntil([&] { return buddies->Friends().size() == 3; }, "the friend to be removed");
    game.Pass(0.1);
    EXPECT_FALSE(game.Shows("Unfriend")) << "the next friend's row must not show this button";
    game.Press("Cross");
    game.Pass(12);
    game.CheckScreen("inbox-friends");
    game.Press("Unfriend");
    game.WaitUntil([&] { return buddies->Friends().size() == 2; }, "the second friend to be removed");
    game.Press("BlockedTab");
    game.WaitFor("NobodyBlocked");
    game.CheckScreen("inbox-blocked");

    // The player accepts a friend request, and then tries to block the sender. Only the first answer counts.
    Guest ann(game.server, "Ann"), bob(game.server, "Bob");
    pellavo::MailboxSendRequest question;
    question.set_type("buddy");
    question.add_receiverids(player.Id());
    bob.Ask<pellavo::MailboxSendResponse>("MailboxSend", question);
    game.Press("MailTab");
    // The answer to "Accept" takes two seconds, so "Block" is tried while the decision is still
    // open. It must not count any more.
    game.server.DelayNext("MailboxClaim", 2);
    game.Press("Accept");
    game.TryPress("Block");
    game.WaitUntil([&] { return buddies->IsYourBuddy(bob.Id()); }, "Bob to become a friend");

    // The player closes the inbox before the answer arrives.
    ann.Ask<pellavo::MailboxSendResponse>("MailboxSend", question);
    game.server.DelayNext("MailboxClaim", 2);
    game.Press("Block");
    game.Press("Close");
    game.WaitUntil([&] { return Game::GetFeature<UserStateFeature>()->IsUserBlocked(ann.Id()); }, "Ann to be blocked");
    // The inbox was closed before the answer came, but the block must be complete on the server as
    // well.
    EXPECT_TRUE(practice::HasBlocked(player, ann.Id()));
    EXPECT_FALSE(practice::AreFriends(player, ann.Id()));
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());

    // After a search in a long list, the player sees the first friends that were found.
    for (int i = 0; i < 16; ++i) practice::Befriend(player, practice::RegularId(i));
    game.Press("Friends");
    game.Pass(1);
    auto& list = *stage::Get<stage::Scene>().Find("BuddyRows")->Find<stage::ScrollView>();
    // Scrolls to the very end, so that the search has to bring the list back to its beginning.
    list.SetVerticalPosition(0);
    game.Press("SearchBuddies");
    stage::Get<stage::Input>().FeedText("e");
    game.Pass(0.5);
    // Makes sure that the friends that were found don't fit into the view. In a short list, the
    // position would mean nothing.
    EXPECT_GT(list.Content()->Height(), list.Viewport().Height());
    EXPECT_NEAR(list.NormalizedPosition().y, 1, 0.01f);
    // No name contains this character, so the list becomes empty and says so.
    stage::Get<stage::Input>().FeedText("?");
    game.Pass(0.5);
    EXPECT_TRUE(game.Shows("NoBuddies"));
    game.Press("Close");

    // The server sends a letter that gives the list of friends a popup of its own. Until now, it was in the inbox.
    practice::OpenFeaturePopup(player, "new_friends");
    game.Pass(2);
    game.Press("Friends");
    game.WaitFor("FriendsPopup");
}

TEST(FacebookFriendsTest, FacebookFriendsHaveTheirOwnPickerTab) {
    // These are places in the list of regulars, like Odile's number above. Wanda is a Facebook
    // friend of this player, and Otto isn't.
    constexpr int Wanda = 0, Otto = 1;
    Game game({}, "assets", {.seed = 1, .more = {"--inbox-friends"}});
    game.Press("Facebook");
    game.Press("Newcomer");
    game.WaitFor("WorldTour");
    practice::Player& player = game.OnServer();
    for (const int regular : {Wanda, Otto}) practice::Befriend(player, practice::RegularId(regular));
    // After the restart, both friends come with the list from the server, so the marks for
    // Facebook friends are loaded with it.
    game.StartAgain();
    game.WaitFor("WorldTour");
    game.Pass(2);
    Game::GetFeature<InboxFeature>()->ShowSelectFriendsPopup(ItemType::Coins, 5, {});
    game.WaitFor("Otto");
    EXPECT_FALSE(game.Shows("Wanda"));
    game.Press("All");
    // "All" chooses everybody on this tab, and Otto is the only one there.
    game.WaitFor("1/5");
    game.Press("FacebookTab");
    game.WaitFor("Wanda");
    game.Pass(0.5);
    EXPECT_FALSE(game.Shows("Otto"));
    EXPECT_TRUE(game.Shows("0/5")) << "friends on the other tab must be deselected";
    game.CheckScreen("who-gets-it-facebook");
    game.Press("BuddiesTab");
    game.Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{"Buddies/All", "off"}}), "");

    // The list of friends in the inbox has a switch that hides all others.
    game.Press("Close");
    game.Press("Friends");
    game.WaitFor("Otto");
    // Ann exists only in the game. She is a Facebook friend with a different permission for her
    // passport, so her row must show a padlock where Wanda's shows an eye.
    Game::GetFeature<BuddyFeature>()->AddBuddy(
        {.UserId = 7001, .Name = "Ann", .IsFbFriend = true, .PassportViewPermissionId = 1});
    game.Press("FacebookOnly");
    game.Pass(0.5);
    // Otto is missing, as the switch leaves only Facebook friends.
    EXPECT_EQ(
        CompareWithScreen({{"BuddyBox(Clone)/Name", "Ann|Wanda"}, {"Face/Passport", "padlock|passport/eye"}}), "");
    // The second pass shows that the button can be used again after the sheet was closed, and
    // looks the same.
    for (int time = 0; time < 2; ++time) {
        game.Press("InviteBuddy");
        game.WaitFor("ShareSheetView");
        game.Press("Close");
        game.Pass(1);
        EXPECT_EQ(CompareWithScreen({{"Bar/InviteBuddy", "button-white"}}), "");
    }
}

// A friend is lost while the player is choosing who gets a gift. The lost one must leave the
// selection, too, and not only the list.
TEST(ChosenFriendsTest, LostFriendIsRemovedFromGiftSelection) {
    Game game;
    game.EnterLobby(2);
    practice::Player& player = game.OnServer();
    constexpr int Wanda = 0;
    for (const int regular : {Wanda, Odile}) practice::Befriend(player, practice::RegularId(regular));
    const auto buddies = Game::GetFeature<BuddyFeature>();
    game.WaitUntil([&] { return buddies->Friends().size() >= 2; }, "two friends");
    // Filled when the player presses "Send", and declared before the popup is opened because the
    // callback refers to it.
    std::vector<int> chosen;
    Game::GetFeature<InboxFeature>()->ShowSelectFriendsPopup(ItemType::Coins, 5, [&](const auto& friends) {
        for (const BuddyUser& one : friends) chosen.push_back(one.UserId);
    });
    game.Press("Odile");
    game.Press("Wanda");
    // With this push, the server reports that the friendship with Wanda has ended, after the
    // player has already chosen her.
    pellavo::BuddyDelete push;
    push.set_buddyuserid(practice::RegularId(Wanda));
    player.Push(push);
    game.Pass(1);
    EXPECT_FALSE(game.TryPress("Wanda"));
    game.Press("Send");
    game.Pass(1);
    // Both were chosen, but only Odile may get something.
    EXPECT_EQ(chosen, std::vector{practice::RegularId(Odile)});
}

// Six guides introduce the Messenger. They explain his friend request, how to join him in his room, and how to hide
// from friends.
TEST(MessengerTest, MessengerTutorialRunsToItsEnd) {
    Game game({}, "assets", {.seed = 1, .level = 8});
    game.EnterLobby(1);
    practice::Player& player = game.OnServer();
    // The guides are added to the server's record, and the game is told about them by the restart
    // below.
    auto& state = player.Change<pellavo::UserStateGetBeforeResponse>();
    for (const char* const guide : {"tooltip_lobby_quibb_request", "tooltip_quibb_request", "tooltip_quibb_joined",
             "tooltip_quibb_join_room", "tooltip_quibb_hide_location", "tooltip_quibb_invisible"})
        state.add_guides(guide);
    game.StartAgain();
    // Waits until the guide has settled, takes a picture, and checks which widget the guide lights
    // up. An empty text means that it lights up none.
    const auto look = [&](const char* name, const char* lit) {
        game.Pass(1.5);
        game.CheckScreen(name);
        EXPECT_EQ(LitByGuide(), lit);
    };
    game.WaitFor("guide.tooltip_lobby_quibb_request");
    look("messenger-asks", "Friends");
    game.Press("Friends");
    game.WaitFor("guide.tooltip_quibb_request");
    look("messenger-request", "Add");
    EXPECT_EQ(CompareWithScreen({{"Who/Name", "The Messenger"}, {"Face/Level/Number", "76"}}), "");
    game.Press("Add");
    game.WaitFor("guide.tooltip_quibb_joined");
    look("messenger-friend", "Chat");
    // The Messenger's message is still unread after a restart.
    game.StartAgain();
    game.WaitFor("guide.tooltip_quibb_joined");
    game.Pass(2);
    // The unread message must come from the server, since the restarted game knows nothing of the
    // chat before.
    EXPECT_EQ(Game::GetFeature<BuddyFeature>()->TryGetBuddy(practice::MessengerId)->UnreadCount, 1);
    game.Press("Chat");
    game.WaitFor("Hey Guest! Ball 76");
    look("messenger-writes", "");
    // If the chat covers the list, the next guide waits until it is closed.
    game.Pass(6);
    if (!game.Shows("guide.tooltip_quibb_join_room")) game.Press("Back");
    game.WaitFor("guide.tooltip_quibb_join_room");
    game.Press("Join");
    game.WaitUntil([] { return IsIn(StateId::Room); }, "the Messenger's room to open");
    game.WaitUntil([] { return Game::GetFeature<RoomLeaderBoardFeature>()->Data()->NoRankPlayers.Contains(42); },
        "the Messenger on the leaderboard");
    // Plays a whole round in the Messenger's room, to show that he doesn't disturb it and is still
    // there at its end.
    RoomPlayer round(game, 3);
    round.Buy(2);
    round.PlayRound();
    round.ClaimRewards();
    EXPECT_EQ(round.Faults(), "");
    EXPECT_TRUE(Game::GetFeature<RoomLeaderBoardFeature>()->Data()->NoRankPlayers.Contains(42));
    // The lobby shows another new guide first. The Messenger's next guide waits until the player returns from a room
    // again.
    state.add_guides("garage_lobby");
    // Adding the guide to the record doesn't tell the running game. The push carries the complete
    // list from the record, with the new guide in it.
    pellavo::PlayerStateChange news;
    *news.mutable_guides()->mutable_guides() = state.guides();
    player.Push(news);
    game.Pass(0.5);
    Game::GetFeature<RoomFeature>()->LeaveRoom();
    game.WaitFor("guide.garage_lobby");
    game.Press("GoOn");
    game.Pass(2);
    EXPECT_FALSE(game.Shows("guide.tooltip_quibb_hide_location"));
    // Enters a room and leaves it again, because the next guide waits for a return to the lobby.
    Game::GetFeature<RoomFeature>()->ForceJoinRoom(1);
    game.WaitFor("Buy 1");
    Game::GetFeature<RoomFeature>()->LeaveRoom();
    game.WaitFor("guide.tooltip_quibb_hide_location");
    look("messenger-switch", "HideRoom");
    EXPECT_EQ(CompareWithScreen({{"Who/Note", "ONLINE"}, {"FriendBox(Clone)/Join", ""}}), "")
        << "the Messenger has left the room";
    game.Press("GoOn");
    game.WaitFor("guide.tooltip_quibb_invisible");
    EXPECT_EQ(LitByGuide(), "Invisible");
    const auto isHere = [] { return Game::GetFeature<BuddyFeature>()->TryGetBuddy(practice::MessengerId)->IsOnline; };
    // He must be online up to here. Otherwise the check after the restart couldn't show that the
    // end of the tutorial has sent him away.
    EXPECT_TRUE(isHere());
    game.Press("GoOn");
    game.Pass(1);
    game.StartAgain();
    game.WaitFor("WorldTour");
    game.Pass(1);
    EXPECT_FALSE(isHere()) << "the Messenger must go offline after his tutorial";
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

// The Messenger's friend request arrived while the player was entering a room, so the guide in the lobby didn't point
// at it.
TEST(MessengerTest, MessengerStaysFriendWithoutLobbyGuide) {
    // Begins like the test above, but the player goes to a room before the guide in the lobby can
    // appear. The friendship must last even though this first step was skipped.
    Game game({}, "assets", {.seed = 1, .level = 8});
    game.EnterLobby(1);
    auto& state = game.OnServer().Change<pellavo::UserStateGetBeforeResponse>();
    for (const char* const guide : {"tooltip_lobby_quibb_request", "tooltip_quibb_request", "tooltip_quibb_joined"})
        state.add_guides(guide);
    game.StartAgain();
    const auto buddies = [] { return Game::GetFeature<BuddyFeature>(); };
    // Waits only until the request is in the inbox and then enters a room at once, so that the
    // lobby has no time for its guide.
    game.WaitUntil(
        [] { return !Game::GetFeature<InboxFeature>()->GetMessages("buddy", "").empty(); }, "the Messenger's request");
    Game::GetFeature<RoomFeature>()->ForceJoinRoom(1);
    game.WaitFor("Buy 1");
    game.Pass(5);
    Game::GetFeature<RoomFeature>()->LeaveRoom();
    game.WaitFor("WorldTour");
    game.Pass(2);
    EXPECT_FALSE(game.Shows("guide.tooltip_lobby_quibb_request"))
        << "the guide must not point at the request, or this test proves nothing";
    game.Press("Friends");
    game.WaitFor("guide.tooltip_quibb_request");
    game.Press("Add");
    game.WaitUntil(
        [&] { return buddies()->TryGetBuddy(practice::MessengerId) != nullptr; }, "the Messenger to become a friend");
    game.Pass(1);
    // The friendship must be known to the server and not just to the game, so look again after a
    // restart.
    game.StartAgain();
    game.WaitFor("WorldTour");
    game.Pass(2);
    EXPECT_TRUE(buddies()->TryGetBuddy(practice::MessengerId));
}

// The configuration can set the Messenger's ID and room. If it sets neither, he has the usual ones.
TEST(MessengerTest, MessengerIdAndRoomAreConfigurable) {
    constexpr int DiceCellar = 8, BalloonYard = 11;
    // The first two values go into the configuration, and the last two are what the game must use.
    // In the second case, 0 stands for a value that isn't set, and the usual id and room are
    // expected.
    const struct {
        int configuredId, configuredRoom, id, room;
    } cases[] = {{7600, DiceCellar, 7600, DiceCellar}, {0, 0, practice::MessengerId, BalloonYard}};
    for (const auto& [configuredId, configuredRoom, id, room] : cases) {
        Game game({}, "assets", {.seed = 1, .level = 40});
        game.EnterLobby(1);
        auto& state = game.OnServer().Change<pellavo::UserStateGetBeforeResponse>();
        for (const char* const guide :
            {"tooltip_quibb_request", "tooltip_quibb_joined", "tooltip_quibb_join_room", "tooltip_quibb_invisible"})
            state.add_guides(guide);
        game.StartAgain();
        // The configuration is handed out as const, so the test has to cast to change it. This
        // must come after the restart, so that the client in use gets the values, and before the
        // request, which already needs the id.
        auto& config =
            const_cast<QuibbBuddyConfig&>(*Client::BaseInstance()->GetConfigResolver()->GetConfig<QuibbBuddyConfig>());
        config.QuibbId = configuredId;
        config.RoomId = configuredRoom;
        game.WaitFor("guide.tooltip_quibb_request");
        game.Press("Add");
        game.WaitFor("guide.tooltip_quibb_joined");
        EXPECT_TRUE(Game::GetFeature<BuddyFeature>()->IsYourBuddy(id));
        game.Press("Chat");
        game.Pass(6);
        // On a small screen, the chat covers the list with the "Join" button and has to be closed
        // first. Where both are visible, there is nothing to close.
        if (!game.Shows("guide.tooltip_quibb_join_room")) game.Press("Back");
        game.Press("Join");
        game.WaitFor("Buy 1");
        EXPECT_EQ(Game::GetFeature<RoomFeature>()->Data()->RoomId, room);
        EXPECT_TRUE(Game::GetFeature<RoomLeaderBoardFeature>()->Data()->NoRankPlayers.Contains(id));

        // If a round begins while the list of friends is open, the player must confirm that they want to leave it for
        // the Messenger's room.
        const auto rooms = Game::GetFeature<RoomFeature>();
        // Leaves the Messenger's room, as his "Join" button is needed again below.
        rooms->ForceJoinRoom(1);
        game.WaitUntil([&] { return rooms->Data()->RoomId == 1 && IsIn(StateId::Room); }, "another room to open");
        // The list is opened after the card is bought and before the round begins, so the round
        // starts behind it.
        for (const char* const button : {"Buy 1", "Friends"}) game.Press(button);
        game.WaitUntil([&] { return rooms->CurrentRoomSubState() == RoomSubState::Game; }, "the round to begin");
        for (const char* const button : {"Join", "Stay"}) game.Press(button);
        game.Pass(2);
        // "Stay" must keep the player in room 1. The two seconds before leave time for a change
        // that shouldn't happen.
        EXPECT_EQ(rooms->Data()->RoomId, 1);
    }
}

TEST(MessengerTest, InvisiblePlayerSkipsMessengerTutorial) {
    Game game({}, "assets", {.seed = 1, .level = 8});
    game.EnterLobby(1);
    practice::Player& player = game.OnServer();
    auto& state = player.Change<pellavo::UserStateGetBeforeResponse>();
    // These two guides explain how to hide from friends. A player who is already invisible has no
    // use for them, so the tutorial must end without a single press.
    for (const char* const guide : {"tooltip_quibb_hide_location", "tooltip_quibb_invisible"}) state.add_guides(guide);
    state.mutable_base_info()->set_isinvisible(true);
    game.StartAgain();
    game.WaitFor("Invisible");
    const auto messenger = Game::GetFeature<QuibbBuddyFeature>();
    game.WaitUntil([&] { return !messenger->IsTutorialActive(); }, "the Messenger's tutorial to end");
}

// Friends are playing in a room that is still locked for the player. They must not send an invitation.
TEST(WhereaboutsTest, FriendsDoNotInviteToLockedRooms) {
    constexpr int IcicleWorks = 12, Belfry = 6;
    // Besides a level, the Belfry requires a set of souvenirs.
    for (const auto& [room, level] : {std::pair(IcicleWorks, 6), std::pair(Belfry, 44)}) {
        // For the first room, level 6 is too low. For the Belfry, level 44 isn't the obstacle, but
        // the player has no souvenirs. So the two cases cover two different reasons for a locked
        // room.
        Game game{{}, "assets", {.seed = 1, .bots = 8, .level = level}};
        game.EnterLobby();
        Guest ben(game.server, "Ben");
        // Ben needs a high level to enter the room. He plays there in place of the player, who
        // can't.
        practice::LiftToLevel(*game.server.FindPlayer(ben.Id()), 44);
        ben.Join(room);
        // Those who are in the locked room become friends of the player, as friends are the ones
        // who would invite.
        for (const int userId : game.server.Part<practice::Whereabouts>().RegularsIn(room))
            practice::Befriend(game.OnServer(), userId);
        // Nearly twelve minutes, in which friends have many chances to write.
        game.Pass(700);
        // An invitation would be a chat message, so there must not be any chat at all.
        EXPECT_TRUE(game.OnServer().Recall<practice::PrivateChats>().chats().empty()) << room;
    }
}

// Lets the regulars move about for a while and then goes through the rooms in the catalogue.
// Nobody may be in a room whose level is above their own.
TEST(WhereaboutsTest, RegularsOnlyEnterUnlockedRooms) {
    Game game{{}, "assets", {.seed = 6, .bots = 8, .level = 60}};
    game.EnterLobby();
    // Gives the regulars time to choose rooms. Right after the start, the rooms could still be
    // empty, and the loop would check nobody.
    game.Pass(400);
    for (const auto& room : practice::Catalogue().c_continent_room())
        for (const int userId : game.server.Part<practice::Whereabouts>().RegularsIn(room.id()))
            EXPECT_GE(practice::FindRegular(userId)->level(), room.unlock_level_id()) << room.name();
}

// The test begins on a Wednesday, when the Weekend Express isn't running.
TEST(WhereaboutsTest, NobodyPlaysInClosedSagaRooms) {
    // The room of the Weekend Express is followed by a second one, 60009, and both are checked
    // below. An hour is given in seconds here.
    constexpr int WeekendExpress = 60008, Hour = 3600;
    Game game{{}, "assets", {.seed = 1, .bots = 8, .level = 40}};
    game.EnterLobby();
    // Two hours pass in this test, so frames in which nothing happens are left out to save time.
    game.skipsIdleFrames = true;
    // 7200 seconds in steps of 60 make 120 checks. Looking once at the end could miss somebody who
    // came and left in between.
    for (int minute = 0; minute < 2 * Hour; minute += 60) {
        game.Pass(60);
        // Touch the screen: players who do nothing for a long time are disconnected.
        game.Swipe({5, 5}, 1);
        // ASSERT ends the test at the first minute in which somebody is found, and prints the
        // seconds that had passed.
        for (const int room : {WeekendExpress, WeekendExpress + 1})
            ASSERT_TRUE(game.server.Part<practice::Whereabouts>().RegularsIn(room).empty()) << minute;
    }
    // If the Weekend Express has just stopped running, a player who presses "Join" is told why they can't join.
    Game::GetFeature<FriendsFeature>()->JoinRoomInstance(WeekendExpress, {});
    game.WaitFor("DefaultSystemAlert");
    EXPECT_EQ(CompareWithScreen({{"Dialog/Title", "Not right now"},
                  {"Dialog/Message", "The Weekend Express is closed right now. Meet your friend in another room."}}),
        "");
}

}  // namespace
}  // namespace Engine
