// The rewards of the day, one after the other: coins at the box office, the daily wheel, and the golden one, where he
// leaves.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class DailyClaimPopupView;

class DailyClaimPopupController final : public BasePopupController<DailyClaimPopupView> {
public:
    std::string DefaultAssetName() const override { return "DailyClaimPopup"; }

private:
    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;

    void ShowBoxOffice();
    void ShowDailyWheel();
    void ShowGoldenWheel();
    // Its controller calls back when the next stage may come.
    template <class TController, class TView>
    void ShowStage(TView& view, std::function<void()> onDone, std::function<void()> onShown = {});
    void Explain(const char* tooltip);

    std::shared_ptr<ControllerBase> _stage;
};

}  // namespace Engine
