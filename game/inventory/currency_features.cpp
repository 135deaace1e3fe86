#include "game/inventory/currency_features.h"

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/inventory_bingo_service.h"
#include "protocol/cmdDataAceClaim.pb.h"

namespace Engine {

STAGE_REGISTER(AceFeatureToggle);

std::shared_ptr<CurrencyAnimationEffectController> TrophyFeature::MakeEffect(const pellavo::ItemCurrency&) {
    return nullptr;
}

std::string VoucherFeature::TextFormat(const ItemLayoutConfig&, std::int64_t amount) const {
    char text[32];
    std::snprintf(text, sizeof text, "$%.2f", static_cast<double>(amount) / 100);
    return text;
}

void AceFeature::Initialize() {
    BaseItemCurrencyFeature::Initialize();
    if (const auto assets = GetAssetBundlesService()) _toggle.Load(*assets);
}

void AceFeature::ClaimAceRequest(int collectibleId, ResultCallback onComplete) {
    pellavo::AceClaimRequest request;
    request.set_collectibleid(collectibleId);
    GetSocketService()->Emit<pellavo::AceClaimResponse>(
        request, [this, self = shared_from_this(), collectibleId,
                  onComplete = std::move(onComplete)](const ApiResponse<pellavo::AceClaimResponse>& answer) {
            if (answer.Failed()) {
                Debugger::LogError(
                    "[Feature][Ace] Failed to claim Ace",
                    "collectibleId " + std::to_string(collectibleId) + " Error: " + std::to_string(answer.ErrorCode()));
            } else if (const auto inventory = GetService<InventoryBingoService>()) {
                inventory->Deposit(answer.Data().removeditems());
                inventory->Deposit(answer.Data().receiveditems());
            }
            if (onComplete) onComplete(answer);
        });
}

}  // namespace Engine
