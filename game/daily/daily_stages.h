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

// A stage fills the popup until it calls OnDone. The popup starts the transition that shows the stage.
template <class TView>
class DailyStageController : public BaseViewController<TView> {
public:
    DailyStageController() { this->AutoViewTransition = false; }

    std::function<void()> OnDone;

protected:
    void Leave() {
        this->Out(this->WhileAlive([this] { OnDone(); }));
    }
};

// The box office, which pays coins and credits.
class DailyClaimVcView final : public BaseView<> {
public:
    // Makes the numbers count up from 0 to these amounts.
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

// The daily wheel, with one spin a day.
class DailySpinView final : public BaseView<> {
public:
    stage::Ref<ExtendedButton> _claimBtn, _infoBtn;
    // The total bonus on the prize.
    stage::Ref<stage::Text> _bonusAmountTxt;
    stage::Ref<WheelOfFortuneView> _wheelOfFortuneView;
    STAGE_DESCRIBE(DailySpinView, (BaseView<>), _claimBtn, _infoBtn, _bonusAmountTxt, _wheelOfFortuneView)
};

class DailySpinController final : public DailyStageController<DailySpinView> {
    void OnViewLoaded() override;
    void Spin();
    void ShowBonus();

    std::shared_ptr<WheelOfFortuneController> _wheel;
};

// The golden wheel, with a spin for each token. A player without tokens can buy one.
class GoldenSpinView final : public BaseView<> {
public:
    stage::Ref<ExtendedButton> _spinBtn, _infoBtn, _closeBtn;
    // The bonus for each prize, and how many spins are left.
    stage::Ref<stage::Text> _bonusAmountTxt, _freeSpinsAmountTxt;
    stage::Ref<WheelOfFortuneView> _wheelOfFortuneView;
    stage::Ref<PurchaseButtonView> _purchaseButtonView;
    STAGE_DESCRIBE(GoldenSpinView, (BaseView<>), _spinBtn, _infoBtn, _closeBtn, _bonusAmountTxt, _freeSpinsAmountTxt,
        _wheelOfFortuneView, _purchaseButtonView)
};

class GoldenSpinController final : public DailyStageController<GoldenSpinView> {
    void OnViewLoaded() override;
    void Spin();
    // Shows the button that spins the wheel, or the button that sells a token if the player has none. Neither can be
    // pressed while the wheel turns.
    void Refresh();

    std::shared_ptr<WheelOfFortuneController> _wheel;
    bool _isSpinning = false;
};

}  // namespace Engine
