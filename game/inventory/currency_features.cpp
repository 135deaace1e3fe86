/*
 * Holds what single currencies do differently from their common base: trophies have no effect,
 * vouchers are written as dollars, and aces are exchanged for collectibles through a trade.
 */
#include "game/inventory/currency_features.h"

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "protocol/cmdDataAceClaim.pb.h"

namespace Engine {

STAGE_REGISTER(AceFeatureToggle);

std::shared_ptr<CurrencyAnimationEffectController> TrophyFeature::MakeEffect(const pellavo::ItemCurrency&) {
    return nullptr;
}

std::string VoucherFeature::TextFormat(const ItemLayoutConfig&, std::int64_t amount) const {
    char text[32];
    // Dividing as a double keeps the cents: 5 becomes "$0.05". Even the longest 64-bit amount fits
    // into the 32 characters.
    std::snprintf(text, sizeof text, "$%.2f", static_cast<double>(amount) / 100);
    return text;
}

void AceFeature::Initialize() {
    BaseItemCurrencyFeature::Initialize();
    _toggle.Load(*GetAssetBundlesService());
}

void AceFeature::ClaimAceRequest(int collectibleId, ResultCallback onComplete) {
    const std::string claim = std::to_string(collectibleId);
    // If Begin returns false, this call sends no request.
    if (!_claims.Begin(claim, std::move(onComplete))) return;
    pellavo::AceClaimRequest request;
    request.set_collectibleid(collectibleId);
    GetFeature<TradeFeature>()->Claim<pellavo::AceClaimResponse>(
        request, InAnyCase([this, claim](const auto& answer, const auto& reward) {
            // Deposit before End, so that whoever waits for the claim finds the new balance.
            if (reward) reward->Deposit();
            else
                Debugger::LogError("[Feature][Ace] Failed to claim Ace",
                    "collectibleId " + claim + " Error: " + std::to_string(answer.ErrorCode()));
            // Runs after a failure too, or the claim would stay open under this key.
            _claims.End(claim, answer);
        }));
}

}  // namespace Engine
