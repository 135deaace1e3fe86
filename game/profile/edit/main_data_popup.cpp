#include "game/profile/edit/main_data_popup.h"

#include "framework/ui/popups/system_alerts_service.h"
#include "game/catalogue/profile.h"
#include "game/profile/edit/name_problem.h"
#include "game/profile/edit/pick_country.h"
#include "stage/widgets/input_field.h"
#include "stage/widgets/toggle.h"

namespace Engine {

class EditProfileMainDataPopup final : public BasePopupView<> {
public:
    stage::Ref<stage::InputField> _nicknameInput;
    stage::Ref<stage::Toggle> _male, _female, _other;
    stage::Ref<stage::Button> _btnCountryGroup, _btnSet;
    stage::Ref<stage::Text> _countryName;
    stage::Ref<PickCountryView> _pickCountryView;

    void ShowCountry(int countryId) {
        const GameContentCountry* const country = CountryFlag::FindCountry(countryId);
        _countryName->SetText(country ? country->Name : "Not told");
    }
    std::string Gender() const { return _male->IsOn() ? "m" : _female->IsOn() ? "f" : _other->IsOn() ? "o" : ""; }

    STAGE_DESCRIBE(EditProfileMainDataPopup, (BasePopupView<>), _nicknameInput, _male, _female, _other,
                   _btnCountryGroup, _btnSet, _countryName, _pickCountryView)
};
REGISTER_SCREEN(EditProfileMainDataPopup, EditProfileMainDataPopupController);

void EditProfileMainDataPopupController::OnViewLoaded() {
    const auto view = View();
    const auto profile = GetFeature<EditProfileFeature>();
    view->_nicknameInput->SetText(profile->Nickname());
    view->_nicknameInput->SetInteractable(profile->CanChangeNickname());
    view->_male->SetOn(profile->Gender() == "m");
    view->_female->SetOn(profile->Gender() == "f");
    view->_other->SetOn(profile->Gender() == "o");
    view->ShowCountry(_countryId = profile->CountryId());
    if (const auto countries = Container().GetChild<PickCountryController>()) {
        Keep(view->_btnCountryGroup->OnClick.Subscribe([this, countries] { countries->Show(_countryId); }));
        Keep(countries->OnChanged.Subscribe([this](int countryId) { View()->ShowCountry(_countryId = countryId); }));
    }
    Keep(view->_btnSet->OnClick.Subscribe([this] { OnSet(); }));
}

// What was refused can be tried again: the popup stays.
void EditProfileMainDataPopupController::OnSet() {
    const auto view = View();
    const auto profile = GetFeature<EditProfileFeature>();
    view->_btnSet->SetInteractable(false);
    _isNameRefused = false;
    OperationsQueue changes = CreateOperationQueue(true);
    changes.Then([](ResultCallback done) { done({}); });
    if (const std::string name = view->_nicknameInput->GetText();
        name != profile->Nickname() && profile->CanChangeNickname())
        changes.And([this, profile, name](ResultCallback done) {
            profile->UpdateNicknameRequest(name, WhileAlive([this, done = std::move(done)](const Result<>& answer) {
                                               const char* const problem = ProblemOfName(answer.ErrorCode());
                                               if (!problem) return done(answer);
                                               View()->_nicknameInput->ShowProblem(problem);
                                               _isNameRefused = true;
                                               done({});
                                           }));
        });
    if (const std::string gender = view->Gender(); gender != profile->Gender())
        changes.And([profile, gender](ResultCallback done) { profile->UpdateGenderRequest(gender, std::move(done)); });
    if (_countryId != profile->CountryId())
        changes.And([profile, country = _countryId](ResultCallback done) {
            profile->UpdateCountryRequest(country, std::move(done));
        });
    changes
        .Finally([this](const Result<>& result) {
            View()->_btnSet->SetInteractable(true);
            if (result.Failed()) GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
            else if (!_isNameRefused) View()->Close();
        })
        .Run("updateMainData");
}

}  // namespace Engine
