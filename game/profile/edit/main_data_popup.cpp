/*
 * Edits the nickname, gender and country in one small form. The fields start with the saved
 * values, and a picked country is kept in _countryId until the player saves. OnSet queues a
 * request for each value that differs from the profile. A refused name is shown at its field,
 * other failures bring up a general alert, and the popup closes only if neither happened.
 */
#include "game/profile/edit/main_data_popup.h"

#include "framework/ui/popups/system_alerts_service.h"
#include "game/profile/edit/choice_fields.h"
#include "game/profile/edit/name_problem.h"
#include "game/profile/edit/pick_country.h"
#include "stage/widgets/input_field.h"

namespace Engine {

class EditProfileMainDataPopup final : public BasePopupView<> {
public:
    stage::Ref<stage::InputField> _nicknameInput;
    stage::Ref<GenderField> _gender;
    stage::Ref<CountryField> _country;
    stage::Ref<stage::Button> _btnCountryGroup, _btnSet;

    STAGE_DESCRIBE(
        EditProfileMainDataPopup, (BasePopupView<>), _nicknameInput, _gender, _country, _btnCountryGroup, _btnSet)
};
REGISTER_SCREEN(EditProfileMainDataPopup, EditProfileMainDataPopupController);

void EditProfileMainDataPopupController::OnViewLoaded() {
    const auto view = View();
    const auto profile = GetFeature<EditProfileFeature>();
    view->_nicknameInput->SetText(profile->Nickname());
    view->_nicknameInput->SetInteractable(profile->CanChangeNickname());
    view->_gender->SetGender(profile->Gender());
    view->_country->Show(_countryId = profile->CountryId());
    const auto countries = Container().GetChild<PickCountryController>();
    if (!countries) throw std::runtime_error("the template of EditProfileMainDataPopup lacks the page for countries");
    // The callback holds a pointer to the page, as the controller has no member for it. Reading
    // _countryId at the press makes the page open with the latest pick.
    Keep(view->_btnCountryGroup->OnClick.Subscribe([this, countries] { countries->Show(_countryId); }));
    Keep(countries->OnChanged.Subscribe([this](int countryId) { View()->_country->Show(_countryId = countryId); }));
    Keep(view->_btnSet->OnClick.Subscribe([this] { OnSet(); }));
}

// Saves the changes. If one is refused, the popup stays open, so that the player can try again.
void EditProfileMainDataPopupController::OnSet() {
    const auto profile = GetFeature<EditProfileFeature>();
    View()->_btnSet->SetInteractable(false);
    // A refusal from an earlier attempt mustn't keep the popup open after this one.
    _isNameRefused = false;
    OperationsQueue changes = CreateOperationQueue(true);
    if (const std::string name = View()->_nicknameInput->GetText(); name != profile->Nickname())
        changes.And([this, profile, name](ResultCallback done) {
            profile->UpdateNicknameRequest(name, WhileAlive([this, done = std::move(done)](const Result<>& answer) {
                const char* const problem = ProblemOfName(answer.ErrorCode());
                // The name's refusal is kept in this flag because the queue is told of a success
                // below. Otherwise Finally would show the general alert on top of the problem at
                // the field.
                _isNameRefused = problem != nullptr;
                if (problem) View()->_nicknameInput->ShowProblem(problem);
                done(problem ? Result<>() : answer);
            }));
        });
    if (const std::string gender = View()->_gender->Gender(); gender != profile->Gender())
        changes.And([profile, gender](ResultCallback done) { profile->UpdateGenderRequest(gender, std::move(done)); });
    // The country is copied into the request, so a pick made while the queue is running doesn't
    // change what is sent.
    if (_countryId != profile->CountryId())
        changes.And([profile, country = _countryId](
                        ResultCallback done) { profile->UpdateCountryRequest(country, std::move(done)); });
    changes
        .Finally([this](const Result<>& result) {
            // Enabled again whatever the result, since the popup may stay open for another try.
            View()->_btnSet->SetInteractable(true);
            if (result.Failed()) GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
            else if (!_isNameRefused) View()->Close();
        })
        .Run("updateMainData");
}

}  // namespace Engine
