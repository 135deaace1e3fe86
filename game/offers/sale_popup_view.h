// An offer that came by mail, as a popup of its own. What is bought inside waits until it is in front.
#pragma once

#include <optional>

#include "game/offers/bulletin_popup.h"

namespace Engine {

class SalePopupView final : public BulletinPopupView {
public:
    // How often he may still buy it.
    void UpdateDisclaimer(int purchasesLeft, int popupId);

    int PopupId = 0;
    // Gift cards are sold on the web, where there is a shop for them.
    stage::Ref<stage::Object> PvBucksContainer;
    stage::Ref<stage::Button> PvBucksButton;
    std::string PvBucksLink;

private:
    stage::Ref<stage::Object> _disclaimerContainer;
    stage::Ref<stage::Text> _disclaimerNum, _disclaimerText;

    STAGE_DESCRIBE(SalePopupView, (BulletinPopupView), PvBucksContainer, PvBucksButton, PvBucksLink,
        _disclaimerContainer, _disclaimerNum, _disclaimerText)
};

class SalePopupController final : public BulletinPopupController<SalePopupView> {
    void OnPreLoadAssets(ResultCallback onComplete) override;
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    // Until its end, if it has one.
    std::optional<double> SecondsLeft() const;
    bool AreGiftCardsSold() const;
    void OnClickPvBucks();

    TimerPtr _end;
};

}  // namespace Engine
