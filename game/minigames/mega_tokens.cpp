/*
 * Counts mega tokens, turns the count into progress within a tier, and claims the tiers that have
 * been reached. OnInitialize builds the tiers that the other methods rely on. Tokens won in a run
 * are held in _newTokenAmount on top of the balance, and must be cleared once the balance includes
 * them, or they count twice. The answer to a claim updates the balances first and then shows the
 * reward popup.
 */
#include "game/minigames/mega_tokens.h"

#include "framework/logs/debugger.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/package.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "game/minigames/reward_popups.h"
#include "game/minigames/tokens/token_items.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataSquareMinigameRewardClaim.pb.h"

namespace Engine {

void MinigameMegaTokenDataController::OnInitialize(ResultCallback operationComplete) {
    std::vector<std::int64_t> required;
    for (const MegaRewardPackage& tier : Data()->MegaRewardTiersTable) required.push_back(tier.AmountRequired);
    _tiers.emplace(std::move(required));
    // Tiers at 10, 30 and 30 fail here: the last step is 0, and TierOf would divide by it.
    operationComplete(_tiers->IsValid()
                          ? Result<>()
                          : Result<>::Failure("the last mega tier must need more tokens than the one before it"));
}

std::int64_t MinigameMegaTokenDataController::GetMegaTokenAmount() const {
    return _newTokenAmount + GetFeature<MinigameTokenFeature>()->GetAmount(Data()->MegaTokenId);
}

MegaProgress MinigameMegaTokenDataController::GetVisualMegaProgress() const {
    const std::int64_t amount = GetMegaTokenAmount();
    // A single tier isn't repeated, so its progress is capped: 12 tokens with 10 required give 10
    // of 10.
    if (Data()->HasSingleMegaTier) return {0, _tiers->RequiredFor(0), std::min(amount, _tiers->RequiredFor(0))};
    const int tier = _tiers->TierOf(amount);
    const std::int64_t before = _tiers->RequiredFor(tier - 1);
    // With tiers at 10, 30 and 60, 35 tokens give 5 of 30 in the last tier. 70 tokens give 10 of
    // 30 in a repetition of it, with the same table index.
    return {_tiers->InTable(tier), _tiers->RequiredFor(tier) - before, amount - before};
}

const GameContentPackage* MinigameMegaTokenDataController::PrizeOf(const MegaProgress& progress) const {
    // The index isn't checked here. GetVisualMegaProgress keeps it within the table.
    return Data()->MegaRewardTiersTable[static_cast<std::size_t>(progress.TableTier)].MegaPackage;
}

void MinigameMegaTokenDataController::AddVisualMegaTokens(std::int64_t amount) {
    _newTokenAmount += amount;
    OnMegaProgressUpdate.Raise();
}

void MinigameMegaTokenDataController::TryClaimMegaRewards() {
    // Sets the flag and tests its old value in one step, so only the first call gets through until
    // GameStarted resets it.
    if (std::exchange(_startedMegaClaiming, true)) return;
    const auto claimed = GetFeature<MinigameMegaRewardProgressFeature>()->GetAmount(Data()->MegaRewardProgressId);
    // The number of claims is fixed before the first one is sent. With tiers at 10, 30 and 60, 95
    // tokens and one tier claimed, it is 3.
    for (int left = _tiers->Available(GetMegaTokenAmount(), static_cast<int>(claimed)); left > 0; --left) ClaimOne();
}

void MinigameMegaTokenDataController::ClaimOne() {
    pellavo::SquareMinigameRewardClaimRequest request;
    request.set_squareminigame(Data()->MinigameId);
    request.set_reward(Data()->MegaRewardProgressId);
    // Use InAnyCase: the answer must be handled even if the player has left the room in the meantime.
    const auto settle = InAnyCase([this, data = SharedData()](const auto& answer, const auto& reward) {
        if (!reward)
            return Debugger::LogError("[Controller][Minigame]: OnClaimMegaRewardsResponse failed",
                "MegaRewardProgressId: " + data->MegaRewardProgressId);
        pellavo::Items counted;
        AddEntry(counted, ItemType::MinigameMegaRewardProgressToken, 1, data->MegaRewardProgressId);
        const std::int64_t held = GetFeature<MinigameTokenFeature>()->GetAmount(data->MegaTokenId);
        // The answer holds the new total, so the difference is deposited. It can be negative: 95
        // held and a new total of 65 give -30.
        AddEntry(counted, ItemType::MinigameToken, answer.Data().newtokencount() - held, data->MegaTokenId);
        GetService<InventoryBingoService>()->Deposit(counted);
        // Without a configuration only the popup is left out, as the deposit has already been
        // made.
        if (!MinigameConfig) return;
        // The completed tier counts from 1, so it is shifted to an index, clamped and shifted
        // back. With three tiers, 5 becomes 3.
        const int tier = _tiers->InTable(answer.Data().newtiercompleted() - 1) + 1;
        GetPopupService()->Show(
            GetControllerFactory()->Create<MinigameRewardPopupController>(MinigameRewardData{
                .AssetName = MinigameConfig->MegarewardPopupAssetName(), .Reward = reward, .Tier = tier}),
            {.AllowedStates = {StateId::Room, StateId::Lobby},
                .AllowedClosingByHotkey = false,
                .CloseOnBlockerClick = false,
                .WaitsWhileBusy = true,
                .Priority = 10});
    });
    GetFeature<TradeFeature>()->Claim<pellavo::SquareMinigameRewardClaimResponse>(request, settle);
}

}  // namespace Engine
