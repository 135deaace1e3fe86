// The items of the season pass: the passes, and the points.
#pragma once

#include "game/inventory/item_feature.h"

namespace Engine {

// Golden passes, by the id of their season.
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

// Season points. If no season is known yet, the inventory doesn't count them: HighwayPassFeature then fetches the
// season, and the server's answer includes them.
class HighwayPassPointsFeature final : public BaseItemCurrencyFeature {
public:
    HighwayPassPointsFeature() : BaseItemCurrencyFeature(ItemType::HighwayPassPoints) {}

    using BaseItemCurrencyFeature::Deposit;
    void Deposit(const pellavo::ItemCurrency& item) override;

private:
    bool ShowsRows() const override;
};

}  // namespace Engine
