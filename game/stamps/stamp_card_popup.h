// Shows the stamp card, and the reward that comes with its last stamp.
#pragma once

#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class StampCardMainPopupView;

// One line of the card: how many places it has, how many of them already had a stamp, and how many get one now.
// `InitialDelay` says how long the first new stamp waits before it falls, as a multiple of the time between two stamps.
struct StampLine {
    int Places = 0, Stamped = 0, JustStamped = 0, InitialDelay = 0;
    bool operator==(const StampLine&) const = default;
};
// Divides the places for stamps between the two lines of the card. The upper line has more of them. If the card is
// full, all of its stamps count as new, so that the animation shows them all.
std::vector<StampLine> SplitStamps(int required, int stamped, int justStamped);

class StampCardMainPopupController final : public BasePopupController<StampCardMainPopupView> {
public:
    // `letterId`: the letter with the reward of a full card; empty if the card isn't full.
    void Init(int stamped, int justStamped, std::string letterId);
    std::string DefaultAssetName() const override { return "HallStampCardPopup"; }

private:
    void OnViewLoaded() override;
    void OnPreClose() override;
    void ShowStamps();

    int _stamped = 0, _justStamped = 0;
    // The letter with the reward of a full card. Empty if the card isn't full, and once the reward has been requested.
    std::string _letterId;
};

}  // namespace Engine
