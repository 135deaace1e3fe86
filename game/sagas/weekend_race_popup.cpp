/*
 * Shows the time of the weekend saga in a popup, and closes the popup and opens the saga when the
 * play button is pressed.
 */
#include "game/sagas/weekend_race_popup.h"

#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/sagas/saga_feature.h"
#include "stage/core/enum.h"

namespace Engine {

class WeekendRacePopupView final : public BasePopupView<> {
public:
    stage::Ref<ExtendedButton> _playBtn;
    stage::Ref<TimerText> _timerText;

    STAGE_DESCRIBE(WeekendRacePopupView, (BasePopupView<>), _playBtn, _timerText)
};
REGISTER_SCREEN(WeekendRacePopupView, WeekendRacePopupController);

void WeekendRacePopupController::OnViewLoaded() {
    const auto sagas = GetFeature<SagaFeature>();
    const std::string hri = stage::EnumName(SagaType::weekendsaga);
    // If there is no such saga, the timer text isn't set, but the button still gets its handler.
    if (const GameContentSaga* const saga = sagas->GetSagaByHri(hri))
        View()->_timerText->SetTime(sagas->GetStatus(*saga).Time, WhileAlive([this] { View()->Close(); }));
    // Copies `sagas` and `hri`, since the handler runs after this method has returned.
    Keep(View()->_playBtn->OnClick.Subscribe([this, sagas, hri] {
        View()->Close();
        sagas->ShowSaga(hri);
    }));
}

}  // namespace Engine
