// One flight: something that was won leaves its row and lands on its counter. It holds itself until then, and outlives
// the popup that it left.
#pragma once

#include <memory>
#include <string>

#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/flights/effect_context.h"

namespace Engine {

class TimedBoosterUser;

class CurrencyAnimationEffectController : public std::enable_shared_from_this<CurrencyAnimationEffectController> {
public:
    CurrencyAnimationEffectController(CurrencyAnimationEffectFeature& targets, ItemType type, std::string assetName);
    virtual ~CurrencyAnimationEffectController() = default;

    ItemType GetItemType() const { return _type; }
    // The context's OnComplete runs once, whatever becomes of the flight.
    virtual void StartEffect(EffectContext context);

protected:
    const std::shared_ptr<CurrencyAnimationEffectFeature> _targets;

private:
    const ItemType _type;
    const std::string _assetName;
};

// Flies to whoever takes it on.
class TimedBoosterAnimEffectController final : public CurrencyAnimationEffectController {
public:
    using CurrencyAnimationEffectController::CurrencyAnimationEffectController;

    std::shared_ptr<TimedBoosterUser> Booster;

    void StartEffect(EffectContext context) override;
    void ContinueEffect(const CurrencyTargetContext& target, std::shared_ptr<const stage::Sprite> icon = {});
};

// Spins of one of the wheels.
class SpinAnimationEffectController final : public CurrencyAnimationEffectController {
public:
    using CurrencyAnimationEffectController::CurrencyAnimationEffectController;

    // "low" or "high".
    std::string SpinId;
};

}  // namespace Engine
