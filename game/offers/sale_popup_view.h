// An offer that came by mail, as a popup of its own. What is bought inside waits until it is in front.
#pragma once

#include "game/offers/bulletin_popup.h"

namespace Engine {

class SalePopupView final : public BulletinPopupView {
public:
    // How often he may still buy it.
    void UpdateDisclaimer(int purchasesLeft, int popupId);

    int PopupId = 0;

private:
    stage::Ref<stage::Text> _disclaimerNum, _disclaimerText;

    STAGE_DESCRIBE(SalePopupView, (BulletinPopupView), _disclaimerNum, _disclaimerText)
};

class SalePopupController final : public BulletinPopupController<SalePopupView> {
    void OnViewLoaded() override;
};

}  // namespace Engine
