// The change jar: a tile of the lobby that unfolds, or open at once on a screen that covers the lobby.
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

    // For one that no screen brings along: it comes for the stamp of a purchase that is ending now. `onStampShown` ends
    // it.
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
    // Automatically, there is no way to press anything: it closes by itself.
    void Expand(bool isAutomatic, ResultCallback onComplete = {});
    void Collapse(ResultCallback onComplete = {});
    void Claim(const ResultCallback& onComplete);
    void LetVouchersFly(std::int64_t cents, const ResultCallback& onComplete);
    void OnStampAnimationComplete();

    bool _isSalePopup = false, _isExpanded = false;
    std::function<void()> _onStampShown;
    // Until all popups have gone.
    stage::Subscription _waiting;
};

}  // namespace Engine
