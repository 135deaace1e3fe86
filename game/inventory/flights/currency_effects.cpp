#include "game/inventory/flights/currency_effects.h"

namespace Engine {

CurrencyAnimationEffectController::CurrencyAnimationEffectController(CurrencyAnimationEffectFeature& targets,
                                                                     ItemType type, std::string assetName)
    : _targets(std::static_pointer_cast<CurrencyAnimationEffectFeature>(targets.shared_from_this())),
      _type(type),
      _assetName(std::move(assetName)) {}

void CurrencyAnimationEffectController::StartEffect(EffectContext context) {
    if (context.OnComplete) context.OnComplete();
}

void TimedBoosterAnimEffectController::StartEffect(EffectContext context) {
    CurrencyAnimationEffectController::StartEffect(std::move(context));
}

void TimedBoosterAnimEffectController::ContinueEffect(const CurrencyTargetContext&,
                                                      std::shared_ptr<const stage::Sprite>) {}

}  // namespace Engine
