// The cup: who has lit the most lanterns, and what that earns. The player's own burn as soon as he looks.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/race/card_minigame_model.h"

namespace pellavo {
class TournamentLeaderboardSliceResponse;
}

namespace Engine {

class CardMinigameLbProgressPopupView;
class PendingReward;

class CardMinigameLbProgressPopupController final
    : public BasePopupController<CardMinigameLbProgressPopupView, CardMinigameModel> {
public:
    std::string ConfigAssetName() const override { return Data()->Config->AssetName + "_LbProgressPopup"; }
    std::string DefaultAssetName() const override { return "LanternCup_LbProgressPopup"; }

private:
    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    void ShowPlayers(const pellavo::TournamentLeaderboardSliceResponse& slice);
    void ShowPrizes();
    void Claim();
    void ShowWon();
    void Collect();

    // His as soon as he claims it, or closes the cup.
    std::vector<std::shared_ptr<PendingReward>> _won;
};

}  // namespace Engine
