// The player's profile: name, picture, country, gender, birthday and e-mail address. Each change is sent to the server,
// which may refuse it.
#pragma once

#include <functional>
#include <map>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/command_queue.h"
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

// The server's error codes for changes that it refuses.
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
    // Raised after the server has accepted the change.
    stage::Event<const std::string&> OnEmailChanged, OnNicknameChanged, OnGenderChanged;
    stage::Event<int> OnCountryChanged;
    stage::Event<const BirthdayDate&> OnBirthdayChanged;

    const std::string& Email() const { return _email; }
    bool EmailVerified() const { return _emailVerified; }
    // The reward for verifying an address for the first time. Empty once the player has received it.
    const pellavo::Items& EmailVerifyPrice() const { return _emailVerifyPrice; }
    const std::string& Nickname() const { return _nickname; }
    // Whether the server has rejected the player's name, so that they must choose another.
    bool IsNameInvalidated() const { return _isNameInvalidated; }
    const std::string& InvalidatedName() const { return _invalidatedName; }
    // Players can change their name once, and whenever the server has rejected it.
    bool CanChangeNickname() const { return _nicknameUpdates < 1 || _isNameInvalidated; }
    // "m", "f", "o", or empty.
    const std::string& Gender() const { return _gender; }
    // The id of the player's country. 0 if the player hasn't chosen a country.
    int CountryId() const { return _countryId; }
    const BirthdayDate& Birthday() const { return _birthday; }
    const std::string& ProfilePictureId() const { return _profilePictureId; }

    // The callbacks run once, with the server's error code if it refuses.
    void UpdateNicknameRequest(const std::string& nickname, ResultCallback onUpdate);
    void UpdateGenderRequest(const std::string& gender, ResultCallback onUpdate);
    void UpdateCountryRequest(int countryId, ResultCallback onUpdate);
    void UpdateBirthdayRequest(const BirthdayDate& date, ResultCallback onUpdate);
    void UpdatePictureRequest(const std::string& pictureId, ResultCallback onUpdate);
    // The server sends a code to the address. Another request for the same address sends that code again.
    void UpdateEmailRequest(const std::string& email, ResultCallback onUpdate);
    void VerifyEmailRequest(const std::string& code, ResultCallback onVerify);

    // Open the whole form, or only the page for the picture or the flag, on top of the player's passport.
    void ShowEditProfileNestedPopup();
    void ShowAvatarSelectionPopup();
    void ShowFlagSelectionPopup();
    // `emailVerifiedBefore`: the address was verified long ago, and the player only has to confirm it.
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
    // The requests for each field, which are sent one after the other.
    std::map<std::string, CommandQueue> _changes;
};

}  // namespace Engine
