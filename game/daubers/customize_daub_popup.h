// The popup where the player chooses a dauber, which may have to be bought, and its colour. The choice is saved when
// the popup closes.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class CustomizeDaubPopup;
class DauberColorController;
class DauberElementController;

class CustomizeDaubPopupController final : public BasePopupController<CustomizeDaubPopup> {
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;

    void OnDauberUpdated(int dauberId);
    void OnColorUpdated(int colorId);
    void Purchase(int dauberId);
    void UpdateDisplay();

    std::vector<std::shared_ptr<DauberElementController>> _daubList;
    std::vector<std::shared_ptr<DauberColorController>> _colorList;
    bool _isPurchasing = false;
};

}  // namespace Engine
