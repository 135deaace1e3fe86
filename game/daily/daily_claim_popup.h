// Shows the daily rewards in up to three stages: the box office, the daily wheel, and the golden wheel, where the
// player closes the popup. Begins with the first stage whose reward is due.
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
    // `onDone` runs when the player has finished this stage, `onShown` when it has appeared.
    template <class TController, class TView>
    void ShowStage(TView& view, std::function<void()> onDone, std::function<void()> onShown = {});
    void Explain(const char* tooltip);

    std::shared_ptr<ControllerBase> _stage;
};

}  // namespace Engine
