/*
 * Holds the views of the room's small popups and the logic of their buttons, together with the
 * button for the collection. The popups for leaving and for information have plain views, and
 * their controllers subscribe to the buttons. The popup for reimbursement handles its clicks in
 * the view itself. Leaving goes in a fixed order: lock the buttons, close the popup, and only
 * after a successful close run the callback or leave the room.
 */
#include "game/room/hud/room_popups.h"

#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/catalogue/room.h"
#include "game/collections/collectible_item_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/room/hud/collection_icon_view.h"
#include "game/round/room_feature.h"

namespace Engine {

class LeaveRoomConfirmationPopupView final : public BasePopupView<> {
public:
    stage::Ref<ExtendedButton> _continueButton, _leaveButton;
    STAGE_DESCRIBE(LeaveRoomConfirmationPopupView, (BasePopupView<>), _continueButton, _leaveButton)
};
REGISTER_SCREEN(LeaveRoomConfirmationPopupView, LeaveRoomConfirmationPopupController);

class RoomInfoPopupView final : public BasePopupView<> {
public:
    stage::Ref<stage::Button> _okButton;
    STAGE_DESCRIBE(RoomInfoPopupView, (BasePopupView<>), _okButton)
};
REGISTER_SCREEN(RoomInfoPopupView, RoomInfoPopupController);

// Gives the player items to make up for a fault of the game. Both buttons collect the items, and the popup closes when
// the items have reached their counters. Currently, no code opens this popup.
class ReimbursementPopupView final : public BasePopupView<> {
public:
    const stage::Ref<PackageView>& GetPackageView() const { return _packageView; }

    void OnWake() override {
        for (const auto& button : {_collectButton, _closeButton})
            if (button) _clicks += button->OnClick.Subscribe([this] { Collect(); });
    }

private:
    void Collect() {
        // End the subscriptions to both buttons first, so that further clicks can't start the
        // animation again.
        _clicks.End();
        // The animation may finish after the popup has gone, so the callback holds a reference
        // that it can check instead of relying on `this`.
        const auto close = [self = stage::Ref<ReimbursementPopupView>(this)] {
            if (self && !self->IsViewDestroyed()) self->Close();
        };
        if (_packageView) _packageView->StartCurrencyAnimation({.OnComplete = close});
        else close();
    }

    stage::Ref<PackageView> _packageView;
    stage::Ref<stage::Button> _collectButton, _closeButton;
    stage::Subscriptions _clicks;
    STAGE_DESCRIBE(ReimbursementPopupView, (BasePopupView<>), _packageView, _collectButton, _closeButton)
};
STAGE_REGISTER(ReimbursementPopupView);

class JackpotView final : public BaseView<> {
public:
    void SetProgress(int progress) {
        if (_progressText) _progressText->SetText(std::to_string(progress));
    }

private:
    stage::Ref<stage::Text> _progressText;
    STAGE_DESCRIBE(JackpotView, (BaseView<>), _progressText)
};
STAGE_REGISTER(JackpotView);

void LeaveRoomConfirmationPopupController::OnViewLoaded() {
    Keep(View()->_continueButton->OnClick.Subscribe([this] {
        // Lock both buttons, so that the player can't press the one for leaving while the popup
        // closes.
        SetButtonsInteractable(false);
        View()->Close();
    }));
    Keep(View()->_leaveButton->OnClick.Subscribe([this] { Leave(); }));
    // Close the popup when another screen opens, for example because the round has ended.
    Keep(GetService<ClientFSM>()->OnStateChange.Subscribe([this](const FSMState&) { View()->Close(); }));
}

void LeaveRoomConfirmationPopupController::SetButtonsInteractable(bool interactable) {
    View()->_continueButton->SetInteractable(interactable);
    View()->_leaveButton->SetInteractable(interactable);
}

void LeaveRoomConfirmationPopupController::Leave() {
    SetButtonsInteractable(false);
    // The result of closing decides what happens next. The room's feature is fetched now, so the
    // callback doesn't have to ask for it after the popup has closed.
    GetPopupService()->Close(Id(), PopupCloseCommand::Close, false,
        InAnyCase([this, room = GetFeature<RoomFeature>()](const Result<>& closed) {
            // The popup is still needed if it couldn't close, so the player can press the buttons
            // again. The view may be gone by now.
            if (closed.Failed()) {
                if (View()) SetButtonsInteractable(true);
            } else if (_confirmCallback) {
                // The callback replaces LeaveRoom. Whoever sets it must make the player leave, if
                // that is wanted.
                _confirmCallback();
            } else {
                room->LeaveRoom();
            }
        }));
}

void RoomInfoPopupController::OnViewLoaded() {
    Keep(View()->_okButton->OnClick.Subscribe([this] { View()->Close(); }));
}

STAGE_REGISTER(RoomCollectionProgressIconView);

void RoomCollectionProgressIconController::OnViewLoaded() {
    ShowProgress();
    Keep(View()->PuzzleButton()->OnClick.Subscribe([this] {
        if (_onShowCollectionPopup) _onShowCollectionPopup();
    }));
    // The handler ignores which item has changed and works out the progress of the current room's
    // collection again.
    Keep(GetService<InventoryBingoService>()->Subscribe(
        ItemType::Collectible, [this](const IItemAmountFeature&) { ShowProgress(); }));
}

void RoomCollectionProgressIconController::ShowProgress() {
    const RoomData& room = *GetFeature<RoomFeature>()->Data();
    // Without a continent room, the id 0 is used, so the view is still updated.
    const int collection = room.GcContinentRoom ? room.GcContinentRoom->CollectionId : 0;
    View()->Show(GetFeature<CollectibleItemFeature>()->GetCurrentTier(collection), !room.IsSaga);
}

}  // namespace Engine

namespace stage {

STAGE_COMPILE(Engine::RoomCollectionProgressIconView);

}  // namespace stage
