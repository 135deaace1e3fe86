// One flight: something that was won leaves its row and lands on its counter. It holds itself until then, and outlives
// the popup that it left.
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

    // The context's OnComplete runs once: when all has landed and is counted, and at the latest a second after that was
    // due. Where there is nothing to fly to, at once.
    virtual void StartEffect(EffectContext context);

protected:
    void Fly(EffectContext context, CurrencyTargetContext target);
    virtual std::string AssetName() const { return _assetName; }
    // The last moment before it starts. False when there is nothing to see.
    virtual bool Prepare(CurrencyAnimationEffectView&, const CurrencyTargetContext&) { return true; }
    // Reports the end, if nobody has done so.
    void Complete();

    const std::shared_ptr<CurrencyAnimationEffectFeature> _targets;

private:
    void OnLoaded(CurrencyAnimationEffectView& view);
    void CompleteAfter(float seconds);

    const ItemType _type;
    const std::string _assetName;
    EffectContext _context;
    CurrencyTargetContext _target;
    // The counter stays above everything else for as long as somebody holds this.
    std::shared_ptr<void> _raisedCounter;
    TimerPtr _latestEnd;
};

// Flies to whoever takes it on.
class TimedBoosterAnimEffectController final : public CurrencyAnimationEffectController {
public:
    using CurrencyAnimationEffectController::CurrencyAnimationEffectController;

    std::shared_ptr<TimedBoosterUser> Booster;

    void StartEffect(EffectContext context) override;
    // For targets. The icon flies in place of the row's own.
    void ContinueEffect(CurrencyTargetContext target, std::shared_ptr<const stage::Sprite> icon = {});

private:
    EffectContext _offered;
};

// Spins of one of the wheels.
class SpinAnimationEffectController final : public CurrencyAnimationEffectController {
public:
    using CurrencyAnimationEffectController::CurrencyAnimationEffectController;

    // "low" or "high".
    std::string SpinId;

private:
    std::string AssetName() const override;
    bool Prepare(CurrencyAnimationEffectView& view, const CurrencyTargetContext& target) override;
};

// What is mounted on a car flies as it is, not as a picture.
class CarAddonAnimationEffectController final : public CurrencyAnimationEffectController {
public:
    using CurrencyAnimationEffectController::CurrencyAnimationEffectController;

    std::string AddonIconAssetName;

private:
    bool Prepare(CurrencyAnimationEffectView& view, const CurrencyTargetContext& target) override;
};

}  // namespace Engine
