/*
 * Shows a number of tokens with a sound, and closes when the button is pressed; nothing is
 * collected here, so closing needs no further step.
 */
#include "game/race/screens/card_minigame_tokens_won_popup.h"

#include "framework/texts/currency_utils.h"
#include "framework/ui/sound_service.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

class CardMinigameTokensWonPopupView final : public BasePopupView<const CardMinigameTokensWon> {
public:
    stage::Ref<stage::Text> _valueText;
    stage::Ref<stage::Button> _closeButton;

    STAGE_DESCRIBE(
        CardMinigameTokensWonPopupView, (BasePopupView<const CardMinigameTokensWon>), _valueText, _closeButton)
};
REGISTER_SCREEN(CardMinigameTokensWonPopupView, CardMinigameTokensWonPopupController);

void CardMinigameTokensWonPopupController::OnViewLoaded() {
    View()->_valueText->SetText(CurrencyUtils::InFull(Data()->Tokens));
    Keep(View()->_closeButton->OnClick.Subscribe([this] { View()->Close(); }));
    // Played when the view is loaded, so the sound accompanies the number and not the closing of
    // the popup.
    GetSoundService()->LoadAndPlaySound("sfx_race_lantern");
}

}  // namespace Engine
