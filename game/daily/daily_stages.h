// The three stages of the popup with the daily rewards.
#pragma once

#include <functional>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/daily/wheel_of_fortune.h"
#include "game/inventory/claim_button.h"
#include "game/shop/view/purchase_button.h"
#include "stage/screen/text.h"

namespace Engine {

// One after the other fills the popup, which lets them in.
template <class TView>
class DailyStageController : public BaseViewController<TView> {
public:
    DailyStageController() { this->AutoViewTransition = false; }

    std::function<void()> OnDone;

protected:
    // Clears the stage for the next one.
    void Leave() {
        this->Out(this->WhileAlive([this] { OnDone(); }));
    }
};

// Coins and credits.
class DailyClaimVcView final : public BaseView<> {
public:
    // The numbers count up.
    void CountTo(std::int64_t coins, std::int64_t credits);

    stage::Ref<ClaimButton> _claimBtn;
    stage::Ref<PackageView> _rewards;
    stage::Ref<ExtendedButton> _infoBtn;

private:
    stage::Ref<stage::Text> _bcTextAmount, _coinTextAmount;
    float _counterAnimationDuration = 0.8f;
    float _counterAnimationDelay = 0.2f;
    STAGE_DESCRIBE(DailyClaimVcView, (BaseView<>), _claimBtn, _rewards, _infoBtn, _bcTextAmount, _coinTextAmount,
        _counterAnimationDuration, _counterAnimationDelay)
};

class DailyClaimVcController final : public DailyStageController<DailyClaimVcView> {
    void OnViewLoaded() override;
};

// One turn a day.
class DailySpinView final : public BaseView<> {
public:
    stage::Ref<ExtendedButton> _claimBtn, _infoBtn;
    // What is added to the prize, and what of it the tier brings. The status tells its own part.
    stage::Ref<stage::Text> _bonusAmountTxt, _tierBonus;
    stage::Ref<WheelOfFortuneView> _wheelOfFortuneView;
    STAGE_DESCRIBE(DailySpinView, (BaseView<>), _claimBtn, _infoBtn, _bonusAmountTxt, _tierBonus, _wheelOfFortuneView)
};

class DailySpinController final : public DailyStageController<DailySpinView> {
    void OnViewLoaded() override;
    void Spin();
    void ShowBonus();

    std::shared_ptr<WheelOfFortuneController> _wheel;
};

// A turn for each token. Who has none can buy one.
class GoldenSpinView final : public BaseView<> {
public:
    stage::Ref<ExtendedButton> _spinBtn, _infoBtn, _closeBtn;
    // What is added to each prize, and how many turns are left.
    stage::Ref<stage::Text> _bonusAmountTxt, _freeSpinsAmountTxt;
    stage::Ref<WheelOfFortuneView> _wheelOfFortuneView;
    stage::Ref<PurchaseButtonView> _purchaseButtonView;
    STAGE_DESCRIBE(GoldenSpinView, (BaseView<>), _spinBtn, _infoBtn, _closeBtn, _bonusAmountTxt, _freeSpinsAmountTxt,
        _wheelOfFortuneView, _purchaseButtonView)
};

class GoldenSpinController final : public DailyStageController<GoldenSpinView> {
    void OnViewLoaded() override;
    void Spin();
    // Spins, or the price of one. Both rest while the wheel turns.
    void Refresh();

    std::shared_ptr<WheelOfFortuneController> _wheel;
    bool _isSpinning = false;
};

}  // namespace Engine
