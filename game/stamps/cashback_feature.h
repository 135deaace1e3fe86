// The change jar: purchases with real money add stamps, and put a part of their price into the jar as change. After the
// last stamp the jar opens, and the change becomes vouchers, which the player can spend in the shop like money.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>

#include "framework/core/base_feature.h"
#include "framework/core/time_utils.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "game/inventory/pending_reward.h"

namespace pellavo {
class Cashback;
}

namespace Engine {

class CashbackPanelController;

struct CashbackData {
    bool IsActive = false;
    int StampsRequired = 0, StampCount = 0;
    bool CanClaim = false;
    // The change in the jar.
    std::int64_t VoucherCents = 0;
    // How often the player has emptied the jar, and how often they may do so. Both are 0 if there is no limit.
    int NumClaims = 0, MaxClaims = 0;
    std::optional<Foundation::Recurrence> Recurrence;

    bool IsUsedUp() const { return MaxClaims > 0 && NumClaims >= MaxClaims; }
};

class CashbackFeature final : public BaseFeature {
public:
    // Raised when the server has announced a jar. The lobby may already be open by then.
    stage::Event<> OnInitialized;
    // Raised when a purchase has changed the jar. The flag is true if SetCustomMode was called for the purchase: it has
    // no parcel, so its stamp can be shown immediately.
    stage::Event<const CashbackData&, bool> OnPurchase;
    // Raised when the server has emptied the jar. The player gets the vouchers right afterwards.
    stage::Event<> OnClaimed;
    stage::Event<> OnDeactivateFeature;

    const CashbackData& Data() const { return _data; }
    // Whether InitData has been called since the start, or since the last jar ended.
    bool Initialized() const { return _isInitialized; }
    // Reads a new jar from the server's answer about the shop. After that, purchases update the jar until its time is
    // over.
    void InitData(const pellavo::Cashback& cashback);
    // Time until this jar ends and another one may begin. 0 if the jar has no end.
    stage::Ticks TimeLeft() const;

    // Calls back with null if there was nothing to claim, or if the claim failed. A failed claim leaves the jar full.
    void Claim(RewardCallback onComplete);

    // Opens a panel over a screen that covers the lobby's jar. Call this when a purchase has just succeeded: the panel
    // shows the stamp of that purchase, and then closes.
    void CreateCashbackPanel(bool isSalePopup);
    // Whether this panel has to show new stamps. If CreateCashbackPanel has opened a panel, only that one shows them.
    bool IsShownBy(const CashbackPanelController& panel) const;

    // Call this when a purchase without a parcel has just succeeded. OnPurchase then passes true.
    void SetCustomMode() { _isCustomMode = true; }

private:
    void Initialize() override;
    void OnDispose() override;
    void Update(const pellavo::Cashback& cashback);
    void Deactivate();

    CashbackData _data;
    bool _isEnabled = true, _isInitialized = false, _isCustomMode = false;
    stage::Subscription _purchases;
    TimerPtr _end;
    std::shared_ptr<CashbackPanelController> _panel;
};

}  // namespace Engine
