/*
 * Lets the player enter just their birthday, starting from the saved one, and sends it to
 * EditProfileFeature at a press of the button; the popup closes once the request has succeeded.
 */
#include "game/profile/edit/birthday_popup.h"

#include "game/profile/edit/birthday_view.h"
#include "game/profile/edit_profile_feature.h"
#include "stage/widgets/button.h"

namespace Engine {

class EditProfileBirthdayPopup final : public BasePopupView<> {
public:
    stage::Ref<BirthdayView> _birthdayView;
    stage::Ref<stage::Button> _btnSet;

    STAGE_DESCRIBE(EditProfileBirthdayPopup, (BasePopupView<>), _birthdayView, _btnSet)
};
REGISTER_SCREEN(EditProfileBirthdayPopup, EditProfileBirthdayPopupController);

void EditProfileBirthdayPopupController::OnViewLoaded() {
    View()->_birthdayView->SetDate(GetFeature<EditProfileFeature>()->Birthday());
    Keep(View()->_btnSet->OnClick.Subscribe([this] { OnSet(); }));
}

void EditProfileBirthdayPopupController::OnSet() {
    GetFeature<EditProfileFeature>()->UpdateBirthdayRequest(
        View()->_birthdayView->Date(), WhileAlive([this](const Result<>& answer) {
            // A failure of whatever kind appears at the field as a hint on how to type the date,
            // and the popup stays open for another try.
            if (answer.Failed()) View()->_birthdayView->ShowProblem();
            else View()->Close();
        }));
}

}  // namespace Engine
