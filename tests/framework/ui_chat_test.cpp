// Chats: sending, emojis, the full-screen chat, and long lists of messages.
#include "framework/ui/chat/chat_infinite_scroll_view.h"
#include "framework/ui/chat/chat_service.h"
#include "framework/ui/chat/chat_view.h"
#include "stage/assets/assets.h"
#include "stage/assets/plain_template.h"
#include "stage/system/random.h"
#include "tests/framework/ui_fixture.h"

namespace Foundation {

class TestMessageView final : public BaseChatMessageView {
public:
    // Ignores the flag and the time. The message is escaped before it reaches a label that
    // understands markup, so tags typed by players show up as text.
    void SetMassage(const std::string& userName, const std::string& message, bool, stage::UtcTime) override {
        _messageText->SetText(userName + ": " + EscapeChatText(message));
    }
    // Only stores the name, so that a test can see which views were told about a theme.
    void UpdateTheme(const std::string& newTheme) override { Theme = newTheme; }
    std::string Theme;
    STAGE_DESCRIBE(TestMessageView, (BaseChatMessageView))
};
class TestChatView final : public BaseChatView<TestMessageView> {
public:
    stage::InputField& Field() { return *_tmpInputField; }
    stage::Button& Send() { return *_sendBtn; }
    STAGE_DESCRIBE(TestChatView, (BaseChatView<TestMessageView>))
};
STAGE_REGISTER(TestMessageView);

// Records what the base controller asks for instead of sending anything. The brackets make an
// empty message visible, as "[]".
class TestChatController final : public BaseChatController<TestChatView> {
public:
    int Begun = 0;
    std::string Sent;

private:
    void InitRoomChat(std::shared_ptr<const stage::Atlas>) override { ++Begun; }
    void OnSendBtnClicked(const std::string& message) override { Sent += "[" + message + "]"; }
};
REGISTER_SCREEN(TestChatView, TestChatController);

// A screen without a template of its own. The test shows it with a plain one.
class ClubView final : public BaseView<> {
public:
    stage::Ref<TestChatView> _chat;
    STAGE_DESCRIBE(ClubView, (BaseView<>), _chat)
};
STAGE_REGISTER(ClubView);

namespace {

class ChatTest : public CanvasTest {
protected:
    // The frame after the input lets the focused field handle the text before the test goes on.
    void Type(const std::string& text) {
        stage::Get<stage::Input>().FeedText(text);
        Step();
    }
    // Pressing and releasing happen in separate frames, so that the field sees the key go down and
    // then up.
    void PressKey(stage::Key key) {
        stage::Get<stage::Input>().FeedKey(key, true);
        Step();
        stage::Get<stage::Input>().FeedKey(key, false);
        Step();
    }
    // The tests rely on this atlas having "smile" and "joker", and on it having no "theme:coin".
    static std::shared_ptr<const stage::Atlas> Emojis() {
        return stage::Get<stage::Assets>().Load<stage::Atlas>("chat/emojis");
    }
};

TEST_F(ChatTest, SendingAMessageClearsTheField) {
    auto& view = Make<TestChatView>(R"({ "TestChatView": { "_tmpInputField": "Field", "_sendBtn": "Send",
            "_fullScreenChatView": "Full" }, "children": [
        { "name": "Field", "rect": { "size": [400, 80] }, "Image": {}, "InputField": { "_label": "Words" },
          "children": [{ "name": "Words", "rect": "stretch", "Text": {} }] },
        { "name": "Send", "rect": { "position": [300, 0] }, "Image": {}, "Button": {} },
        { "name": "Full", "active": false, "MobileChatView": { "_contentParentTransform": "Parent", "_scrollRect": "List",
              "_tmpInputField": "Long", "_closeButton": "Close" }, "children": [
            { "name": "Parent", "children": [{ "name": "List", "ScrollView": {} },
                { "name": "Long", "rect": { "size": [800, 80] }, "Image": {}, "InputField": { "_label": "Long words" },
                  "children": [{ "name": "Long words", "rect": "stretch", "Text": {} }] },
                { "name": "Close", "Button": {} }] }] }] })");
    const auto chat = Factory().Create<TestChatController>();
    chat->Initialize(view);
    // The controller is given a frame before the test checks that InitRoomChat has run exactly
    // once.
    Step();
    EXPECT_EQ(chat->Begun, 1) << "a chat without emojis must not load any";

    view.Field().SetText("hello");
    Press(view.Send());
    EXPECT_EQ(chat->Sent, "[hello]");
    EXPECT_EQ(view.Field().GetText(), "");
    // The press on Send has left the field without focus, so the text sent so far must stay the
    // same.
    PressKey(stage::Key::Return);
    EXPECT_EQ(chat->Sent, "[hello]") << "Return must not send anything without focus";

    // A click on the small field opens the full-screen chat, and the frames that follow give it
    // time to do so. The text is then typed without another click, so the large field must have
    // taken the focus by itself.
    stage::Get<stage::Pointers>().Click(view.Field().GetObject());
    Step(1.0 / 60, 8);
    EXPECT_TRUE(view.FullScreenChat()->IsShown());
    Type("from the large one");
    PressKey(stage::Key::Return);
    // The first Return sends the text and empties the field, and the second sends "[]". This also
    // shows that the field keeps its focus after sending.
    PressKey(stage::Key::Return);
    EXPECT_EQ(chat->Sent, "[hello][from the large one][]") << "the chat's owner decides about empty messages";
    Press(*view.FullScreenChat()->GetObject().Descendant("Close")->Find<stage::Button>());
    EXPECT_FALSE(view.FullScreenChat()->IsShown());
}

TEST_F(ChatTest, ChatWorksWithoutATemplate) {
    // The plain template is built from the description of the class. It has to create the chat
    // with its field and button and fill in _chat, as the test provides none of them.
    auto& chat = *stage::PlainTemplate(stage::TypeInfo::Of<ClubView>())->Instantiate(&_canvas).Find<ClubView>()->_chat;
    Inject<IChatService>(std::make_shared<ChatService>());
    const auto controller = Factory().Create<TestChatController>();
    controller->Initialize(chat);
    Step(1.0 / 60, 3);
    EXPECT_EQ(controller->Begun, 1);
    chat.Field().SetText("good evening <sprite=smile>");
    Press(chat.Send());
    EXPECT_EQ(controller->Sent, "[good evening <sprite=smile>]");

    // Clones the message prefab into the list by hand, because the test controller adds no
    // messages.
    stage::Object& line = chat.Prefab()->GetObject().Clone(&chat.MassageContent()->GetObject());
    line.Show();
    line.Find<TestMessageView>()->SetMassage("Ann", "hello", false, {});
    Step();
    EXPECT_EQ(line.Find<stage::Text>()->VisibleText(), "Ann: hello");
    // The test sets no sizes, so this height can only come from the plain template and its layout.
    EXPECT_GT(line.GetRect()->Height(), 30);
}

TEST_F(ChatTest, EmojisCountAsSingleCharacters) {
    auto& field = Make<stage::InputField>(R"({ "rect": { "size": [400, 80] }, "Image": {},
        "InputField": { "_label": "Words", "_lengthLimit": 30 }, "children": [{ "name": "Words", "rect": "stretch", "Text": {} }] })");
    field.SetEmojis(Emojis());
    std::string told;
    const auto listening = field.OnValueChanged.Subscribe([&](const std::string& text) { told = text; });
    stage::Get<stage::Pointers>().Click(field.GetObject());
    // Each of these emojis takes 14 characters as text, so with the two letters the text has
    // exactly the 30 that the limit allows.
    field.SetText("a<sprite=smile>b<sprite=joker>");
    EXPECT_EQ(told, "a<sprite=smile>b<sprite=joker>");
    // The size is in bytes: one for each letter, and three for each U+FFFC that stands for an
    // emoji in UTF-8.
    EXPECT_EQ(field.Label()->VisibleText().size(), 8u) << "two letters and two emojis";
    // One Backspace removes the whole emoji, not just the closing bracket of its text.
    PressKey(stage::Key::Backspace);
    EXPECT_EQ(told, "a<sprite=smile>b");
    // The first step passes "b" and the second the whole emoji, which puts the caret right after
    // "a". The "<" typed there must not spoil the emoji that follows it.
    PressKey(stage::Key::Left);
    PressKey(stage::Key::Left);
    Type("<");
    EXPECT_EQ(told, "a<<sprite=smile>b");
    // Three emojis need 42 characters and two need 28. The third is dropped as a whole, since
    // cutting the text at 30 would leave a broken "<s" behind.
    field.SetText("<sprite=smile><sprite=joker><sprite=smile>");
    EXPECT_EQ(told, "<sprite=smile><sprite=joker>") << "the limit applies to the text that is sent";
    field.SetText("<sprite=theme:coin>");
    EXPECT_EQ(told, "<sprite=theme:coin>") << "an unknown emoji stays as it was typed";
}

TEST_F(ChatTest, MessagesAllowEmojisButNoOtherMarkup) {
    auto& view = Make<TestMessageView>(R"({ "TestMessageView": { "_messageText": "Words" },
        "children": [{ "name": "Words", "Text": {} }] })");
    auto& label = *view.GetObject().Child("Words")->Find<stage::Text>();
    // Returns the visible text, in which markup that was understood no longer appears. A tag that
    // is still there was therefore treated as plain text.
    const auto shows = [&](const char* message) {
        view.SetMassage("Ann", message, false, {});
        return label.VisibleText();
    };
    view.Init(Emojis());
    // U+FFFC is the character that stands for an embedded object, here the picture of the emoji.
    EXPECT_EQ(shows("<sprite=smile>"), "Ann: \uFFFC");
    EXPECT_EQ(shows("<size=900>hi & <b"), "Ann: <size=900>hi & <b");
    EXPECT_EQ(shows("<sprite=theme:coin>"), "Ann: <sprite=theme:coin>") << "players can't use the game's own pictures";
    // Without an atlas no emoji is known, so even "smile" stays as it was typed.
    view.Init(nullptr);
    EXPECT_EQ(shows("<sprite=smile>"), "Ann: <sprite=smile>");
}

TEST_F(ChatTest, FullScreenChatFiltersAndRemovesMessages) {
    auto& chat =
        Make<MobileChatView>(R"({ "MobileChatView": { "_contentRect": "Content", "_fullScreenMessagePrefab": "Message",
            "_filterActiveGroup": "Filter", "_filteredUserNameText": "Name" }, "children": [
        { "name": "Content" }, { "name": "Filter", "active": false, "children": [{ "name": "Name", "Text": { "_text": "-" } }] },
        { "name": "Message", "active": false, "TestMessageView": { "_messageText": "Words" },
          "children": [{ "name": "Words", "Text": {} }] }] })");
    std::vector<MobileChatView::Message> messages;
    std::vector<stage::Ref<BaseChatMessageView>> views;
    // Ann wrote the first and the last message, and Bob the one between them. Both lists keep this
    // order, so an index means the same message in each.
    for (const int user : {1, 2, 1}) {
        messages.push_back(std::make_shared<const BaseChatMessageData>(
            BaseChatMessageData{.UserId = user, .UserName = user == 1 ? "Ann" : "Bob", .Message = "hi"}));
        views.push_back(chat.CreateNewMessage(messages.back(), {}, false));
    }
    // Gives one character for each message: 1 if it is visible, 0 if it is hidden, and x if it is
    // removed. Views that are about to be destroyed count as removed, since the test takes no step
    // after removing them.
    const auto shown = [&] {
        std::string text;
        for (const auto& view : views)
            text += !view || view->GetObject().IsDoomed() ? 'x' : view->GetObject().IsActive() ? '1' : '0';
        return text;
    };
    chat.FilterUser(1);
    EXPECT_EQ(shown(), "101");
    const auto name = chat.GetObject().Descendant("Name")->Find<stage::Text>();
    EXPECT_EQ(name->GetText(), "Ann");
    // A user without messages hides everything. The name stays that of Ann, because there is no
    // message from user 7 to take another from.
    chat.FilterUser(7);
    EXPECT_EQ(shown(), "000");
    EXPECT_EQ(name->GetText(), "Ann");
    chat.UnFilterUser();
    // Removing an unknown user must change nothing, and the filter is off again, so all three are
    // visible.
    chat.RemoveMessagesFromUser(7);
    EXPECT_EQ(shown(), "111");
    chat.RemoveMessagesFromUser(1);
    EXPECT_EQ(shown(), "x1x");
    EXPECT_EQ(chat.TryGetMessageRect(messages[1]), views[1]->GetRect());
    // A removed message has no rect any more, even though the test still holds its data.
    EXPECT_EQ(chat.TryGetMessageRect(messages[0]), nullptr);
    // Two of the three views are gone by now. The theme still has to reach the one that is left.
    chat.ChangeMessagesTheme("night");
    EXPECT_EQ(static_cast<TestMessageView&>(*views[1]).Theme, "night");
}

TEST_F(ChatTest, LongChatsShowTheRightMessages) {
    auto& chat =
        Make<ChatInfiniteScrollView>(R"({ "rect": { "size": [400, 300] }, "ScrollView": { "_content": "Content" },
        "ChatInfiniteScrollView": { "_scroll": ".", "_prefab": "Message" }, "children": [
        { "name": "Content", "rect": { "anchor": "top stretch", "pivot": [0.5, 1] } },
        { "name": "Message", "TestMessageView": {} }] })");
    auto& scroll = *chat.GetObject().Find<stage::ScrollView>();
    // The entry shown[view] holds the message that this view was last filled with, or -1 if it was
    // never used. The 100 entries leave ample room above the 17 views allowed below.
    std::vector<int> heights{30, 50, 20}, shown(100, -1);
    // Reads the current heights by reference, with no check of the range. After a change of their
    // number, the chat has to be told before it next asks for a height.
    chat.OnHeight = [&](int item) { return heights[static_cast<std::size_t>(item)]; };
    chat.OnFill = [&](int item, int view) { shown[static_cast<std::size_t>(view)] = item; };
    chat.InitData(3);
    // The height is 10 above, 30 + 2 + 50 + 2 + 20 for the messages with their gaps, and 10 below:
    // 124. The messages start at 10, 10 + 30 + 2 = 42 and 42 + 50 + 2 = 94, with y pointing up and
    // the tops therefore negative.
    EXPECT_EQ(scroll.Content()->Height(), 124);
    for (const float top : {-10.0f, -42.0f, -94.0f})
        EXPECT_EQ(std::count_if(chat.Views().begin(), chat.Views().end(),
                      [&](const auto& view) { return view->GetRect()->AnchoredPosition().y == top; }),
            1)
            << top;

    auto& random = stage::Get<stage::Random>();
    // Mixes flinging, jumping, resizing and new data in random order, with a full check after each
    // frame. The data may also be empty, and then there is nothing to find.
    for (int step = 0; step < 300; ++step) {
        switch (random.Range(0, 4)) {
            case 0: scroll.SetVelocity({0, random.Range(-9000.0f, 9000.0f)}); break;
            case 1: scroll.SetVerticalPosition(random.Range(0.0f, 1.0f)); break;
            case 2: scroll.GetRect()->SetHeight(random.Range(100.0f, 300.0f)); break;
            default:
                heights.resize(static_cast<std::size_t>(random.Range(0, 300)));
                // The new heights must be in place before ApplyDataTo, because OnHeight reads them
                // from this list.
                for (int& height : heights) height = random.Range(20, 200);
                chat.ApplyDataTo(static_cast<int>(heights.size()));
        }
        Step();
        ASSERT_LE(chat.Views().size(), 17u)
            << "300 units hold 15 of the smallest messages, and a part of one at each end";
        // Measures how far the top of the content lies above the top edge of the visible area,
        // which is the length scrolled out of sight.
        const float hidden =
            scroll.Content()->BoundsIn(*scroll.GetRect()).Max().y - scroll.GetRect()->LocalRect().Max().y;
        // Lays the messages out a second time, independently of the chat, with the same margin of
        // 10 and gaps of 2.
        float top = 10;
        for (std::size_t item = 0; item < heights.size(); ++item) {
            const auto height = static_cast<float>(heights[item]);
            // A message counts as visible if any part of it lies inside the area. With 50 hidden
            // and a height of 300, a message from 42 to 92 must be there, while one that ends at
            // exactly 50 need not be.
            if (top + height > hidden && top < hidden + scroll.GetRect()->Height()) {
                // If no view was filled with this message, the search ends at 100, which the next
                // check reports as missing.
                const auto view = std::find(shown.begin(), shown.end(), static_cast<int>(item)) - shown.begin();
                ASSERT_LT(view, 100) << "step " << step << ", message " << item << " is missing";
                const auto& rect = *chat.Views()[static_cast<std::size_t>(view)]->GetRect();
                // An entry in shown may be left over from earlier, so the view must also be active
                // and have the right height and place. The small tolerance allows for rounding in
                // the positions.
                ASSERT_TRUE(rect.GetObject().IsActive() && rect.Height() == height &&
                            std::abs(rect.AnchoredPosition().y + top) < 0.1f)
                    << "step " << step << ", message " << item;
            }
            top += height + 2;
        }
    }
}

}  // namespace
}  // namespace Foundation
