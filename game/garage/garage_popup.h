// The garage: its shop, and the player's own cars.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/widgets/tabs.h"

namespace Engine {

// Joins tab switching and popup behaviour in one controller, which steps in when the view is
// loaded, after the assets, and once the tabs are disposed of.
class GaragePopupView;

// Cast to int to select a tab, so the order matters.
enum class GarageTab { CarShop, MyCars };

class GaragePopupController final
    : public BaseTabViewController<GaragePopupView, NoModel, BasePopupController<GaragePopupView>> {
public:
    std::string DefaultAssetName() const override { return "GaragePopup"; }

private:
    void OnViewLoaded() override;
    void OnPostLoadAssets(ResultCallback onComplete) override;
    void OnChildrenDisposed() override;
};

}  // namespace Engine
