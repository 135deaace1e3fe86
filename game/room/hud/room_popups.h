// Small popups of a room, and the button with the progress of its collection.
#pragma once

#include <functional>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class LeaveRoomConfirmationPopupView;
class RoomCollectionProgressIconView;
class RoomInfoPopupView;

// Asks whether the player wants to leave in the middle of a round.
class LeaveRoomConfirmationPopupController final : public BasePopupController<LeaveRoomConfirmationPopupView> {
public:
    // Sets what happens when the player has confirmed and the popup has closed. By default, the player leaves the room.
    void SetConfirmCallback(std::function<void()> confirm) { _confirmCallback = std::move(confirm); }

private:
    void OnViewLoaded() override;
    void Leave();
    void SetButtonsInteractable(bool interactable);

    std::function<void()> _confirmCallback;
};

// Explains what is special about the room. All its content is in the template.
class RoomInfoPopupController final : public BasePopupController<RoomInfoPopupView> {
    void OnViewLoaded() override;
};

class RoomCollectionProgressIconController final : public BaseViewController<RoomCollectionProgressIconView> {
public:
    // Sets the function that runs when the button is pressed.
    void SetOnShowCollectionPopup(std::function<void()> show) { _onShowCollectionPopup = std::move(show); }

private:
    void OnViewLoaded() override;
    void ShowProgress();

    std::function<void()> _onShowCollectionPopup;
};

}  // namespace Engine
