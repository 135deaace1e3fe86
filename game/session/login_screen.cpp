/*
 * Shows the login buttons and turns a click into a sign-in. The controller creates the view from
 * its template, connects the buttons, hides the methods that this device doesn't offer and shows
 * the screen. A click locks the buttons and goes through SignIn to LoginFeature::Login; the result
 * returns to OnLoginComplete, which closes the view after a success and otherwise unlocks the
 * buttons. This lock keeps a second sign-in from starting while one is under way.
 */
#include "game/session/login_screen.h"

#include "framework/logs/debugger.h"
#include "framework/net/bootstrap_loader.h"
#include "framework/platform/browser.h"
#include "framework/platform/device_service.h"
#include "framework/platform/facebook_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/resource_view.h"
#include "framework/ui/widgets/extended_button.h"
#include "protocol/cmdDataLogin.pb.h"
#include "stage/screen/canvas.h"
#include "stage/system/format.h"

namespace Engine {

// A template may lack some of the buttons: those are skipped when the view connects or hides them.
class LoginScreenView final : public BaseView<> {
public:
    // Connects the buttons. After a click on one, all are disabled until EnableButtons is called.
    void InitializeLoginView(std::function<void(LoginMethod)> onSignIn) {
        if (_leftButtons) _leftButtons->SetAnchoredPosition({_mobilePosX, _leftButtons->AnchoredPosition().y});
        const auto bind = [&](const stage::Ref<ExtendedButton>& button, LoginMethod method) {
            if (!button) return;
            // The handler outlives this call, so it must copy `onSignIn` and `method`; `bind`
            // itself may capture by reference because it is used only here.
            _clicks += button->OnClick.Subscribe([this, onSignIn, method] {
                // The flag is needed besides the canvas group: in a template without one, it alone
                // stops a second click.
                if (_disableButton) return;
                // Disable the buttons first: `onSignIn` may call back immediately and enable them.
                DisableButtons();
                onSignIn(method);
            });
        };
        bind(_signInGuest, LoginMethod::Guest);
        bind(_signInFacebook, LoginMethod::Facebook);
        bind(_signInApple, LoginMethod::Apple);
        BindLink(_privacyPolicy, _privacyPolicyUrl);
        BindLink(_contactSupport, _contactSupportUrl);
    }

    void Hide(LoginMethod method) {
        // Any method other than Guest and Apple selects the Facebook button, so don't pass None.
        const auto& button = method == LoginMethod::Guest   ? _signInGuest
                             : method == LoginMethod::Apple ? _signInApple
                                                            : _signInFacebook;
        if (button) button->GetObject().Hide();
    }

    void EnableButtons() { SetButtonsEnabled(true); }
    void DisableButtons() { SetButtonsEnabled(false); }

    void Close() {
        // The view may be destroyed by something else during the fade, so test the reference
        // before using it. The buttons remain disabled meanwhile, because nothing enables them
        // after a successful sign-in.
        stage::Tween::Fade(_canvasGroup, 0, _fadeOutTime).OnComplete([self = stage::Ref<LoginScreenView>(this)] {
            if (self) self->DestroyView();
        });
    }

private:
    void BindLink(const stage::Ref<ExtendedButton>& button, const std::string& url) {
        if (button)
            _clicks += button->OnClick.Subscribe([url] { OpenURLUtils::OpenUrl(BootstrapLoader::RebaseToLogin(url)); });
    }
    void SetButtonsEnabled(bool enabled) {
        _disableButton = !enabled;
        if (_canvasGroup) _canvasGroup->SetInteractable(enabled);
        Debugger::Log(stage::Format(
            enabled ? "[Login][Screen] EnableButtons {0}" : "[Login][Screen] DisableButtons {0}", enabled));
    }

    stage::Ref<ExtendedButton> _signInApple, _signInGuest, _signInFacebook, _privacyPolicy, _contactSupport;
    stage::Ref<stage::CanvasGroup> _canvasGroup;
    float _fadeOutTime = 0.5f;
    std::string _privacyPolicyUrl, _contactSupportUrl;
    stage::Ref<stage::RectTransform> _leftButtons;
    float _mobilePosX = 0;
    bool _disableButton = false;
    stage::Subscriptions _clicks;

    STAGE_DESCRIBE(LoginScreenView, (BaseView<>), _signInApple, _signInGuest, _signInFacebook, _privacyPolicy,
        _contactSupport, _canvasGroup, _fadeOutTime, _privacyPolicyUrl, _contactSupportUrl, _leftButtons, _mobilePosX)
};

REGISTER_SCREEN(LoginScreenView, LoginScreenController);

// Loads the template from the program's own files: downloaded assets may not be available yet.
void LoginScreenController::OnInitialize(ResultCallback operationComplete) {
    const auto resource = FindResource(DefaultAssetName());
    // A missing template and a template without the view both give null here, and share the
    // failure below.
    auto* const view = resource ? resource->Instantiate().FindInChildren<LoginScreenView>() : nullptr;
    if (!view)
        return operationComplete(
            Result<>::Failure("the template ui/" + DefaultAssetName() + " is missing, or has no LoginScreenView"));
    // Hand over the view before reporting success, so that whoever waits for the result finds it
    // in place.
    Initialize(*view);
    operationComplete({});
}

void LoginScreenController::OnViewLoaded() {
    const auto device = GetService<DeviceService>();
    const auto facebook = GetService<FacebookService>();
    const auto mobileApple = GetService<MobileAppleLoginProvider>();
    const auto webApple = GetService<WebAppleLoginProvider>();
    // WhileAlive drops a click that arrives after the controller is gone.
    View()->InitializeLoginView(WhileAlive([this](LoginMethod method) { SignIn(method); }));
    // Hide works on buttons that already exist in the view. A service that is missing counts as a
    // method that is not offered; the guest button depends on the platform alone.
    if (device && device->CurrentPlatform() == PlatformType::WebGL) View()->Hide(LoginMethod::Guest);
    if (!facebook || !facebook->IsAvailable()) View()->Hide(LoginMethod::Facebook);
    // One of the two providers is enough. In the web app, for example, the phone's provider may
    // report no support while WebAppleLoginProvider enables the button.
    const bool hasApple =
        (mobileApple && mobileApple->EnableAppleSignIn()) || (webApple && webApple->EnableAppleSignIn());
    if (!hasApple) View()->Hide(LoginMethod::Apple);
    // Show the screen here. Other screens are shown by the transition into their state, but the game begins in this
    // state without a transition.
    In();
}

void LoginScreenController::SignIn(LoginMethod method) {
    GetFeature<LoginFeature>()->Login(method, WhileAlive([this](const Result<pellavo::LoginResponse>& result) {
        // The controller can outlive its view, so WhileAlive isn't enough: a late answer must not
        // touch a view that has been closed.
        if (View()) OnLoginComplete(result);
    }));
}

void LoginScreenController::OnLoginComplete(const Result<>& result) {
    if (result.Success()) {
        Debugger::Log("[Login][Screen] OnLoginComplete Success");
        View()->Close();
        // Empties the member before the call, so the callback can't run twice, even if it leads
        // back to this controller.
        if (const auto onLoginComplete = std::exchange(_onLoginComplete, {})) onLoginComplete(result);
        return;
    }
    // The alert may stay open for long, so the view is tested again when the player closes it.
    const auto enable = [view = View()](const Result<>&) {
        if (view) view->EnableButtons();
    };
    // After a cancelled sign-in the buttons work again at once. This also covers guests who have
    // just closed the alert from GuestLoginProvider::ShowRefusal, who would otherwise see a second
    // one. After other failures the buttons stay locked until the alert below is closed.
    if (result.Canceled()) return enable(result);
    GetService<ISystemAlertsService>()->ShowAlertMessage(
        "Oops", "Something went wrong, please choose another login service or reload the app", "Ok", enable);
}

}  // namespace Engine
