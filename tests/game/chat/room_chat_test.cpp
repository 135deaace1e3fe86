// The chat and the leaderboard of a room.
#include "game/chat/room_chat_feature.h"
#include "game/chat/room_chat_view.h"
#include "game/player/user_state_feature.h"
#include "game/room/hud/leader_board_rows.h"
#include "game/round/room_feature.h"
#include "game/round/room_leader_board_feature.h"
#include "practice/features/friends.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rooms/rooms.h"
#include "protocol/cmdDataBuddyReport.pb.h"
#include "protocol/cmdDataChatMsg.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/image.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "stage/system/device.h"
#include "stage/widgets/input.h"
#include "stage/widgets/pointer.h"
#include "tests/game/game.h"
#include "tests/game/guest.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

// The expected result of checks that return a list of problems. Comparing with it prints the texts
// that were found when a check fails.
const std::vector<std::string> Nothing;

// Runs a game whose chat is driven from three sides: pushed server messages, taps and typed text,
// and direct calls to the views. Tests enter a room first, because `Chat` and the helpers that
// read lines need its view. Game time moves only through calls such as `Pass` and `WaitFor`, so a
// test must let some pass before it reads the result of an action.
class RoomChatTest : public testing::Test {
protected:
    // `prepare` goes straight to the constructor of the game, because `_game` is already built
    // when the constructor body of a derived fixture runs.
    explicit RoomChatTest(std::function<void(Game&)> prepare = {}) : _game(std::move(prepare)) {}

    // The bots are set before the player enters. With 0 bots, a test can rely on exact lines and
    // counts; with 8, tests wait for a greeting to the guest.
    void EnterRoom(int bots) {
        _game.server.Part<practice::Rooms>().bots = bots;
        _game.EnterLobby();
        _game.Press("Play");
        _game.WaitFor("Buy 1");
        _game.Pass(0.5);
    }
    // Enters the room while Ann writes this many lines, numbered from 1.
    void EnterRoomAfterMessages(int lines) {
        // The first visit is only there to be left again. The lines are pushed after the second
        // "Play" and before the room is ready, so they arrive while it opens.
        EnterRoom(0);
        _game.Press("Leave");
        _game.WaitFor("WorldTour");
        _game.Press("Play");
        for (int i = 1; i <= lines; ++i) Push(200, "Ann", std::to_string(i));
        _game.WaitFor("Buy 1");
        _game.Pass(1);
    }
    // Looks up the view at each call, so the result is right after a change of room too. It must
    // not be called outside a room, because the result of the search is dereferenced.
    static RoomChatView& Chat() { return *stage::Get<stage::Scene>().Root().FindInChildren<RoomChatView>(); }
    // Returns the visible lines, from top to bottom.
    static std::vector<std::string> Lines() {
        // Lines that a filter or a block has hidden still exist as inactive objects, so they are
        // skipped here. An entry has the form "Ann: 41".
        std::vector<std::string> lines;
        for (const auto* const view : Chat().MassageContent()->GetObject().FindAllInChildren<RoomChatMessageView>())
            if (view->GetObject().IsActive())
                lines.push_back(view->GetObject().Descendant("Words")->Find<stage::Text>()->VisibleText());
        return lines;
    }
    // Returns the colour of the dot beside the latest line that contains these words.
    static stage::Color ColorOf(const std::string& words) {
        // Later matches overwrite earlier ones, which leaves the latest line. Hidden lines count
        // too, unlike in `Lines`. If nothing matches, the result is a default colour.
        stage::Color color;
        for (const auto* const view : Chat().MassageContent()->GetObject().FindAllInChildren<RoomChatMessageView>())
            if (view->GetObject().Descendant("Words")->Find<stage::Text>()->VisibleText().find(words) != words.npos)
                color = view->GetObject().Descendant("Dot")->Find<stage::Image>()->GetColor();
        return color;
    }
    // Returns the image that the latest animated emoji shows now, such as "dance2". Empty if there is none.
    static std::string MovingPicture() {
        // The path of the picture in the list of widgets. What follows it is the name of the
        // image: "Message(Clone)/Bubble/Gif dance2" gives "dance2".
        const std::string place = "Message(Clone)/Bubble/Gif ";
        std::string picture;
        for (const std::string& line : ReadWidgets(stage::Get<stage::Scene>().Root()))
            if (line.starts_with(place)) picture = line.substr(place.size());
        return picture;
    }
    // Looks at visible lines only, and matches the name as well as the text, so "Guest" finds
    // lines by the guest and lines that mention the guest.
    static bool HasLine(const std::string& part) {
        return std::ranges::any_of(Lines(), [&](const std::string& line) { return line.find(part) != line.npos; });
    }
    // Checks all screen sizes, and returns the texts that don't fit. Ignores the texts on the buttons that buy cards.
    std::vector<std::string> FindOverflowingTexts(const std::string& picture) {
        std::vector<std::string> texts = _game.CheckAllSizes(picture);
        std::erase_if(texts, [](const std::string& text) { return text.find(" card") != text.npos; });
        return texts;
    }
    // Sends the message as the server would, with any ID and name; no such player has to be in the
    // room. The level and the picture are fixed, and the test of the player menu expects to find
    // them there.
    void Push(int userId, const std::string& name, const std::string& text) {
        pellavo::ChatMsg message;
        message.set_user_id(userId);
        message.set_username(name);
        message.set_msg(text);
        message.set_profilepictureid("ball_crown");
        message.set_level(7);
        _game.OnServer().Push(message);
    }
    // Gives the line time to appear. Use `Push` alone if several messages must arrive together.
    void ReceiveMessage(int userId, const std::string& name, const std::string& text) {
        Push(userId, name, text);
        _game.Pass(0.2);
    }

    Game _game;
};

// Follows the chat through three widths: doubled by the button, back to usual by a second press,
// and back to usual on its own when a round begins.
TEST_F(RoomChatTest, WidenButtonDoublesChatWidth) {
    EnterRoom(8);
    _game.WaitUntil([] { return HasLine("Guest"); }, "a greeting in the chat");
    const auto width = [] { return Chat().GetRect()->Width(); };
    const float usual = width();
    _game.Press("Widen");
    // Taps where the button was before the chat grew. Players who tap twice by mistake must not
    // undo the first tap.
    _game.TapSamePlaceAgain();
    _game.Pass(0.5);
    EXPECT_NEAR(width(), 2 * usual, 1) << "the second tap must not narrow the chat again";
    // Both rectangles are compared in the space of the countdown, where y grows upwards. The top
    // of the chat must lie below the lower edge of the countdown.
    const stage::RectTransform& countdown = *stage::Get<stage::Scene>().Find("Marquee")->GetRect();
    EXPECT_LT(Chat().GetRect()->BoundsIn(countdown).Max().y, countdown.LocalRect().y)
        << "the wide chat covers the countdown";
    EXPECT_EQ(FindOverflowingTexts("room-chat-wide"), Nothing);
    // An empty picture name means that the widget must not be shown, and an empty result means
    // that the screen matches.
    EXPECT_EQ(CompareWithScreen({{"Widen/Less", "chat/narrower"}, {"Widen/More", ""}}), "");
    _game.Press("Widen");
    _game.Pass(0.5);
    EXPECT_NEAR(width(), usual, 1);
    EXPECT_EQ(CompareWithScreen({{"Widen/More", "chat/wider"}, {"Widen/Less", ""}}), "");
    // The cards are bought first, so that the round can begin while the chat is wide.
    _game.Press("Buy 4");
    _game.Press("Widen");
    _game.WaitFor("Bingo 4");
    EXPECT_NEAR(width(), usual, 1) << "the wide chat must not cover the cards";
}

// Opens and closes the large chat in portrait format in between, so that the change back to
// landscape has to restore the small chat with its background.
TEST_F(RoomChatTest, WideChatKeepsItsBackgroundAfterRotation) {
    EnterRoom(0);
    const float usual = Chat().GetRect()->Width();
    _game.Press("Widen");
    auto& surface = stage::Get<stage::Surface>();
    const int width = surface.Width(), height = surface.Height();
    surface.Resize(1080, 2400);
    _game.Pass(0.5);
    stage::Get<stage::Pointers>().Click(*Chat().GetObject().Descendant("Field"));
    _game.Pass(0.5);
    _game.PressKey(stage::Key::Escape);
    surface.Resize(width, height);
    _game.Pass(0.5);
    // Measures the width instead of assuming that the chat is still wide; the background must
    // agree with either outcome. The limit lies between both widths: if the usual width is 300,
    // the wide one is 600 and the limit is 450.
    const bool isWide = Chat().GetRect()->Width() > 1.5f * usual;
    EXPECT_EQ(stage::Get<stage::Scene>().Find("WidePaper")->IsActive(), isWide);
}

TEST_F(RoomChatTest, DoubleTapOnHideButtonShowsHiddenChat) {
    EnterRoom(0);
    // One press hides the chat. The state must then survive leaving the room and entering one
    // again.
    _game.Press("Cover");
    for (const char* const button : {"Leave", "Play"}) _game.Press(button);
    _game.WaitFor("Buy 1");
    _game.Pass(0.5);
    EXPECT_TRUE(_game.Shows("The chat is hidden")) << "the chat must stay hidden in the next room";
    // The chat is hidden at this point. If each press simply switched the state, the second would
    // hide it again, but a double tap must leave it visible.
    for (int tap = 0; tap < 2; ++tap) _game.Press("Cover");
    EXPECT_FALSE(_game.Shows("The chat is hidden"));
}

TEST_F(RoomChatTest, HasNoEmojiButtonWithoutEmojisAndGifs) {
    _game.EnterLobby();
    const auto configs = Client::BaseInstance()->GetConfigResolver();
    // Changes a copy and hands it back, before the room and its chat are opened.
    BingoChatConfig config = *configs->GetConfig<BingoChatConfig>();
    // Changes the settings of each platform, so the result doesn't depend on the one that the test
    // runs as.
    for (ChatPlatformParams* const platform : {&config.WebParameters, &config.AndroidParameters, &config.IosParameters})
        platform->EnableEmojis = platform->EnableGifs = false;
    configs->SetConfig(config);
    _game.Press("Play");
    _game.WaitFor("Buy 1");
    _game.Press("Field");
    _game.WaitFor("Send");
    EXPECT_FALSE(_game.Shows("Emojis"));
}

// Walks through the large chat in one session: writing, the menu of a player, the three kinds of
// emoji pages, and closing. The steps build on each other: the page of latest emojis, for example,
// is checked after the joker has been sent.
TEST_F(RoomChatTest, PlayerIsGreetedAndCanSendEmojis) {
    EnterRoom(8);
    // Waits for a line from another player, so that the layout checks see a filled chat and the
    // menu can be opened below.
    _game.WaitUntil([] { return HasLine("Guest"); }, "a greeting in the chat");
    EXPECT_EQ(FindOverflowingTexts("room-chat"), Nothing);
    EXPECT_EQ(CompareWithScreen({{"Where", "The Harbour Light"}}), "");
    stage::Get<stage::Pointers>().Click(*Chat().GetObject().Descendant("Field"));
    _game.Pass(0.5);
    ASSERT_TRUE(Chat().FullScreenChat()->IsShown());
    // The tag is never closed. It must appear as typed and must not make the rest of the line
    // bold.
    stage::Get<stage::Input>().FeedText("evening <b>all");
    _game.Pass(0.1);
    _game.Press("Send");
    _game.WaitUntil([] { return HasLine("Guest: evening <b>all"); }, "the sent message to appear");
    EXPECT_EQ(FindOverflowingTexts("room-writing"), Nothing);
    // Tap the oldest line, which the large chat shows last. It is from another player: the player's own lines don't
    // open the menu.
    stage::Object& menu = Chat().PlayerMenuView()->GetObject();
    const auto lines = Chat().FullScreenChat()->ContentRect()->GetObject().FindAllInChildren<RoomChatMessageView>();
    const stage::RectTransform& face = *lines.back()->GetObject().Descendant("Dot")->GetRect();
    // Touches are given in screen coordinates, so the centre of the dot is converted from its own
    // space to the world and then to the screen.
    const stage::Vector2 place = stage::Camera::WorldToScreen(face.PointToWorld(face.LocalRect().Center()));
    // No game time passes between the two events, so this is the shortest possible tap.
    stage::Get<stage::Input>().FeedTouch(1, stage::TouchPhase::Began, place);
    stage::Get<stage::Input>().FeedTouch(1, stage::TouchPhase::Ended, place);
    _game.Pass(0.1);
    EXPECT_TRUE(menu.IsActive());
    _game.PressKey(stage::Key::Escape);
    EXPECT_FALSE(menu.IsActive());
    ASSERT_TRUE(Chat().FullScreenChat()->IsShown()) << "the back key must close only the menu";
    _game.Press("Emojis");
    _game.Pass(0.2);
    EXPECT_EQ(FindOverflowingTexts("room-emojis"), Nothing);
    _game.Press("ThingsTab");
    _game.Press("joker");
    _game.Press("Send");
    // An emoji has no letters. In the visible text it appears as U+FFFC, the character that stands
    // for an embedded object.
    _game.WaitUntil([] { return HasLine("Guest: \uFFFC"); }, "the joker emoji");
    _game.Press("Emojis");
    _game.Press("LatestTab");
    // Checks whether the picture is active in the panel. Pictures that are not offered still
    // exist, but are inactive.
    const auto isOffered = [](const char* emoji) {
        return Chat().EmojiPanelView()->GetObject().Descendant("Pictures")->Child(emoji)->IsActive();
    };
    EXPECT_TRUE(isOffered("joker"));
    EXPECT_FALSE(isOffered("smile"));
    _game.Press("MovingTab");
    _game.Press("dance");
    // An animated emoji is sent at once, without "Send". Its line has no text after the name,
    // because the picture is a separate widget, which `MovingPicture` reads.
    _game.WaitUntil([] { return Lines().back() == "Guest: "; }, "the animated emoji");
    // Only the name is compared, because the number after it changes while the emoji moves:
    // "dance2" becomes "dance".
    EXPECT_EQ(MovingPicture().substr(0, 5), "dance");
    EXPECT_FALSE(Chat().EmojiPanelView()->GetObject().Descendant("Choice")->IsActive());
    _game.Pass(0.5);
    _game.Press("Emojis");
    _game.Press("LatestTab");
    EXPECT_TRUE(_game.Shows("joker"));
    // The animated emoji was used last, but the page of latest emojis lists only the still ones.
    EXPECT_FALSE(_game.Shows("dance"));
    _game.Pass(0.5);
    _game.Press("Emojis");
    EXPECT_FALSE(_game.Shows("LatestTab")) << "the same button must close the panel";
    _game.Press("Close");
    EXPECT_FALSE(Chat().FullScreenChat()->IsShown());
    _game.Press("RanksTab");
    _game.Pass(0.5);
    EXPECT_EQ(FindOverflowingTexts("room-ranks"), Nothing);
    EXPECT_EQ(_game.TakeErrors(), Nothing);
}

// The first page of the emojis offers those that the player has used most, also in the next room.
TEST_F(RoomChatTest, MostUsedEmojisAreOffered) {
    // Has to be called again in the next room, because the large chat starts closed there.
    const auto open = [this] {
        _game.WaitFor("Buy 1");
        _game.Pass(0.5);
        stage::Get<stage::Pointers>().Click(*Chat().GetObject().Descendant("Field"));
        _game.Pass(0.5);
        _game.Press("Emojis");
    };
    // Switches to the page first, so a test must open another page before it presses further
    // emojis.
    const auto isOffered = [this](const char* emoji) {
        _game.Press("LatestTab");
        return Chat().EmojiPanelView()->GetObject().Descendant("Pictures")->Child(emoji)->IsActive();
    };
    EnterRoom(0);
    open();
    _game.Press("ThingsTab");
    _game.Press("joker");
    // Choosing the emoji is enough to count as a use; nothing has been sent yet.
    EXPECT_TRUE(isOffered("joker"));
    // The page has room for twelve.
    _game.Press("WordsTab");
    // Each of the twelve words is pressed twice and the joker was pressed once. Twelve emojis with
    // two uses fill the page, so the joker with one use drops out.
    for (const char* const word :
        {"hi", "bye", "yes", "no", "wow", "thanks", "nice", "luck", "go", "soon", "close", "bingo"})
        for (int press = 0; press < 2; ++press) _game.Press(word);
    EXPECT_TRUE(isOffered("yes"));
    EXPECT_FALSE(isOffered("joker")) << "it was used less than all others";
    _game.Press("Close");
    _game.Press("Leave");
    _game.Press("Play");
    open();
    EXPECT_TRUE(isOffered("yes"));
}

TEST_F(RoomChatTest, WritingWorksOnPortraitPhones) {
    EnterRoom(8);
    // The screen is turned after the player has entered, so the room must also adapt its layout
    // while it is open.
    stage::Get<stage::Surface>().Resize(1080, 2400);
    _game.WaitUntil([] { return HasLine("Guest"); }, "a greeting in the chat");
    _game.Pass(0.5);
    stage::Get<stage::Pointers>().Click(*Chat().GetObject().Descendant("Field"));
    _game.Pass(0.5);
    ASSERT_TRUE(Chat().FullScreenChat()->IsShown());
    stage::Get<stage::Input>().FeedText("good evening");
    _game.Pass(0.1);
    _game.Press("Emojis");
    _game.Pass(0.2);
    if (std::getenv("PICTURES")) _game.TakePicture("room-writing-upright");
    // The emoji is added to the typed text. The check below looks for a part of the line, so it
    // matches with the emoji behind it.
    _game.Press("smile");
    _game.Press("Send");
    _game.WaitUntil([] { return HasLine("Guest: good evening"); }, "the sent message to appear");
    EXPECT_FALSE(Chat().EmojiPanelView()->GetObject().Descendant("Choice")->IsActive())
        << "the emoji panel must close after sending";
    // The large chat begins with the latest message. The menu for its author must open beside it.
    ReceiveMessage(200, "Ann", "Hello!");
    // The first line in the list is the newest here.
    const auto* const latest =
        Chat().FullScreenChat()->ContentRect()->GetObject().FindInChildren<RoomChatMessageView>();
    stage::Get<stage::Pointers>().Click(latest->GetObject());
    _game.Pass(0.3);
    const stage::RectTransform& menu = *Chat().PlayerMenuView()->GetRect();
    const stage::Rect line = latest->GetRect()->BoundsIn(menu);
    // Two ranges overlap if each one ends after the other begins. A line from 100 to 140 overlaps
    // a menu from 120 to 300, but a line from 60 to 110 does not.
    EXPECT_TRUE(line.Max().y > menu.LocalRect().y && line.y < menu.LocalRect().Max().y);
    _game.PressKey(stage::Key::Escape);
    _game.Press("Close");
    EXPECT_EQ(_game.TakeErrors(), Nothing);
}

// Repeats the setup of the room tests on a pretended desktop device, where the large chat opens at
// the clicked field, and the keyboard sends and closes.
class DesktopChatTest : public RoomChatTest {
protected:
    // The device is changed in `prepare`, because the game has already been constructed when this
    // body runs.
    DesktopChatTest() : RoomChatTest([](Game&) { stage::Get<stage::Device>().Pretend(24, false); }) {}

    // Works for the small and the large chat, since both have a field of this name.
    static stage::RectTransform& Field(const BaseView<>& chat) {
        return *chat.GetObject().Descendant("Field")->GetRect();
    }
};

// Checks that the large chat feels like the small one growing in place: the field stays where it
// was clicked, and unsent text moves between the two.
TEST_F(DesktopChatTest, LargeChatOpensWherePlayerClicked) {
    EnterRoom(0);
    // Enough lines to make the list longer than its window; otherwise the scroll position checked
    // below would say nothing.
    for (int line = 1; line <= 40; ++line) Push(200, "Ann", std::to_string(line));
    const auto write = [&] {
        _game.Press(Field(Chat()).GetObject());
        _game.Pass(0.5);
    };
    write();
    // The view is reused when the chat is opened again, so this reference serves for the whole
    // test.
    const MobileChatView& large = *Chat().FullScreenChat();
    ASSERT_TRUE(large.IsShown());
    EXPECT_EQ(FindOverflowingTexts("room-writing-desktop"), Nothing);
    const stage::RectTransform& screen = *large.GetRect();
    // Both fields are measured in the space of the large chat. Their centres may differ by 24
    // units at most.
    EXPECT_NEAR(Field(large).BoundsIn(screen).Center().y, Field(Chat()).BoundsIn(screen).Center().y, 24);

    stage::Get<stage::Input>().FeedText("Good evening");
    _game.PressKey(stage::Key::Escape);
    EXPECT_FALSE(large.IsShown());
    // The key is used up by the large chat. It must not also leave the room.
    EXPECT_TRUE(IsIn(StateId::Room));
    EXPECT_TRUE(_game.Shows("Good evening")) << "the unsent text must stay in the field";
    write();
    _game.PressKey(stage::Key::Return);
    EXPECT_TRUE(HasLine("Guest: Good evening"));
    // Position 0 is the lower end of the list. In this layout the newest message is at the bottom,
    // unlike on phones, where the large chat begins with it.
    EXPECT_NEAR(large.Scroll()->NormalizedPosition().y, 0, 0.01f) << "the newest message must be above the field";

    stage::Get<stage::Input>().FeedText("Or not");
    _game.PressKey(stage::Key::Escape);
    EXPECT_TRUE(_game.Shows("Or not"));
    // The first press covers the chat and the second uncovers it, so the field is visible again
    // when its text is checked.
    for (int press = 0; press < 2; ++press) _game.Press("Cover");
    EXPECT_FALSE(_game.Shows("Or not")) << "covering the chat clears the field";
}

// The player clicks the input field of the wide chat with the mouse, and writes a message.
TEST_F(DesktopChatTest, WritingWorksInWideChat) {
    EnterRoom(0);
    for (int line = 1; line <= 40; ++line) Push(200, "Ann", std::to_string(line));
    _game.Press("Widen");
    _game.Pass(0.5);
    auto& input = stage::Get<stage::Input>();
    const stage::RectTransform& field = Field(Chat());
    // A mouse has a position before it is pressed, so the pointer is moved to the centre of the
    // field first. This goes through the real input path instead of pressing the widget directly.
    input.FeedMouseMove(stage::Camera::WorldToScreen(field.PointToWorld(field.LocalRect().Center())));
    // Press and release lie 0.2 seconds apart, so the game sees the button held down for some
    // frames.
    for (const bool isDown : {true, false}) {
        input.FeedMouseButton(stage::MouseButton::Left, isDown);
        _game.Pass(0.2);
    }
    input.FeedText("Good evening");
    _game.Pass(0.1);
    // Scrolls to the oldest loaded line, so that sending has to move the list.
    Chat().RefreshView()->Scroll()->SetVerticalPosition(1);
    _game.Press("Send");
    _game.WaitUntil([] { return HasLine("Guest: Good evening"); }, "the sent message to appear");
    _game.Pass(0.5);
    EXPECT_TRUE(Chat().IsAtBottom()) << "players must see their own message, even if they were reading older ones";
}

TEST_F(DesktopChatTest, BingoButtonsStayVisibleWhilePlayerWrites) {
    EnterRoom(0);
    _game.Press("Buy 2");
    _game.WaitFor("Bingo 2");
    _game.Pass(1);
    // Three portrait sizes with different proportions, from narrow phones to tablets. The round
    // keeps running while the screen changes.
    for (const auto& [width, height] : {std::pair(1080, 2400), {1080, 1920}, {1536, 2048}}) {
        stage::Get<stage::Surface>().Resize(width, height);
        _game.Pass(0.2);
        _game.Press("ChatTab");
        _game.Press(Field(Chat()).GetObject());
        // The emoji panel takes further space from the cards, so this is the tightest layout while
        // writing.
        _game.Press("Emojis");
        _game.Pass(0.2);
        // `CanPress` is stricter than a check for visibility: a button that another widget covers
        // fails too. The message names the height, because two of the sizes have the same width.
        for (const char* const button : {"Bingo 1", "Bingo 2"})
            EXPECT_TRUE(_game.CanPress(*stage::Get<stage::Scene>().Find(button))) << button << " at " << height;
        _game.Press("Close");
        _game.Pass(0.2);
    }
}

TEST_F(RoomChatTest, RoundStartClosesLargeChat) {
    EnterRoom(0);
    // Provides a line by another player, whose menu can be opened before the round begins.
    ReceiveMessage(200, "Ann", "Good luck!");
    // Buys before the chat is opened. The round then starts while both the large chat and the menu
    // are on screen.
    _game.Press("Buy 4");
    stage::Get<stage::Pointers>().Click(*Chat().GetObject().Descendant("Field"));
    _game.Pass(0.5);
    ASSERT_TRUE(Chat().FullScreenChat()->IsShown());
    stage::Get<stage::Pointers>().Click(
        Chat().FullScreenChat()->ContentRect()->GetObject().FindInChildren<RoomChatMessageView>()->GetObject());
    _game.Pass(0.1);
    ASSERT_TRUE(Chat().PlayerMenuView()->GetObject().IsActive());
    _game.WaitFor("Bingo 4");
    EXPECT_FALSE(Chat().FullScreenChat()->IsShown());
    EXPECT_FALSE(Chat().PlayerMenuView()->GetObject().IsActive());

    // Ends the round early, so the test needn't play it.
    Game::GetFeature<RoomFeature>()->SkipRound();
    _game.WaitFor("ClaimButton");
    // Called again and again while waiting. Each call presses whichever of the two buttons is
    // there, because they may appear one after the other.
    const auto isBack = [this] {
        for (const char* const button : {"ClaimButton", "Ok"}) _game.TryPress(button);
        return _game.Shows("Buy 4");
    };
    _game.WaitUntil(isBack, "the room to open again");
    EXPECT_TRUE(HasLine("Good luck!")) << "the chat must stay after the round";
}

TEST_F(RoomChatTest, MarkupInChatIsShownAsText) {
    EnterRoom(0);
    // Each row gives a name, a text and the expected line. Each line break character becomes a
    // space, so "\r\n" leaves two. Guest names keep five characters at the front and four at the
    // end: "Guest123456789" becomes "Guest..6789". Other names are cut after twelve characters,
    // which leaves "Bartholomew " with its space. "gif:" counts only at the beginning and with a
    // known name, and only known emojis become pictures.
    constexpr struct {
        const char *name, *text, *shown;
    } Cases[] = {
        {"<b>Ann</b>", "hello", "<b>Ann</b>: hello"},
        {"A\nB", "two\r\nlines", "A B: two  lines"},
        {"Bob", "</color><size=900>big", "Bob: </color><size=900>big"},
        {"Bob", "<sprite=theme:coin> http://x.y/z", "Bob: <sprite=theme:coin> http://x.y/z"},
        {"Bob", "<sprite=smile>", "Bob: \uFFFC"},
        {"Guest123456789", "I", "Guest..6789: I"},
        {"Bartholomew the Great", "I", "Bartholomew : I"},
        {"Bob", "gif:hooray", "Bob: "},
        {"Bob", "gif:unknown", "Bob: gif:unknown"},
        {"Bob", "hooray gif:", "Bob: hooray gif:"},
        // The Hebrew name and the text are laid out separately. Otherwise, the question mark would not be at the end of
        // the question.
        {"אבי", "ב-London?", "\u2068אבי\u2069: \u2068ב-London?\u2069"},
    };
    for (const auto& [name, text, shown] : Cases) {
        ReceiveMessage(200, name, text);
        ASSERT_FALSE(Lines().empty());
        // The messages pile up in one chat, so only the last line belongs to this case.
        EXPECT_EQ(Lines().back(), shown);
    }
    EXPECT_EQ(_game.TakeErrors(), Nothing);
}

TEST_F(RoomChatTest, UnsupportedSymbolsAreRemovedFromMessages) {
    EnterRoom(0);
    stage::Get<stage::Pointers>().Click(*Chat().GetObject().Descendant("Field"));
    _game.Pass(0.5);
    // Mixes symbols that can be shown with some that can't. The "!" at the end shows that the text
    // after a removed symbol is kept.
    stage::Get<stage::Input>().FeedText("a→b≤c−5€ e\u0301 ที่ हूँ^©☺\uFE0F😀\U00010400!");
    _game.Pass(0.1);
    _game.Press("Send");
    _game.WaitUntil([] { return HasLine("Guest: "); }, "the sent message to appear");
    // The accent, the Thai and the Hindi signs consist of several code points and must stay whole.
    // Of the symbols, "^", "©", the two faces with their variation selector, and the letter beyond
    // U+FFFF disappear.
    EXPECT_EQ(Lines().back(), "Guest: a→b≤c−5€ e\u0301 ที่ हूँ!");
    // The player's own lines and those of others have different bubbles. The second one can appear
    // only after Ann has written.
    EXPECT_EQ(CompareWithScreen({{"Bubble/Own", "page"}, {"Bubble/Others", ""}}), "");
    ReceiveMessage(200, "Ann", "Hello!");
    EXPECT_EQ(CompareWithScreen({{"Bubble/Own", "page"}, {"Bubble/Others", "page"}}), "");
}

// Pulls at the end with the oldest lines, first in the small chat and then in the large one. The
// lines run in opposite directions there, so the new ones are added at the top of one and at the
// bottom of the other.
TEST_F(RoomChatTest, LoadingOlderMessagesKeepsScrollPosition) {
    EnterRoomAfterMessages(50);
    const auto pull = [&](const UIRefreshView& refresh, bool isOldestFirst) {
        stage::ScrollView& list = *refresh.Scroll();
        const stage::RectTransform& window = list.Viewport();
        // Collects the lines anew at each call, because the list grows during the pull.
        const auto lines = [&] { return list.Content()->GetObject().FindAllInChildren<RoomChatMessageView>(); };
        const std::size_t count = lines().size();
        // Refers to the line that is the oldest before the pull. Afterwards it has older lines
        // beside it, but the player must still see it in the same place.
        const stage::RectTransform& oldest = *(isOldestFirst ? lines().front() : lines().back())->GetRect();
        // Scrolls to the end that holds the oldest line: 1 is the top, 0 is the bottom.
        list.SetVerticalPosition(isOldestFirst ? 1 : 0);
        _game.Pass(0.1);
        const float place = oldest.BoundsIn(window).y;
        // Checks each frame after the lines have arrived, so that a short jump is noticed even if
        // the list returns to its place later.
        _game.afterFrame = [&] {
            if (lines().size() == count) return;
            // Three line heights leave room for the swipe itself. A list that lost its place would
            // jump by about fifteen.
            EXPECT_NEAR(oldest.BoundsIn(window).y, place, 3 * oldest.Height()) << "of " << lines().size() << " lines";
        };
        _game.Swipe(
            stage::Camera::WorldToScreen(window.PointToWorld(window.LocalRect().Center())), isOldestFirst ? -400 : 400);
        _game.Pass(2);
        // One pull loads fifteen lines.
        EXPECT_EQ(lines().size(), count + 15);
        // The callback refers to local variables of this lambda, so it must be removed before they
        // go out of scope.
        _game.afterFrame = {};
    };
    pull(*Chat().RefreshView(), true);
    stage::Get<stage::Pointers>().Click(*Chat().GetObject().Descendant("Field"));
    _game.Pass(0.5);
    pull(*Chat().RefreshFullscreenView(), false);
}

TEST_F(RoomChatTest, OlderMessagesLoadOnRefresh) {
    EnterRoomAfterMessages(40);
    ASSERT_GE(Lines().size(), 15u);
    EXPECT_TRUE(Chat().IsAtBottom()) << "the player must see the newest message first";
    // Checks that the numbers rise by one without gaps or repeats and end at 40. The five
    // characters of "Ann: " are skipped, so "Ann: 26" gives 26. The first line may have any
    // number, because older ones may not be loaded yet. An empty list fails, as `last` is still 0.
    const auto isInOrder = [] {
        int last = 0;
        for (const std::string& line : Lines()) {
            const int number = std::stoi(line.substr(5));
            if (last != 0 && number != last + 1) return false;
            last = number;
        }
        return last == 40;
    };
    EXPECT_TRUE(isInOrder()) << testing::PrintToString(Lines());
    // With at least 15 lines at first and 15 more for each pull, two pulls reach all 40. The third
    // finds nothing older and must not add any line twice.
    for (int pull = 0; pull < 3; ++pull) {
        Chat().RefreshView()->OnRefresh.Raise();
        _game.Pass(1);
        EXPECT_TRUE(isInOrder());
    }
    EXPECT_EQ(Lines().size(), 40u);

    // New lines don't scroll the list while the player is reading old ones.
    Chat().ScrollRect()->SetVerticalPosition(1);
    ReceiveMessage(200, "Ann", "41");
    EXPECT_FALSE(Chat().IsAtBottom());
    Chat().ScrollToBottom();
    ReceiveMessage(200, "Ann", "42");
    EXPECT_TRUE(Chat().IsAtBottom());
    // Both arrive without a frame between them. The first makes the list longer, so the second
    // could wrongly take it for scrolled up.
    for (const char* const line : {"43", "44"}) Push(200, "Ann", line);
    _game.Pass(0.2);
    EXPECT_TRUE(Chat().IsAtBottom()) << "two messages at once must scroll to the bottom, too";

    // An animated emoji continues to move when the player returns to it.
    ReceiveMessage(200, "Ann", "gif:sleepy");
    // Scrolls away from the emoji and back to it.
    for (const float place : {1.f, 0.f}) {
        Chat().ScrollRect()->SetVerticalPosition(place);
        _game.Pass(0.2);
    }
    // The picture must have changed 0.2 seconds later; an animation that stopped while it was out
    // of sight would show the same one.
    const std::string picture = MovingPicture();
    _game.Pass(0.2);
    EXPECT_NE(MovingPicture(), picture);

    // New lines don't scroll the large chat either, which shows the newest line first.
    stage::Get<stage::Pointers>().Click(*Chat().GetObject().Descendant("Field"));
    _game.Pass(0.5);
    stage::ScrollView& large = *Chat().FullScreenChat()->Scroll();
    const auto lines = large.Content()->GetObject().FindAllInChildren<RoomChatMessageView>();
    // The last line is the oldest in this chat. Its distance from the window shows whether the
    // visible part has moved.
    const auto placeOfOldLine = [&] { return lines.back()->GetRect()->BoundsIn(large.Viewport()).y; };
    // Between both ends, so that a movement in either direction would be noticed.
    large.SetVerticalPosition(0.2f);
    const float place = placeOfOldLine();
    ReceiveMessage(200, "Ann", "45");
    EXPECT_NEAR(placeOfOldLine(), place, 1);
    // The user ID makes this the player's own message, not the name. The newest line is at the top
    // here, so the list must go to 1.
    ReceiveMessage(Game::GetFeature<UserStateFeature>()->GetUserId(), "Guest", "What did I miss?");
    EXPECT_NEAR(large.NormalizedPosition().y, 1, 0.01f) << "the player's own message must scroll into view";
}

TEST_F(RoomChatTest, ChatShowsLatest200MessagesAndLoadsOthers) {
    EnterRoom(0);
    // The newest 200 of 1000 lines begin with 801, because 1000 - 200 + 1 = 801.
    for (int i = 1; i <= 1000; ++i) Push(200, "Ann", std::to_string(i));
    _game.Pass(2);
    const std::vector<std::string> lines = Lines();
    ASSERT_EQ(lines.size(), 200u);
    EXPECT_EQ(lines.front(), "Ann: 801");
    EXPECT_EQ(lines.back(), "Ann: 1000");
    EXPECT_TRUE(Chat().IsAtBottom());
    // Turning the screen changes the height of the window and of the lines, so a scroll position
    // that was the bottom before may not be it afterwards.
    for (const auto& [width, height] : {std::pair{1080, 2400}, std::pair{2400, 1080}}) {
        stage::Get<stage::Surface>().Resize(width, height);
        _game.Pass(0.5);
        EXPECT_TRUE(Chat().IsAtBottom()) << "the chat must stay at the bottom on a screen of width " << width;
    }
    // No time passes between the request for older lines and the new message, so the message
    // arrives while the request is under way.
    Chat().RefreshView()->OnRefresh.Raise();
    Push(Game::GetFeature<UserStateFeature>()->GetUserId(), "Guest", "What did I miss?");
    _game.Pass(1);
    // Fifteen older lines are added to the 200, so the list must run from 786 (801 - 15) to 1000,
    // which is at index 214. The player's own line comes after them.
    for (int i = 0; i < 215; ++i)
        ASSERT_EQ(Lines()[i], "Ann: " + std::to_string(786 + i))
            << "a new message must not leave a gap between older ones";
    EXPECT_TRUE(Chat().IsAtBottom()) << "players must see what they have written";
}

TEST_F(RoomChatTest, MessagesDoNotFollowIntoNextRoom) {
    EnterRoom(0);
    ReceiveMessage(200, "Ann", "1");
    practice::LiftToLevel(_game.OnServer(), 5);
    // Moves straight from one room to the other without passing the lobby.
    Game::GetFeature<RoomFeature>()->ForceJoinRoom(2);
    _game.Pass(3);
    ReceiveMessage(200, "Ann", "2");
    // Asks for older lines as well: the message of the first room must not come back through the
    // history either.
    Chat().RefreshView()->OnRefresh.Raise();
    _game.Pass(1);
    EXPECT_EQ(Lines(), std::vector<std::string>{"Ann: 2"});
}

TEST_F(RoomChatTest, BlockingHidesMessagesAndSurvivesRestart) {
    EnterRoom(3);
    const auto& regular = *Game::GetFeature<RoomLeaderBoardFeature>()->Data()->NoRankPlayers.begin();
    // The list may begin with the player, who can't be blocked. In that case the next entry is
    // taken, which exists because bots were let into the room.
    const int userId = regular.first == Game::GetFeature<UserStateFeature>()->GetUserId()
                           ? std::next(Game::GetFeature<RoomLeaderBoardFeature>()->Data()->NoRankPlayers.begin())->first
                           : regular.first;
    ReceiveMessage(userId, "Troll", "boo");
    // Collected once: the same line is clicked for both actions, because the filter leaves this
    // player's lines visible.
    const auto lines = Chat().MassageContent()->GetObject().FindAllInChildren<RoomChatMessageView>();
    for (const char* const action : {"OnlyThisPlayer", "Block"}) {
        stage::Get<stage::Pointers>().Click(lines.back()->GetObject());
        _game.Pass(0.2);
        _game.Press(action);
    }
    EXPECT_FALSE(HasLine("Troll"));
    // Blocking the player whom the filter shows must also end the filter.
    EXPECT_EQ(CompareWithScreen({{"Filter/Name", ""}}), "") << "the filter would hide everybody now";
    _game.Press("Field");
    _game.Pass(1);
    EXPECT_TRUE(Chat().FullScreenChat()->IsShown());
    EXPECT_FALSE(_game.Shows("Troll: boo")) << "the large chat must hide the messages, too";
    _game.Press("Close");
    ReceiveMessage(userId, "Troll", "boo again");
    EXPECT_FALSE(HasLine("Troll"));
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    // The blocked players may arrive some time after the lobby is shown, so the test waits for
    // them.
    _game.WaitUntil(
        [&] { return Game::GetFeature<UserStateFeature>()->IsUserBlocked(userId); }, "the block to be restored");
}

// Sends an emoji and blocks a player under each mishap, then compares what the client shows with
// what the server has stored.
TEST_F(RoomChatTest, ClientAndServerAgreeAfterFailedMessages) {
    EnterRoom(0);
    practice::Server& server = _game.server;
    const auto userState = Game::GetFeature<UserStateFeature>();
    // `isDone` tells whether the server carries out the command in the end. It does not if it
    // refuses, but it does if its answer is merely late or lost. The client must find out which of
    // these happened.
    const struct {
        const char* what;
        std::function<void(const std::string& command)> hit;
        bool isDone;
    } Mishaps[] = {
        {"refused", [&](const std::string& command) { server.RefuseNext(command, 1); }, false},
        {"late", [&](const std::string& command) { server.DelayNext(command, 8); }, true},
        {"lost", [&](const std::string& command) { server.DropNextAnswer(command); }, true},
    };
    for (const auto& mishap : Mishaps) {
        SCOPED_TRACE(mishap.what);
        const std::size_t lines = Lines().size();
        mishap.hit("chat_msg");
        Game::GetFeature<RoomChatFeature>()->SendGif("hooray");
        // Longer than the delay of 8 seconds, and enough time for the client to settle a lost
        // answer.
        _game.Pass(15);
        // Exactly one line more, even if the client sends the message again after a lost answer.
        EXPECT_EQ(Lines().size(), lines + (mishap.isDone ? 1 : 0));

        // A new player in each round, because the one before may already be blocked.
        Guest troll(server, "Troll");
        troll.Join(Game::GetFeature<RoomFeature>()->Data()->RoomId);
        troll.Say("boo");
        _game.WaitUntil([] { return HasLine("Troll"); }, "Troll's message");
        stage::Get<stage::Pointers>().Click(
            Chat().MassageContent()->GetObject().FindAllInChildren<RoomChatMessageView>().back()->GetObject());
        _game.Pass(0.2);
        mishap.hit("BuddyBlock");
        // Blocking works even if the other player's data can't be loaded.
        mishap.hit("PassportFetch");
        _game.Press("Block");
        _game.Pass(15);
        EXPECT_EQ(userState->IsUserBlocked(troll.Id()), mishap.isDone);
        const auto blocked = server.FindPlayer(userState->GetUserId())->Recall<pellavo::UserStateGetAfterResponse>();
        // Counts the entries instead of only looking for one, so that a repeated command that
        // blocks the player twice is noticed.
        EXPECT_EQ(std::ranges::count(
                      blocked.blocked_users(), troll.Id(), [](const auto& user) { return user.blocked_user_id(); }),
            mishap.isDone ? 1 : 0);
        EXPECT_EQ(_game.Shows("DefaultSystemAlert"), !mishap.isDone) << "an alert must appear only if blocking failed";
        // The alert would otherwise lie over the chat in the next round.
        if (!mishap.isDone) _game.Press("Close");
        _game.Pass(1);
    }
}

// The other player's name contains a tag for very large text. The menu must show the tag instead of applying it.
TEST_F(RoomChatTest, PlayerMenuReportsAndFiltersMessages) {
    EnterRoom(2);
    stage::Get<stage::Surface>().Resize(2400, 1080);
    _game.Pass(0.2);
    std::vector<std::string> reports;
    // Records what the client reports. The answer can have the same command name but holds another
    // message, so only requests are decoded.
    _game.server.onTraffic = [&](const practice::Traffic& traffic) {
        if (traffic.kind != practice::Traffic::Request || traffic.name != "BuddyReport") return;
        pellavo::BuddyReportRequest report;
        practice::Decode(traffic.payload, report);
        reports.push_back(report.message());
    };
    Guest troll(_game.server, "<size=900>X\nY");
    // The level is raised before the player joins and writes, so that the menu can show level 4.
    practice::LiftToLevel(*_game.server.FindPlayer(troll.Id()), 4);
    troll.Join(Game::GetFeature<RoomFeature>()->Data()->RoomId);
    troll.Say("I know a trick <sprite=wink> & <b>");
    _game.WaitUntil([] { return HasLine("trick"); }, "Troll's message");
    // Opens the menu from the first line that contains the words. Such a line must exist, because
    // the result of the search is used unchecked.
    const auto openMenu = [&](const char* words = "I know a trick") {
        const auto lines = Chat().MassageContent()->GetObject().FindAllInChildren<RoomChatMessageView>();
        const auto found = std::ranges::find_if(lines, [&](const auto* line) {
            return line->GetObject().Descendant("Words")->template Find<stage::Text>()->VisibleText().find(words) !=
                   std::string::npos;
        });
        stage::Get<stage::Pointers>().Click((*found)->GetObject());
        _game.Pass(0.3);
    };
    const auto reads = [](stage::Object& whole, const char* label) {
        return whole.Descendant(label)->Find<stage::Text>()->VisibleText();
    };
    openMenu();
    // The line break becomes a space and the name is cut after twelve characters: ten for the tag,
    // then "X" and the space. The "Y" is lost.
    EXPECT_EQ(reads(Chat().PlayerMenuView()->GetObject(), "Name"), "<size=900>X ");
    EXPECT_EQ(CompareWithScreen({{"PlayerMenu/Level", "Level 4"}, {"Add/Caption", "Add friend"}}), "");
    const stage::RectTransform& menu = *Chat().PlayerMenuView()->GetRect();
    // The menu is measured in the space of its parent. It may pass the upper and the right edge by
    // one unit, for rounding.
    const stage::RectTransform& room = *menu.GetObject().Parent()->GetRect();
    EXPECT_LE(menu.BoundsIn(room).Max().y, room.LocalRect().Max().y + 1);
    EXPECT_LE(menu.BoundsIn(room).Max().x, room.LocalRect().Max().x + 1);
    _game.TakePicture("room-menu");
    // Turning the screen closes the menu, because it would extend beyond the edge of the screen.
    auto& surface = stage::Get<stage::Surface>();
    const int width = surface.Width(), height = surface.Height();
    surface.Resize(height, width);
    _game.Pass(0.1);
    EXPECT_FALSE(_game.Shows("OnlyThisPlayer"));
    surface.Resize(width, height);
    _game.Pass(0.1);
    // Fills the chat with lines by Ann, so that a tap that falls through the closed menu could hit
    // another player's line.
    for (int line = 0; line < 6; ++line) ReceiveMessage(200, "Ann", "One more round?");
    _game.Pass(1);
    openMenu();
    _game.Press("Report");
    _game.TapSamePlaceAgain();
    EXPECT_FALSE(_game.Shows("OnlyThisPlayer")) << "the second tap must not open another player's menu";
    _game.WaitFor("<size=900>X  has been reported. Thank you.");
    openMenu();
    // The cooldown belongs to the reported player, not to the button: the same button is active
    // again as soon as the menu shows Ann.
    EXPECT_FALSE(Chat().PlayerMenuView()->_reportUserBtn->IsInteractable()) << "the report button must be on cooldown";
    openMenu("One more round?");
    EXPECT_TRUE(Chat().PlayerMenuView()->_reportUserBtn->IsInteractable()) << "another player can be reported";
    openMenu();
    // The menu stays open meanwhile, so the button must become active without being opened anew.
    _game.Pass(11);
    EXPECT_TRUE(Chat().PlayerMenuView()->_reportUserBtn->IsInteractable());
    _game.Pass(0.5);
    // One entry, although there were two taps. The emoji is left out, with the spaces on both
    // sides of it kept, while the unknown tag stays as text.
    EXPECT_EQ(reports, std::vector<std::string>{"I know a trick  & <b>"});
    _game.Press("Add");
    _game.Pass(1);
    openMenu();
    EXPECT_FALSE(_game.Shows("Add friend")) << "the player has already asked";

    ReceiveMessage(200, "Ann", "What trick?");
    openMenu("What trick?");
    // Ann never joined the room, so her level and picture can only come from the message that
    // `Push` filled in.
    EXPECT_EQ(CompareWithScreen({{"PlayerMenu/Name", "Ann"}, {"Add/Caption", "Add friend"},
                  {"PlayerMenu/Level", "Level 7"}, {"PlayerMenu/Picture/Ball", "balls/ball_crown"}}),
        "");
    practice::Befriend(_game.OnServer(), troll.Id());
    _game.Pass(1);
    openMenu();
    EXPECT_EQ(CompareWithScreen({{"Actions/Add", ""}}), "") << "they are friends now";
    _game.Press("OnlyThisPlayer");
    EXPECT_EQ(Lines().size(), 1u);
    EXPECT_EQ(reads(Chat().GetObject(), "Filter/Name"), "<size=900>X ");
    // The name in the bar has the colour of the player's dot, which links it to the lines.
    EXPECT_EQ(Chat().GetObject().Descendant("Filter/Name")->Find<stage::Text>()->GetColor(), ColorOf("I know a trick"));
    EXPECT_NE(ColorOf("What trick?"), ColorOf("I know a trick")) << "each player has a different colour";
    EXPECT_EQ(ColorOf("What trick?"), ColorOf("One more round?")) << "all messages of a player have the same colour";
    openMenu();
    // While the filter is on, the menu offers to end it instead of starting it.
    EXPECT_EQ(CompareWithScreen({{"Actions/OnlyThisPlayer", ""}, {"Everybody/Caption", "Show all"}}), "");
    _game.PressKey(stage::Key::Escape);
    ReceiveMessage(200, "Ann", "Is nobody there?");
    EXPECT_EQ(Lines().size(), 1u);
    // Compares the first visible line with the bar in the space of the bar: its top must not be
    // higher than the bar's lower edge. Hidden lines are skipped, because their place says
    // nothing.
    const auto expectBarAbove = [](const BaseView<>& chat, const stage::ScrollView& list) {
        const stage::RectTransform& bar = *chat.GetObject().Descendant("Filter")->GetRect();
        const auto lines = list.Content()->GetObject().FindAllInChildren<RoomChatMessageView>();
        const auto top = std::ranges::find_if(lines, [](const auto* line) { return line->GetObject().IsActive(); });
        ASSERT_NE(top, lines.end());
        EXPECT_LE((*top)->GetRect()->BoundsIn(bar).Max().y, bar.LocalRect().y) << chat.GetObject().Name();
    };
    _game.Pass(1);  // the list is shorter now, and scrolls back
    expectBarAbove(Chat(), *Chat().ScrollRect());
    stage::Get<stage::Pointers>().Click(*Chat().GetObject().Descendant("Field"));
    _game.Pass(0.5);
    expectBarAbove(*Chat().FullScreenChat(), *Chat().FullScreenChat()->Scroll());
    EXPECT_FALSE(_game.Shows("Is nobody there?")) << "the filter must apply to new messages, too";
    stage::Get<stage::Input>().FeedText("Show me!");
    _game.Pass(0.1);
    _game.Press("Send");
    _game.WaitUntil([] { return HasLine("Show me!"); }, "the sent message to appear");
    const auto colors = Client::BaseInstance()->GetConfigResolver()->GetConfig<BingoChatConfig>();
    // The player's own lines have a fixed colour from the settings, while those of others differ
    // by player.
    EXPECT_EQ(ColorOf("Show me!"), colors->PlayerChatColor);
    const stage::Object& largeList = Chat().FullScreenChat()->ContentRect()->GetObject();
    // The large chat lists the newest line first, so the first one is the answer that was just
    // sent.
    EXPECT_TRUE(largeList.FindInChildren<RoomChatMessageView>()->GetObject().IsActive())
        << "the player's own answer must be visible despite the filter";
    _game.Press("Close");
    _game.Press(*Chat().GetObject().Descendant("Filter")->Descendant("All"));
    EXPECT_TRUE(HasLine("What trick?") && HasLine("Is nobody there?"));
    EXPECT_EQ(CompareWithScreen({{"Filter/Name", ""}}), "");
    openMenu("Show me!");
    EXPECT_FALSE(_game.Shows("PlayerMenu")) << "players can't block themselves";
    openMenu();
    _game.Press("OnlyThisPlayer");
    // The filter was off in between. Turning it on again must apply the same rule to lines that
    // are already in the list, including the player's own.
    EXPECT_TRUE(largeList.FindInChildren<RoomChatMessageView>()->GetObject().IsActive())
        << "the filter must include earlier messages";
    // Covers and uncovers the chat, so that its lines can be checked afterwards.
    for (int press = 0; press < 2; ++press) _game.Press("Cover");
    EXPECT_EQ(CompareWithScreen({{"Filter/Name", ""}}), "") << "covering the chat ends the filter";
    EXPECT_TRUE(HasLine("What trick?"));

    _game.Press("RanksTab");
    _game.Pass(0.3);
    EXPECT_TRUE(_game.Shows("<size=900>X "));
}

// Builds a player with only the fields that the rows and the names need.
pellavo::NewPlayerJoin MakePlayer(int userId, const std::string& name, const std::string& lastName = "") {
    pellavo::NewPlayerJoin player;
    player.set_name(name);
    player.set_lastname(lastName);
    player.mutable_setting()->set_user_id(userId);
    return player;
}

TEST(LeaderBoardRows, WinnersComeFirstThenPrizesThenEverybodyElse) {
    LeaderBoardData data;
    // None of the names is in its expected place by ID, so the order can't come from the map
    // alone.
    for (const auto& player : {MakePlayer(1, "bea"), MakePlayer(2, "Zoe"), MakePlayer(3, "Me"), MakePlayer(4, "Friend"),
             MakePlayer(42, "Mascot")})
        data.NoRankPlayers[player.setting().user_id()] = player;
    // The first number of each prize is the coins that were really paid for the rank: 500 and 40.
    // They must win over the rule below, which would give 100 and 200.
    data.Payouts = {{1, {500, 2}}, {2, {40, 0}}};
    // One player may hold two places, and gets a row for each.
    data.BingoPlaces[1] = data.BingoPlaces[2] = MakePlayer(7, "Ann");
    // The rules are plain functions, so the order is tested without a running game. Player 3 is
    // the local one, 42 the mascot and 4 a friend.
    const LeaderBoardRules rules{.PlayerId = 3,
        .MascotId = 42,
        .IsBuddy = [](int userId) { return userId == 4; },
        .Coins = [](int rank) { return 100 * rank; },
        .Credits = [](int) { return 1; }};
    std::string listed;
    LeaderBoardOrder order(data, rules);
    for (int i = 0; i < order.Count(); ++i) {
        const LeaderBoardRow row = order.RowAt(i);
        // Writes a row as rank, name, coins and a mark for the local player: "4Me0!" is rank 4,
        // "Me", no coins. A "-" stands for a prize that nobody has won yet.
        listed += std::to_string(row.Rank) + (row.Player ? row.Player->name() : "-") + std::to_string(row.Coins) +
                  (row.IsLocalPlayer ? "! " : " ");
    }
    // After Ann's two wins comes the open third prize with 100 * 3 = 300 coins. The others follow
    // without coins: the local player, the mascot, the friend, then the rest.
    EXPECT_EQ(listed, "1Ann500 2Ann40 3-300 4Me0! 5Mascot0 6Friend0 7Zoe0 8bea0 ");
}

TEST(LeaderBoardRows, NamesAreShortenedAndEscaped) {
    // A last name adds its initial as a capital with a dot, but a single letter is left out. The
    // limit is 13 characters: "The Messenger" just fits, and "Maximiliane W." has 14 and loses its
    // dot. A shortened guest name gets no initial.
    const std::pair<pellavo::NewPlayerJoin, const char*> cases[] = {
        {MakePlayer(1, "Anna", "B"), "Anna"},
        {MakePlayer(1, "Anna", "bell"), "Anna B."},
        {MakePlayer(1, "Guest123456789", "bell"), "Guest..6789"},
        {MakePlayer(1, "The Messenger"), "The Messenger"},
        {MakePlayer(1, "Maximiliane", "Weber"), "Maximiliane W"},
        {MakePlayer(1, "A\nB"), "A B"},
    };
    for (const auto& [player, shown] : cases) EXPECT_EQ(LeaderBoardName(player), shown);
    // Tags in a name are escaped, so that the leaderboard shows them as text.
    EXPECT_EQ(LeaderBoardName(MakePlayer(1, "<b>")), stage::EscapeRichText("<b>"));
}

TEST(RoomChatMessageTest, TimeIsInThePlayersTimeZone) {
    // Keeps a copy, because the text that `getenv` returns may change when the variable is set. An
    // unset variable is told apart from an empty one, so the other tests find the same state as
    // before.
    const std::optional<std::string> before = std::getenv("TZ") ? std::optional(std::getenv("TZ")) : std::nullopt;
    ::setenv("TZ", "EST5", 1);
    // Use a stage with the real clock: a clock that a test moves ignores the time zone.
    stage::Stage stage({.assets = "assets", .data = testing::TempDir()});
    stage::Object& line = stage.Get<stage::Assets>().Load<stage::Template>("chat/Message")->Instantiate();
    // 24 hours after the start of the epoch is midnight in UTC. "EST5" is five hours behind it, so
    // the line must read 19:00.
    line.Find<RoomChatMessageView>()->SetMassage("Ann", "Hello!", false, stage::UtcTime(std::chrono::hours(24)));
    EXPECT_EQ(line.Descendant("Time")->Find<stage::Text>()->GetText(), "19:00");
    before ? ::setenv("TZ", before->c_str(), 1) : ::unsetenv("TZ");
}

}  // namespace
}  // namespace Engine
