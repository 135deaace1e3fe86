/*
 * Selects the picture of a wheel by the item's id, and passes the same id on to the effect in
 * which spins fly.
 */
#include "game/inventory/counted_features.h"

#include "game/inventory/flights/currency_effects.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

// Each wheel has a picture of its own.
void WheelFeature::LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) {
    // `self` keeps the feature alive until the config has arrived.
    LoadConfig([this, self = shared_from_this(), id = item.id(), style, onLoaded](const auto& config) {
        const ItemStyle* const found = config ? config->GetStyle(style) : nullptr;
        if (!found) return onLoaded(Result<stage::Sprite>::Failure("cant load WheelConfig Config"));
        // The id is the suffix of the asset's name: "Icon_" and "low" would give "Icon_low".
        GetCurrencySprite(found->IconStyle.IconAssetName + id, onLoaded);
    });
}

std::shared_ptr<CurrencyAnimationEffectController> WheelFeature::MakeEffect(const pellavo::Item& item) {
    auto effect = BaseItemMapFeature::MakeEffect(item);
    if (auto* const spins = dynamic_cast<SpinAnimationEffectController*>(effect.get())) spins->SpinId = item.id();
    return effect;
}

}  // namespace Engine
