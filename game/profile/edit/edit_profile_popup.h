// Where the player says who he is: all of it, or only his picture or his country.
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
    // The command for each field that he has changed.
    void AddChanges(OperationsQueue& changes);
    void AddNickname(OperationsQueue& changes);
    void AddEmail(OperationsQueue& changes);
    void AddBirthday(OperationsQueue& changes);
    void OnSetOperationComplete(const Result<>& result);

    ShowType _showType = ShowType::Main;
    std::shared_ptr<VerifyEmailController> _verifyEmailController;
    std::shared_ptr<PickCountryController> _pickCountryController;
    std::shared_ptr<PickPictureController> _pickPictureController;
    // What he has chosen, and not saved yet.
    std::string _pictureId;
    int _countryId = 0;
    // A field says what is wrong with it, or waits for a code.
    bool _staysOpen = false;
};

}  // namespace Engine
