// Shows the prize at the end of a tier.
#pragma once

#include <memory>
#include <string>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class CardMinigameTierCompletePopupView;
class PendingReward;

struct CardMinigameTierComplete {
    std::string AssetName = "LanternRace";
    // The number of the tier that the player has completed, from 1.
    int Tier = 1;
    // Whether this is the last tier of its course.
    bool EndsCourse = false;
    std::shared_ptr<PendingReward> Reward;
};

class CardMinigameTierCompletePopupController final
    : public BasePopupController<CardMinigameTierCompletePopupView, const CardMinigameTierComplete> {
public:
    std::string DefaultAssetName() const override {
        return Data()->AssetName + (Data()->EndsCourse ? "_CourseCompletePopup" : "_RoundCompletePopup");
    }

private:
    void OnViewLoaded() override;
};

}  // namespace Engine
