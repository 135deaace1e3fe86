// News that the server describes: the letter names a template, and says what stands in its slots.
//
//     class FairPopupController final : public BulletinPopupController<FairPopupView> { … };
//
// Whoever has followed a button is done with it. A letter that he has closed is thrown away, unless it may not be. One
// that goes with the place that he leaves comes again.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/view_context.h"
#include "framework/ui/widgets/currency_view.h"
#include "game/inbox/mail_message.h"
#include "game/session/bingo_actions.h"
#include "game/shop/context_fields.h"

namespace Engine {

// What the same would cost elsewhere: how many coins or credits stood there before the price fell. Only on the web.
struct DiscountPackageView {
    stage::Ref<stage::Object> DiscountLabel;
    // What there is, divided by what there was. 0 shows nothing.
    float BcDiscountRate = 0, CoinDiscountRate = 0;
    stage::Ref<RichTextCurrencyView> BcOriginText, CoinOriginText;
    // Rounded down to these: coins, credits above 100, credits above 500.
    int CoinRound = 50, bcRound = 5, bcRound500toInf = 10;

    STAGE_DESCRIBE(DiscountPackageView, (), DiscountLabel, BcDiscountRate, CoinDiscountRate, BcOriginText,
        CoinOriginText, CoinRound, bcRound, bcRound500toInf)
};

class BulletinPopupView : public ContextView<const MailMessage, PopupViewBase> {
    using Base = ContextView<const MailMessage, PopupViewBase>;

public:
    std::vector<stage::Ref<BingoActionButton>> ActionButtons;
    // What can be bought, or claimed: then it flies from here.
    std::vector<stage::Ref<PackageBaseContextField>> PackageViews;

    void InitDiscount();

private:
    // One for each of the packages.
    std::vector<DiscountPackageView> _discountPackageViews;

    STAGE_DESCRIBE(BulletinPopupView, (Base), ActionButtons, PackageViews, _discountPackageViews)
};

// What they all do, whatever class their view has.
class BulletinPopupControllerBase : public PopupControllerBase {
protected:
    void OnViewLoaded() override;
    void OnPreClose() override;
    void PopupStateChanged() override;

private:
    // Nothing for a popup that no letter opened.
    virtual const MailMessage* Message() const = 0;
    void MessageClaimed(const Result<>& answer);

    // He has claimed it, and the server has not granted it yet, or refuses.
    bool _awaitsPresent = false;
    // He has closed it himself, or done what it is for.
    bool _isRead = false;
};

template <class TView>
class BulletinPopupController
    : public BaseViewController<TView, const MailMessage, const MailMessage, BulletinPopupControllerBase> {
    const MailMessage* Message() const final { return this->Data(); }
};

class PlainBulletinPopupController final : public BulletinPopupController<BulletinPopupView> {};

}  // namespace Engine
