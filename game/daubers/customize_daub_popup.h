// Here the player chooses how he daubs: a shape, which he may have to buy, and a colour. He keeps what is chosen when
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
