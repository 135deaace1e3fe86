// How many coins and credits the box office pays each day.
#pragma once

#include "game/inventory/item_feature.h"

namespace Engine {

// The amount in the inventory lacks the bonuses for level and loyalty status. AmountToRead includes them.
class DailyCoinFeature final : public BaseItemCurrencyFeature {
public:
    DailyCoinFeature() : BaseItemCurrencyFeature(ItemType::DailyCoin) {}

    std::int64_t AmountToRead() const override;
};

class DailyBingoCreditFeature final : public BaseItemCurrencyFeature {
public:
    DailyBingoCreditFeature() : BaseItemCurrencyFeature(ItemType::DailyBingoCredit) {}

    std::int64_t AmountToRead() const override;
};

}  // namespace Engine
