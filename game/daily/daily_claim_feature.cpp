#include "game/daily/daily_claim_feature.h"

#include "game/inventory/inventory_bingo_service.h"

namespace Engine {

DailyClaimVcData DailyClaimFeature::GetDailyClaimVcData() const {
    const auto inventory = GetService<InventoryBingoService>();
    return {.FinalCoins = inventory->GetAmount(ItemType::DailyCoin)->GetAmount(),
            .FinalCredits = inventory->GetAmount(ItemType::DailyBingoCredit)->GetAmount()};
}

}  // namespace Engine
