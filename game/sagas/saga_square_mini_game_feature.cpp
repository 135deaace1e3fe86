/*
 * Turns the number of labels that the player has and the number of claimed tiers into progress,
 * rewards and claims. The catalogue's row for a room is read once and kept in _miniGameData;
 * progress and rewards are computed from that entry and the current counts on each call. After a
 * round in a saga, the claim popup is offered if a tier is reached. A claim then books the
 * server's answer in the inventory, where the next computation finds it.
 */
#include "game/sagas/saga_square_mini_game_feature.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "framework/logs/debugger.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/package.h"
#include "game/catalogue/room.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/trade_feature.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/minigames/tokens/token_items.h"
#include "game/round/end_game_summary_feature.h"
#include "game/sagas/labels/label_popups.h"
#include "game/sagas/saga_feature.h"
#include "protocol/cmdDataSquareMinigameRewardClaim.pb.h"

namespace Engine {

const SagaSquareMiniGameData* SagaSquareMiniGameFeature::TryGetSquareMiniGame(int roomId) {
    const auto* const row = GetFeature<SquareMinigameFeature>()->TryGetMinigameByRoomId(roomId);
    if (!row) return nullptr;
    // Entries are keyed by the minigame's id, so rooms that share a minigame share one entry. A
    // map never moves its entries, which keeps the returned pointers valid.
    const auto [entry, isNew] = _miniGameData.try_emplace(row->id());
    SagaSquareMiniGameData& data = entry->second;
    if (!isNew) return &data;
    data.MinigameId = row->id();
    data.Bundle = row->bundle();
    // Without rewards, the entry stays in the map with an empty TiersTable, and later calls return
    // it without logging again. Hence the checks for an empty table below.
    if (row->rewards().empty()) {
        Debugger::LogError("[Saga][SquareMiniGame] TryGetReward, _squareMiniGame.Rewards.Count == 0", row->hri());
        return &data;
    }
    const auto& reward = row->rewards()[0];
    data.TokenId = reward.price().token();
    data.ProgressId = reward.id();
    const auto& packages = GetFeature<GameContentFeature>()->GetGameContentModel().Packages;
    // The tiers keep the order of the catalogue. The methods below rely on it being ascending by
    // AmountRequired, which is a total and not the difference from the tier before.
    for (const auto& tier : reward.packages())
        data.TiersTable.push_back({tier.amountrequired(), packages.Find(tier.package())});
    return &data;
}

std::int64_t SagaSquareMiniGameFeature::GetTokenTotalAmount(const SagaSquareMiniGameData& data) const {
    return GetFeature<SquareMinigameFeature>()->GetTokenTotalAmount(data.TokenId);
}

// The number of claimed tiers is also the index of the first unclaimed one. With 3 tiers and 1
// claimed, this is 1; with all 3 claimed, it stays at 2, the last. TiersTable must not be empty,
// since size() - 1 would wrap around.
std::size_t SagaSquareMiniGameFeature::NextTier(const SagaSquareMiniGameData& data) const {
    const auto claimed = GetFeature<MinigameMegaRewardProgressFeature>()->GetAmount(data.ProgressId);
    return std::min(static_cast<std::size_t>(claimed), data.TiersTable.size() - 1);
}

// Passes each tier that the labels cover, but stops at the last. With tiers at 10, 30 and 60, none
// claimed and 35 labels, it passes 10 and 30 and returns index 2.
std::size_t SagaSquareMiniGameFeature::TierToFill(const SagaSquareMiniGameData& data) const {
    const std::int64_t tokens = GetTokenTotalAmount(data);
    std::size_t tier = NextTier(data);
    while (tier + 1 < data.TiersTable.size() && tokens >= data.TiersTable[tier].AmountRequired) ++tier;
    return tier;
}

// For the same tiers and 35 labels, index 1 gives 25 of 20 as tier 2, and index 2 gives 5 of 30 as
// tier 3. Amount exceeds Total if the labels reach beyond the tier.
SagaMinigameProgress SagaSquareMiniGameFeature::ProgressOf(const SagaSquareMiniGameData& data, std::size_t tier) const {
    const std::int64_t before = tier > 0 ? data.TiersTable[tier - 1].AmountRequired : 0;
    return {.Amount = GetTokenTotalAmount(data) - before,
        .Total = data.TiersTable[tier].AmountRequired - before,
        .Tier = static_cast<int>(tier) + 1};
}

SagaMinigameProgress SagaSquareMiniGameFeature::GetRewardMinProgress(const SagaSquareMiniGameData& data) const {
    return data.TiersTable.empty() ? SagaMinigameProgress() : ProgressOf(data, NextTier(data));
}

SagaMinigameProgress SagaSquareMiniGameFeature::GetRewardMaxProgress(const SagaSquareMiniGameData& data) const {
    return data.TiersTable.empty() ? SagaMinigameProgress() : ProgressOf(data, TierToFill(data));
}

bool SagaSquareMiniGameFeature::IsRewardAchieved(const SagaSquareMiniGameData& data) const {
    const SagaMinigameProgress progress = GetRewardMinProgress(data);
    // Without tiers, the progress is 0 of 0, which would pass the comparison as reached.
    return !data.TiersTable.empty() && progress.Amount >= progress.Total;
}

const GameContentPackage* SagaSquareMiniGameFeature::GetMinMegaReward(const SagaSquareMiniGameData& data) const {
    return data.TiersTable.empty() ? nullptr : data.TiersTable[NextTier(data)].MegaPackage;
}

const GameContentPackage* SagaSquareMiniGameFeature::GetMaxMegaReward(const SagaSquareMiniGameData& data) const {
    return data.TiersTable.empty() ? nullptr : data.TiersTable[TierToFill(data)].MegaPackage;
}

std::vector<const GameContentPackage*> SagaSquareMiniGameFeature::GetUnClaimedRewards(
    const SagaSquareMiniGameData& data) const {
    std::vector<const GameContentPackage*> packages;
    if (!IsRewardAchieved(data)) return packages;
    const std::int64_t tokens = GetTokenTotalAmount(data);
    for (std::size_t tier = NextTier(data); tier < data.TiersTable.size(); ++tier)
        if (tokens >= data.TiersTable[tier].AmountRequired) packages.push_back(data.TiersTable[tier].MegaPackage);
    return packages;
}

void SagaSquareMiniGameFeature::HandleEndGameSummary(const ResultCallback& onComplete) {
    const GameContentRoom* const room = GetFeature<EndGameSummaryFeature>()->Data().Room;
    const auto* const labels = room && room->IsSagaRoom ? TryGetSquareMiniGame(room->Id) : nullptr;
    if (labels && GetFeature<SagaFeature>()->IsSaga() && !GetUnClaimedRewards(*labels).empty())
        GetFeature<SquareMinigameFeature>()->LoadConfig(
            labels->Bundle, WhileAlive([this, labels](const Result<MinigameConfig>& config) {
                const auto* const looks =
                    config.HasData() ? dynamic_cast<const SagaSquareMiniGameConfig*>(&config.Data()) : nullptr;
                // If the config can't be loaded or has another type, no popup is shown, and the
                // reward stays unclaimed.
                if (!looks) return;
                const auto popup = Create<SagaMinigameClaimPopupController>(*labels);
                popup->SetDefaultAssetName(looks->ClaimPopupView());
                GetPopupService()->Show(popup, PopupOptions{.WaitsWhileBusy = true});
            }));
    onComplete({});
}

// The request names the reward but no tier. `data` is captured by reference, so it must live until
// the answer arrives, as the entries of _miniGameData do.
void SagaSquareMiniGameFeature::Claim(const SagaSquareMiniGameData& data, RewardCallback onComplete) {
    pellavo::SquareMinigameRewardClaimRequest request;
    request.set_squareminigame(data.MinigameId);
    request.set_reward(data.ProgressId);
    GetFeature<TradeFeature>()->Claim<pellavo::SquareMinigameRewardClaimResponse>(
        request, InAnyCase([this, data, onComplete = std::move(onComplete)](const auto& answer, const auto& reward) {
            if (reward) {
                pellavo::Items counted;
                AddEntry(counted, ItemType::MinigameMegaRewardProgressToken, 1, data.ProgressId);
                // The server sends the new total, but the difference is deposited: with 35 held
                // and 5 left, -30.
                const std::int64_t held = GetFeature<MinigameTokenFeature>()->GetAmount(data.TokenId);
                AddEntry(counted, ItemType::MinigameToken, answer.Data().newtokencount() - held, data.TokenId);
                GetService<InventoryBingoService>()->Deposit(counted);
            }
            onComplete(reward);
        }));
}

}  // namespace Engine
