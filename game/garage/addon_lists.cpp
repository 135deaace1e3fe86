/*
 * Fills the two lists of parts and the bulletin about exchanged parts. Both lists take buttons
 * that somebody else has made, move them into their own container and close themselves when one is
 * pressed. What a press means for the car is decided by the maker of the button, through a
 * subscription of its own.
 */
#include "game/garage/addon_lists.h"

#include "game/garage/car_cosmetics_view.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/player/user_state_feature.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace Engine {

REGISTER_SCREEN(CarAddonSelectPopupView, CarAddonSelectPopupController);
STAGE_REGISTER(FloatingAddonSelectorView);
REGISTER_SCREEN(CarPartsConvertBulletinSubview, CarPartsConvertBulletinSubviewController);

namespace {

void PutInto(const stage::Ref<stage::RectTransform>& list, CarAddonButtonView& button) {
    button.GetObject().SetParent(&list->GetObject(), stage::Reparent::KeepLocal);
}

}  // namespace

void CarAddonSelectPopupView::AddAddonButton(CarAddonButtonView& button) {
    PutInto(_addonsContainer, button);
    _choices += button._button->OnClick.Subscribe([this] { Close(); });
}

void FloatingAddonSelectorView::Init(
    stage::RectTransform& container, const stage::RectTransform& target, std::function<void()> onClose) {
    GetObject().SetParent(&container.GetObject(), stage::Reparent::KeepLocal);
    // Init must run before AddAddonButton, which hands the stored function to each new button.
    _onClose = std::move(onClose);
    _clicks += _closeBtn->OnClick.Subscribe(_onClose);
    // The pointer is placed after the list has moved into its container, because KeepLocal keeps
    // local values and the move can shift the list on the screen.
    _pointer->SetPosition(target.Position());
}

void FloatingAddonSelectorView::AddAddonButton(CarAddonButtonView& button) {
    PutInto(_addonsContainer, button);
    _clicks += button._button->OnClick.Subscribe(_onClose);
}

void CarPartsConvertBulletinSubview::Init(int carParts, std::int64_t carBucks) {
    _carPartsText->SetText(_textPrefix + std::to_string(carParts));
    _carBucksText->SetText(_textPrefix + std::to_string(carBucks));
    // This closes the popup around the bulletin, not just the subview.
    _close = _closeButton->OnClick.Subscribe([this] { _bulletinPopup->Close(); });
}

void CarPartsConvertBulletinSubviewController::OnViewLoaded() {
    View()->Init(GetFeature<UserStateFeature>()->UserStateBefore().legacyavataritemscount(),
        GetService<InventoryBingoService>()->GetAmount(ItemType::Gems)->GetAmount());
}

}  // namespace Engine
