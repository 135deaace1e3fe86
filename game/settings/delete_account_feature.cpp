/*
 * Asks the player to confirm, posts a request with the identity of the last sign-in, and then
 * shows one of three alerts: deleted, not deleted, or outcome unknown. The popup hands its answer
 * to the feature through a single callback, and a confirmation leads from `TryUserDelete` through
 * `UserDelete` to `OnDeleted`. The callback of the alert then signs the player out after a
 * deletion, or restarts the game if the outcome is unknown. The action service can start the same
 * flow.
 */
#include "game/settings/delete_account_feature.h"

#include "framework/core/action_service.h"
#include "framework/core/client.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/session/bingo_actions.h"
#include "game/session/login_feature.h"
#include "game/session/server_service.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataUserDelete.pb.h"
#include "stage/widgets/button.h"

namespace Engine {

namespace {

constexpr const char* DeleteApi = "user/delete-account";

}  // namespace

class UserDeletePopupView final : public BasePopupView<> {
public:
    stage::Ref<stage::Button> _buttonOk, _buttonCancel;
    STAGE_DESCRIBE(UserDeletePopupView, (BasePopupView<>), _buttonOk, _buttonCancel)
};

class UserDeletePopupController final : public BasePopupController<UserDeletePopupView> {
public:
    std::string DefaultAssetName() const override { return "UserDeletePopup"; }
    // The callback runs once, however the popup is closed.
    void Init(std::function<void(bool)> onCompleted) { _onCompleted = std::move(onCompleted); }

private:
    void OnViewLoaded() override {
        Keep(View()->_buttonOk->OnClick.Subscribe([this] { Answer(true); }));
        Keep(View()->_buttonCancel->OnClick.Subscribe([this] { Answer(false); }));
    }
    // Closing the popup without a button counts as a "no", so that the caller still gets an
    // answer.
    void OnPreClose() override { Answer(false); }
    void Answer(bool isSure) {
        // Take the callback out before calling it. Closing the popup below can lead to
        // `OnPreClose`, which calls `Answer(false)`; that call finds no callback and returns, so a
        // "yes" isn't followed by a "no".
        const auto onCompleted = std::exchange(_onCompleted, {});
        if (!onCompleted) return;
        onCompleted(isSure);
        if (View()) View()->Close();
    }

    std::function<void(bool)> _onCompleted;
};
REGISTER_SCREEN(UserDeletePopupView, UserDeletePopupController);

void DeleteAccountFeature::Initialize() {
    GetService<IActionService>()->BindAction(
        BingoActions::UserDelete, [this](ResultCallback done) { TryUserDelete(std::move(done)); });
}

void DeleteAccountFeature::TryUserDelete(ResultCallback onComplete) {
    const auto popup = Create<UserDeletePopupController>();
    popup->Init(WhileAlive([this, onComplete = std::move(onComplete)](bool isSure) {
        if (isSure) UserDelete(onComplete);
        else if (onComplete) onComplete(Result<>::Failure("canceled"));
    }));
    GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious, {},
        PopupOptions{.OverrideSortingLayerName = "System", .Priority = 1000});
}

pellavo::UserDeleteRequest DeleteAccountFeature::BuildUserDeleteRequest() const {
    const auto last = GetFeature<LoginFeature>()->LastRequest();
    pellavo::UserDeleteRequest request;
    // A Facebook id takes precedence over the provider, and a player with neither is a guest. For
    // example, an empty `fbuid` and an empty provider give "guest" with the server key as the id,
    // while an empty `fbuid` and the provider "apple" give "apple" with the `puid`.
    const bool isFacebook = !last->fbuid().empty(), isGuest = !isFacebook && last->provider().empty();
    request.set_provider(isFacebook ? "facebook" : isGuest ? "guest" : last->provider());
    request.set_puid(isFacebook ? last->fbuid() : isGuest ? last->serverkey() : last->puid());
    return request;
}

void DeleteAccountFeature::UserDelete(ResultCallback onComplete) {
    const pellavo::UserDeleteRequest request = BuildUserDeleteRequest();
    Debugger::Log("[Feature][Delete[Account] UserDeleteResponse trying to delete account:\n" + request.provider());
    GetService<ServerService>()->Post<pellavo::UserDeleteResponse>(GetFeature<LoginFeature>()->EntryPoint() + DeleteApi,
        request, WhileAlive([this, onComplete = std::move(onComplete)](const auto& response) {
            if (response.Success()) Debugger::Log("UserDeleteResponse: deleted user");
            else Debugger::LogError("[Feature][DeleteAccount] failed to deleted user");
            // Tell the caller first, so that it doesn't wait until the player has closed the
            // alert.
            if (onComplete) onComplete(response);
            OnDeleted(response);
        }));
}

void DeleteAccountFeature::OnDeleted(const Result<pellavo::UserDeleteResponse>& response) {
    const auto alerts = GetService<ISystemAlertsService>();
    // Only an HTTP status means that the server has refused. If the connection broke, the account may have been
    // deleted.
    const bool isRefused = response.ErrorCode() >= 400 && response.ErrorCode() < 600;
    // A failure with code 403 is a refusal and gets the alert about a problem below. A failure
    // with code 0 proves nothing, so the game restarts to find out.
    if (response.Failed() && !isRefused)
        return alerts->ShowAlertMessage("Account deletion",
            "We don't know yet if your account is gone. The game will restart and check.", "Ok",
            [](const Result<>&) { Client::RestartApplication("No answer about the account"); });
    // The request must have succeeded, an answer must be present, and the server's own flag in it
    // must be set. A successful request alone doesn't mean that the account is gone.
    const bool isDeleted = response.Success() && response.SharedData() && response.Data().success();
    if (!isDeleted)
        return alerts->ShowAlertMessage(
            "Account deletion", "There was a problem deleting your account. Please contact support", "Ok");
    alerts->ShowAlertMessage("Account deletion", "Your account has been successfully deleted!", "Ok",
        WhileAlive([this](const Result<>&) { GetFeature<LoginFeature>()->Logout(); }));
}

}  // namespace Engine
