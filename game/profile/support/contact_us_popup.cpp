/*
 * Shows the form for writing to support and the popup that thanks the player. The form starts from
 * the draft that ContactUsFeature holds, and edits go straight back into it, so closing the form
 * loses no text. Sending reads the fields into a letter, refuses an empty description, and
 * otherwise hands the letter to the feature, which shows the thanks and posts it.
 */
#include "game/profile/support/contact_us_popup.h"

#include <algorithm>

#include "framework/texts/player_texts.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/player/user_state_feature.h"
#include "game/profile/edit_profile_feature.h"
#include "game/profile/support/contact_us_feature.h"
#include "stage/screen/text.h"
#include "stage/widgets/dropdown.h"
#include "stage/widgets/input_field.h"

namespace Engine {

class ContactUsView final : public BasePopupView<> {
public:
    stage::Ref<stage::Text> _nameTxt;
    stage::Ref<stage::InputField> _emailTxt, _descriptionTxt;
    stage::Ref<stage::Dropdown> _reasonOpts;
    stage::Ref<stage::Button> _sendBtn;
    stage::Ref<stage::Object> _regularTitle, _vipTitle;

    STAGE_DESCRIBE(ContactUsView, (BasePopupView<>), _nameTxt, _emailTxt, _descriptionTxt, _reasonOpts, _sendBtn,
        _regularTitle, _vipTitle)
};

class ContactConfirmPopup final : public BasePopupView<> {
public:
    stage::Ref<stage::Button> _closeBtn;
    STAGE_DESCRIBE(ContactConfirmPopup, (BasePopupView<>), _closeBtn)
};

REGISTER_SCREEN(ContactUsView, ContactUsPopupController);
REGISTER_SCREEN(ContactConfirmPopup, ContactConfirmPopupController);

void ContactUsPopupController::OnViewLoaded() {
    constexpr std::size_t LongestName = 24;
    const bool isPremium = GetFeature<LoyaltyFeature>()->PremiumSupport();
    View()->_regularTitle->SetActive(!isPremium);
    View()->_vipTitle->SetActive(isPremium);
    View()->_nameTxt->SetText(NameUtils::ForLabel(GetFeature<UserStateFeature>()->GetFullName(), LongestName));
    const auto feature = GetFeature<ContactUsFeature>();
    const ContactModel& draft = feature->Draft();
    // A draft without an address starts with the one from the profile. It isn't copied into the
    // draft here; Submit takes it from the field.
    View()->_emailTxt->SetText(draft.Email.empty() ? GetFeature<EditProfileFeature>()->Email() : draft.Email);
    View()->_descriptionTxt->SetText(draft.Body);
    const auto& reasons = View()->_reasonOpts->Options();
    // The dropdown wants an index: with the reasons A, B and C, a draft reason B gives 1. A reason
    // that isn't in the list leaves the dropdown as it was.
    if (const auto reason = std::ranges::find(reasons, draft.Reason); reason != reasons.end())
        View()->_reasonOpts->SetValueSilently(static_cast<int>(reason - reasons.begin()));
    // The handlers are connected after the fields are filled, so that filling them isn't taken for
    // typing. They look up the draft at each change, since it belongs to whichever player is
    // signed in then.
    Keep(View()->_emailTxt->OnValueChanged.Subscribe(
        [feature](const std::string& written) { feature->Draft().Email = written; }));
    Keep(View()->_descriptionTxt->OnValueChanged.Subscribe(
        [feature](const std::string& written) { feature->Draft().Body = written; }));
    Keep(View()->_reasonOpts->OnValueChanged.Subscribe(
        [this, feature](int) { feature->Draft().Reason = View()->_reasonOpts->ChosenText(); }));
    Keep(View()->_sendBtn->OnClick.Subscribe([this] { Submit(); }));
}

void ContactConfirmPopupController::OnViewLoaded() {
    Keep(View()->_closeBtn->OnClick.Subscribe([this] { View()->Close(); }));
}

void ContactUsPopupController::Submit() {
    const ContactModel letter{.FullName = GetFeature<UserStateFeature>()->GetFullName(),
        .Email = View()->_emailTxt->GetText(),
        .Reason = View()->_reasonOpts->ChosenText(),
        .Body = View()->_descriptionTxt->GetText()};
    // Returns before anything is sent or closed, so the player can go on in the same form.
    if (letter.Body.empty())
        return GetService<ISystemAlertsService>()->ShowAlertMessage(
            "Description", "Please provide a description for your request", "OKAY");
    // The letter holds its own copy of the texts, so the form can close without waiting for the
    // server's answer.
    GetFeature<ContactUsFeature>()->Submit(letter);
    View()->Close();
}

}  // namespace Engine
