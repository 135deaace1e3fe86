#include "game/offers/rolling_sales_popup.h"

#include <algorithm>

#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/inventory/claim_button.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/offers/rolling_sales_feature.h"
#include "game/offers/wagons.h"
#include "game/payments/payments_service.h"
#include "game/session/server_countdown.h"
#include "game/shop/view/purchase_button.h"
#include "protocol/sharedRollingSale.pb.h"
#include "stage/assets/wired_event.h"

namespace Engine {

enum class RollingSaleType { SnakeAnimated, Replace };
BOOST_DESCRIBE_ENUM(RollingSaleType, SnakeAnimated, Replace)

// One wagon and its offer. Must not derive from BaseView: the purchase button is a sub-view of the popup, and a popup
// doesn't look for its sub-views inside other views.
class RollingSalesItemView final : public BaseEngineBehaviour {
public:
    const std::string& OfferId() const { return _offerId; }
    void Unload() {
        _offerId.clear();
        GetObject().Hide();
    }
    void Show(const WagonLoad& load, const RollingSalesFeature& sales, InventoryBingoService& inventory);

    stage::Ref<ClaimButton> _claimOfferButton;
    stage::Ref<PurchaseButtonView> _purchaseButtonView;
    stage::Ref<PackageView> _packageView;

private:
    void ShowAmountsOfOne();
    void LightUp();
    void ShowClaimsLeft(const pellavo::RollingSale::Offer& offer);

    // The bright wagon, visible while the offer can be taken, and the padlock with the price, visible while it can't.
    stage::Ref<stage::CanvasGroup> _open;
    stage::Ref<stage::Object> _closed;
    stage::Ref<stage::Text> _price;
    // A text such as "2/3": how often the offer can still be taken or, if `_countUp` is true, has been taken.
    stage::Ref<stage::Object> _leftOffers;
    stage::Ref<stage::Text> _leftOffersText;
    // The text appears when the offer has been taken `_showRemainOffersAfterNumOfPurchases` times. It is always visible
    // if the offer can be taken fewer than `_showRemainOffersAboveMaxClaim` times in all: that name is wrong.
    int _showRemainOffersAboveMaxClaim = 0, _showRemainOffersAfterNumOfPurchases = 1;
    bool _countUp = false;

    std::string _offerId;

    STAGE_DESCRIBE(RollingSalesItemView, (BaseEngineBehaviour), _claimOfferButton, _purchaseButtonView, _packageView,
        _open, _closed, _price, _leftOffers, _leftOffersText, _showRemainOffersAboveMaxClaim,
        _showRemainOffersAfterNumOfPurchases, _countUp)
};
STAGE_REGISTER(RollingSalesItemView);

class RollingSalesPopupView final : public BasePopupView<> {
public:
    RollingSaleType _saleType = RollingSaleType::SnakeAnimated;
    // The wagons, beginning with the first. Each has a parent of its own, which marks its place.
    std::vector<stage::Ref<RollingSalesItemView>> _items;
    // The arrows between neighbouring wagons.
    std::vector<stage::Ref<stage::Object>> _arrows;
    stage::Ref<TimerText> _timer;
    // Seconds.
    float _updateSalesDelay = 0.2f, _popupTimeOverCloseDelay = 2, _popupNoMoreSalesCloseDelay = 3;
    stage::WiredEvent<> _onSaleTimerEnded, _onNoMoreSalesAvailable;

    STAGE_DESCRIBE(RollingSalesPopupView, (BasePopupView<>), _saleType, _items, _arrows, _timer, _updateSalesDelay,
        _popupTimeOverCloseDelay, _popupNoMoreSalesCloseDelay, _onSaleTimerEnded, _onNoMoreSalesAvailable)
};
REGISTER_SCREEN(RollingSalesPopupView, RollingSalesPopupController);

void RollingSalesItemView::Show(
    const WagonLoad& load, const RollingSalesFeature& sales, InventoryBingoService& inventory) {
    GetObject().SetActive(load.Offer != nullptr);
    _offerId = load.Offer ? load.Offer->id() : std::string();
    if (!load.Offer) return;
    const pellavo::RollingSale::Offer& offer = *load.Offer;
    const auto pack = sales.FindPack(offer.shoppack());
    const auto writeAll = [view = stage::Ref<RollingSalesItemView>(this)](const Result<>&) {
        if (view) view->ShowAmountsOfOne();
    };
    if (offer.isfree()) inventory.Display(offer.package().items(), *_packageView, writeAll);
    else if (pack) inventory.Display(pack->PriceItems(), *_packageView, writeAll);
    else _packageView->Clear();
    if (pack && _purchaseButtonView->ShopPack() != pack) _purchaseButtonView->InjectShopPack(pack);

    if (load.IsAvailable && !_open->GetObject().IsActive()) LightUp();
    _open->GetObject().SetActive(load.IsAvailable);
    _closed->SetActive(!load.IsAvailable);
    _price->SetText(offer.isfree() ? "Free" : pack ? "$" + pack->Price() : "");
    // Hide the button while a claim is under way. The claim may have begun before the player closed the popup and
    // opened it again.
    _claimOfferButton->GetObject().SetActive(load.IsAvailable && offer.isfree() && !sales.IsClaimed(offer.id()));
    // Enable the button, which is still disabled if the player has taken the previous offer on this wagon.
    _claimOfferButton->SetInteractable(true);
    _purchaseButtonView->GetObject().SetActive(load.IsAvailable && pack);
    ShowClaimsLeft(offer);
}

// Writes "1" on the wagon for single items such as a chest. Other screens leave out this number, but here its space
// would be empty.
void RollingSalesItemView::ShowAmountsOfOne() {
    for (const auto& row : _packageView->Pairs()) {
        if (!row->FormatAmount(row->Amount()).empty()) continue;
        stage::Text& number = *row->Text();
        number.SetText(std::to_string(row->Amount()));
        number.GetRect()->SetSize({number.PreferredWidth(), number.PreferredHeight()});
    }
}

void RollingSalesItemView::LightUp() {
    _open->SetAlpha(0);
    stage::Tween::Fade(_open, 1, 0.2f);
}

void RollingSalesItemView::ShowClaimsLeft(const pellavo::RollingSale::Offer& offer) {
    const int taken = offer.maxclaimcount() - offer.claimsremaining();
    _leftOffers->SetActive(
        offer.maxclaimcount() < _showRemainOffersAboveMaxClaim || taken >= _showRemainOffersAfterNumOfPurchases);
    _leftOffersText->SetText(
        std::to_string(_countUp ? taken : offer.claimsremaining()) + "/" + std::to_string(offer.maxclaimcount()));
}

void RollingSalesPopupController::OnViewLoaded() {
    const auto sales = GetFeature<RollingSalesFeature>();
    for (const auto& wagon : View()->_items) Open(*wagon);
    Keep(sales->RollingSaleUpdated.Subscribe([this] { Refresh(); }));
    Keep(GetPopupService()->OnPopupClosed.Subscribe([this](const PopupControllerBase&) { Refresh(); }));
    CountDownTo(View()->_timer, sales->EndsAt(), WhileAlive([this] { LeaveIfOver(); }));
    Load();
}

void RollingSalesPopupController::Open(RollingSalesItemView& wagon) {
    const auto claim = [this, &wagon](RewardCallback onAnswer) {
        _isBusy = true;
        GetFeature<RollingSalesFeature>()->ClaimFreeOffer(
            wagon.OfferId(), InAnyCase([this, onAnswer = std::move(onAnswer)](const auto& reward) {
                _isBusy = reward != nullptr;
                onAnswer(reward);
                if (!reward && !IsDisposed()) Refresh();
            }));
    };
    Keep(wagon._claimOfferButton->WhenPressed(*this, *wagon._packageView, claim, [this] { OnTaken(); }));
    Keep(wagon._purchaseButtonView->OnPurchaseCompleted.Subscribe([this](PurchaseResult& result) {
        if (result.Failed()) return LeaveIfOver();
        _isBusy = true;
        result.OnUnpacked = WhileAlive([this] { OnTaken(); });
    }));
}

void RollingSalesPopupController::OnTaken() {
    _isBusy = false;
    Refresh();
}

bool RollingSalesPopupController::IsInFront() { return GetPopupService()->GetTopActivePopupId() == Id(); }

void RollingSalesPopupController::Refresh() {
    if (_isBusy || _isLeaving) return;
    const auto view = View();
    const std::string& first = view->_items.front()->OfferId();
    const auto& sale = GetFeature<RollingSalesFeature>()->CurrentRollingSale();
    // If no offer can be taken now, the next one waits on the first wagon.
    const auto& offers = sale.availableoffers().empty() ? sale.extravisibleoffers() : sale.availableoffers();
    const bool isEmpty =
        !first.empty() && std::ranges::none_of(offers, [&](const auto& offer) { return offer.id() == first; });
    if (!isEmpty || view->_saleType == RollingSaleType::Replace) return Load();
    if (!IsInFront()) return;
    _isBusy = true;
    stage::StartRoutine(*view, MoveUp());
}

stage::Routine RollingSalesPopupController::MoveUp() {
    constexpr float Rolling = 0.6f, OutOfSight = 900;
    const auto view = View();
    co_await stage::WaitForSeconds(view->_updateSalesDelay);
    GetSoundService()->LoadAndPlaySound("sfx_train_rolls");
    auto& wagons = view->_items;
    stage::Object* const last = wagons.back()->GetObject().Parent();
    for (std::size_t i = wagons.size() - 1; i > 0; --i) {
        wagons[i]->GetObject().SetParent(wagons[i - 1]->GetObject().Parent(), stage::Reparent::KeepWorld);
        stage::Tween::MoveAnchored(wagons[i], {0, 0}, Rolling).SetEase(stage::Ease::InOutBack);
    }
    stage::Tween leaving =
        stage::Tween::MoveAnchored(wagons.front(), {-OutOfSight, 0}, Rolling).SetEase(stage::Ease::InOutQuad);
    co_await stage::WaitForSeconds(Rolling);
    // Move the empty wagon to the end of the train.
    leaving.Kill();
    wagons.front()->Unload();
    wagons.front()->GetObject().SetParent(last, stage::Reparent::KeepLocal);
    wagons.front()->GetRect()->SetAnchoredPosition({0, 0});
    std::ranges::rotate(wagons, wagons.begin() + 1);
    _isBusy = false;
    Refresh();
}

void RollingSalesPopupController::Load() {
    const auto sales = GetFeature<RollingSalesFeature>();
    const auto inventory = GetService<InventoryBingoService>();
    const auto view = View();
    std::vector<std::string> offerIds;
    for (const auto& wagon : view->_items) offerIds.push_back(wagon->OfferId());
    const std::vector<WagonLoad> loads = LoadWagons(offerIds, sales->CurrentRollingSale());
    for (std::size_t i = 0; i < loads.size(); ++i) {
        view->_items[i]->Show(loads[i], *sales, *inventory);
        if (i > 0 && i <= view->_arrows.size()) view->_arrows[i - 1]->SetActive(loads[i].Offer != nullptr);
    }
    LeaveIfOver();
}

// Closes the popup if the sale is over, unless the player is paying or claiming something, or another popup covers this
// one.
void RollingSalesPopupController::LeaveIfOver() {
    const auto sales = GetFeature<RollingSalesFeature>();
    if (_isBusy || _isLeaving || !IsInFront() || sales->Active() || GetService<PaymentsService>()->IsBuying()) return;
    _isLeaving = true;
    const auto view = View();
    const bool isTimeUp = !sales->CurrentRollingSale().availableoffers().empty();
    for (const auto& wagon : view->_items) {
        wagon->_claimOfferButton->GetObject().Hide();
        wagon->_purchaseButtonView->GetObject().Hide();
    }
    (isTimeUp ? view->_onSaleTimerEnded : view->_onNoMoreSalesAvailable).Raise();
    GetTimerService()->StartTimer(isTimeUp ? view->_popupTimeOverCloseDelay : view->_popupNoMoreSalesCloseDelay,
        WhileAlive([this] { View()->Close(); }), TimeMode::RealTime);
}

}  // namespace Engine
