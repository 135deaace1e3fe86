// Labels for the trunk: the tokens of a saga's rooms. Nothing is played for them; enough of them are a reward, tier
// after tier.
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
    // Also counts the tiers that were claimed.
    std::string ProgressId;
    std::vector<MegaRewardPackage> TiersTable;
    // The file with its popups and pictures is called like this.
    std::string Bundle;
};

// On the way to a tier, counted from the one before.
struct SagaMinigameProgress {
    std::int64_t Amount = 0;
    std::int64_t Total = 0;
    // From 1.
    int Tier = 1;

    bool operator==(const SagaMinigameProgress&) const = default;
};

class SagaSquareMiniGameFeature final : public BaseFeature {
public:
    // Nothing for a room without labels. It stays where it is.
    const SagaSquareMiniGameData* TryGetSquareMiniGame(int roomId);

    // With those of the round that runs.
    std::int64_t GetTokenTotalAmount(const SagaSquareMiniGameData& data) const;
    // To the next tier that can be claimed, and to the one that the tokens fill now.
    SagaMinigameProgress GetRewardMinProgress(const SagaSquareMiniGameData& data) const;
    SagaMinigameProgress GetRewardMaxProgress(const SagaSquareMiniGameData& data) const;
    bool IsRewardAchieved(const SagaSquareMiniGameData& data) const;
    // What those bring. Nothing where the catalogue knows no such package.
    const GameContentPackage* GetMinMegaReward(const SagaSquareMiniGameData& data) const;
    const GameContentPackage* GetMaxMegaReward(const SagaSquareMiniGameData& data) const;
    // Of every tier that was reached. When all were claimed, the last one comes again.
    std::vector<const GameContentPackage*> GetUnClaimedRewards(const SagaSquareMiniGameData& data) const;

    // After a round in a saga: what was reached can be claimed.
    void HandleEndGameSummary(const ResultCallback& onComplete);
    // One tier. Without a reward it was refused or lost.
    void Claim(const SagaSquareMiniGameData& data, RewardCallback onComplete);

private:
    // From 0, within the table.
    std::size_t NextTier(const SagaSquareMiniGameData& data) const;
    std::size_t TierToFill(const SagaSquareMiniGameData& data) const;
    SagaMinigameProgress ProgressOf(const SagaSquareMiniGameData& data, std::size_t tier) const;

    std::map<std::string, SagaSquareMiniGameData> _miniGameData;
};

}  // namespace Engine
