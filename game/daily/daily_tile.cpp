// The lobby tile that opens the daily rewards.
#include <algorithm>
#include <cstdint>

#include "framework/ui/popups/popup_service.h"
#include "framework/ui/view_controller.h"
#include "game/daily/daily_claim_feature.h"
#include "game/daily/reward_calendar_feature.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/lobby/lobby_tile.h"
#include "game/lobby/newcomer.h"

namespace Engine {

class DailyClaimBtnView final : public SubView<> {
public:
    stage::Ref<LobbyTile> _tile;
    // Where daily coins, daily credits and golden spins land when they are won.
    stage::Ref<stage::Transform> _currencyTargetContainer;
    STAGE_DESCRIBE(DailyClaimBtnView, (SubView<>), _tile, _currencyTargetContainer)
};

class DailyClaimBtnController final : public BaseViewController<DailyClaimBtnView> {
    void OnViewLoaded() override {
        const auto feature = GetFeature<DailyClaimFeature>();
        Keep(feature->OnDailyClaimUpdated.Subscribe([this](const DailyClaimData& data) { Show(data); }));
        Keep(View()->_tile->OnPress().Subscribe([feature] { feature->ShowDailyClaim(); }));
        for (const ItemType type : {ItemType::DailyCoin, ItemType::DailyBingoCredit, ItemType::GoldenSpinToken})
            Keep(GetFeature<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(
                type, {.TargetTransform = View()->_currencyTargetContainer, .ViewTransform = View()->GetRect()}));
        if (feature->Data()) Show(*feature->Data());
        else View()->_tile->SetShown(false);
        // If the calendar opens now, explain this tile afterwards.
        if (!GetFeature<RewardCalendarFeature>()->IsAvailable()) return Explain();
        _lastPopup = GetPopupService()->OnNoMorePopupsToShow.Subscribe([this] {
            _lastPopup.End();
            Explain();
        });
    }

    void Show(const DailyClaimData& data) {
        const auto feature = GetFeature<DailyClaimFeature>();
        const bool hasWheel = !feature->DailyWheel().Spins.empty();
        // Check both times: the player may have claimed the coins, and closed the game before the spin.
        const std::int64_t dueAt = hasWheel ? std::min(data.NextVcClaimAt, data.NextSpinAt) : data.NextVcClaimAt;
        const bool isDue = feature->MillisecondsUntil(dueAt) < 1;
        // Players who have unlocked the wheels always see the tile, even if nothing is due: it also leads to the golden
        // wheel.
        View()->_tile->SetShown(isDue || hasWheel);
        if (isDue) return View()->_tile->RequestAttention(AttentionReason::DailyClaim);
        View()->_tile->CancelAttention();
        View()->_tile->CountDownTo(dueAt, WhileAlive([this] {
            View()->_tile->SetShown(true);
            View()->_tile->RequestAttention(AttentionReason::DailyClaim);
        }));
    }

    void Explain() {
        if (!GetFeature<DailyClaimFeature>()->Data()) return;
        ShowAround(*GetFeatureResolver(), {.TooltipId = "newlobby_tutorial5",
                                              .UseArrow = true,
                                              .Priority = 1,
                                              .HighlightedElements = {View()->GetRect()}});
    }

    stage::Subscription _lastPopup;
};
REGISTER_SCREEN(DailyClaimBtnView, DailyClaimBtnController);

}  // namespace Engine
