// What the slot machine pays, at the bet that is chosen.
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
