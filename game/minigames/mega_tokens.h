// Mega tokens, which are won in a minigame and kept after it. Enough of them earn a separate reward.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "framework/engine.h"
#include "framework/ui/controller.h"
#include "game/minigames/mega_tiers.h"
#include "game/minigames/minigame_config.h"
#include "game/minigames/minigame_data.h"

namespace Engine {

// The progress within the tier that the player is working towards.
struct MegaProgress {
    int TableTier = 0;
    std::int64_t DeltaRequired = 0;
    std::int64_t Delta = 0;
};

class MinigameMegaTokenDataController final : public BaseController<const MinigameBaseData> {
public:
    stage::Event<> OnMegaProgressUpdate;
    std::shared_ptr<const Engine::MinigameConfig> MinigameConfig;

    // Returns how many mega tokens the player has. Includes those of the current run, which are yet to be claimed.
    std::int64_t GetMegaTokenAmount() const;
    MegaProgress GetVisualMegaProgress() const;
    // Returns the prize of the tier that `progress` leads to. Null if the catalogue doesn't have the package.
    const GameContentPackage* PrizeOf(const MegaProgress& progress) const;

    // Adds mega tokens that the player has just won to the progress that is shown.
    void AddVisualMegaTokens(std::int64_t amount);
    // Call this when the tokens of the run have been claimed, and are part of the player's balance.
    void ClearNewTokenAmount() { _newTokenAmount = 0; }
    void GameStarted() { _startedMegaClaiming = false; }

    // Claims the mega rewards that are due. Call this after each run, and when the player enters the room, because an
    // earlier run may have left some. Further calls do nothing until the next run. If the server refuses a claim, it is
    // repeated after the next run.
    void TryClaimMegaRewards();

private:
    void OnInitialize(ResultCallback operationComplete) override;
    void ClaimOne();

    std::optional<MegaTiers> _tiers;
    std::int64_t _newTokenAmount = 0;
    bool _startedMegaClaiming = false;
};

}  // namespace Engine
