// One flight: something that was won leaves its row and lands on its counter. The controller keeps itself alive until
// then, even if the popup that showed the row closes.
#pragma once

#include <memory>
#include <string>

#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/flights/effect_context.h"

namespace Engine {

class CurrencyAnimationEffectView;
class TimedBoosterUser;

class CurrencyAnimationEffectController : public std::enable_shared_from_this<CurrencyAnimationEffectController> {
public:
    CurrencyAnimationEffectController(CurrencyAnimationEffectFeature& targets, ItemType type, std::string assetName);
    virtual ~CurrencyAnimationEffectController() = default;

    ItemType GetItemType() const { return _type; }

    // Calls the context's OnComplete once, when everything has landed and been counted. If that takes over a second
    // longer than planned, stops waiting and calls it anyway. Without a counter to fly to, calls it immediately.
    virtual void StartEffect(EffectContext context);

protected:
    void Fly(EffectContext context, CurrencyTargetContext target);
    virtual std::string AssetName() const { return _assetName; }
    // Prepares the view just before the flight starts. Returns false to cancel the flight.
    virtual bool Prepare(CurrencyAnimationEffectView&, const CurrencyTargetContext&) { return true; }
    // Calls the context's OnComplete. Further calls have no effect.
    void Complete();

    const std::shared_ptr<CurrencyAnimationEffectFeature> _targets;

private:
    void OnLoaded(CurrencyAnimationEffectView& view);
    void CompleteAfter(float seconds);

    const ItemType _type;
    const std::string _assetName;
    EffectContext _context;
    CurrencyTargetContext _target;
    // Keeps the counter above everything else until all flights have released it.
    std::shared_ptr<void> _raisedCounter;
    TimerPtr _latestEnd;
};

// The flight of a booster, to the first target that calls ContinueEffect.
class TimedBoosterAnimEffectController final : public CurrencyAnimationEffectController {
public:
    using CurrencyAnimationEffectController::CurrencyAnimationEffectController;

    std::shared_ptr<TimedBoosterUser> Booster;

    void StartEffect(EffectContext context) override;
    // Called by the target that wants the booster. `icon` flies instead of the row's icon.
    void ContinueEffect(CurrencyTargetContext target, std::shared_ptr<const stage::Sprite> icon = {});

private:
    EffectContext _offered;
};

// The flight of free spins to the counter of their wheel. Each room has two wheels.
class SpinAnimationEffectController final : public CurrencyAnimationEffectController {
public:
    using CurrencyAnimationEffectController::CurrencyAnimationEffectController;

    // The id of the wheel: "low" or "high".
    std::string SpinId;

private:
    std::string AssetName() const override;
    bool Prepare(CurrencyAnimationEffectView& view, const CurrencyTargetContext& target) override;
};

// The flight of a car's add-on, which is an object of its own instead of an icon.
class CarAddonAnimationEffectController final : public CurrencyAnimationEffectController {
public:
    using CurrencyAnimationEffectController::CurrencyAnimationEffectController;

    std::string AddonIconAssetName;

private:
    bool Prepare(CurrencyAnimationEffectView& view, const CurrencyTargetContext& target) override;
};

}  // namespace Engine
