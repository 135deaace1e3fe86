// The bar of the grand prize. It shows the seals from full sets, and the prize at its end.
#include "framework/ui/view.h"
#include "framework/ui/view_controller.h"
#include "framework/ui/widgets/progress_view.h"
#include "game/album/global_collection_feature.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/shop/counters/currency_button.h"
#include "stage/screen/text.h"

namespace Engine {

class GlobalCollectionMegaRewardView final : public SubView<> {
public:
    stage::Ref<ImageProgressView> _progress;
    stage::Ref<PackageView> _packageView;
    // Where new seals land.
    stage::Ref<stage::RectTransform> _seal;

    STAGE_DESCRIBE(GlobalCollectionMegaRewardView, (SubView<>), _progress, _packageView, _seal)
};

// The bar moves in two ways: OnMegaRewardUpdated sets it at once, and arriving seals make it count
// up. Both end in SetTokens.
class GlobalCollectionMegaRewardController final : public BaseViewController<GlobalCollectionMegaRewardView> {
    void OnViewLoaded() override {
        Keep(GetFeature<GlobalCollectionFeature>()->OnMegaRewardUpdated.Subscribe([this] { Refresh(); }));
        // This may be called after the bar is gone, so it checks the weak pointer before it
        // touches `this`. It calls `done` even then, so that the caller isn't left waiting.
        const auto count = [this, self = weak_from_this()](
                               std::int64_t amount, float seconds, std::function<void()> done) {
            if (self.expired() || IsDisposed()) return done();
            _tokens.Count(
                amount, seconds, [this](std::int64_t tokens) { SetTokens(tokens); }, std::move(done));
        };
        Keep(GetFeature<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(
            ItemType::GlobalCollectionMegaReward, {.TargetTransform = View()->_seal,
                                                      .ViewTransform = View()->GetRect(),
                                                      .CurrencyCountingAnimation = count}));
        Refresh();
    }
    // Ends a running count, whose callback uses `this`.
    void OnDispose() override { _tokens.Stop(); }

    void Refresh() {
        const auto& reward = GetFeature<GlobalCollectionFeature>()->MegaReward();
        _tokens.Set(reward.CurrentTokenCount);
        SetTokens(reward.CurrentTokenCount);
        // The prize is displayed again only when the tier has changed. _lastTier starts at -1,
        // which differs from a real tier, so that the first call displays it.
        if (std::exchange(_lastTier, reward.CurrentTier()) == reward.CurrentTier()) return;
        GetService<InventoryBingoService>()->Display(reward.Reward(), *View()->_packageView);
    }
    void SetTokens(std::int64_t tokens) {
        if (!View()) return;
        _tokens.Set(tokens);
        const auto& reward = GetFeature<GlobalCollectionFeature>()->MegaReward();
        // The player's seals add up over all tiers, so those of earlier tiers are subtracted, and
        // the result stops at the goal. If earlier tiers took 10 and this one needs 15, then 18
        // seals show 8 of 15, and 40 show 15 of 15.
        const std::int64_t goal = reward.TotalProgress(), gained = std::min(tokens - reward.TokensBefore(), goal);
        View()->_progress->SetProgress(static_cast<float>(gained), static_cast<float>(goal));
    }

    CountingNumber _tokens;
    int _lastTier = -1;
};
REGISTER_SCREEN(GlobalCollectionMegaRewardView, GlobalCollectionMegaRewardController);

}  // namespace Engine
