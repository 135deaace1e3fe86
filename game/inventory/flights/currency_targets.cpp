#include "game/inventory/flights/currency_targets.h"

#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/item_kinds.h"

namespace Engine {

stage::Subscription CurrencyAnimationEffectFeature::RegisterCurrencyTarget(ItemType type,
                                                                           CurrencyTargetContext context) {
    return _targets[type].Subscribe([context = std::move(context)](Targets& all) { all.push_back(context); });
}

stage::Subscription CurrencyAnimationEffectFeature::RegisterCurrencyTarget(BoosterCallback callback) {
    return _boosterTargets.Subscribe(std::move(callback));
}

std::optional<CurrencyTargetContext> CurrencyAnimationEffectFeature::TryGetCurrencyTarget(ItemType type) const {
    const auto found = _targets.find(type);
    if (found == _targets.end()) return std::nullopt;
    Targets all;
    found->second.Raise(all);
    const auto newest = std::find_if(all.rbegin(), all.rend(), [](const CurrencyTargetContext& target) {
        return static_cast<bool>(target.TargetTransform);
    });
    return newest == all.rend() ? std::nullopt : std::optional(*newest);
}

std::shared_ptr<CurrencyAnimationEffectController> CurrencyAnimationEffectFeature::MakeEffect(ItemType type) {
    const ItemKind* const kind = FindItemKind(type);
    if (!kind || !kind->Effect) return nullptr;
    return std::make_shared<CurrencyAnimationEffectController>(*this, type, kind->Effect);
}

}  // namespace Engine
