/*
 * Connects the buttons of the three rating popups to RateUsFeature, which opens whatever comes
 * next. Yes leads to the system's rating dialog, no to the feedback form, and sending that form to
 * the thanks. The popups hold no state of their own; the first one also tells the feature when it
 * closes, so that the question can be asked again.
 */
#include "game/profile/support/rate_us_popups.h"

#include "game/profile/support/rate_us_feature.h"
#include "stage/widgets/button.h"
#include "stage/widgets/input_field.h"

namespace Engine {

class RateUsPopupView final : public BasePopupView<> {
public:
    stage::Ref<stage::Button> _btnYes, _btnNo;
    STAGE_DESCRIBE(RateUsPopupView, (BasePopupView<>), _btnYes, _btnNo)
};

class RateUsLowScorePopupView final : public BasePopupView<> {
public:
    stage::Ref<stage::InputField> _feedback;
    stage::Ref<stage::Button> _btnSubmit;
    STAGE_DESCRIBE(RateUsLowScorePopupView, (BasePopupView<>), _feedback, _btnSubmit)
};

class RateUsThanksPopup final : public BasePopupView<> {
public:
    stage::Ref<stage::Button> _btnOk;
    STAGE_DESCRIBE(RateUsThanksPopup, (BasePopupView<>), _btnOk)
};

REGISTER_SCREEN(RateUsPopupView, RateUsPopupController);
REGISTER_SCREEN(RateUsLowScorePopupView, RateUsLowScorePopupController);
REGISTER_SCREEN(RateUsThanksPopup, RateUsThanksPopupController);

void RateUsPopupController::OnViewLoaded() {
    const auto feature = GetFeature<RateUsFeature>();
    Keep(View()->_btnYes->OnClick.Subscribe([this, feature] {
        feature->OpenSystemRateDialog();
        View()->Close();
    }));
    Keep(View()->_btnNo->OnClick.Subscribe([this, feature] {
        feature->OpenLowScoreDialog();
        View()->Close();
    }));
}

// ShowRateUs set this flag when it opened the popup. Clearing it on closing, not in the button
// handlers, doesn't depend on which button was pressed. After a yes, the feature's rated flag
// still prevents another question.
void RateUsPopupController::OnPreClose() { GetFeature<RateUsFeature>()->ClearTriggeredFlag(); }

void RateUsLowScorePopupController::OnViewLoaded() {
    View()->_btnSubmit->SetInteractable(false);
    // Enable the button with the second character: a single one may be typed by accident. The button stays enabled even
    // if the text is deleted.
    View()->_feedback->SetValidator([button = View()->_btnSubmit](const std::string& textBefore, char32_t typed) {
        // The text is the one before the typed character. Typing "N" finds it empty and leaves the
        // button disabled; typing "o" next finds "N" and enables it. If the player deletes
        // everything and starts again, the first new character disables the button until a second
        // follows.
        button->SetInteractable(!textBefore.empty());
        // Returning the character unchanged accepts it: the validator is used just to notice
        // typing.
        return typed;
    });
    Keep(View()->_btnSubmit->OnClick.Subscribe([this] {
        // Read the text before the popup closes, while its field is certainly there.
        GetFeature<RateUsFeature>()->SubmitFeedback(View()->_feedback->GetText());
        View()->Close();
    }));
}

void RateUsThanksPopupController::OnViewLoaded() {
    Keep(View()->_btnOk->OnClick.Subscribe([this] { View()->Close(); }));
}

}  // namespace Engine
