/*
 * Turns a maintenance announcement from the server into a popup with a countdown in the lobby. A
 * push merely stores a deadline; the slow update takes it later, once popups are allowed and the
 * wait since the last one is over, and hands it to the popup controller as its data. All times are
 * seconds of the same real-time clock, so they can be compared directly.
 */
#include "game/recovery/pending_maintenance_feature.h"

#include "framework/core/mono_service.h"
#include "framework/core/socket_service.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataPendingMaintenance.pb.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/widgets/button.h"

namespace Engine {

STAGE_REGISTER(PendingMaintenanceFeatureConfig);

namespace {

double Now() { return stage::Get<stage::Clock>().RealTime(); }

}  // namespace

class PendingMaintenancePopupView final : public BasePopupView<> {
public:
    stage::Ref<stage::Button> _claimButton;
    stage::Ref<TimerText> _timer;
    STAGE_DESCRIBE(PendingMaintenancePopupView, (BasePopupView<>), _claimButton, _timer)
};

class PendingMaintenancePopupController final : public BasePopupController<PendingMaintenancePopupView, const double> {
public:
    std::string DefaultAssetName() const override { return "PendingMaintenancePopup"; }

private:
    // Fail if the maintenance has begun: the popup may have waited for the lobby until then.
    void OnPreLoadAssets(ResultCallback onComplete) override {
        onComplete(*Data() > Now() ? Result<>() : Result<>::Failure("the maintenance has begun"));
    }
    void OnViewLoaded() override {
        if (const auto& button = View()->_claimButton) Keep(button->OnClick.Subscribe([this] { View()->Close(); }));
        // Worked out when the view loads, so time spent waiting for the lobby is already taken
        // off: with a deadline of 1000 and a clock at 940, the timer starts at 60 seconds.
        if (View()->_timer)
            View()->_timer->SetTime(
                std::chrono::duration_cast<stage::Ticks>(std::chrono::duration<double>(*Data() - Now())));
    }
};
REGISTER_SCREEN(PendingMaintenancePopupView, PendingMaintenancePopupController);

void PendingMaintenanceFeature::Initialize() {
    _config = GetConfig<PendingMaintenanceFeatureConfig>();
    // NextDelay needs at least one delay to index. The whole default config is used instead, so
    // Mode goes back to Clamp too.
    if (_config->DelaysInSeconds.empty()) _config = std::make_shared<const PendingMaintenanceFeatureConfig>();
    Keep(GetSocketService()->Register<pellavo::PendingMaintenance>([this](const auto& push) {
        if (push.Success()) TryShowMaintenancePopup(push.Data().endsin());
    }));
    Keep(GetMonoService()->OnSlowUpdate.Subscribe([this](double) { OnSlowUpdate(); }));
}

// 90000 becomes a deadline 90 seconds from now. A newer announcement replaces one that is still
// pending.
void PendingMaintenanceFeature::TryShowMaintenancePopup(int endsIn) { _pendingDeadline = Now() + endsIn / 1000.0; }

void PendingMaintenanceFeature::OnSlowUpdate() {
    // The deadline stays stored during the wait, so an announcement that comes too early is shown
    // later.
    if (!_pendingDeadline || !IsAllowedToShowPopup || Now() < _nextPopupAt) return;
    // Taken out before the check, so an expired deadline is dropped without using up a delay.
    const double deadline = *std::exchange(_pendingDeadline, std::nullopt);
    if (deadline <= Now()) return;
    _nextPopupAt = Now() + NextDelay();
    GetPopupService()->Show(Create<PendingMaintenancePopupController>(deadline),
        {.AllowedStates = {StateId::Lobby}, .CloseReaction = PopupCloseReaction::None});
}

// The index starts at -1, so the first call returns the first delay. With the default delays,
// Clamp gives 600, 300, 120, 120, and Loop gives 600, 300, 600.
double PendingMaintenanceFeature::NextDelay() {
    const auto& delays = _config->DelaysInSeconds;
    const int last = static_cast<int>(delays.size()) - 1;
    ++_delayId;
    if (_config->Mode == PendingMaintenanceFeatureConfig::RunMode::Clamp) _delayId = std::min(_delayId, last);
    else if (_delayId >= last) _delayId = 0;
    return delays[static_cast<std::size_t>(_delayId)];
}

}  // namespace Engine
