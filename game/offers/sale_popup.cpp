#include "game/offers/sale_popup_view.h"
#include "protocol/sharedMailboxMessage.pb.h"

namespace Engine {

REGISTER_SCREEN(SalePopupView, SalePopupController);

void SalePopupView::UpdateDisclaimer(int purchasesLeft, int popupId) {
    PopupId = popupId;
    if (!_disclaimerNum || !_disclaimerText) return;
    _disclaimerNum->SetText(std::to_string(purchasesLeft));
    _disclaimerText->SetText(purchasesLeft == 1 ? " purchase remaining!" : " purchases remaining!");
}

void SalePopupController::OnViewLoaded() {
    BulletinPopupController::OnViewLoaded();
    View()->UpdateDisclaimer(Data()->Record->purchaselimit() - Data()->purchaseCount, Id());
}

}  // namespace Engine
