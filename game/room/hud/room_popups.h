// Small popups of a room, and how far its collection is.
#pragma once

#include <functional>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class LeaveRoomConfirmationPopupView;
class RoomCollectionProgressIconView;
class RoomInfoPopupView;

// Leave in the middle of a round?
class LeaveRoomConfirmationPopupController final : public BasePopupController<LeaveRoomConfirmationPopupView> {
public:
    // What happens in place of leaving the room, once the popup has closed.
    void SetConfirmCallback(std::function<void()> confirm) { _confirmCallback = std::move(confirm); }

private:
    void OnViewLoaded() override;
    void Leave();
    void SetButtonsInteractable(bool interactable);

    std::function<void()> _confirmCallback;
};

// What is special about the room. Its template says all.
class RoomInfoPopupController final : public BasePopupController<RoomInfoPopupView> {
    void OnViewLoaded() override;
};

class RoomCollectionProgressIconController final : public BaseViewController<RoomCollectionProgressIconView> {
public:
    // When it is pressed.
    void SetOnShowCollectionPopup(std::function<void()> show) { _onShowCollectionPopup = std::move(show); }

private:
    void OnViewLoaded() override;
    void ShowProgress();

    std::function<void()> _onShowCollectionPopup;
};

}  // namespace Engine
