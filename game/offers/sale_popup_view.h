// The popup of an offer from the inbox.
#pragma once

#include <optional>

#include "game/offers/bulletin_popup.h"

namespace Engine {

class SalePopupView final : public BulletinPopupView {
public:
    // Shows how many purchases are left. 0 or less means that there is no limit.
    void UpdateDisclaimer(int purchasesLeft, int popupId);

    int PopupId = 0;
    // A button that opens a website with gift cards. Only shown where gift cards are sold.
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
    // Seconds until the sale ends; nullopt if it has no end.
    std::optional<double> SecondsLeft() const;
    bool AreGiftCardsSold() const;
    void OnClickPvBucks();

    TimerPtr _end;
};

}  // namespace Engine
