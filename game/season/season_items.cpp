/*
 * Passes deposits on to the inventory and then reports them to HighwayPassFeature, with the lane
 * that a pass belongs to.
 */
#include "game/season/season_items.h"

#include "game/season/highway_pass_feature.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

void HighwayPassTokenFeature::Deposit(const pellavo::Item& item) {
    BaseItemMapFeature::Deposit(item);
    GetFeature<HighwayPassFeature>()->OnDepositedPass(HWPDLRewardLayer::Golden, item);
}

void HighwayPassDiamondFeature::Deposit(const pellavo::Item& item) {
    BaseItemMapFeature::Deposit(item);
    GetFeature<HighwayPassFeature>()->OnDepositedPass(HWPDLRewardLayer::Diamond, item);
}

bool HighwayPassPointsFeature::ShowsRows() const {
    return GetFeature<HighwayPassFeature>()->CurrentSeason() != nullptr;
}

void HighwayPassPointsFeature::Deposit(const pellavo::ItemCurrency& item) {
    const auto pass = GetFeature<HighwayPassFeature>();
    if (pass->CurrentSeason()) BaseItemCurrencyFeature::Deposit(item);
    // Reported even if the inventory didn't count the points above. A deposit of zero changes
    // nothing for the pass, so it isn't reported.
    if (item.amount() != 0) pass->OnDepositedHighwayPassPoints(item);
}

}  // namespace Engine
