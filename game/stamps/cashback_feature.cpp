/*
 * Keeps the state of the current change jar in _data, which panels read and the events report on.
 * InitData fills it and, if the jar has an end, starts a timer for it. From then on, successful
 * purchases that carry jar data go through Update, and so does the answer to a claim. The timer
 * leads to Deactivate, which clears the jar until InitData is called again. Data is changed before
 * its event is raised, so listeners can read the new state at once.
 */
#include "game/stamps/cashback_feature.h"

#include <algorithm>

#include "framework/logs/debugger.h"
#include "framework/ui/controller_factory.h"
#include "game/inventory/trade_feature.h"
#include "game/payments/payments_service.h"
#include "game/session/server_time_service.h"
#include "game/stamps/cashback_panel.h"
#include "protocol/cmdDataCashbackClaim.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "protocol/sharedCashback.pb.h"

namespace Engine {

class CashbackConfig final : public BaseFeatureConfig {
    STAGE_DESCRIBE(CashbackConfig, (BaseFeatureConfig))
};
STAGE_REGISTER(CashbackConfig);

void CashbackFeature::Initialize() {
    // Without a configuration file, the change jar is enabled.
    const auto config = GetConfigResolver()->GetConfig<CashbackConfig>();
    _isEnabled = !config || config->IsEnabled;
}

void CashbackFeature::OnDispose() {
    if (_end) _end->StopTimer();
    // Empty _panel first, so that whatever runs during Dispose finds no panel here.
    if (const auto panel = std::exchange(_panel, nullptr)) panel->Dispose();
}

void CashbackFeature::InitData(const pellavo::Cashback& cashback) {
    _isInitialized = true;
    _isCustomMode = false;
    if (!_isEnabled || !cashback.active()) return;
    // StampsRequired and MaxClaims must be set before Update, which relies on both.
    _data = {.IsActive = true, .StampsRequired = cashback.stampsrequired(), .MaxClaims = cashback.maxclaims()};
    Update(cashback);
    if (cashback.has_recurrence()) {
        const auto& when = cashback.recurrence();
        _data.Recurrence.emplace(when.startsat(), when.endsat(), when.duration(), when.interval());
        if (_end) _end->StopTimer();
        // Wait at least a second. If the server's clock is a moment behind ours, it still reports the old jar, and we
        // would ask for the shop again and again.
        constexpr double Least = 1;
        _end = GetTimerService()->StartTimer(std::max(std::chrono::duration<double>(TimeLeft()).count(), Least),
            WhileAlive([this] { Deactivate(); }), TimeMode::RealTime);
    }
    _purchases = GetService<PaymentsService>()->OnPurchaseCompleted.Subscribe([this](const PurchaseResult& result) {
        // Take the flag before the checks: a failed purchase uses it up too, so it can't stick to
        // the next one.
        const bool isCustomMode = std::exchange(_isCustomMode, false);
        if (result.Failed() || !result.Data().has_cashback()) return;
        Update(result.Data().cashback());
        OnPurchase.Raise(_data, isCustomMode);
    });
    OnInitialized.Raise();
}

void CashbackFeature::Update(const pellavo::Cashback& cashback) {
    const auto& cents = cashback.items().container().currencies().vouchercents().data();
    // With 8 stamps required, a count of 9 becomes 8.
    _data.StampCount = std::min(cashback.stampcount(), _data.StampsRequired);
    _data.CanClaim = cashback.canclaim();
    _data.VoucherCents = cents.empty() ? 0 : cents[0].amount();
    if (_data.MaxClaims > 0) _data.NumClaims = cashback.numclaims();
}

stage::Ticks CashbackFeature::TimeLeft() const {
    if (!_data.Recurrence) return {};
    return _data.Recurrence->GetRecurrenceStatus(GetService<ServerTimeService>()->GetUtcTime()).Time;
}

void CashbackFeature::Deactivate() {
    _purchases = {};
    _data = {};
    _isInitialized = false;
    OnDeactivateFeature.Raise();
}

void CashbackFeature::Claim(RewardCallback onComplete) {
    // Don't claim the same jar twice: another panel may be claiming it already.
    if (!std::exchange(_data.CanClaim, false)) return onComplete(nullptr);
    GetFeature<TradeFeature>()->Claim<pellavo::CashbackClaimResponse>(pellavo::CashbackClaimRequest(),
        InAnyCase([this, onComplete = std::move(onComplete)](const auto& answer, const auto& reward) {
            if (answer.Failed()) {
                Debugger::Log("[Feature][Cashback] Cashback Claim failed");
                // Allow another try, unless the jar ended during the request: Deactivate has then
                // set IsActive to false.
                _data.CanClaim = _data.IsActive;
            } else if (answer.Data().has_cashback()) {
                Update(answer.Data().cashback());
                OnClaimed.Raise();
            }
            onComplete(reward);
        }));
}

void CashbackFeature::CreateCashbackPanel(bool isSalePopup) {
    if (!_data.IsActive) return;
    if (_panel) _panel->Dispose();
    _panel = Create<CashbackPanelController>();
    // The panel keeps this callback. A shared pointer in it would make the panel own itself, so
    // hold a weak one.
    _panel->Init(isSalePopup, [this, panel = std::weak_ptr(_panel)] {
        const auto shown = panel.lock();
        if (!shown) return;
        // A later call may have put another panel in _panel. Forget only our own; the local
        // pointer keeps it alive until Dispose returns.
        if (shown == _panel) _panel.reset();
        shown->Dispose();
    });
    // Init has to come first: OnViewLoaded checks the callback that it stores.
    _panel->Initialize();
}

bool CashbackFeature::IsShownBy(const CashbackPanelController& panel) const {
    return !_panel || _panel->IsDisposed() || _panel.get() == &panel;
}

}  // namespace Engine
