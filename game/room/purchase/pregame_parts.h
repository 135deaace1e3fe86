// Common parts of the shops that open between the purchase of cards and the round.
#pragma once

#include <functional>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/inventory/trade_feature.h"
#include "stage/screen/text.h"

namespace Engine {

class RoomFeature;

// A price with its currency.
class PregamePriceView final : public BaseView<> {
public:
    void SetPrice(int price, bool isGold);
    // Uses another colour for a price that the player can't pay.
    void SetAffordable(bool isAffordable);

private:
    stage::Ref<stage::Object> _coinIcon, _creditIcon;
    stage::Ref<stage::Text> _priceText;
    stage::Color _priceColor{1, 1, 1, 1}, _notEnoughMoneyColor{1, 0, 0, 1};
    STAGE_DESCRIBE(
        PregamePriceView, (BaseView<>), _coinIcon, _creditIcon, _priceText, _priceColor, _notEnoughMoneyColor)
};

inline ItemType CurrencyOf(bool isGold) { return isGold ? ItemType::Coins : ItemType::BingoCredits; }

// Calls `close`, possibly several times, when the round is about to start, because nothing can be bought after that.
// Keep the returned subscriptions: without them, `close` isn't called.
stage::Subscriptions WhenSaleEnds(RoomFeature& room, const std::function<void()>& close);

}  // namespace Engine
