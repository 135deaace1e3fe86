/*
 * Keeps a local copy of the player's profile and sends changes of it to the server. The copy is
 * filled from the first user state that arrives complete, and from then on the request methods
 * keep it up to date. They build a message and hand it to Update, which queues it, applies the
 * change if the server accepts it and then tells the caller. The picture works differently: it is
 * shown at once and taken back if the server refuses. The feature also opens the popups for
 * editing the profile and for verifying the e-mail address, the latter when a mail message asks
 * for it.
 */
#include "game/profile/edit_profile_feature.h"

#include "content/gcMain.pb.h"
#include "framework/core/action_service.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/package.h"
#include "game/catalogue/profile.h"
#include "game/mail/inbox_feature.h"
#include "game/player/user_state_feature.h"
#include "game/profile/edit/edit_profile_popup.h"
#include "game/profile/edit/email_popup.h"
#include "game/session/bingo_actions.h"
#include "game/session/server_time_service.h"
#include "protocol/cmdDataPassportUpdateBirthday.pb.h"
#include "protocol/cmdDataPassportUpdateCountry.pb.h"
#include "protocol/cmdDataPassportUpdateDisplayName.pb.h"
#include "protocol/cmdDataPassportUpdateEmail.pb.h"
#include "protocol/cmdDataPassportUpdateGender.pb.h"
#include "protocol/cmdDataPassportUpdateProfilePicture.pb.h"
#include "protocol/cmdDataPassportVerifyEmail.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace Engine {

namespace {

// After this time, a verified address has to be confirmed again.
constexpr std::chrono::days VerificationLifetime{365};

}  // namespace

void EditProfileFeature::Initialize() {
    // Load the profile only once. After that, this feature already has the player's latest changes.
    Keep(GetSocketService()->Register<pellavo::UserStateGetBeforeResponse>([this](const auto& state) {
        // The exchange comes last in the condition, so a failed or incomplete answer doesn't set
        // the flag and the next one can still load the profile.
        if (state.Success() && state.Data().has_base_info() && !std::exchange(_isLoaded, true)) Load(state.Data());
    }));
    Keep(GetFeature<InboxFeature>()->OnFeatureFlagReceived.Subscribe(
        [this](const MailMessage& message) { OnFeatureFlagReceived(message); }));
    GetService<IActionService>()->BindAction(BingoActions::ShowEditProfilePopup, [this](ResultCallback done) {
        ShowSelectionPopup(ShowType::Avatars, PopupDisplayMode::Regular, std::move(done));
    });
}

// Stores a change that the server has accepted.
template <class T, class TEvent>
void EditProfileFeature::Set(T& field, const T& value, const TEvent& changed) {
    // The field is stored before the event is raised, so listeners that call the getter already
    // find the new value.
    field = value;
    changed.Raise(field);
}

// Copies the fields without raising the change events, which are kept for changes that the player
// makes later.
void EditProfileFeature::Load(const pellavo::UserStateGetBeforeResponse& state) {
    const auto& info = state.base_info();
    _email = info.email();
    _emailVerified = info.emailverified();
    _emailVerifiedAt = info.emaillastverifiedat();
    _isNameInvalidated = info.displaynameinvalidated();
    if (_isNameInvalidated) _invalidatedName = info.displayname();
    // The nickname stands in when there is no display name or the server has rejected it. With the
    // display name "Star", the nickname "Guest" and the rejected flag set, `_nickname` becomes
    // "Guest" and `_invalidatedName` keeps "Star".
    _nickname = info.displayname().empty() || info.displaynameinvalidated() ? info.nickname() : info.displayname();
    _nicknameUpdates = info.displaynameupdatecount();
    _gender = info.gender();
    _countryId = info.country_id();
    _birthday = BirthdayDate::FromList(info.birthday());
    _profilePictureId = info.profilepicture();

    // A time other than 0 means that an address has been verified before, so there's no reward to
    // offer and `_emailVerifyPrice` stays empty. It also stays empty if the catalogue doesn't have
    // the package.
    if (_emailVerifiedAt != 0) return;
    const auto content = GetFeature<GameContentFeature>();
    const std::string& prize = content->GameContent().mailbox().emailverified().package();
    if (const auto* const package = content->GetGameContentModel().Packages.Find(prize))
        _emailVerifyPrice = package->Items;
}

// The name of the message type picks the queue, so two changes of the country wait for each other,
// but a change of the gender doesn't wait for them. A queue is created when its type is first
// used. `accept` runs before `onUpdate`, so the caller's callback already sees the new value in
// the getters. `onUpdate` may be empty.
template <class TAnswer, class TRequest>
void EditProfileFeature::Update(const TRequest& request, std::function<void()> accept, ResultCallback onUpdate) {
    _changes[request.GetTypeName()].template Emit<TAnswer>(
        *this, request, [accept = std::move(accept), onUpdate = std::move(onUpdate)](const Result<>& answer) {
            if (answer.Success()) accept();
            if (onUpdate) onUpdate(answer);
        });
}

void EditProfileFeature::UpdateNicknameRequest(const std::string& nickname, ResultCallback onUpdate) {
    pellavo::PassportUpdateDisplayNameRequest request;
    request.set_displayname(nickname);
    Update<pellavo::PassportUpdateDisplayNameResponse>(
        request,
        [this, nickname] {
            // Counted here as well, so that CanChangeNickname is right without loading the profile
            // again. The first change takes the count from 0 to 1, which ends the free change;
            // clearing the flag below ends the extra one after a rejection.
            ++_nicknameUpdates;
            _isNameInvalidated = false;
            // The shared user state gets the name before the event, so listeners find the same
            // name in both places.
            GetFeature<UserStateFeature>()->SetName(nickname);
            Set(_nickname, nickname, OnNicknameChanged);
        },
        std::move(onUpdate));
}

void EditProfileFeature::UpdateGenderRequest(const std::string& gender, ResultCallback onUpdate) {
    pellavo::PassportUpdateGenderRequest request;
    request.set_gender(gender);
    // Captures a copy of the value, because the answer arrives after the caller's reference may
    // have ended.
    Update<pellavo::PassportUpdateGenderResponse>(
        request, [this, gender] { Set(_gender, gender, OnGenderChanged); }, std::move(onUpdate));
}

void EditProfileFeature::UpdateCountryRequest(int countryId, ResultCallback onUpdate) {
    pellavo::PassportUpdateCountryRequest request;
    request.set_country_id(countryId);
    Update<pellavo::PassportUpdateCountryResponse>(
        request, [this, countryId] { Set(_countryId, countryId, OnCountryChanged); }, std::move(onUpdate));
}

void EditProfileFeature::UpdateBirthdayRequest(const BirthdayDate& date, ResultCallback onUpdate) {
    pellavo::PassportUpdateBirthdayRequest request;
    request.set_year(date.Year);
    request.set_month(date.Month);
    request.set_day(date.Day);
    Update<pellavo::PassportUpdateBirthdayResponse>(
        request, [this, date] { Set(_birthday, date, OnBirthdayChanged); }, std::move(onUpdate));
}

void EditProfileFeature::UpdatePictureRequest(const std::string& pictureId, ResultCallback onUpdate) {
    // Show the new picture everywhere, without waiting for the server.
    GetFeature<UserStateFeature>()->SetProfilePicture(pictureId);
    pellavo::PassportUpdateProfilePictureRequest request;
    request.set_profilepictureid(pictureId);
    // `_profilePictureId` changes only when the server accepts, so it holds the picture to go back
    // to after a refusal, while the user state holds the one on display.
    Update<pellavo::PassportUpdateProfilePictureResponse>(
        request, [this, pictureId] { _profilePictureId = pictureId; },
        [this, pictureId, onUpdate = std::move(onUpdate)](const Result<>& answer) {
            // Suppose the player has A and chooses B, then C. If B is refused, the user state
            // already says C, so it stays. If C is refused too, A comes back, because neither B
            // nor C was stored.
            const auto player = GetFeature<UserStateFeature>();
            // Restore the old picture, unless the player has chosen another one in the meantime.
            if (answer.Failed() && player->UserStateBefore().base_info().profilepicture() == pictureId)
                player->SetProfilePicture(_profilePictureId);
            if (onUpdate) onUpdate(answer);
        });
}

// An accepted address replaces the old one and still has to be verified. The answer EmailVerified
// arrives as an error, so the address and its flag stay as they are and just the time is renewed.
// The caller receives that error too and has to tell it apart from a real refusal.
void EditProfileFeature::UpdateEmailRequest(const std::string& email, ResultCallback onUpdate) {
    pellavo::PassportUpdateEmailRequest request;
    request.set_email(email);
    Update<pellavo::PassportUpdateEmailResponse>(
        request,
        [this, email] {
            // Cleared before Set raises OnEmailChanged, so listeners don't see the new address as
            // verified.
            _emailVerified = false;
            Set(_email, email, OnEmailChanged);
        },
        [this, onUpdate = std::move(onUpdate)](const Result<>& answer) {
            // Store the time: the player has confirmed the address, which now counts as verified for another year.
            if (static_cast<ProfileError>(answer.ErrorCode()) == ProfileError::EmailVerified)
                _emailVerifiedAt = GetService<ServerTimeService>()->Timestamp();
            if (onUpdate) onUpdate(answer);
        });
}

void EditProfileFeature::VerifyEmailRequest(const std::string& code, ResultCallback onVerify) {
    pellavo::PassportVerifyEmailRequest request;
    request.set_code(code);
    Update<pellavo::PassportVerifyEmailResponse>(
        request,
        [this] {
            // The flag and the time belong together: OnFeatureFlagReceived asks again if either
            // the flag is missing or the time is too long ago.
            _emailVerified = true;
            _emailVerifiedAt = GetService<ServerTimeService>()->Timestamp();
            // Clear the reward, because the player receives it now.
            _emailVerifyPrice.Clear();
        },
        std::move(onVerify));
}

void EditProfileFeature::ShowSelectionPopup(ShowType type, PopupDisplayMode mode, ResultCallback onComplete) {
    const auto popup = Create<EditProfileActionPopupController>();
    // The popup has to know its page before the popup service gets it.
    popup->Init(type);
    GetPopupService()->Show(popup, mode, std::move(onComplete));
}

// These three use the default display mode, on top of the popup that is open, unlike the action
// bound in Initialize, which asks for the regular mode.
void EditProfileFeature::ShowEditProfileNestedPopup() { ShowSelectionPopup(ShowType::Main); }
void EditProfileFeature::ShowAvatarSelectionPopup() { ShowSelectionPopup(ShowType::Avatars); }
void EditProfileFeature::ShowFlagSelectionPopup() { ShowSelectionPopup(ShowType::Flag); }

void EditProfileFeature::ShowEmailVerificationPopup(bool emailVerifiedBefore) {
    const auto popup = Create<EditProfileEmailPopupController>();
    // Set before the popup is handed over, since it decides whether the player has to enter a code
    // or just confirm the address.
    popup->EmailVerifiedBefore = emailVerifiedBefore;
    // If the lobby isn't open yet, the popup waits for it.
    GetPopupService()->Show(popup, {.WaitsWhileBusy = true, .CloseReaction = PopupCloseReaction::None});
}

void EditProfileFeature::OnFeatureFlagReceived(const MailMessage& message) {
    if (message.featureType != "confirmEmail") return;
    // TimeLeft counts towards a moment, so it's negative for one in the past, and the minus sign
    // turns it into the time that has gone by. An address verified 400 days ago gives 400 days,
    // which is over the limit of 365, and the popup opens. After 100 days it doesn't.
    const auto sinceVerified = -GetService<ServerTimeService>()->TimeLeft(_emailVerifiedAt);
    // The flag also tells the popup which case this is: false for an address that isn't verified,
    // true for one whose verification is too old.
    if (!_emailVerified || sinceVerified >= VerificationLifetime) ShowEmailVerificationPopup(_emailVerified);
}

}  // namespace Engine
