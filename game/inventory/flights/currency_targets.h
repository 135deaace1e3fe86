// Where things fly to: every counter on the screen says here what it counts.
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
    // Where they land.
    stage::Ref<stage::Transform> TargetTransform;
    // The counter itself. It is seen above everything else while something flies to it.
    stage::Ref<stage::Transform> ViewTransform;
    // Hidden until something flies, for screens that have no counter of this kind.
    stage::Ref<stage::Object> ShownMeanwhile;
    // Can't be pressed meanwhile.
    stage::Ref<stage::Button> CurrencyButtonView;
    // Counts up by the amount and calls back when it is done. The deposit follows: then the counter shows what it hears
    // from the inventory.
    std::function<void(std::int64_t amount, float seconds, std::function<void()> done)> CurrencyCountingAnimation;
};

// Implemented by the button of the wheel: shows the spins that are left on this wheel, "low" or "high".
class ISpinCounter {
public:
    virtual ~ISpinCounter() = default;
    virtual void SetCurrencyAmountWithId(std::int64_t amount, const std::string& id) = 0;
};

class CurrencyAnimationEffectFeature final : public BaseFeature {
public:
    using BoosterCallback = std::function<void(const std::shared_ptr<TimedBoosterAnimEffectController>& booster)>;

    // Each target ends with its subscription. What flies goes to the newest one that can be seen.
    stage::Subscription RegisterCurrencyTarget(ItemType type, CurrencyTargetContext context);
    // Boosters have several places: the one that wants this one calls its ContinueEffect.
    stage::Subscription RegisterCurrencyTarget(BoosterCallback callback);

    std::optional<CurrencyTargetContext> TryGetCurrencyTarget(ItemType type) const;

    // What flies to the counter of this kind, also for screens without rows. Nothing for a kind that never flies.
    std::shared_ptr<CurrencyAnimationEffectController> MakeEffect(ItemType type);

private:
    friend class CurrencyAnimationEffectController;
    friend class TimedBoosterAnimEffectController;

    // Shared by all that fly: the counters come down together.
    std::shared_ptr<void> RaiseCounter(const CurrencyTargetContext& target);

    class RaisedCounter;
    using Targets = std::vector<CurrencyTargetContext>;

    std::map<ItemType, stage::Event<Targets&>> _targets;
    stage::Event<const std::shared_ptr<TimedBoosterAnimEffectController>&> _boosterTargets;
    std::weak_ptr<std::list<RaisedCounter>> _raisedCounters;
};

}  // namespace Engine
