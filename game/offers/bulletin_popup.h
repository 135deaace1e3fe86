// The popup of a bulletin: a letter from the server with news or an offer. The letter names the popup's template and
// fills its slots.
//
//     class FairPopupController final : public BulletinPopupController<FairPopupView> { … };
//
// A letter is deleted once the player has closed its popup or followed a button, unless it is a sale or the letter says
// that it must stay. If the popup closes only because the player leaves this part of the game, the letter is shown
// again later.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/view_context.h"
#include "framework/ui/widgets/currency_view.h"
#include "game/mail/mail_message.h"
#include "game/offers/context_fields.h"
#include "game/session/bingo_actions.h"

namespace Engine {

// Compares an offer with the shop, on the web only: shows how many coins or credits the shop sells for the same price.
struct DiscountPackageView {
    stage::Ref<stage::Object> DiscountLabel;
    // The offer's amount divided by the shop's amount. If this is 0, the shop's amount isn't shown.
    float BcDiscountRate = 0, CoinDiscountRate = 0;
    stage::Ref<RichTextCurrencyView> BcOriginText, CoinOriginText;
    // The shop's amounts are rounded down: coins to a multiple of CoinRound, credits above 100 to a multiple of
    // bcRound, and credits above 500 to a multiple of bcRound500toInf.
    int CoinRound = 50, bcRound = 5, bcRound500toInf = 10;

    STAGE_DESCRIBE(DiscountPackageView, (), DiscountLabel, BcDiscountRate, CoinDiscountRate, BcOriginText,
        CoinOriginText, CoinRound, bcRound, bcRound500toInf)
};

class BulletinPopupView : public ContextView<const MailMessage, PopupViewBase> {
    using Base = ContextView<const MailMessage, PopupViewBase>;

public:
    std::vector<stage::Ref<BingoActionButton>> ActionButtons;
    // What the letter sells or gives. Claimed items fly from here to their counters.
    std::vector<stage::Ref<PackageBaseContextField>> PackageViews;

    void InitDiscount();

private:
    // One comparison for each of the PackageViews, in the same order.
    std::vector<DiscountPackageView> _discountPackageViews;

    STAGE_DESCRIBE(BulletinPopupView, (Base), ActionButtons, PackageViews, _discountPackageViews)
};

// The logic that doesn't depend on the class of the view.
class BulletinPopupControllerBase : public PopupControllerBase {
protected:
    void OnViewLoaded() override;
    void OnPreClose() override;
    void PopupStateChanged() override;

private:
    // Null if no letter opened this popup.
    virtual const MailMessage* Message() const = 0;
    void MessageClaimed(const Result<>& answer);

    // Whether the player has pressed "Claim", but hasn't received the gift. The letter must stay then.
    bool _awaitsGift = false;
    // Whether the player has closed the popup, followed a button, or claimed the gift.
    bool _isRead = false;
};

template <class TView>
class BulletinPopupController
    : public BaseViewController<TView, const MailMessage, const MailMessage, BulletinPopupControllerBase> {
    const MailMessage* Message() const final { return this->Data(); }
};

class PlainBulletinPopupController final : public BulletinPopupController<BulletinPopupView> {};

}  // namespace Engine
