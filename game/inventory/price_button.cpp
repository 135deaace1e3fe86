/*
 * Shows a price with its currency's icon, and has TradeFeature check the stored type and amount
 * before a request.
 */
#include "game/inventory/price_button.h"

#include "framework/texts/currency_utils.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/trade_feature.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

STAGE_REGISTER(PriceButton);

namespace {

constexpr std::int64_t InFullBelow = 10'000;

}  // namespace

void PriceButton::SetPrice(ItemType type, std::int64_t amount) {
    // Must be set before ShowIcon, which reads it and compares it again when the sprite arrives.
    _type = type;
    _price = amount;
    if (_amount) _amount->SetText(CurrencyUtils::FormatCurrencyDefault(amount, InFullBelow));
    if (_icon) ShowIcon();
}

void PriceButton::ShowIcon() {
    const auto feature = GetService<InventoryBingoService>()->GetItemFeature(_type);
    feature->LoadConfig([feature, type = _type, button = stage::Ref<PriceButton>(this)](const auto& config) {
        const ItemStyle* const style = config ? config->GetStyle({}) : nullptr;
        if (!style) return;
        feature->GetCurrencySprite(style->IconStyle.IconAssetName, [type, button](const Result<stage::Sprite>& icon) {
            // The price may have changed while the icon was loading. After a switch from coins to
            // gems, a late coin icon no longer matches `_type` and is dropped.
            if (button && button->_type == type && icon.Success()) button->_icon->SetSprite(icon.SharedData());
        });
    });
}

bool PriceButton::CanSendRequest() { return GetFeature<TradeFeature>()->CanPayOrShop(_type, _price); }

}  // namespace Engine
