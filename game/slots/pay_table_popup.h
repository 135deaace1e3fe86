// The popup that shows the slot machine's prizes for the current bet.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class PayTablePopupView;

class PayTablePopupController final : public BasePopupController<PayTablePopupView> {
public:
    std::string DefaultAssetName() const override { return "SlotMachinePayTable"; }

private:
    void OnViewLoaded() override;
};

}  // namespace Engine
