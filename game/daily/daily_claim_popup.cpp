/*
 * Runs the popup as a chain of stages: box office, daily wheel, golden wheel. OnViewLoaded picks
 * where to enter the chain, and ShowStage connects a stage's OnDone to the step that follows. A
 * wheel without slices is passed over, and after the golden wheel the popup closes. _stage holds
 * the current controller, and the former one is disposed of once its successor has appeared.
 */
#include "game/daily/daily_claim_popup.h"

#include "framework/ui/sound_service.h"
#include "game/daily/daily_claim_feature.h"
#include "game/daily/daily_stages.h"
#include "game/guide/tooltip_feature.h"
#include "stage/scene/object.h"

namespace Engine {

class DailyClaimPopupView final : public BasePopupView<> {
public:
    stage::Ref<DailyClaimVcView> _dailyClaimVcView;
    stage::Ref<DailySpinView> _dailySpinView;
    stage::Ref<GoldenSpinView> _goldenSpinView;
    STAGE_DESCRIBE(DailyClaimPopupView, (BasePopupView<>), _dailyClaimVcView, _dailySpinView, _goldenSpinView)
};
REGISTER_SCREEN(DailyClaimPopupView, DailyClaimPopupController);

void DailyClaimPopupController::OnPreLoadAssets(ResultCallback onComplete) {
    // Ignore a failure: the player can still use the box office and the daily wheel.
    GetFeature<DailyClaimFeature>()->FetchGoldenSpin(
        [onComplete = std::move(onComplete)](const Result<>&) { onComplete({}); });
}

// Less than 1 means due, so 0 and -5 both count and 1 doesn't. If the coins are due in 60'000 and
// the spin in -5, the popup opens at the daily wheel. Without data it falls back to the box
// office.
void DailyClaimPopupController::OnViewLoaded() {
    const auto feature = GetFeature<DailyClaimFeature>();
    const DailyClaimData* const data = feature->Data();
    if (!data || feature->MillisecondsUntil(data->NextVcClaimAt) < 1) return ShowBoxOffice();
    if (feature->MillisecondsUntil(data->NextSpinAt) < 1) return ShowDailyWheel();
    // This entry needs its own sound, because ShowGoldenWheel plays none.
    GetSoundService()->LoadAndPlaySound("sfx_half2_spin");
    ShowGoldenWheel();
}

template <class TController, class TView>
void DailyClaimPopupController::ShowStage(TView& view, std::function<void()> onDone, std::function<void()> onShown) {
    view.GetObject().Show();
    const auto stage = Create<TController>();
    // Set before the stage appears, because Leave calls OnDone without checking that it is there.
    stage->OnDone = std::move(onDone);
    stage->Initialize(view);
    // Keep the previous stage until the new one covers it. Otherwise the player would see the lobby in between.
    stage->In(WhileAlive([former = std::exchange(_stage, stage), onShown = std::move(onShown)] {
        // Null for the first stage.
        if (former) former->Dispose();
        if (onShown) onShown();
    }));
}

void DailyClaimPopupController::ShowBoxOffice() {
    GetSoundService()->LoadAndPlaySound("sfx_vc_enter");
    ShowStage<DailyClaimVcController>(
        *View()->_dailyClaimVcView, [this] { ShowDailyWheel(); }, [this] { Explain("newlobby_dailyrewardpopup"); });
}

void DailyClaimPopupController::ShowDailyWheel() {
    if (GetFeature<DailyClaimFeature>()->DailyWheel().Spins.empty()) return ShowGoldenWheel();
    GetSoundService()->LoadAndPlaySound("sfx_enter_dailyspin");
    ShowStage<DailySpinController>(
        *View()->_dailySpinView, [this] { ShowGoldenWheel(); }, [this] { Explain("newlobby_dailyspinpopup"); });
}

void DailyClaimPopupController::ShowGoldenWheel() {
    if (GetFeature<DailyClaimFeature>()->GoldenWheel().Spins.empty()) return View()->Close();
    ShowStage<GoldenSpinController>(*View()->_goldenSpinView, [this] { View()->Close(); });
}

void DailyClaimPopupController::Explain(const char* tooltip) {
    GetFeature<TooltipFeature>()->ShowTooltip({.TooltipId = tooltip});
}

}  // namespace Engine
