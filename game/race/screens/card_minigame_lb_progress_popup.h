// Shows the lantern cup: the leaderboard, and what each place earns. The player's lanterns are burnt as soon as the
// popup opens.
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

    // The prizes that the lanterns have won. The player gets them by pressing the button, or when the popup closes.
    std::vector<std::shared_ptr<PendingReward>> _won;
};

}  // namespace Engine
