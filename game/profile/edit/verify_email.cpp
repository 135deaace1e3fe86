/*
 * Checks the code that the player received by e-mail. Verify opens the page for one address and
 * remembers it, so that the resend button can ask for the code again. An accepted code hides the
 * page and raises OnVerified, whereas the close button just hides it.
 */
#include "game/profile/edit/verify_email.h"

#include "framework/core/socket_service.h"
#include "framework/texts/player_texts.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/profile/edit_profile_feature.h"
#include "stage/system/text.h"

namespace Engine {

REGISTER_SCREEN(VerifyEmailView, VerifyEmailController);

void VerifyEmailController::OnViewLoaded() {
    View()->GetObject().Hide();
    const auto profile = GetFeature<EditProfileFeature>();
    Keep(View()->_verifyButton->OnClick.Subscribe([this, profile] {
        // Stays disabled until the answer arrives, so that a second press can't send the code
        // again meanwhile.
        View()->_verifyButton->SetInteractable(false);
        // Remove white space: the player may have copied the code with a line break at the end.
        const std::string code = stage::Trim(View()->_codeInput->GetText());
        profile->VerifyEmailRequest(code, WhileAlive([this](const Result<>& answer) {
            View()->_verifyButton->SetInteractable(true);
            // Checked before the general failure: without an answer, nothing is known about the
            // code, so the player mustn't be told that it's wrong.
            if (answer.ErrorCode() == NoAnswer) return GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
            if (answer.Failed()) return View()->_codeInput->ShowProblem("That's not the code we sent.");
            View()->GetObject().Hide();
            OnVerified.Raise();
        }));
    }));
    Keep(View()->_resendButton->WhenPressed([this, profile](ResultCallback onAnswer) {
        profile->UpdateEmailRequest(_email, WhileAlive([this, onAnswer = std::move(onAnswer)](const Result<>& answer) {
            onAnswer(answer);
            // Runs after a refusal as well as a success, so the player can ask for the code again.
            View()->_resendButton->SetInteractable(true);
        }));
    }));
    Keep(View()->_closeButton->OnClick.Subscribe([this] { View()->GetObject().Hide(); }));
}

void VerifyEmailController::Verify(const std::string& email) {
    constexpr std::size_t LongestAddress = 40;
    _email = email;
    // The length limit applies to the label. `_email` keeps the full address for resending.
    View()->_address->SetText(NameUtils::ForLabel(email, LongestAddress));
    View()->_codeInput->SetText({});
    View()->GetObject().Show();
}

}  // namespace Engine
