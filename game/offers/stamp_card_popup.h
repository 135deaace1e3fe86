// The hall's card, with its stamps and what the last one opens.
#pragma once

#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class StampCardMainPopupView;

// One line of places: those that had a stamp, those that get one now, and after how many others the first of these
// falls.
struct StampLine {
    int Places = 0, Stamped = 0, JustStamped = 0, InitialDelay = 0;
    bool operator==(const StampLine&) const = default;
};
// Two lines, the upper one longer. On a full card all fall anew.
std::vector<StampLine> SplitStamps(int required, int stamped, int justStamped);

class StampCardMainPopupController final : public BasePopupController<StampCardMainPopupView> {
public:
    // `letterId`: of the letter that pays a full card.
    void Init(int stamped, int justStamped, std::string letterId);
    std::string DefaultAssetName() const override { return "HallStampCardPopup"; }

private:
    void OnViewLoaded() override;
    void OnPreClose() override;
    void ShowStamps();

    int _stamped = 0, _justStamped = 0;
    // Empty once it was asked for.
    std::string _letterId;
};

}  // namespace Engine
