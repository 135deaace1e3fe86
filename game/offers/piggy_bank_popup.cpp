#include "game/offers/piggy_bank_popup.h"

#include <cmath>

#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/progress_view.h"
#include "game/catalogue/shop_pack.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/rows/package_view.h"
#include "game/offers/piggy_bank_feature.h"
#include "game/session/generic_info_popup.h"
#include "game/session/server_countdown.h"
#include "game/shop/view/purchase_button.h"
#include "game/stamps/stamp_card_feature.h"
#include "stage/assets/wired_event.h"

namespace Engine {

class PiggyBankClaimPopupView final : public BasePopupView<> {
public:
    void LetCreditsJump(int credits);

    // The content of the popup before the purchase, and its content after the purchase.
    stage::Ref<stage::Object> _offer, _sold;
    stage::Ref<stage::Text> _amount, _maxAmountText, _words;
    stage::Ref<ImageProgressView> _fill;
    stage::Ref<TimerText> _timer;
    stage::Ref<PurchaseButtonView> _buyButton;
    stage::Ref<ExtendedButton> _infoButton;
    std::string _infoPopupAssetName = "info_PiggyBank";
    // Shown until the player has saved the first credits in this box.
    stage::Ref<stage::Object> _firstTimeBadge;

    // The box that the player taps, and the image that is copied for each credit that jumps out of the box.
    stage::Ref<stage::RectTransform> _box;
    stage::Ref<stage::Object> _credit;
    stage::Ref<ExtendedButton> _tapButton;
    stage::Ref<stage::Text> _tapWords;
    // The lamps for the player's taps. The first lights up after the purchase, and another one with each tap. When all
    // are lit, the next tap opens the box.
    std::vector<stage::Ref<stage::Object>> _tapSteps;
    // Raised when the last tap opens the lid.
    stage::WiredEvent<> _onOpen;
    stage::Ref<ClaimButton> _collectButton;
    stage::Ref<PackageView> _collectPackageView;

    STAGE_DESCRIBE(PiggyBankClaimPopupView, (BasePopupView<>), _offer, _sold, _amount, _maxAmountText, _words, _fill,
        _timer, _buyButton, _infoButton, _infoPopupAssetName, _firstTimeBadge, _box, _credit, _tapButton, _tapWords,
        _tapSteps, _onOpen, _collectButton, _collectPackageView)
};
REGISTER_SCREEN(PiggyBankClaimPopupView, PiggyBankClaimPopupController);

void PiggyBankClaimPopupView::LetCreditsJump(int credits) {
    constexpr float Far = 5, High = 2.2f, InTheAir = 0.8f;
    const stage::Vector3 slot = _credit->GetTransform().Position();
    for (int i = 0; i < credits; ++i) {
        stage::Object& credit = _credit->Clone(_credit->Parent());
        credit.Show();
        const float side = static_cast<float>(i) / static_cast<float>(credits - 1) - 0.5f;
        // Let the credits jump like a fountain: those in the middle jump highest, and neighbours reach different
        // heights.
        const float height = (1 - 2 * side * side) * (1 - 0.2f * static_cast<float>(i % 3));
        const float time = InTheAir * std::sqrt(height);
        stage::Tween::Rotate(credit, -360 * side, time);
        stage::Tween::Jump(credit, slot + stage::Vector3{side * Far, -1, 0}, High * height, 1, time)
            .OnComplete([&credit] { credit.Destroy(); });
    }
}

void PiggyBankClaimPopupController::OnViewLoaded() {
    const PiggyBankData& box = GetFeature<PiggyBankFeature>()->Data();
    const auto view = View();
    view->_amount->SetText(std::to_string(box.CurrentBingoCredits));
    view->_maxAmountText->SetText(std::to_string(box.MaxBingoCredits));
    view->_fill->SetProgress(static_cast<float>(box.CurrentBingoCredits), static_cast<float>(box.MaxBingoCredits));
    if (box.IsCreditsFull()) view->_words->SetText("It's full! When the next one comes, these credits are gone.");
    view->_firstTimeBadge->SetActive(box.CurrentBingoCredits == box.MinBingoCredits);
    CountDownTo(view->_timer, box.EndsAt);
    view->_buyButton->InjectShopPack(*box.ShopPack);
    Keep(view->_buyButton->OnPurchaseCompleted.Subscribe([this](PurchaseResult& result) { OnPurchased(result); }));
    Keep(view->_infoButton->OnClick.Subscribe([this] {
        const auto info = Create<GenericInfoPopupController>();
        info->Init(View()->_infoPopupAssetName);
        GetPopupService()->Show(info, PopupDisplayMode::OnTopShowPrevious);
    }));
    Keep(view->_tapButton->OnClick.Subscribe([this] { Tickle(); }));
    Keep(view->_collectButton->WhenPressed(
        *this, *view->_collectPackageView, [this](const RewardCallback& onAnswer) { onAnswer(_reward); },
        [this] { View()->Close(); }));
}

// Shows the stamps that the player got for the purchase, even if they close the popup before the box is open.
void PiggyBankClaimPopupController::OnPreClose() {
    if (_reward) GetFeature<StampCardFeature>()->OpenScheduledStampPopup();
}

void PiggyBankClaimPopupController::OnPurchased(PurchaseResult& result) {
    if (result.Failed()) return View()->Close();
    // Take the reward now: the player gets the credits even if the popup is closed without a claim.
    _reward = result.TakeReward();
    View()->_offer->SetActive(false);
    View()->_sold->SetActive(true);
    LightNextLamp();
    // The server may now start another box. The popup of that box waits until this one has closed.
    const auto boxes = GetFeature<PiggyBankFeature>();
    _next = boxes->OnChanged.Subscribe([this, boxes = boxes.get()] {
        _next.End();
        boxes->ShowClaimPopup();
    });
}

void PiggyBankClaimPopupController::LightNextLamp() { View()->_tapSteps[_tapStep++]->SetActive(true); }

void PiggyBankClaimPopupController::Tickle() {
    constexpr int CreditsAtATickle = 5, CreditsAtTheLast = 15;
    const auto view = View();
    GetSoundService()->LoadAndPlaySound("sfx_piggy_bank_tickle_" + std::to_string(_tapStep));
    stage::Tween::PunchScale(view->_box, {0.1f, -0.14f, 0}, 0.4f, 5, 0.4f).SetTarget(view.Get());
    const bool isOpen = _tapStep == view->_tapSteps.size();
    view->LetCreditsJump(isOpen ? CreditsAtTheLast : CreditsAtATickle);
    if (!isOpen) {
        LightNextLamp();
        if (_tapStep == view->_tapSteps.size()) view->_tapWords->SetText("One more!");
        return;
    }
    view->_tapButton->SetInteractable(false);
    view->_onOpen.Raise();
    _reward->ShowIn(*view->_collectPackageView);
}

}  // namespace Engine
