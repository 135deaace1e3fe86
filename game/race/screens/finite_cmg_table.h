// Shows the lantern pier: a lamp for each stop, and at the end the lighthouse with the bonus. The player's lanterns are
// burnt as soon as the popup opens.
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

    // The id of the popup with the bonus, which is in front of this one and closes with it.
    int _summary = 0;
};

}  // namespace Engine
