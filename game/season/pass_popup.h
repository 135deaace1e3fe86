// The season pass: what the season is called and how long it runs, how far the next level is, and the road. Templates
// with two lanes and with three differ in their looks alone.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class HighwayPassPopupView;

class HighwayPassPopupController final : public BasePopupController<HighwayPassPopupView> {
public:
    std::string DefaultAssetName() const override { return "HighwayPassPopup"; }

    // Opens what is for sale at once.
    bool ShowsPurchasePopup = false;

private:
    void OnViewLoaded() override;
    void PopupStateChanged() override;
    void BuildRoad(float position);
    void Refresh();
    void ShowProgress();
};

}  // namespace Engine
