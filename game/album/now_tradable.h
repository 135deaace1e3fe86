// Some precious cards can be sent for a few hours: which, and for how long.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class NowTradablePopupView;

class NowTradablePopupController final : public BasePopupController<NowTradablePopupView> {
public:
    std::string DefaultAssetName() const override { return "NowTradablePopup"; }

private:
    void OnViewLoaded() override;
};

}  // namespace Engine
