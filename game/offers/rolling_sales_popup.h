// The popup of the parcel train. When the player has taken the offer on the first wagon, the other wagons move up.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "stage/motion/routine.h"

namespace Engine {

class RollingSalesItemView;
class RollingSalesPopupView;

class RollingSalesPopupController final : public BasePopupController<RollingSalesPopupView> {
public:
    std::string DefaultAssetName() const override { return "ParcelTrainPopup"; }

private:
    void OnViewLoaded() override;
    void Open(RollingSalesItemView& wagon);
    void OnTaken();

    // Whether no other popup, such as a parcel or the stamp card, covers this one.
    bool IsInFront();
    // Updates the wagons after a change. Moves the train up if the offer on the first wagon is gone.
    void Refresh();
    stage::Routine MoveUp();
    void Load();
    void LeaveIfOver();

    // Whether the player is claiming an offer, or the wagons are moving.
    bool _isBusy = false;
    bool _isLeaving = false;
};

}  // namespace Engine
