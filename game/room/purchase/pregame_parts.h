// What the shops between purchase and round have in common.
#pragma once

#include <functional>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/inventory/trade_feature.h"
#include "stage/screen/text.h"

namespace Engine {

class RoomFeature;

// How much, and of what.
class PregamePriceView final : public BaseView<> {
public:
    void SetPrice(int price, bool isGold);
    // Whether the player can pay it.
    void SetAffordable(bool isAffordable);

private:
    stage::Ref<stage::Object> _coinIcon, _creditIcon;
    stage::Ref<stage::Text> _priceText;
    stage::Color _priceColor{1, 1, 1, 1}, _notEnoughMoneyColor{1, 0, 0, 1};
    STAGE_DESCRIBE(
        PregamePriceView, (BaseView<>), _coinIcon, _creditIcon, _priceText, _priceColor, _notEnoughMoneyColor)
};

inline ItemType CurrencyOf(bool isGold) { return isGold ? ItemType::Coins : ItemType::BingoCredits; }

// `close` runs when the round is about to begin, and nothing can be bought any more. For as long as somebody keeps
// this.
stage::Subscriptions WhenSaleEnds(RoomFeature& room, const std::function<void()>& close);

}  // namespace Engine
