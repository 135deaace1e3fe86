/*
 * Handles power-ups and wheels by id. A power-up that is used while none is in stock is noted as
 * owed, and later deposits of that id pay this off before they reach the stock.
 */
#include "game/inventory/items_by_id.h"

#include "game/inventory/flights/currency_effects.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

void PowerUpItemFeature::Use(const std::string& id) {
    if (GetAmount(id) > 0) Add(-1, id);
    else ++_usedBeforeDeposit[id];
}

void PowerUpItemFeature::Add(int amount, const std::string& id) {
    pellavo::Item item;
    item.set_id(id);
    item.set_amount(amount);
    // Uses this class's own Deposit, so a power-up that is given back also pays off what is owed.
    Deposit(item);
}

void PowerUpItemFeature::Reset() {
    BaseItemMapFeature::Reset();
    _usedBeforeDeposit.clear();
}

void PowerUpItemFeature::Deposit(const pellavo::Item& item) {
    std::int64_t& owed = _usedBeforeDeposit[item.id()];
    pellavo::Item rest = item;
    // With 2 owed, a deposit of 5 pays 2 and passes on 3. A negative amount, as from Use, pays
    // nothing and passes on unchanged.
    const std::int64_t paid = std::clamp<std::int64_t>(item.amount(), 0, owed);
    owed -= paid;
    rest.set_amount(item.amount() - paid);
    BaseItemMapFeature::Deposit(rest);
}

// The name of the icon ends with the wheel's id, "low" or "high".
void WheelFeature::LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) {
    LoadConfig(InAnyCase([this, id = item.id(), style, onLoaded](const auto& config) {
        const ItemStyle* const found = config ? config->GetStyle(style) : nullptr;
        if (!found) return onLoaded(Result<stage::Sprite>::Failure("cant load WheelConfig Config"));
        GetCurrencySprite(found->IconStyle.IconAssetName + id, onLoaded);
    }));
}

std::shared_ptr<CurrencyAnimationEffectController> WheelFeature::MakeEffect(const pellavo::Item& item) {
    auto effect = BaseItemMapFeature::MakeEffect(item);
    // The cast gives null for other effects and for a missing one, which are returned as they are.
    if (auto* const spins = dynamic_cast<SpinAnimationEffectController*>(effect.get())) spins->SpinId = item.id();
    return effect;
}

}  // namespace Engine
