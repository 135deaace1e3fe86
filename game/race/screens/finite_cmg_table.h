// The pier at night: a lamp for each stop, and at its end the lighthouse with the bonus. Lanterns burn as soon as the
// player looks.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/race/card_minigame_model.h"

namespace Engine {

class FiniteCMGTableView;
class FiniteCmgTableBarView;
class PendingReward;
struct CardMinigameClaim;

class FiniteCmgTableController final : public BasePopupController<FiniteCMGTableView, CardMinigameModel> {
public:
    std::string ConfigAssetName() const override { return Data()->Config->AssetName + "_FCMG_Table"; }
    std::string DefaultAssetName() const override { return "LanternPier_FCMG_Table"; }

private:
    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    void PopupStateChanged() override;
    void ShowBars();
    void Claim();
    void LightLamps(const std::shared_ptr<CardMinigameClaim>& claim);
    void End(const std::shared_ptr<CardMinigameClaim>& claim);
    void ShowBonus(const CardMinigameClaim& claim);

    // Lies in front of it, and goes with it.
    int _summary = 0;
};

}  // namespace Engine
