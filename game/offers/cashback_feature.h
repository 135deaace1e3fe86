// The change jar: each purchase puts a stamp on it and some change in. A full row of stamps takes the lid off, and the
// change pays in the shop like money.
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
    // What is in it.
    std::int64_t VoucherCents = 0;
    // 0: he may empty it as often as he fills it.
    int NumClaims = 0, MaxClaims = 0;
    std::optional<Foundation::Recurrence> Recurrence;

    bool IsUsedUp() const { return MaxClaims > 0 && NumClaims >= MaxClaims; }
};

class CashbackFeature final : public BaseFeature {
public:
    // There is a jar, perhaps only after the lobby has opened.
    stage::Event<> OnInitialized;
    // With whether it brought no parcel: then its stamp can be shown at once.
    stage::Event<const CashbackData&, bool> OnPurchase;
    // It has paid out what it held.
    stage::Event<> OnClaimed;
    stage::Event<> OnDeactivateFeature;

    const CashbackData& Data() const { return _data; }
    // What the shop answers first; from then on purchases tell, until the week is over.
    bool Initialized() const { return _isInitialized; }
    void InitData(const pellavo::Cashback& cashback);
    // Until this jar ends, and another one may begin.
    stage::Ticks TimeLeft() const;

    // Without a reward there was nothing to claim, or it was refused: then the jar stays as full as it is.
    void Claim(RewardCallback onComplete);

    // A jar of its own for a screen that covers the lobby's. It goes once its stamp has been seen.
    void CreateCashbackPanel(bool isSalePopup);
    // Of several jars only the foremost shows the stamp.
    bool IsShownBy(const CashbackPanelController& panel) const;

    // The purchase that is ending now brings no parcel.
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
