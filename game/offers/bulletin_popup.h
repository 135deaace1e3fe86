// News that the server describes: the letter names a template, and says what stands in its slots.
//
//     class FairPopupController final : public BulletinPopupController<FairPopupView> { … };
//
// Whoever has followed a button is done with it. A letter that was closed is thrown away, unless it may not be.
#pragma once

#include <vector>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/view_context.h"
#include "game/inbox/mail_message.h"
#include "game/inventory/rows/package_view.h"
#include "game/shell/bingo_actions.h"

namespace Engine {

class BulletinPopupView : public ContextView<const MailMessage, PopupViewBase> {
    using Base = ContextView<const MailMessage, PopupViewBase>;

public:
    std::vector<stage::Ref<BingoActionButton>> ActionButtons;
    // What can be claimed flies from here.
    stage::Ref<PackageViewBase> Goods;

    STAGE_DESCRIBE(BulletinPopupView, (Base), ActionButtons, Goods)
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

    bool _isRefused = false;
};

template <class TView>
class BulletinPopupController
    : public BaseViewController<TView, const MailMessage, const MailMessage, BulletinPopupControllerBase> {
    const MailMessage* Message() const final { return this->Data(); }
};

class PlainBulletinPopupController final : public BulletinPopupController<BulletinPopupView> {};

}  // namespace Engine
