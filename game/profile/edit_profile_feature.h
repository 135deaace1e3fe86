// What the player says of himself: name, picture, country, birthday, address. The server judges every change.
#pragma once

#include <functional>
#include <map>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/one_by_one.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/profile/edit/birthday_date.h"
#include "game/profile/edit/edit_profile_popup.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/event.h"

namespace pellavo {
class UserStateGetBeforeResponse;
}

namespace Engine {

struct MailMessage;

// What the server answers to a change that it refuses.
enum class ProfileError {
    InvalidCharacters = 201,
    TooShort = 202,
    TooLong = 203,
    ProfaneWords = 204,
    InvalidEmail = 301,
    EmailVerified = 302,
};

class EditProfileFeature final : public BaseFeature {
public:
    // All of them after the server has accepted the change.
    stage::Event<const std::string&> OnEmailChanged, OnNicknameChanged, OnGenderChanged;
    stage::Event<int> OnCountryChanged;
    stage::Event<const BirthdayDate&> OnBirthdayChanged;

    const std::string& Email() const { return _email; }
    bool EmailVerified() const { return _emailVerified; }
    // What the first verified address brings. Nothing once the player has had it.
    const pellavo::Items& EmailVerifyPrice() const { return _emailVerifyPrice; }
    const std::string& Nickname() const { return _nickname; }
    // The server did not want that one, and he must choose another.
    bool IsNameInvalidated() const { return _isNameInvalidated; }
    const std::string& InvalidatedName() const { return _invalidatedName; }
    // Once, and whenever the server did not want his name.
    bool CanChangeNickname() const { return _nicknameUpdates < 1 || _isNameInvalidated; }
    // "m", "f", "o", or empty.
    const std::string& Gender() const { return _gender; }
    // 0 for none.
    int CountryId() const { return _countryId; }
    const BirthdayDate& Birthday() const { return _birthday; }
    const std::string& ProfilePictureId() const { return _profilePictureId; }

    // The callbacks run once, with the server's error code when it refuses.
    void UpdateNicknameRequest(const std::string& nickname, ResultCallback onUpdate);
    void UpdateGenderRequest(const std::string& gender, ResultCallback onUpdate);
    void UpdateCountryRequest(int countryId, ResultCallback onUpdate);
    void UpdateBirthdayRequest(const BirthdayDate& date, ResultCallback onUpdate);
    void UpdatePictureRequest(const std::string& pictureId, ResultCallback onUpdate);
    // The server sends a code to the address; the same again while it waits for it.
    void UpdateEmailRequest(const std::string& email, ResultCallback onUpdate);
    void VerifyEmailRequest(const std::string& code, ResultCallback onVerify);

    // Over the passport: all of it, or one part.
    void ShowEditProfileNestedPopup();
    void ShowAvatarSelectionPopup();
    void ShowFlagSelectionPopup();
    // `emailVerifiedBefore`: long ago, and it is to be confirmed.
    void ShowEmailVerificationPopup(bool emailVerifiedBefore);

private:
    using ShowType = EditProfileActionPopupController::ShowType;

    void Initialize() override;
    void Load(const pellavo::UserStateGetBeforeResponse& state);
    void ShowSelectionPopup(
        ShowType type, PopupDisplayMode mode = PopupDisplayMode::OnTopShowPrevious, ResultCallback onComplete = {});
    void OnFeatureFlagReceived(const MailMessage& message);
    template <class TAnswer, class TRequest>
    void Update(const TRequest& request, std::function<void()> accept, ResultCallback onUpdate);
    template <class T, class TEvent>
    void Set(T& field, const T& value, const TEvent& changed);

    std::string _email, _nickname, _invalidatedName, _gender, _profilePictureId;
    bool _isLoaded = false, _emailVerified = false, _isNameInvalidated = false;
    // Milliseconds since 1970, or 0.
    std::int64_t _emailVerifiedAt = 0;
    pellavo::Items _emailVerifyPrice;
    int _nicknameUpdates = 0, _countryId = 0;
    BirthdayDate _birthday;
    // Of each field.
    std::map<std::string, OneByOne> _changes;
};

}  // namespace Engine
