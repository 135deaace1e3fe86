// What the season pass counts among the things that a player owns.
#pragma once

#include "game/inventory/item_feature.h"

namespace Engine {

// By the id of the season pass that they buy.
class HighwayPassTokenFeature final : public BaseItemMapFeature {
public:
    HighwayPassTokenFeature() : BaseItemMapFeature(ItemType::HighwayPassToken) {}

    using BaseItemMapFeature::Deposit;
    void Deposit(const pellavo::Item& item) override;
};

class HighwayPassDiamondFeature final : public BaseItemMapFeature {
public:
    HighwayPassDiamondFeature() : BaseItemMapFeature(ItemType::HighwayPassDiamondToken) {}

    using BaseItemMapFeature::Deposit;
    void Deposit(const pellavo::Item& item) override;
};

// They count while a season runs, and are nothing between seasons.
class HighwayPassPointsFeature final : public BaseItemCurrencyFeature {
public:
    HighwayPassPointsFeature() : BaseItemCurrencyFeature(ItemType::HighwayPassPoints) {}

    using BaseItemCurrencyFeature::Deposit;
    void Deposit(const pellavo::ItemCurrency& item) override;

private:
    bool ShowsRows() const override;
};

}  // namespace Engine
