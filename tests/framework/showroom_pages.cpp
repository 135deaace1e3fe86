// Examples to try out and to copy. Their templates are in assets/showroom/.
#include "framework/core/action_service.h"
#include "framework/core/feature_resolver.h"
#include "framework/core/timer_service.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/platform/device_service.h"
#include "framework/states/fsm.h"
#include "framework/texts/localization_service.h"
#include "framework/ui/chat/chat_infinite_scroll_view.h"
#include "framework/ui/chat/chat_service.h"
#include "framework/ui/chat/chat_view.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/lists/pooled_list.h"
#include "framework/ui/lists/pull_to_refresh.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/widgets/video_play_service.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/net/network.h"
#include "stage/system/files.h"
#include "stage/wire/memory_network.h"
#include "tests/framework/showroom.h"
#include "tests/framework/showroom_strip.h"

namespace Showroom {

using namespace Foundation;

// The pages "Reactions", "Moves", "Layout" and "Widgets" have no code except this.
class PageView : public BasePopupView<> {
public:
    stage::Ref<stage::Button> _closeButton;
    STAGE_DESCRIBE(PageView, (BasePopupView<>), _closeButton)
};

// Gives a page its working close button. The view must have a `_closeButton`, which it gets by
// deriving from `PageView`. Members are reached through `this->` because the base class depends on
// the template parameter and would not be searched otherwise.
template <class TView>
class BasePage : public BasePopupController<TView> {
protected:
    // A page that overrides this must call it as well, or its close button does nothing.
    void OnViewLoaded() override {
        this->Keep(this->View()->_closeButton->OnClick.Subscribe([this] { this->View()->Close(); }));
    }
};

// One controller serves several pages, which differ only in their template.
// `ExamplesController::Lead` therefore sets the asset name before it shows the popup.
class PageController final : public BasePage<PageView> {};
REGISTER_SCREEN(PageView, PageController);

class GuestView final : public BaseView<const std::string> {
    void OnDataInjected() override { _name->SetText(*Data()); }

    stage::Ref<stage::Text> _name;
    STAGE_DESCRIBE(GuestView, (BaseView<const std::string>), _name)
};
using Guests = PooledLayoutController<const std::string, GuestView>;
// A named class for the template instantiation, so that it can be described and registered below.
class GuestList final : public Guests {
    STAGE_DESCRIBE(GuestList, (Guests))
};
STAGE_REGISTER(GuestView);
STAGE_REGISTER(GuestList);

class ListsPageView final : public PageView {
public:
    stage::Ref<ScrollRectExtendedExample> _example;
    stage::Ref<stage::Button> _fewButton, _endlessButton, _manyButton, _pressedButton;
    stage::Ref<GuestList> _guests;
    stage::Ref<UIRefreshView> _refresh;
    STAGE_DESCRIBE(
        ListsPageView, (PageView), _example, _fewButton, _endlessButton, _manyButton, _pressedButton, _guests, _refresh)
};

class ListsPage final : public BasePage<ListsPageView> {
    void OnViewLoaded() override {
        BasePage::OnViewLoaded();
        // The callbacks hold a plain reference to a component of the view, so they may run only
        // while the view exists.
        ScrollRectExtendedExample& example = *View()->_example;
        Keep(View()->_fewButton->OnClick.Subscribe([&example] { example.NavigationExample(); }));
        Keep(View()->_endlessButton->OnClick.Subscribe([&example] { example.InfiniteExample(); }));
        Keep(View()->_manyButton->OnClick.Subscribe([&example] { example.SwapDataExample(); }));
        Keep(View()->_pressedButton->OnClick.Subscribe([&example] { example.ClickExample(); }));
        // Makes the same call as the last of the four buttons, so that the example has a defined
        // start before the player presses anything.
        example.ClickExample();

        // Far more guests than fit on a screen, to show that the pooled list copes with a long
        // one.
        AddGuests(10'000);
        _refresh = Create<UIRefreshController>();
        _refresh->Initialize(*View()->_refresh, false);
        // Pretends that a refresh takes one second and brings ten guests. `EndRefreshing` tells
        // the refresh view that the work is done, so it must follow on each path. `WhileAlive`
        // ties the callback to the page, which may be closed during that second.
        _refresh->SetRefreshAction([this] {
            GetTimerService()->StartTimer(1, WhileAlive([this] {
                AddGuests(10);
                _refresh->EndRefreshing(true);
            }));
        });
    }
    // Adds guests at the top of the list.
    void AddGuests(int count) {
        // The number is taken from the size before the insertion. The first guest is "Guest 1",
        // and each new one is put above the others, so after the first 10,000 the top row is
        // "Guest 10000" and after one refresh "Guest 10010".
        for (int i = 0; i < count; ++i)
            _all.insert(_all.begin(), std::make_shared<const std::string>("Guest " + std::to_string(_all.size() + 1)));
        // The page keeps `_all` for itself, because the next refresh puts its guests in front of
        // the ones already there.
        View()->_guests->Initialize(_all);
    }

    Guests::List _all;
    std::shared_ptr<UIRefreshController> _refresh;
};
REGISTER_SCREEN(ListsPageView, ListsPage);

class GuestMessageView final : public BaseChatMessageView {
    // The name is escaped so that markup in it appears as plain text and cannot change the line.
    // The message goes through a function for chat texts instead, because it can contain the emoji
    // tags that the buttons of `ChatPage` insert. Who sent it and when is ignored in this view.
    void SetMassage(const std::string& userName, const std::string& message, bool, stage::UtcTime) override {
        _messageText->SetText(
            "<color=purple>" + stage::EscapeRichText(userName) + ":</color> " + EscapeChatText(message));
    }
    STAGE_DESCRIBE(GuestMessageView, (BaseChatMessageView))
};
STAGE_REGISTER(GuestMessageView);

class GuestChatView final : public BaseChatView<GuestMessageView> {
public:
    // Opens the inherited input field to `ChatPage`, whose emoji buttons write into it.
    stage::InputField& Field() { return *_tmpInputField; }
    STAGE_DESCRIBE(GuestChatView, (BaseChatView<GuestMessageView>))
};

// Shows the player's messages, and answers each one after a second.
class GuestChat final : public BaseChatController<GuestChatView> {
    void InitRoomChat(std::shared_ptr<const stage::Atlas> emojis) override {
        // The emojis must be stored before the greeting, because `Say` hands them to each message
        // and the greeting already contains one.
        _emojis = std::move(emojis);
        Say("The Messenger", "Good evening <sprite=smile>");
    }
    void OnSendBtnClicked(const std::string& message) override {
        if (message.empty()) return;
        Say("You", message);
        // Each message starts a timer of its own, so three quick messages get three answers.
        // `WhileAlive` keeps an answer from reaching a chat that has been closed in the meantime.
        GetTimerService()->StartTimer(1, WhileAlive([this] { Say("The Messenger", "Well said <sprite=proud>"); }));
    }
    // Adds a message by copying the prefab into the content of the list. Messages are added and
    // none is removed, so the list grows for as long as the chat is open.
    void Say(const std::string& who, const std::string& what) {
        stage::Object& copy = View()->Prefab()->GetObject().Clone(&View()->MassageContent()->GetObject());
        // The prefab may be hidden in the template, and its copy would then be hidden as well.
        copy.Show();
        BaseChatMessageView& message = *copy.Find<GuestMessageView>();
        // The emojis are handed over before the text is set, so that the message has them when its
        // text refers to one.
        message.Init(_emojis);
        message.SetMassage(who, what, who == "You", stage::Get<stage::Clock>().UtcNow());
        // The layout is rebuilt at once because the new message changes the height of the content.
        // Otherwise the scroll position set below would refer to the height without it.
        stage::Get<stage::Layouts>().Rebuild(*View()->MassageContent());
        View()->MassageContent()->GetObject().FindInParents<stage::ScrollView>()->SetVerticalPosition(0);
    }

    std::shared_ptr<const stage::Atlas> _emojis;
};
REGISTER_SCREEN(GuestChatView, GuestChat);

class ChatPageView final : public PageView {
public:
    stage::Ref<GuestChatView> _chat;
    // Each button has the name of its emoji.
    std::vector<stage::Ref<stage::Button>> _emojis;
    STAGE_DESCRIBE(ChatPageView, (PageView), _chat, _emojis)
};

class ChatPage final : public BasePage<ChatPageView> {
    void OnViewLoaded() override {
        BasePage::OnViewLoaded();
        // The chat view is already a part of this page's template, so the new controller is given
        // that view.
        Create<GuestChat>()->Initialize(*View()->_chat, false);
        // The name of each button's object is copied into its callback and becomes the emoji tag:
        // a button named "smile" appends the sprite tag for "smile". A new emoji thus needs only a
        // button in the template that has the right name.
        for (const auto& button : View()->_emojis)
            Keep(button->OnClick.Subscribe([this, name = button->GetObject().Name()] {
                stage::InputField& field = View()->_chat->Field();
                field.SetText(field.GetText() + "<sprite=" + name + ">");
                // The tag is added at the end of the text wherever the caret was, so the caret
                // follows it. The field then gets the focus back from the pressed button, and the
                // player can go on typing.
                field.MoveCaretToEnd();
                field.Focus();
            }));
    }
};
REGISTER_SCREEN(ChatPageView, ChatPage);

class OddsPageView final : public PageView {
public:
    stage::Ref<ChatInfiniteScrollView> _lines;
    STAGE_DESCRIBE(OddsPageView, (PageView), _lines)
};

// Shows a thousand lines of uneven height with a limited set of views. The list asks two callbacks
// for what it needs: the height of a line, and the content for a view that is to show a line.
class OddsPage final : public BasePage<OddsPageView> {
    void OnViewLoaded() override {
        BasePage::OnViewLoaded();
        ChatInfiniteScrollView& lines = *View()->_lines;
        lines.OnHeight = [](int line) { return 64 + line % 3 * 48; };
        lines.OnFill = [&lines](int line, int view) {
            lines.Views()[static_cast<std::size_t>(view)]->SetMassage(
                "Line " + std::to_string(line + 1), "good evening", false, {});
        };
        // Comes after both callbacks are set, because the list needs them for its lines.
        lines.InitData(1000);
    }
};
REGISTER_SCREEN(OddsPageView, OddsPage);

// Answers requests for films with files from the folder `assets`, because the showroom has no server.
class FilmFolder final : public stage::wire::Service {
public:
    // Built by `stage::Get` on first use, which passes the stage. It points the address of the
    // assets to the host "films" and makes a network in memory, on which it listens under that
    // name, the network of the stage. From then on, requests go to that network and no longer to a
    // real one.
    explicit FilmFolder(stage::Stage&) {
        stage::Get<BootstrapLoader>().SetShippedDocument(
            R"({ "payload": { "development": { "assets": "http://films" } } })");
        stage::Get<BootstrapLoader>().Ready([] {});
        const auto network = std::make_shared<stage::wire::MemoryNetwork>();
        network->Listen("films", *this);
        stage::Get<stage::Network>().Use(network);
    }

private:
    void OnRequest(stage::wire::Request request, std::function<void(stage::wire::Answer)> reply) override {
        // The path of the request is appended to the folder name, so "/a/b" is read from
        // "assets/a/b". A file that cannot be read gives status 404 and an empty body.
        const auto film = stage::ReadFile("assets" + request.url);
        reply({.status = film ? 200 : 404, .body = film.value_or("")});
    }
    void OnSocket(std::string, std::shared_ptr<stage::wire::WebSocket>) override {}
};

class FilmPageView final : public PageView {
public:
    stage::Ref<BeginVideoPlayDataComponent> _film;
    stage::Ref<stage::Button> _playButton, _pauseButton, _againButton;
    STAGE_DESCRIBE(FilmPageView, (PageView), _film, _playButton, _pauseButton, _againButton)
};

class FilmPage final : public BasePage<FilmPageView> {
    void OnViewLoaded() override {
        BasePage::OnViewLoaded();
        // Must come before the channel is created, because it provides both the address of the
        // films and the network that delivers them.
        stage::Get<FilmFolder>();
        const auto films = GetService<IVideoPlayService>();
        // The service creates the channel from the settings of the film component and keeps it
        // under the component's id. The page then looks it up by that id and lets the three
        // buttons share it.
        films->CreateVideoChannel(films->BuildBeginVideoPlayData(*View()->_film));
        const auto channel = films->GetChannel(View()->_film->ChannelUniqueId());
        Keep(View()->_playButton->OnClick.Subscribe([channel] { channel->Play(); }));
        Keep(View()->_pauseButton->OnClick.Subscribe([channel] { channel->Pause(); }));
        Keep(View()->_againButton->OnClick.Subscribe([channel] { channel->Rewind(0); }));
    }
    // The channel belongs to the service and not to the page, so it has to be given up explicitly
    // when the page goes. The id is still read from the view here, so the view must exist at this
    // point.
    void OnChildrenDisposed() override {
        GetService<IVideoPlayService>()->DisposeVideoChannel({.ChannelUniqueId = View()->_film->ChannelUniqueId()});
    }
};
REGISTER_SCREEN(FilmPageView, FilmPage);

// The menu of all example pages.
class ExamplesView final : public BaseView<> {
public:
    stage::Ref<stage::Button> _listsButton, _layoutButton, _chatButton, _reactionsButton, _movesButton, _widgetsButton,
        _oddsButton, _filmButton, _friendsButton, _hallButton;
    STAGE_DESCRIBE(ExamplesView, (BaseView<>), _listsButton, _layoutButton, _chatButton, _reactionsButton, _movesButton,
        _widgetsButton, _oddsButton, _filmButton, _friendsButton, _hallButton)
};

class ExamplesController final : public BaseViewController<ExamplesView> {
    void OnViewLoaded() override {
        // The menu does not wait for the texts, and it ignores the result, so it is usable even if
        // no language can be loaded.
        GetService<ILocalizationService>()->LoadSelectedOrDefaultLanguage([](const Result<>&) {});
        Lead<ListsPage>(View()->_listsButton, "Lists");
        Lead<PageController>(View()->_layoutButton, "Layout");
        Lead<ChatPage>(View()->_chatButton, "Chat");
        Lead<PageController>(View()->_reactionsButton, "Reactions");
        Lead<PageController>(View()->_movesButton, "Moves");
        Lead<PageController>(View()->_widgetsButton, "Widgets");
        Lead<OddsPage>(View()->_oddsButton, "Odds");
        Lead<FilmPage>(View()->_filmButton, "Film");
        Keep(View()->_friendsButton->OnClick.Subscribe([this] { GetFeature<FriendsFeature>()->ShowFriends(); }));
        Keep(View()->_hallButton->OnClick.Subscribe([this] { Fsm()->PerformTransition(Way::ToHall); }));
    }
    // Connects a button with a page. Each press creates a new controller, so a page that was
    // closed can be opened again. The asset name is set before the popup is shown, because it
    // selects the template: "Layout" leads to "showroom/Layout".
    template <class TPage>
    void Lead(const stage::Ref<stage::Button>& button, const std::string& page) {
        Keep(button->OnClick.Subscribe([this, page] {
            const auto controller = GetControllerFactory()->Create<TPage>();
            controller->SetDefaultAssetName("showroom/" + page);
            GetPopupService()->Show(controller);
        }));
    }
};
REGISTER_SCREEN(ExamplesView, ExamplesController);

// The constructor of this global enters the door into the shared list, so nothing else has to
// mention it. Its first function runs later, inside the constructor of `Client`, and can rely on
// the `FeatureResolver` being there. It adds the services that the example pages use, and the
// friends feature behind one of the menu's buttons.
const Door examples{"Examples",
    [](ServiceResolver& services) {
        services.Inject<DeviceService>(std::make_shared<DeviceService>());
        services.Inject<IActionService>(std::make_shared<ActionService>());
        services.Inject<IChatService>(std::make_shared<ChatService>());
        services.Inject<ILocalizationService>(std::make_shared<LocalizationService>());
        services.Inject<IVideoPlayService>(std::make_shared<VideoPlayService>());
        services.Resolve<FeatureResolver>()->Inject(std::make_shared<FriendsFeature>());
    },
    EnterPlace<ExamplesController>};

}  // namespace Showroom
