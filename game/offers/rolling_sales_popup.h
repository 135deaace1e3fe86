// The parcel train at its platform. Only the first wagon is open; once it is empty, the others move up.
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

    // The player sees it: neither parcel nor stamp card lies over it.
    bool IsInFront();
    // After every change: the train moves up when its first wagon is empty.
    void Refresh();
    stage::Routine MoveUp();
    void Load();
    void LeaveIfOver();

    // Somebody unpacks, or the wagons roll.
    bool _isBusy = false;
    bool _isLeaving = false;
};

}  // namespace Engine
