/*
 * Runs the form in which players edit their profile, or just its page for pictures or countries,
 * depending on _showType. The form is filled from EditProfileFeature, and picks are held in
 * _pictureId and _countryId until they are saved. OnSet compares the form with the saved profile,
 * queues a request per difference and waits for the combined result. Problems that belong to a
 * field are shown there and reported to the queue as success, while _staysOpen remembers that the
 * popup mustn't close. Other failures reach OnSetOperationComplete, which shows a general alert.
 */
#include "game/profile/edit/edit_profile_popup.h"

#include "framework/core/socket_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/player/profile_picture.h"
#include "game/player/user_state_feature.h"
#include "game/profile/edit/birthday_view.h"
#include "game/profile/edit/choice_fields.h"
#include "game/profile/edit/name_problem.h"
#include "game/profile/edit/pick_country.h"
#include "game/profile/edit/pick_picture.h"
#include "game/profile/edit/verify_email.h"
#include "game/profile/edit_profile_feature.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/system/text.h"

namespace Engine {

// Holds the parts of the popup and has no logic of its own; the controller fills and reads them.
class EditProfileActionPopup final : public BasePopupView<> {
public:
    // The whole form. Hidden if the popup was opened only for the picture or the country.
    stage::Ref<stage::Object> _form;
    stage::Ref<Engine::ProfilePictureView> ProfilePictureView;
    stage::Ref<stage::Button> _btnCountryGroup, _btnAvatarGroup, _btnSet;
    stage::Ref<stage::InputField> _nicknameInput, _emailInput;
    // Shown when the nickname can't be changed.
    stage::Ref<stage::Object> _nicknameFixed;
    // Shown beside the address: the sign that the address is verified, or the reward for verifying it.
    stage::Ref<stage::Object> _emailVerified, _emailPrice;
    stage::Ref<PackageView> _emailVerifyPrice;
    stage::Ref<BirthdayView> _birthdayView;
    stage::Ref<CountryField> _country;
    stage::Ref<GenderField> _gender;

    STAGE_DESCRIBE(EditProfileActionPopup, (BasePopupView<>), _form, ProfilePictureView, _btnCountryGroup,
        _btnAvatarGroup, _btnSet, _nicknameInput, _emailInput, _nicknameFixed, _emailVerified, _emailPrice,
        _emailVerifyPrice, _birthdayView, _country, _gender)
};
REGISTER_SCREEN(EditProfileActionPopup, EditProfileActionPopupController);

void EditProfileActionPopupController::OnViewLoaded() {
    _verifyEmailController = Container().GetChild<VerifyEmailController>();
    _pickCountryController = Container().GetChild<PickCountryController>();
    _pickPictureController = Container().GetChild<PickPictureController>();
    // The pages are used without further checks from here on, so a template without one of them
    // has to fail now.
    if (!_verifyEmailController || !_pickCountryController || !_pickPictureController)
        throw std::runtime_error(
            "the template of EditProfileActionPopup lacks the page for the code, for countries or for pictures");
    const auto profile = GetFeature<EditProfileFeature>();
    // Start from the saved values, so that AddChanges finds a difference only after the player has
    // picked something. This must come before ShowProfile and ShowPicker, which read these fields.
    _pictureId = profile->ProfilePictureId();
    _countryId = profile->CountryId();
    ShowProfile();
    InitPickers();
    Keep(View()->_btnSet->OnClick.Subscribe([this] { OnSet(); }));
    // The form has already been saved when the code is asked for, so nothing is left to do once it
    // is accepted.
    Keep(_verifyEmailController->OnVerified.Subscribe([this] { View()->Close(); }));

    View()->_form->SetActive(_showType == ShowType::Main);
    ShowPicker();
}

// Opens the page for the picture or the country, if the popup was opened only for that.
void EditProfileActionPopupController::ShowPicker() {
    if (_showType == ShowType::Avatars) _pickPictureController->Show(_pictureId);
    if (_showType == ShowType::Flag) _pickCountryController->Show(_countryId);
}

// Closes the page on top of the form or, if there is none, the popup.
void EditProfileActionPopupController::OnBackPressedInternal() {
    // With ShowType::Avatars or ShowType::Flag the form is hidden and the page is all there is to
    // see. Hiding it would leave an empty popup, so these cases go to the base class.
    for (stage::Object* const page : {&_pickPictureController->View()->GetObject(),
             &_pickCountryController->View()->GetObject(), &_verifyEmailController->View()->GetObject()})
        if (_showType == ShowType::Main && page->IsActive()) return page->Hide();
    BasePopupController::OnBackPressedInternal();
}

void EditProfileActionPopupController::ShowProfile() {
    const auto view = View();
    const auto profile = GetFeature<EditProfileFeature>();
    view->ProfilePictureView->ShowOwn();
    ShowNickname();
    view->_emailInput->SetText(profile->Email());
    view->_birthdayView->SetDate(profile->Birthday());
    view->_gender->SetGender(profile->Gender());
    view->_country->Show(_countryId);
    ShowEmailState();
}

// Shows the name and whether it may be changed. A name that has been invalidated appears in place
// of the current nickname, together with the request to choose another.
void EditProfileActionPopupController::ShowNickname() {
    const auto profile = GetFeature<EditProfileFeature>();
    stage::InputField& field = *View()->_nicknameInput;
    field.SetText(profile->IsNameInvalidated() ? profile->InvalidatedName() : profile->Nickname());
    field.ShowProblem(profile->IsNameInvalidated() ? "Please choose another name." : "");
    field.SetInteractable(profile->CanChangeNickname());
    View()->_nicknameFixed->SetActive(!profile->CanChangeNickname());
}

// Called again after an answer about the address, since the verified state may have changed. The
// reward appears only while the address is unverified and there is something to give.
void EditProfileActionPopupController::ShowEmailState() {
    const auto profile = GetFeature<EditProfileFeature>();
    const bool hasPrice = pellavo::Any(profile->EmailVerifyPrice());
    View()->_emailVerified->SetActive(profile->EmailVerified());
    View()->_emailPrice->SetActive(!profile->EmailVerified() && hasPrice);
    if (hasPrice) GetService<InventoryBingoService>()->Display(profile->EmailVerifyPrice(), *View()->_emailVerifyPrice);
}

void EditProfileActionPopupController::InitPickers() {
    Keep(View()->_btnAvatarGroup->OnClick.Subscribe([this] { _pickPictureController->Show(_pictureId); }));
    Keep(View()->_btnCountryGroup->OnClick.Subscribe([this] { _pickCountryController->Show(_countryId); }));
    // Leaving a page returns to the form if there is one. Otherwise nothing would remain on the
    // screen, so the popup closes.
    const auto cancel = [this] {
        if (_showType != ShowType::Main) View()->Close();
    };
    Keep(_pickPictureController->OnCancel.Subscribe(cancel));
    Keep(_pickCountryController->OnCancel.Subscribe(cancel));
    Keep(_pickPictureController->OnPictureSet.Subscribe([this](const std::string& pictureId) {
        _pictureId = pictureId;
        View()->ProfilePictureView->Show(
            {.PictureId = pictureId, .Fbuid = GetFeature<UserStateFeature>()->UserStateBefore().base_info().fbuid()});
        // The form's button is hidden in this case, so the pick itself has to start saving. With
        // the whole form, the picture is merely previewed until the player presses the button.
        if (_showType == ShowType::Avatars) OnSet();
    }));
    Keep(_pickCountryController->OnChanged.Subscribe([this](int countryId) {
        _countryId = countryId;
        View()->_country->Show(countryId);
        if (_showType == ShowType::Flag) OnSet();
    }));
}

void EditProfileActionPopupController::OnSet() {
    // Reset before AddChanges, not after: AddBirthday may set the flag while the queue is still
    // being built.
    _staysOpen = false;
    // Stays disabled until OnSetOperationComplete, so that a second press can't start another
    // queue while this one is running.
    View()->_btnSet->SetInteractable(false);
    OperationsQueue changes = CreateOperationQueue(true);
    AddChanges(changes);
    changes.Finally([this](const Result<>& result) { OnSetOperationComplete(result); }).Run("updatePassportFields");
}

// The picture and the country are read from their members when the request starts, whereas the
// values of the form are copied into the requests now.
void EditProfileActionPopupController::AddChanges(OperationsQueue& changes) {
    const auto profile = GetFeature<EditProfileFeature>();
    if (_pictureId != profile->ProfilePictureId())
        changes.And(
            [this, profile](ResultCallback done) { profile->UpdatePictureRequest(_pictureId, std::move(done)); });
    if (_countryId != profile->CountryId())
        changes.And(
            [this, profile](ResultCallback done) { profile->UpdateCountryRequest(_countryId, std::move(done)); });
    // The remaining fields belong to the hidden form, so they are left out when the popup was
    // opened for a single pick.
    if (_showType != ShowType::Main) return;
    if (const std::string gender = View()->_gender->Gender(); gender != profile->Gender())
        changes.And([profile, gender](ResultCallback done) { profile->UpdateGenderRequest(gender, std::move(done)); });
    AddNickname(changes);
    AddBirthday(changes);
    AddEmail(changes);
}

void EditProfileActionPopupController::AddNickname(OperationsQueue& changes) {
    const auto profile = GetFeature<EditProfileFeature>();
    const std::string& nickname = View()->_nicknameInput->GetText();
    // The comparison is with the current nickname, not with an invalidated one. An invalidated
    // name that the player leaves as it is will be sent if the two differ.
    if (nickname == profile->Nickname() || !profile->CanChangeNickname()) return;
    changes.And([this, profile, nickname](ResultCallback done) {
        profile->UpdateNicknameRequest(nickname, WhileAlive([this, done = std::move(done)](const Result<>& answer) {
            // Show the accepted name: the form may stay open because of another field, and the player may have typed
            // something else in the meantime.
            if (answer.Success()) ShowNickname();
            const char* const problem = ProblemOfName(answer.ErrorCode());
            // Null means that this isn't a problem with the name. Success and general failures go
            // on to the queue unchanged.
            if (!problem) return done(answer);
            View()->_nicknameInput->ShowProblem(problem);
            _staysOpen = true;
            // The field already explains the refusal, so the queue gets a success and no general
            // alert appears. Because of _staysOpen, the popup still doesn't close.
            done({});
        }));
    });
}

void EditProfileActionPopupController::AddBirthday(OperationsQueue& changes) {
    const auto profile = GetFeature<EditProfileFeature>();
    // Text such as "01/15" isn't empty but gives an empty date. It is marked at once and no
    // request is added for it, while the other changes are still sent.
    if (View()->_birthdayView->IsHalfTyped()) {
        _staysOpen = true;
        return View()->_birthdayView->ShowProblem();
    }
    const BirthdayDate date = View()->_birthdayView->Date();
    if (date == profile->Birthday()) return;
    changes.And([this, profile, date](ResultCallback done) {
        profile->UpdateBirthdayRequest(date, WhileAlive([this, done = std::move(done)](const Result<>& answer) {
            // Without an answer nothing is known about the date, so this goes to the general
            // alert. Other failures count as a refused date and are shown at the field.
            if (answer.ErrorCode() == NoAnswer) return done(answer);
            if (answer.Failed()) View()->_birthdayView->ShowProblem();
            _staysOpen |= answer.Failed();
            done({});
        }));
    });
}

void EditProfileActionPopupController::AddEmail(OperationsQueue& changes) {
    const auto profile = GetFeature<EditProfileFeature>();
    const std::string email = stage::Trim(View()->_emailInput->GetText());
    // If the address isn't verified yet, send it even if the player hasn't changed it. They are then asked for the code
    // again.
    if (email.empty() || (email == profile->Email() && profile->EmailVerified())) return;
    changes.And([this, profile, email](ResultCallback done) {
        profile->UpdateEmailRequest(email, WhileAlive([this, email, done = std::move(done)](const Result<>& answer) {
            const auto error = static_cast<ProfileError>(answer.ErrorCode());
            // EmailVerified comes as an error code but means that no code is needed, so it alone
            // lets the popup close. After a success the page for the code must stay visible, and
            // after InvalidEmail the field shows the problem.
            _staysOpen |= error != ProfileError::EmailVerified;
            if (answer.Success()) _verifyEmailController->Verify(email);
            else if (error == ProfileError::InvalidEmail)
                View()->_emailInput->ShowProblem("That's not an email address.");
            else if (error != ProfileError::EmailVerified) return done(answer);
            ShowEmailState();
            done({});
        }));
    });
}

// Runs after the queue has finished. A failure keeps the popup open whatever _staysOpen says. What
// the player typed stays in the fields, but the picks go back to the saved ones, and a popup
// opened for a single pick shows its page again.
void EditProfileActionPopupController::OnSetOperationComplete(const Result<>& result) {
    View()->_btnSet->SetInteractable(true);
    if (result.Success()) {
        if (!_staysOpen) View()->Close();
        return;
    }
    GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
    // Show the saved picture and country again.
    const auto profile = GetFeature<EditProfileFeature>();
    _pictureId = profile->ProfilePictureId();
    _countryId = profile->CountryId();
    View()->ProfilePictureView->ShowOwn();
    View()->_country->Show(_countryId);
    ShowPicker();
}

}  // namespace Engine
