// The main popup of the season pass: the season's name and time, the progress to the next level, and the road. It works
// with templates for two lanes and for three.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class HighwayPassPopupView;

class HighwayPassPopupController final : public BasePopupController<HighwayPassPopupView> {
public:
    std::string DefaultAssetName() const override { return "HighwayPassPopup"; }

    // Whether the popup that sells passes opens immediately.
    bool ShowsPurchasePopup = false;

private:
    void OnViewLoaded() override;
    void PopupStateChanged() override;
    void BuildRoad(float position);
    void Refresh();
    void ShowProgress();
};

}  // namespace Engine
