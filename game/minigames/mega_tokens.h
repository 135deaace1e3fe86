// Mega tokens are won in a minigame and outlast it: enough of them are a reward of their own.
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

// Within the tier that he is on the way to.
struct MegaProgress {
    int TableTier = 0;
    std::int64_t DeltaRequired = 0;
    std::int64_t Delta = 0;
};

class MinigameMegaTokenDataController final : public BaseController<const MinigameBaseData> {
public:
    stage::Event<> OnMegaProgressUpdate;
    std::shared_ptr<const Engine::MinigameConfig> MinigameConfig;

    // With those of this run, which are still to be claimed.
    std::int64_t GetMegaTokenAmount() const;
    MegaProgress GetVisualMegaProgress() const;
    // Nothing where the catalogue knows no such package.
    const GameContentPackage* PrizeOf(const MegaProgress& progress) const;

    // Shows what the running game has brought.
    void AddVisualMegaTokens(std::int64_t amount);
    // Those were claimed, and count among what he owns.
    void ClearNewTokenAmount() { _newTokenAmount = 0; }
    void GameStarted() { _startedMegaClaiming = false; }

    // As he enters the room, for what an earlier run has left, and once in each run. What is refused comes again.
    void TryClaimMegaRewards();

private:
    void OnInitialize(ResultCallback operationComplete) override;
    void ClaimOne();

    std::optional<MegaTiers> _tiers;
    std::int64_t _newTokenAmount = 0;
    bool _startedMegaClaiming = false;
};

}  // namespace Engine
