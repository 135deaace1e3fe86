/*
 * Once the view has loaded, a press of the button and a real-time timer compete to run the
 * callback given to Init, while the timer's ticks rewrite the title.
 */
#include "game/recovery/swap_confirm.h"

#include "framework/ui/popups/popup_view.h"
#include "framework/ui/widgets/extended_button.h"
#include "stage/screen/text.h"
#include "stage/system/format.h"

namespace Engine {

class SwapConfirmPopup final : public BasePopupView<> {
public:
    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Text> _titleText;
    // Seconds.
    int _duration = 15;
    STAGE_DESCRIBE(SwapConfirmPopup, (BasePopupView<>), _button, _titleText, _duration)
};

REGISTER_SCREEN(SwapConfirmPopup, SwapConfirmController);

void SwapConfirmController::OnViewLoaded() {
    Keep(View()->_button->OnClick.Subscribe([this] { Confirm(); }));
    // Shows the full duration without relying on when the first tick comes.
    ShowTime(View()->_duration);
    GetTimerService()->StartPerSecondTimer(View()->_duration, WhileAlive([this] { Confirm(); }),
        WhileAlive([this](double left) { ShowTime(static_cast<int>(left)); }), false, TimeMode::RealTime);
}

void SwapConfirmController::ShowTime(int seconds) {
    View()->_titleText->SetText(stage::Format("Let's go! ({0})", std::max(seconds, 0)));
}

void SwapConfirmController::Confirm() {
    // The member is emptied before the call, so a second trigger, even from within the callback,
    // finds nothing to run.
    if (const auto confirm = std::exchange(_confirm, {})) confirm();
}

}  // namespace Engine
