// Luggage labels: the minigame tokens of a saga's rooms. No minigame belongs to them. Instead, the player gets a reward
// for enough labels, and then collects labels for the next tier.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "game/inventory/pending_reward.h"
#include "game/minigames/minigame_data.h"

namespace Engine {

struct SagaSquareMiniGameData {
    std::string MinigameId;
    std::string TokenId;
    // The id of the reward. The inventory counts the claimed tiers under this id.
    std::string ProgressId;
    std::vector<MegaRewardPackage> TiersTable;
    // The name of the SagaSquareMiniGameConfig.
    std::string Bundle;
};

// How many luggage labels the player has collected since the previous tier, and how many the next tier needs.
struct SagaMinigameProgress {
    std::int64_t Amount = 0;
    std::int64_t Total = 0;
    // Counted from 1.
    int Tier = 1;

    bool operator==(const SagaMinigameProgress&) const = default;
};

class SagaSquareMiniGameFeature final : public BaseFeature {
public:
    // Returns the luggage labels of a saga's room, or null if it has none. Don't call this for other rooms: it would
    // return the tokens of their minigame. The pointer stays valid.
    const SagaSquareMiniGameData* TryGetSquareMiniGame(int roomId);

    // How many luggage labels the player has, including those of the current round.
    std::int64_t GetTokenTotalAmount(const SagaSquareMiniGameData& data) const;
    // Return the player's progress towards a tier. The `Min` function looks at the first tier that isn't claimed yet,
    // the `Max` function at the first tier that isn't reached yet.
    SagaMinigameProgress GetRewardMinProgress(const SagaSquareMiniGameData& data) const;
    SagaMinigameProgress GetRewardMaxProgress(const SagaSquareMiniGameData& data) const;
    bool IsRewardAchieved(const SagaSquareMiniGameData& data) const;
    // Return the reward of a tier, or null if the catalogue doesn't have it. The `Min` function looks at the first tier
    // that isn't claimed yet, the `Max` function at the first tier that isn't reached yet.
    const GameContentPackage* GetMinMegaReward(const SagaSquareMiniGameData& data) const;
    const GameContentPackage* GetMaxMegaReward(const SagaSquareMiniGameData& data) const;
    // The rewards of all tiers that can be claimed now. When all tiers are claimed, the last one can be reached again.
    std::vector<const GameContentPackage*> GetUnClaimedRewards(const SagaSquareMiniGameData& data) const;

    // Called after each round. In a saga, offers the rewards that can be claimed.
    void HandleEndGameSummary(const ResultCallback& onComplete);
    // Claims the reward of the lowest tier that can be claimed. Calls back with null if the claim failed.
    void Claim(const SagaSquareMiniGameData& data, RewardCallback onComplete);

private:
    // NextTier and TierToFill return an index of TiersTable.
    std::size_t NextTier(const SagaSquareMiniGameData& data) const;
    std::size_t TierToFill(const SagaSquareMiniGameData& data) const;
    SagaMinigameProgress ProgressOf(const SagaSquareMiniGameData& data, std::size_t tier) const;

    std::map<std::string, SagaSquareMiniGameData> _miniGameData;
};

}  // namespace Engine
