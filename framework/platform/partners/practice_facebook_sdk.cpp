/*
 * Plays the social network inside the game, without a server. LogIn shows a popup, and the user
 * chosen there becomes _token, from which the header's methods tell who is signed in. ShareLink
 * and AppRequest go through the share sheet, while Pay and the simpler requests succeed through
 * the main loop. Without a service resolver nothing can be shown, so those that need the screen
 * end as cancelled at once.
 */
#include "framework/platform/partners/practice_facebook_sdk.h"

#include "framework/platform/share_sheet.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/system/random.h"
#include "stage/widgets/button.h"

namespace Foundation {

class PracticeLoginView final : public BasePopupView<> {
public:
    stage::Ref<stage::Button> _newcomerButton, _oldFriendButton;
    STAGE_DESCRIBE(PracticeLoginView, (BasePopupView<>), _newcomerButton, _oldFriendButton)
};

// Reports one choice at most: the first call of Choose uses up OnChosen, and later calls do
// nothing.
class PracticeLoginController final : public BasePopupController<PracticeLoginView> {
public:
    // Called with the id of the chosen user, or with an empty string if the player cancels.
    std::function<void(const std::string& userId)> OnChosen;

private:
    void OnViewLoaded() override {
        // Each press creates a new id, and so a user who has never played.
        Keep(View()->_newcomerButton->OnClick.Subscribe([this] { Choose(stage::Get<stage::Random>().NewGuid()); }));
        // The id is fixed, so this button returns to the same user each time.
        Keep(View()->_oldFriendButton->OnClick.Subscribe([this] { Choose("old-friend"); }));
    }
    // This also runs when the view closes after a choice. OnChosen is empty by then, so the choice
    // isn't followed by a cancellation.
    void OnPreClose() override { Choose({}); }
    void Choose(const std::string& userId) {
        // Empty OnChosen before calling it, so that a callback which closes the popup can't be
        // called again.
        const auto onChosen = std::exchange(OnChosen, {});
        if (!onChosen) return;
        onChosen(userId);
        if (View()) View()->Close();
    }
};
REGISTER_SCREEN(PracticeLoginView, PracticeLoginController);

void PracticeFacebookSdk::LogIn(const std::vector<std::string>&, Callback onComplete) {
    const auto services = BaseEngineBehaviour::GetServiceResolver();
    if (!services) return onComplete({.Cancelled = true});
    const auto popup = services->Require<IControllerFactory>()->Create<PracticeLoginController>();
    popup->OnChosen = [this, onComplete = std::move(onComplete)](const std::string& userId) {
        // Cancelling leaves _token as it was, so a player who was already signed in stays so.
        if (userId.empty()) return onComplete({.Cancelled = true});
        // Set the token before calling back, so that the caller already finds the player signed
        // in. For "old-friend" the token is "practice-token-of-old-friend", with an expiration
        // time 60 days ahead.
        _token = {"practice-token-of-" + userId, userId, stage::Get<stage::Clock>().UtcNow() + std::chrono::days(60)};
        onComplete({});
    };
    services->Require<IPopupService>()->Show(popup, {.OverrideSortingLayerName = "System", .Priority = 1000});
}

void PracticeFacebookSdk::ShareLink(const FacebookShare& share, Callback onComplete) {
    const auto services = BaseEngineBehaviour::GetServiceResolver();
    if (!services) return onComplete({.Cancelled = true});
    services->Require<ShareSheet>()->Share({.Title = share.Title, .Text = share.Description, .Link = share.ContentURL},
        [onComplete = std::move(onComplete)](
            ShareTarget target) { onComplete({.Cancelled = target == ShareTarget::None}); });
}

void PracticeFacebookSdk::AppRequest(const std::string& message, const std::string& title, Callback onComplete) {
    const auto services = BaseEngineBehaviour::GetServiceResolver();
    if (!services) return onComplete({.Cancelled = true});
    // Use a link that opens the game, and has no other effect.
    services->Require<ShareSheet>()->Share({.Title = title, .Text = message, .Link = "pellavo://open"},
        [onComplete = std::move(onComplete)](ShareTarget target) {
            if (target == ShareTarget::None) return onComplete({.Cancelled = true});
            // The recipient is the same user that the login popup offers as the old friend.
            onComplete({.RequestId = stage::Get<stage::Random>().NewGuid(), .Recipients = {"old-friend"}});
        });
}

// The product is ignored, so the amount is 1.00 USD for all of them. The request id is returned
// unchanged, which lets the caller match the payment to its request.
void PracticeFacebookSdk::Pay(const std::string&, const std::string& requestId, Callback onComplete) {
    Succeed(std::move(onComplete),
        {.Payment = {{"payment_id", stage::Get<stage::Random>().NewGuid()}, {"amount", "1.00"}, {"currency", "USD"},
             {"quantity", "1"}, {"request_id", requestId}, {"status", "completed"}, {"signed_request", "practice"}}});
}

void PracticeFacebookSdk::Succeed(Callback onComplete, const FacebookAnswer& answer) {
    // The answer is captured by copy, because the reference may point to a temporary that is gone
    // when the loop runs the callback.
    stage::Get<stage::Loop>().Post(
        stage::InAnyCase([onComplete = std::move(onComplete), answer] { onComplete(answer); }));
}

}  // namespace Foundation
