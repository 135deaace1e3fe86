// The popup in which players edit their profile: all of it, or only their picture or country.
#pragma once

#include <memory>
#include <string>

#include "framework/core/operations_queue.h"
#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class EditProfileActionPopup;
class PickCountryController;
class PickPictureController;
class VerifyEmailController;

class EditProfileActionPopupController final : public BasePopupController<EditProfileActionPopup> {
public:
    enum class ShowType { Avatars, Main, Flag };

    void Init(ShowType showType) { _showType = showType; }

private:
    void OnViewLoaded() override;
    void OnBackPressedInternal() override;
    void ShowProfile();
    void ShowNickname();
    void ShowEmailState();
    void InitPickers();
    void ShowPicker();
    void OnSet();
    // Adds a request for each field that the player has changed.
    void AddChanges(OperationsQueue& changes);
    void AddNickname(OperationsQueue& changes);
    void AddEmail(OperationsQueue& changes);
    void AddBirthday(OperationsQueue& changes);
    void OnSetOperationComplete(const Result<>& result);

    ShowType _showType = ShowType::Main;
    std::shared_ptr<VerifyEmailController> _verifyEmailController;
    std::shared_ptr<PickCountryController> _pickCountryController;
    std::shared_ptr<PickPictureController> _pickPictureController;
    // What the player has chosen, but not saved yet.
    std::string _pictureId;
    int _countryId = 0;
    // Whether the popup stays open after saving, because a field shows a problem or the player must enter a code.
    bool _staysOpen = false;
};

}  // namespace Engine
