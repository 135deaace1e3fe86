// Loading screens, alerts, toasts, tooltips and notches.
#include "framework/net/connection_service.h"
#include "framework/states/reload_screen.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/system_alerts.h"
#include "framework/ui/popups/toaster_service.h"
#include "framework/ui/popups/tooltip_view.h"
#include "framework/ui/screen_safe_area.h"
#include "framework/ui/view_context.h"
#include "framework/ui/widgets/action_button.h"
#include "framework/ui/widgets/tabs.h"
#include "stage/assets/template.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "tests/framework/places.h"
#include "tests/framework/ui_fixture.h"

namespace Foundation {
namespace {

// Drives loading screens, alerts, toasters, tooltips, safe areas, action buttons and tabs as a
// player would: a test injects the services it needs, shows something, lets frames pass and
// presses buttons. Callbacks append to a string or raise a counter, so one comparison checks which
// of them ran, in what order and how often. Objects that services create themselves are found in
// the scene by name. Services and states have to be in place before the first call that uses them.
class OverlaysTest : public UiTest {
protected:
    // The result may be null, which some tests use to check that an object is gone. TextOf() needs
    // an object that exists and has a text.
    static stage::Object* Find(const char* name) { return stage::Get<stage::Scene>().Find(name); }
    static std::string TextOf(const char* name) { return Find(name)->FindInChildren<stage::Text>()->GetText(); }
};

TEST_F(OverlaysTest, LoadingScreenAppearsAfterADelay) {
    const auto screen = Services().Resolve<LoadingScreenService>()->CreateLoadingScreen();
    stage::Object& view = screen->GetView()->GetObject();
    const auto& group = *view.Find<stage::CanvasGroup>();
    EXPECT_FALSE(view.IsActive());
    screen->ShowLoadingScreen();
    Step(0.1, 5);
    // In the first half second the view is already active but still transparent, so quick work
    // ends without a flash.
    EXPECT_TRUE(view.IsActive());
    EXPECT_EQ(group.Alpha(), 0);
    screen->HideLoadingScreen();
    Step(0.1, 2);
    EXPECT_FALSE(view.IsActive()) << "a loading screen that was never visible closes immediately";

    bool isCancelled = false;
    screen->ShowLoadingScreen([&] { isCancelled = true; });
    // After one and a half seconds both the delay and the fading are over.
    Step(0.1, 15);
    EXPECT_EQ(group.Alpha(), 1);
    Press(*view.Descendant("Cancel")->Find<stage::Button>());
    EXPECT_TRUE(isCancelled);
    screen->HideLoadingScreen();
    // A visible screen fades out: it is still active after 0.2 seconds and gone after 0.6. The
    // unseen one above was gone after 0.2.
    Step(0.1, 2);
    EXPECT_TRUE(view.IsActive());
    Step(0.1, 4);
    EXPECT_FALSE(view.IsActive());
    screen->ShowLoadingScreen();
    Step(0.1, 15);
    EXPECT_EQ(group.Alpha(), 1) << "the loading screen can be shown again";
    // The second argument makes the screen give up its view instead of keeping it for the next
    // time. `view` and `group` refer to that view and must not be used from here on.
    screen->HideLoadingScreen({}, true);
    Step();
    EXPECT_FALSE(screen->GetView());

    const auto brief = Services().Resolve<LoadingScreenService>()->CreateLoadingScreen();
    brief->ShowLoadingScreen();
    Step(0.1, 5);
    const auto& unseen = *brief->GetView()->GetObject().Find<stage::CanvasGroup>();
    // Disposes during the delay, while the view is still transparent. The alpha is read in the
    // same frame, before Step() lets time pass.
    brief->Dispose();
    EXPECT_EQ(unseen.Alpha(), 0) << "closing must not make the loading screen visible";
}

class Offline final : public BaseService<>, public IConnectionService {
    void CheckConnection(ResultCallbackOf<ConnectionStatus> callback, bool) override {
        // Answers at once, inside the call, without waiting for a frame. Code that checks the
        // connection must cope with a callback that runs before CheckConnection() returns.
        callback(ConnectionStatus::NoInternetConnection);
    }
};

TEST_F(OverlaysTest, AlertsCallBackWhenClosed) {
    const auto alerts = Inject<ISystemAlertsService>(std::make_shared<SystemAlertsService>());
    std::string told;
    // Both alerts are requested in the same frame, but they take turns: the title stays "Hello"
    // until the first one is closed. The second has no content of its own and gets a general
    // title.
    alerts->ShowAlertMessage("Hello", "there", "Bye", [&](const Result<>&) { told += "hello "; });
    alerts->ShowAlertMessage(std::nullopt, [&](const Result<>&) { told += "oops "; });
    Step();
    EXPECT_EQ(TextOf("Title"), "Hello");
    Press(*Find("DefaultSystemAlert(Clone)")->FindInChildren<ExtendedButton>());
    Step();
    EXPECT_EQ(told, "hello ");
    EXPECT_EQ(TextOf("Title"), "That didn't work");
    EXPECT_NE(Find("UI Blocker of SystemAlertController"), nullptr) << "the second alert has its own blocker";
    stage::Get<stage::Input>().FeedKey(stage::Key::Escape, true);
    Step();
    EXPECT_EQ(told, "hello oops ") << "the back key closes the alert";

    alerts->ShowAlertMessage("Too", "late", "Bye", [&](const Result<>&) { told += "too late"; });
    // No frame passes between showing and disposing, so the third alert is caught at its very
    // beginning.
    alerts->Dispose();
    Step();
    EXPECT_EQ(told, "hello oops ") << "disposing an alert must not call back";
    EXPECT_EQ(Find("UI Blocker of SystemAlertController"), nullptr);
}

TEST_F(OverlaysTest, SmartAlertsReportMissingInternet) {
    const auto alerts = Inject<ISystemAlertsService>(std::make_shared<SystemAlertsService>());
    Inject<IConnectionService>(std::make_shared<Offline>());
    // The missing connection takes precedence over the given title. The unknown resource name must
    // not keep the alert from appearing.
    alerts->ShowSmartAlertMessage(
        AlertInfo{.Title = "Shop", .Message = "is closed", .ButtonText = {}, .ResourceName = "no such alert"}, {});
    Step();
    EXPECT_EQ(TextOf("Title"), "No internet");
}

TEST_F(OverlaysTest, ToastersAppearInOrderInAllowedStates) {
    // The way from the lobby to the room lets the test change the state later, which releases the
    // toaster that is tied to the room.
    _fsm->AddState(Place::Lobby, std::make_shared<PlaceState>()).AddTransition(Way::ToRoom, Place::Room);
    _fsm->AddState(Place::Room, std::make_shared<PlaceState>());
    _fsm->SetInitialState(Place::Lobby);
    const auto toasters = Inject<ToasterService>(std::make_shared<ToasterService>());
    std::string told;
    // The callback appends the toaster's text if it succeeded and "!" if not. `told` then shows
    // the order of the toasters as well as any failure.
    const auto show = [&](const char* asset, const char* text, ToasterConfig config = {}) {
        toasters->ShowToaster(
            asset, text, {}, [&told, text](const Result<>& r) { told += r.Success() ? text : "!"; }, config);
    };
    show("DefaultToaster", "a");
    show("NobodyDrewThis", "b");
    show("DefaultToaster", "c", ToasterConfig::AllowOnlyOnState(Place::Room));
    show("DefaultToaster", "d");
    Step(0.1, 10);
    EXPECT_EQ(told, "") << "toasters wait for their canvas";
    toasters->InitToasterCanvas();
    Step(0.1, 10);
    // The callback comes while the toaster is still on the screen, as the next line still finds
    // its text there.
    EXPECT_EQ(told, "a");
    EXPECT_EQ(TextOf("Toaster Service Canvas"), "a");
    Step(0.1, 80);
    // "c" waits for the room without holding up "d", which was requested after it.
    EXPECT_EQ(told, "abd") << "a toaster without a template gets a plain one";
    Step(0.1, 60);
    EXPECT_EQ(Find("Toaster Service Canvas")->ChildCount(), 0u);
    _fsm->PerformTransition(Way::ToRoom);
    Step(0.1, 30);
    EXPECT_EQ(told, "abdc");
    // "e" is refused at the moment of the call, not put off. Notifications are on again before the
    // next frame, and "e" still never appears.
    toasters->EnableNotification = false;
    show("DefaultToaster", "e");
    toasters->ShowResult("DefaultToaster", "Copied.");
    toasters->EnableNotification = true;
    Step(0.1, 10);
    EXPECT_EQ(TextOf("Toaster Service Canvas"), "Copied.") << "results appear even if notifications are off";
    Step(0.1, 50);
    EXPECT_EQ(told, "abdc");
    // Blocking differs from switching notifications off: "f" is kept and appears after UnBlock().
    toasters->Block();
    show("DefaultToaster", "f");
    Step(0.1, 60);
    EXPECT_EQ(told, "abdc");
    toasters->UnBlock();
    Step(0.1, 60);
    EXPECT_EQ(told, "abdcf");
}

TEST_F(OverlaysTest, TooltipsStayOnScreenAndFollowTheirTarget) {
    stage::Object& screen = stage::ParseTemplate(R"({ "name": "Area", "rect": { "size": [1000, 500] },
        "TooltipView": { "_viewTarget": ".", "_tooltipRectTransform": "Bubble" },
        "children": [{ "name": "Bubble", "rect": { "size": [200, 100] } }] })",
        "tooltip")
                                ->Instantiate();
    auto& tooltip = *screen.Find<TooltipView>();
    const stage::RectTransform& bubble = *screen.Child("Bubble")->GetRect();
    // The bubble is 200 by 100 in an area of 1000 by 500, so its centre can go 500 - 100 = 400
    // sideways and 250 - 50 = 200 up or down. The requested place is outside on both axes.
    tooltip.SetPosition({430, -300});
    EXPECT_EQ(bubble.AnchoredPosition(), (stage::Vector2{400, -200}));
    stage::Object& coin = stage::Object::Create("coin", &screen);
    // The coin is at the centre now, so the bubble keeps its distance of (400, -200). When the
    // coin moves by (-100, 50), the bubble goes to (300, -150). The distance counts from where the
    // bubble really is, not from the place requested above.
    tooltip.SetFollowPosition(coin.GetTransform());
    coin.GetRect()->SetAnchoredPosition({-100, 50});
    Step(0.1, 2);
    EXPECT_EQ(bubble.AnchoredPosition(), (stage::Vector2{300, -150}));
}

TEST_F(OverlaysTest, ScreensAvoidTheNotch) {
    auto& surface = stage::Get<stage::Surface>();
    surface.Resize(2400, 1080);
    surface.SetNotches(40, 0, 0, 0);
    auto& area = stage::Object::Create("area").Add<ScreenSafeArea>();
    EXPECT_NEAR(area.GetRect()->AnchorMin().x, 40 / 2400.0f, 1e-6f);
    // The notch is on the left, but the same 40 units are left free on the right.
    EXPECT_NEAR(area.GetRect()->AnchorMax().x, 2360 / 2400.0f, 1e-6f) << "the content stays centred";

    // There are notches on the left and at the top. In landscape format, `Lengthwise` avoids the left one, and
    // `Upright` avoids none. In portrait format, both avoid the top one.
    surface.SetNotches(40, 0, 80, 0);
    const auto& bar =
        *stage::ParseTemplate(R"({ "ScreenSafeArea": { "_mode": "Upright" } })", "bar")->Instantiate().GetRect();
    const auto& page =
        *stage::ParseTemplate(R"({ "ScreenSafeArea": { "_mode": "Lengthwise" } })", "page")->Instantiate().GetRect();
    EXPECT_EQ(bar.AnchorMax(), (stage::Vector2{1, 1}));
    EXPECT_LT(page.AnchorMax().x, 1);
    EXPECT_EQ(page.AnchorMax().y, 1);
    // In portrait format the upper notch takes 80 of 2000 units, so the area ends at 1 - 0.04 =
    // 0.96. The left notch no longer narrows it. No Step() is needed for this.
    surface.Resize(1000, 2000);
    for (const auto* const rect : {&bar, &page}) EXPECT_EQ(rect->AnchorMax(), (stage::Vector2{1, 0.96f}));
}

class BulletinView final : public ContextView<> {
    STAGE_DESCRIBE(BulletinView, (ContextView<>))
};
STAGE_REGISTER(BulletinView);
enum class ShopActions { None, OpenTab = 11 };
// Describing the enum makes its names available as text. Templates write "OpenTab" and the server
// context below writes "opentab".
BOOST_DESCRIBE_ENUM(ShopActions, None, OpenTab)
class ShopButton final : public ActionButton<ShopActions> {
    STAGE_DESCRIBE(ShopButton, (ActionButton<ShopActions>))
};
STAGE_REGISTER(ShopButton);

TEST_F(OverlaysTest, ServerContextFillsFieldsAndButtons) {
    const auto actions = Inject<IActionService>(std::make_shared<ActionService>());
    std::string ran;
    // The handler takes an int, although the context delivers the argument as text. It has to call
    // done() to report that the action is finished.
    actions->BindAction(ShopActions::OpenTab, [&](int tab, ResultCallback done) {
        ran += std::to_string(tab) + " ";
        done({});
    });
    stage::Object& screen = stage::ParseTemplate(R"({
        "BulletinView": { "_contextFields": ["Title", "Nobody", "Buy"], "_viewStates": ["First", "Second"] },
        "children": [
            { "name": "First" }, { "name": "Second", "active": false }, { "name": "Nobody", "TextContextField": {} },
            { "name": "Title", "Text": {}, "TextContextField": { "_key": "title", "_text": "Title" } },
            { "name": "Buy", "Image": {}, "ShopButton": { "ButtonText": "Caption" }, "ActionButtonContextField": { "_key": "buy", "_button": "Buy" },
              "children": [{ "name": "Caption", "Text": {} }] }
        ] })",
        "bulletin")
                                ->Instantiate();
    stage::OrderedMap<std::string, ContextFieldData> context;
    // A reference names another entry of the context, so the title gets its words from "name".
    context["title"] = {.Type = "reference", .Value = "name"};
    context["name"] = {.Type = "text", .Value = "Big sale"};
    context["buy"] = {.Type = "opentab", .Value = "3", .Text = "Go"};
    // The number 1 selects the second of the `_viewStates`, counted from 0, so "Second" is
    // activated although the template has it switched off.
    screen.Find<BulletinView>()->InjectContext(ContextData(context, 1));
    EXPECT_EQ(TakeErrors().size(), 1u) << "one field has no key";
    EXPECT_TRUE(screen.Child("Second")->IsActive());
    EXPECT_EQ(screen.Child("Title")->Find<stage::Text>()->GetText(), "Big sale");
    EXPECT_EQ(screen.Child("Buy")->FindInChildren<stage::Text>()->GetText(), "Go");
    Step();
    auto& button = *screen.Child("Buy")->Find<ShopButton>();
    Press(button);
    EXPECT_EQ(ran, "") << "the action must not run inside the press";
    Step();
    EXPECT_EQ(ran, "3 ");
    // "many" is no number, so the button's argument cannot be read. That makes one error, and the
    // field without a key makes the other one again.
    context["buy"].Value = "many";
    screen.Find<BulletinView>()->InjectContext(ContextData(context));
    EXPECT_EQ(TakeErrors().size(), 2u);
}

TEST_F(OverlaysTest, FollowingActionsRunInOrder) {
    const auto actions = Inject<IActionService>(std::make_shared<ActionService>());
    std::string ran;
    actions->BindAction(ShopActions::OpenTab, [&](int tab, ResultCallback done) {
        ran += std::to_string(tab);
        done({});
    });
    // A is followed by B and C, and each of them names A as its own follower. If these were obeyed
    // too, the actions would run in circles.
    stage::Object& screen = stage::ParseTemplate(R"({ "children": [
        { "name": "A", "ShopButton": { "_actionType": "OpenTab", "_argumentType": "Int", "_intArgument": 1, "_followingActions": ["B", "C"] } },
        { "name": "B", "ShopButton": { "_actionType": "OpenTab", "_argumentType": "Int", "_intArgument": 2, "_followingActions": ["A"] } },
        { "name": "C", "ShopButton": { "_actionType": "OpenTab", "_argumentType": "Int", "_intArgument": 3, "_followingActions": ["A"] } }
        ] })",
        "buttons")
                                ->Instantiate();
    screen.Child("A")->Find<ShopButton>()->SimulateButtonClick();
    Step(0.1, 10);
    EXPECT_EQ(ran, "123") << "the following actions of other buttons must not run";
}

class OfferView final : public BasePopupView<> {
    STAGE_DESCRIBE(OfferView, (BasePopupView<>))
};
class Offer final : public BasePopupController<OfferView> {
    void OnViewLoaded() override {}
};
REGISTER_SCREEN(OfferView, Offer);

TEST_F(OverlaysTest, ButtonClosingItsPopupStillRunsItsAction) {
    _fsm->AddState(Place::Lobby, std::make_shared<PlaceState>());
    _fsm->SetInitialState(Place::Lobby);
    const auto actions = Inject<IActionService>(std::make_shared<ActionService>());
    int opened = 0;
    actions->BindAction(ShopActions::OpenTab, [&](ResultCallback done) {
        ++opened;
        done({});
    });
    // The popup closes before the delayed action in the first case and after it in the second. In
    // the first case the action has to outlive the popup that contains its button.
    for (const char* button :
        {R"({ "ShopButton": { "_actionType": "OpenTab", "_actionDelay": 0.2, "_automaticClose": "Before" } })",
            R"({ "ShopButton": { "_actionType": "OpenTab", "_actionDelay": 0.2, "_automaticClose": "After" } })"}) {
        SCOPED_TRACE(button);
        opened = 0;
        const auto offer = Factory().Create<Offer>();
        _popups->Show(offer, PopupDisplayMode::Regular, {}, {});
        Step(0.1, 10);
        // The button becomes part of the popup's view, so closing the popup takes the button with
        // it. That is the situation under test.
        auto& buy = stage::ParseTemplate(button, "buy")->Instantiate(&offer->View()->GetObject());
        Step();
        Press(*buy.Find<ShopButton>());
        // One second is enough for the delay of 0.2 seconds and for the popup to close.
        Step(0.1, 10);
        EXPECT_FALSE(_popups->IsActiveAnyPopup());
        EXPECT_EQ(opened, 1);
    }
}

class GiftsView final : public BaseTabContentView<> {
    STAGE_DESCRIBE(GiftsView, (BaseTabContentView<>))
};
class GiftsTab final : public BaseTabController<GiftsView> {};
REGISTER_SCREEN(GiftsView, GiftsTab);
class InboxView final : public BasePopupView<> {
    STAGE_DESCRIBE(InboxView, (BasePopupView<>))
};
class Inbox final : public BaseTabViewController<InboxView, NoModel, BasePopupController<InboxView>> {};
REGISTER_SCREEN(InboxView, Inbox);

TEST_F(OverlaysTest, OnlyTheSelectedTabIsShown) {
    // Each tab names its button's object in `_button`. The third tab has none, but it still counts
    // and can be selected from code.
    const auto screen = stage::ParseTemplate(R"({ "InboxView": {}, "children": [
        { "name": "One", "GiftsView": { "_button": "OneButton" } }, { "name": "Two", "GiftsView": { "_button": "TwoButton" } },
        { "name": "Three", "GiftsView": {} },
        { "name": "OneButton", "Image": {}, "Button": {}, "BaseTabButtonView": { "_button": "OneButton" } },
        { "name": "TwoButton", "Image": {}, "Button": {}, "BaseTabButtonView": { "_button": "TwoButton" } }] })",
        "inbox");
    stage::Object& view = screen->Instantiate();
    const auto inbox = Factory().Create<Inbox>();
    // There is no tab 5, so the first tab must be shown. The index has to be set before
    // Initialize(), which makes the first selection.
    inbox->InitialTabIndex = 5;
    inbox->Initialize(*view.Find<InboxView>());
    // Joins the names of all active tabs, so two tabs shown at once would give "OneTwo" and fail.
    const auto shown = [&] {
        std::string names;
        for (const char* name : {"One", "Two", "Three"})
            if (view.Child(name)->IsActive()) names += name;
        return names;
    };
    EXPECT_EQ(inbox->TotalTabs(), 3);
    EXPECT_EQ(shown(), "One");
    Press(*view.Child("TwoButton")->Find<stage::Button>());
    EXPECT_EQ(shown(), "Two");
    inbox->Select(2);
    EXPECT_EQ(shown(), "Three");
    // Unlike the initial index, an impossible selection does not fall back to the first tab but
    // leaves the current one.
    inbox->Select(7);
    EXPECT_EQ(shown(), "Three");
}

}  // namespace
}  // namespace Foundation
