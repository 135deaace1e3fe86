// The places that rewards fly to. Each counter on the screen registers itself for the kind of item that it counts:
//
//     Keep(GetFeature<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(ItemType::Coins, {
//         .TargetTransform = View()->_icon->GetRect(),
//         .ViewTransform = View()->GetRect(),
//         .CurrencyCountingAnimation = [this](std::int64_t amount, float seconds, auto done) { … }}));
#pragma once

#include <functional>
#include <list>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "game/inventory/item_type.h"
#include "stage/scene/transform.h"
#include "stage/widgets/button.h"

namespace Engine {

class CurrencyAnimationEffectController;
class TimedBoosterAnimEffectController;

struct CurrencyTargetContext {
    // The point where the icons land.
    stage::Ref<stage::Transform> TargetTransform;
    // The counter itself. It is drawn above everything else while something flies to it.
    stage::Ref<stage::Transform> ViewTransform;
    // An object that is shown only while something flies, for screens without a permanent counter of this kind.
    stage::Ref<stage::Object> ShownMeanwhile;
    // A button that is disabled while something flies to the counter.
    stage::Ref<stage::Button> CurrencyButtonView;
    // Counts up by `amount` within `seconds`, then calls `done`. The reward is deposited after that, and the counter
    // then shows the inventory's balance.
    std::function<void(std::int64_t amount, float seconds, std::function<void()> done)> CurrencyCountingAnimation;
};

// Implemented by buttons that show how many spins are left for a room's wheel. The `id` of a wheel is "low" or "high".
class ISpinCounter {
public:
    virtual ~ISpinCounter() = default;
    virtual void SetCurrencyAmountWithId(std::int64_t amount, const std::string& id) = 0;
};

class CurrencyAnimationEffectFeature final : public BaseFeature {
public:
    using BoosterCallback = std::function<void(const std::shared_ptr<TimedBoosterAnimEffectController>& booster)>;

    // The target is registered until its subscription ends. Items fly to the newest target that is visible.
    stage::Subscription RegisterCurrencyTarget(ItemType type, CurrencyTargetContext context);
    // Called for each booster that is about to fly. The target that wants the booster calls its ContinueEffect.
    stage::Subscription RegisterCurrencyTarget(BoosterCallback callback);

    std::optional<CurrencyTargetContext> TryGetCurrencyTarget(ItemType type) const;

    // Creates a flight to the counter of this kind of item. Returns null for a kind that never flies.
    std::shared_ptr<CurrencyAnimationEffectController> MakeEffect(ItemType type);

private:
    friend class CurrencyAnimationEffectController;
    friend class TimedBoosterAnimEffectController;

    // Draws the counter above everything else until the result is released. Flights that overlap share one result, so
    // that their counters move back together.
    std::shared_ptr<void> RaiseCounter(const CurrencyTargetContext& target);

    class RaisedCounter;
    using Targets = std::vector<CurrencyTargetContext>;

    std::map<ItemType, stage::Event<Targets&>> _targets;
    stage::Event<const std::shared_ptr<TimedBoosterAnimEffectController>&> _boosterTargets;
    std::weak_ptr<std::list<RaisedCounter>> _raisedCounters;
};

}  // namespace Engine
