/*
 * Asks for the e-mail address, or has the player confirm one that was verified before. The button
 * sends the address, and the answer decides what follows: the page for the code, the end of the
 * popup, or a message. A verified address ends in CompleteEmailUpdate, which may go on to the
 * popup for the birthday.
 */
#include "game/profile/edit/email_popup.h"

#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/profile/edit/birthday_popup.h"
#include "game/profile/edit/verify_email.h"
#include "game/profile/edit_profile_feature.h"
#include "protocol/bundles/items.h"
#include "stage/system/text.h"

namespace Engine {

class EditProfileEmailPopup final : public BulletinPopupView {
public:
    stage::Ref<ExtendedButton> _btnSet;
    stage::Ref<stage::InputField> EmailInput;
    stage::Ref<PackageView> _emailVerifyPrice;
    stage::Ref<stage::Text> _title, _words;

    STAGE_DESCRIBE(EditProfileEmailPopup, (BulletinPopupView), _btnSet, EmailInput, _emailVerifyPrice, _title, _words)
};
REGISTER_SCREEN(EditProfileEmailPopup, EditProfileEmailPopupController);

void EditProfileEmailPopupController::OnViewLoaded() {
    const auto profile = GetFeature<EditProfileFeature>();
    _verifyEmailController = Container().GetChild<VerifyEmailController>();
    if (!_verifyEmailController)
        throw std::runtime_error("the template of EditProfileEmailPopup lacks the page for the code");
    Keep(_verifyEmailController->OnVerified.Subscribe([this] { CompleteEmailUpdate(); }));
    View()->EmailInput->SetText(profile->Email());
    View()->_btnSet->SetButtonText(EmailVerifiedBefore ? "Confirm" : "Verify");
    if (EmailVerifiedBefore) {
        View()->_title->SetText("Still your address?");
        View()->_words->SetText("You confirmed it a year ago. If it's changed, please type the new one.");
    }
    // Subscribed after the saved address has been filled in, so that this can't change the label.
    // After an edit the button says "Verify", even if the player types the old address again.
    Keep(View()->EmailInput->OnValueChanged.Subscribe(
        [this](const std::string&) { View()->_btnSet->SetButtonText("Verify"); }));
    Keep(View()->_btnSet->OnClick.Subscribe([this] { OnSet(); }));
    if (pellavo::Any(profile->EmailVerifyPrice()))
        GetService<InventoryBingoService>()->Display(profile->EmailVerifyPrice(), *View()->_emailVerifyPrice);
}

void EditProfileEmailPopupController::OnSet() {
    const std::string email = stage::Trim(View()->EmailInput->GetText());
    // Decided by the text and not by the button's label, and before the request, so that it is
    // compared with the address saved until now. Spaces around the address don't matter.
    const bool isConfirmed = EmailVerifiedBefore && email == GetFeature<EditProfileFeature>()->Email();
    View()->_btnSet->SetInteractable(false);
    GetFeature<EditProfileFeature>()->UpdateEmailRequest(
        email, WhileAlive([this, email, isConfirmed](const Result<>& answer) {
            View()->_btnSet->SetInteractable(true);
            const auto error = static_cast<ProfileError>(answer.ErrorCode());
            // EmailVerified is an error code that means there is nothing left to verify, so it is
            // handled before the real failures. A success closes the popup if the old address was
            // confirmed, without a code and without the birthday popup; any other success leads to
            // the page for the code.
            if (error == ProfileError::EmailVerified) CompleteEmailUpdate();
            else if (answer.Success() && isConfirmed) View()->Close();
            else if (answer.Success()) _verifyEmailController->Verify(email);
            else if (error == ProfileError::InvalidEmail)
                View()->EmailInput->ShowProblem("That's not an email address.");
            else GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
        }));
}

// Reached either from the page for the code or straight from the answer to OnSet. This popup
// closes before the next one is shown.
void EditProfileEmailPopupController::CompleteEmailUpdate() {
    View()->Close();
    if (ShowBirthdayPopup)
        GetPopupService()->Show(GetControllerFactory()->Create<EditProfileBirthdayPopupController>());
}

}  // namespace Engine
