/*
 * Shows two neighbouring pieces of a set and trades copies of the left one for the right one. The
 * arrows move the pair through the set with Go, which redraws it with ShowPair and ShowCounts.
 * Trade sets `_isTrading`, which blocks the arrows and further trades until the request has failed
 * or the animation of a successful trade has ended.
 */
#include "game/collections/trade_up_popup.h"

#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/catalogue/collection.h"
#include "game/collections/collection_type_view.h"
#include "stage/motion/tween.h"

namespace Engine {

class TradeUpPopupView final : public BasePopupView<const CollectionData> {
public:
    stage::Ref<CollectibleCellView> _from, _to;
    stage::Ref<ExtendedButton> _leftArrow, _rightArrow, _tradeButton;
    // The green disc behind the arrow, visible while the player has enough copies.
    stage::Ref<stage::Object> _greenArrow;

    STAGE_DESCRIBE(TradeUpPopupView, (BasePopupView<const CollectionData>), _from, _to, _leftArrow, _rightArrow,
        _tradeButton, _greenArrow)
};
REGISTER_SCREEN(TradeUpPopupView, TradeUpPopupController);

void TradeUpPopupController::OnViewLoaded() {
    // A pair needs two pieces. With fewer, the buttons stay without handlers, so the other methods
    // can rely on a valid `_place`.
    if (!Data() || Data()->Set().size() < 2) return;
    const auto view = View();
    Keep(view->_leftArrow->OnClick.Subscribe([this] { Go(-1); }));
    Keep(view->_rightArrow->OnClick.Subscribe([this] { Go(1); }));
    Keep(view->_tradeButton->OnClick.Subscribe([this] { Trade(); }));
    // Start with the piece of which the player has the most copies. Leave out the last piece of the set, because it
    // can't be traded.
    const auto& set = Data()->Set();
    const auto most = std::ranges::max_element(
        set.begin(), set.end() - 1, {}, [this](const auto* piece) { return Data()->UserCollectibles[piece->Id]; });
    // If several pieces share the highest count, this is the first of them.
    _place = static_cast<int>(most - set.begin());
    ShowPair();
}

void TradeUpPopupController::Go(int steps) {
    const int place = _place + steps;
    // Both `place` and the piece after it must exist. In a set of 5, place 3 shows the last two
    // pieces, and place 4 is refused because 4 + 2 > 5.
    if (_isTrading || place < 0 || place + 2 > std::ssize(Data()->Set())) return;
    _place = place;
    ShowPair();
}

void TradeUpPopupController::ShowPair() {
    const auto& set = Data()->Set();
    const auto show = [&](const stage::Ref<CollectibleCellView>& cell, int place) {
        const GameContentCollectible& piece = *set[static_cast<std::size_t>(place)];
        Create<GenericCollectibleController>(piece, *cell->_collectible);
        cell->Show(piece, place + 1);
    };
    show(View()->_from, _place);
    show(View()->_to, _place + 1);
    View()->_leftArrow->GetObject().SetActive(_place > 0);
    View()->_rightArrow->GetObject().SetActive(_place + 2 < std::ssize(set));
    ShowCounts();
}

void TradeUpPopupController::ShowCounts() {
    const auto& owned = GetFeature<CollectibleItemFeature>()->UserCollectibles();
    const auto& set = Data()->Set();
    View()->_from->SetCount(owned[set[static_cast<std::size_t>(_place)]->Id]);
    View()->_to->SetCount(owned[set[static_cast<std::size_t>(_place) + 1]->Id]);
    const bool isEnough = CanTradeUp(*Data()->Collection, owned, *set[static_cast<std::size_t>(_place)]);
    View()->_greenArrow->SetActive(isEnough);
    // ShowCounts also runs while a trade is under way if the pair is shown again, so having enough
    // copies isn't sufficient to enable the button.
    View()->_tradeButton->SetInteractable(isEnough && !_isTrading);
}

void TradeUpPopupController::Trade() {
    // Sets the flag and tests its old value in one step, so a second press sends no second
    // request.
    if (std::exchange(_isTrading, true)) return;
    View()->_tradeButton->SetInteractable(false);
    const auto finish = [this] {
        _isTrading = false;
        ShowCounts();
    };
    GetFeature<CollectibleItemFeature>()->TradeUpCollectible(Data()->Set()[static_cast<std::size_t>(_place)]->Id,
        WhileAlive([this, finish](const Result<TradeUpResponseData>& traded) {
            if (traded.Failed()) {
                // Unlock the popup before the alert, so that the player can try again.
                finish();
                return GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
            }
            const auto& owned = GetFeature<CollectibleItemFeature>()->UserCollectibles();
            const float time = PlayTrade(View()->GetObject(), View()->_from, owned[traded.Data().CollectibleId],
                View()->_to, owned[traded.Data().RewardedCollectibleId]);
            // The counts and the button are refreshed once the animation is over, not when the
            // answer arrives.
            Tweens().Register(stage::Tween::Sequence().Wait(time).Call(WhileAlive(finish)));
        }));
}

}  // namespace Engine
