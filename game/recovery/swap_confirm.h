// A popup with one button and a countdown. It calls back when the button is pressed or the time is up.
#pragma once

#include <functional>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class SwapConfirmPopup;

class SwapConfirmController final : public BasePopupController<SwapConfirmPopup> {
public:
    void Init(std::function<void()> confirm) { _confirm = std::move(confirm); }

private:
    void OnViewLoaded() override;
    void ShowTime(int seconds);
    // Calls back only once, even if the button is pressed as the time runs out.
    void Confirm();

    std::function<void()> _confirm;
};

}  // namespace Engine
