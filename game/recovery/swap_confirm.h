// One button and a countdown: what it says happens either way.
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
    // Once, whoever is first.
    void Confirm();

    std::function<void()> _confirm;
};

}  // namespace Engine
