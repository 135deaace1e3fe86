/*
 * Reacts to the sign-in's merge check with a popup, and hands the outcome back to `LoginFeature`.
 * If the player agrees, the last sign-in request goes to the merge address, and the answer is
 * treated as the answer to the sign-in. If not, the same request is sent as a normal sign-in
 * without the server key. The popup is held weakly, so each later step first checks that it still
 * exists.
 */
#include "game/settings/merge_account_feature.h"

#include "framework/logs/debugger.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/session/login_feature.h"
#include "game/session/server_service.h"
#include "protocol/cmdDataLogin.pb.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

namespace {

constexpr const char* MergeApi = "user/merge";

}  // namespace

class MergeAccountsView final : public BasePopupView<> {
public:
    stage::Ref<stage::Button> _merge, _dontMerge;
    // The text of the popup, with a placeholder for "APPLE" or "FACEBOOK".
    TextFormatter _descriptionFormatter;
    stage::Ref<stage::Text> _description;
    STAGE_DESCRIBE(MergeAccountsView, (BasePopupView<>), _merge, _dontMerge, _descriptionFormatter, _description)
};

class MergeAccountsPopupController final : public BasePopupController<MergeAccountsView> {
public:
    std::string DefaultAssetName() const override { return "MergePopup"; }

    // Call this before the view loads: `OnViewLoaded` copies the callbacks into the button
    // handlers and chooses the text, so later changes would have no effect.
    void Init(std::function<void()> onMerge, std::function<void()> onDontMerge, bool isAppleMerge) {
        _onMerge = std::move(onMerge);
        _onDontMerge = std::move(onDontMerge);
        _isAppleMerge = isAppleMerge;
    }
    // Enables or disables both buttons. They are disabled while the server works on the request.
    void SetButtonsInteractable(bool interactable) {
        // The answer of the server can arrive when the popup has no view.
        if (!View()) return;
        for (const auto& button : {View()->_merge, View()->_dontMerge})
            if (button) button->SetInteractable(interactable);
    }

private:
    void OnViewLoaded() override {
        BindAnswer(View()->_merge, _onMerge);
        BindAnswer(View()->_dontMerge, _onDontMerge);
        if (View()->_description)
            View()->_description->SetText(
                View()->_descriptionFormatter.GetFormattedString({_isAppleMerge ? "APPLE" : "FACEBOOK"}));
    }
    void BindAnswer(const stage::Ref<stage::Button>& button, const std::function<void()>& answer) {
        Keep(button->OnClick.Subscribe([this, answer] {
            // Disable both buttons before answering, so that a second click can't send another
            // request or give the opposite answer.
            SetButtonsInteractable(false);
            if (answer) answer();
        }));
    }

    std::function<void()> _onMerge, _onDontMerge;
    bool _isAppleMerge = false;
};
REGISTER_SCREEN(MergeAccountsView, MergeAccountsPopupController);

void MergeAccountFeature::Initialize() {
    Keep(GetFeature<LoginFeature>()->OnCheckMerge.Subscribe(
        [this](bool isAppleMerge) { ShowMergeAccountsPopup(isAppleMerge); }));
}

void MergeAccountFeature::ShowMergeAccountsPopup(bool isAppleMerge) {
    const auto popup = Create<MergeAccountsPopupController>();
    _mergeAccountsPopup = popup;
    // The popup calls back into this feature, so `WhileAlive` guards both answers in case the
    // feature is gone by then.
    popup->Init(WhileAlive([this] { OnMergeAccounts(); }), WhileAlive([this] { OnDontMergeAccounts(); }), isAppleMerge);
    // If the popup can't be shown, the sign-in fails, so that the player is told and can try again.
    const auto onShown = WhileAlive([this](const Result<>& shown) {
        if (shown.Failed())
            GetFeature<LoginFeature>()->OnLoginResponse(Result<pellavo::LoginResponse>::Failure(shown.ToString()));
    });
    // The sign-in waits for one of the two buttons, so neither a hotkey nor a click beside the
    // popup may close it.
    GetPopupService()->Show(popup, PopupDisplayMode::Regular, onShown,
        PopupOptions{.OverrideSortingLayerName = "System",
            .AllowedClosingByHotkey = false,
            .CloseOnBlockerClick = false,
            .Priority = 10000,
            .CloseReaction = PopupCloseReaction::None});
}

void MergeAccountFeature::OnMergeAccounts() {
    // The merge address takes the same message as the sign-in, so the last request is sent again
    // unchanged.
    const auto login = GetFeature<LoginFeature>();
    GetService<ServerService>()->Post<pellavo::LoginResponse>(login->EntryPoint() + MergeApi, *login->LastRequest(),
        WhileAlive([this](const auto& response) { OnMergeResponse(response); }));
}

void MergeAccountFeature::OnMergeResponse(const Result<pellavo::LoginResponse>& response) {
    // A merge counts as done only if the request succeeded, has an answer, and the server's flag
    // in that answer is set.
    const bool isAnswered = response.Success() && response.SharedData() && response.Data().success();
    if (!isAnswered) {
        Debugger::LogError("[Feature][Merge] Merge accounts not successful");
        GetService<ISystemAlertsService>()->ShowAlertMessage(std::nullopt, WhileAlive([this](const Result<>&) {
            // The popup stays open after a failure. Its buttons were disabled by the click and are
            // enabled again in the alert's callback, so that the player can retry or decline.
            if (const auto popup = _mergeAccountsPopup.lock()) popup->SetButtonsInteractable(true);
        }));
        return;
    }
    // From here on the server has answered, so the popup is closed before the sign-in continues.
    ClosePopup();
    const auto login = GetFeature<LoginFeature>();
    // During maintenance the server merges nothing. Keep the guest's key then: it still opens the guest's account.
    if (!response.Data().maintenance()) login->ForgetGuest(response.Data().userid());
    // Goes last, so that the guest's key is already dealt with when the sign-in continues.
    login->OnLoginResponse(response);
}

void MergeAccountFeature::OnDontMergeAccounts() {
    ClosePopup();
    const auto login = GetFeature<LoginFeature>();
    // Work on a copy, so that clearing the key here doesn't change the stored request. Without the
    // guest's key, the request no longer refers to the guest's account.
    pellavo::LoginRequest request = *login->LastRequest();
    request.clear_serverkey();
    login->SendLoginRequest(request);
}

void MergeAccountFeature::ClosePopup() {
    // If the popup is already gone, there is nothing to close, and the caller carries on.
    if (const auto popup = _mergeAccountsPopup.lock()) GetPopupService()->Close(popup->Id());
}

}  // namespace Engine
