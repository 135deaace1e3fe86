// Shows the change jar: as a lobby tile that unfolds, or unfolded over a screen that covers the lobby.
#pragma once

#include <functional>

#include "framework/core/back_handle_service.h"
#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class CashbackPanelView;

class CashbackPanelController final : public BaseViewController<CashbackPanelView>, public IBackHandleFeatureListener {
public:
    std::string DefaultAssetName() const override { return "GenericCashbackPanel_1"; }

    // Prepares a panel that only shows the stamp of a purchase that has just succeeded. `onStampShown` disposes of the
    // panel.
    void Init(bool isSalePopup, std::function<void()> onStampShown);

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    BackHandleResult OnBackButtonPressed() override;

    void Refresh();
    void CountStamps();
    void FollowPurchases();
    void OnPurchase(bool isCustomMode);
    void ShowStamp();
    // `isAutomatic`: the panel opens for a new stamp and closes by itself, so it has no info button.
    void Expand(bool isAutomatic, ResultCallback onComplete = {});
    void Collapse(ResultCallback onComplete = {});
    void Claim(const ResultCallback& onComplete);
    void LetVouchersFly(std::int64_t cents, const ResultCallback& onComplete);
    void OnStampAnimationComplete();

    bool _isSalePopup = false, _isExpanded = false;
    std::function<void()> _onStampShown;
    // Waits until all popups are closed.
    stage::Subscription _waiting;
};

}  // namespace Engine
