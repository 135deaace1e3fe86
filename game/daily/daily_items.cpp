/*
 * Reads both amounts from the final sums of the daily claim feature, so they match what the box
 * office shows.
 */
#include "game/daily/daily_items.h"

#include "game/daily/daily_claim_feature.h"

namespace Engine {

std::int64_t DailyCoinFeature::AmountToRead() const {
    return GetFeature<DailyClaimFeature>()->GetDailyClaimVcData().FinalCoins;
}

std::int64_t DailyBingoCreditFeature::AmountToRead() const {
    return GetFeature<DailyClaimFeature>()->GetDailyClaimVcData().FinalCredits;
}

}  // namespace Engine
