#include "game/shop/view/shop_popup.h"

#include "content/gcLoyaltyProgram.pb.h"
#include "framework/states/fsm.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/chests/chest_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/loyalty/bonus_popup.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/player/level_tier_feature.h"
#include "game/session/state_ids.h"
#include "game/shop/shop_feature.h"
#include "game/shop/view/shop_tab.h"

namespace Engine {

// Shows the player's tier, and how much more they get for their money, in percent.
class ShopBonusView final : public BaseView<> {
public:
    void SetShopLevel(int level) {
        if (_shopLevelText) _shopLevelText->SetText(std::to_string(level));
    }
    void SetBonusAmount(int percent) {
        if (_bonusAmountText) _bonusAmountText->SetText(_bonusFormatter.GetFormattedString({std::to_string(percent)}));
    }

    // The word "Tier". Hidden once the player has a loyalty status, whose icon takes its place.
    stage::Ref<stage::Object> _tierWord;

private:
    stage::Ref<stage::Text> _shopLevelText, _bonusAmountText;
    TextFormatter _bonusFormatter;

    STAGE_DESCRIBE(ShopBonusView, (BaseView<>), _tierWord, _shopLevelText, _bonusAmountText, _bonusFormatter)
};
STAGE_REGISTER(ShopBonusView);

class ShopPopupView final : public BasePopupView<> {
public:
    // Drops the title into place as the shop opens.
    void DropTitle() {
        if (!_title) return;
        const float place = _title->AnchoredPosition().y;
        _title->SetAnchoredPosition({_title->AnchoredPosition().x, place + _dropAnimationDistance});
        Tweens().Register(stage::Tween::MoveAnchoredY(*_title, place, _dropAnimationDuration)
                              .SetDelay(_dropAnimationDelay)
                              .SetEase(stage::Ease::OutQuad),
            true);
    }

    // Explains the bonus for the player's tier and loyalty status.
    stage::Ref<ExtendedButton> _infoBtn;
    // The word "New" on the chests tab. It appears each time the shop opens, until the player has seen the tip on that
    // tab.
    stage::Ref<stage::Object> _chestsNewRibbon;
    stage::Ref<ShopBonusView> _shopBonusView;
    stage::Ref<stage::RectTransform> _loyaltyBtn;

private:
    stage::Ref<stage::RectTransform> _title;
    float _dropAnimationDistance = 150;
    float _dropAnimationDelay = 0.25f, _dropAnimationDuration = 0.45f;

    STAGE_DESCRIBE(ShopPopupView, (BasePopupView<>), _infoBtn, _chestsNewRibbon, _shopBonusView, _loyaltyBtn, _title,
        _dropAnimationDistance, _dropAnimationDelay, _dropAnimationDuration)
};
REGISTER_SCREEN(ShopPopupView, ShopPopupController);

void ShopPopupController::Init(ShopType firstTab) {
    InitialTabIndex = static_cast<int>(firstTab);
    SetConfigAssetName(GetFeature<ShopFeature>()->ConfigPopupAssetName());
}

void ShopPopupController::OnViewLoaded() {
    const auto shop = GetFeature<ShopFeature>();
    shop->TrackOpenShopPopup();
    shop->OutOfMoneyErrorHandler = [this](ShopType type) { Select(static_cast<int>(type)); };
    Keep(shop->OnShopsUpdated.Subscribe([this] { UpdateShopBonus(); }));
    const auto view = View();
    Keep(view->_infoBtn->OnClick.Subscribe([this] {
        const auto popup = GetControllerFactory()->Create<LevelTierLoyaltyBonusPopupController>();
        popup->Init(LevelTierLoyaltyBonusType::ShopBonus);
        GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious);
    }));
    UpdateShopBonus();
    SetShown(view->_chestsNewRibbon, GetFeature<TooltipFeature>()->CheckShowTooltip("gc_shop_chests"));
    // In the lobby, ShowGuides stops all other guides. Call it before the base class opens a tab, because the tab may
    // start a guide of its own.
    ShowGuides();
    BaseTabViewController::OnViewLoaded();
}

// Fills all tabs before the shop appears.
void ShopPopupController::OnPostLoadAssets(ResultCallback onComplete) {
    GetFeature<ChestFeature>()->LoadConfigurations(WhileAlive([this, onComplete](const Result<>&) {
        const auto tabs = Container().GetChildren<ShopTabController>();
        if (CurrentTab() >= static_cast<int>(tabs.size()))
            return onComplete(
                Result<>::Failure("the template of ShopPopup has no tab " + std::to_string(CurrentTab())));
        OperationsQueue queue = CreateOperationQueue();
        for (const auto& tab : tabs) queue.And([tab](ResultCallback done) { tab->UpdateShop(std::move(done)); });
        queue
            .Finally([this, onComplete](const Result<>& result) {
                View()->DropTitle();
                onComplete(result);
            })
            .Run("Load shop tabs");
    }));
}

void ShopPopupController::ShowGuides() {
    const auto guides = GetFeature<TooltipFeature>();
    if (!Fsm()->CurrentState()->Is(StateId::Lobby)) return;
    guides->ForcefullyStop();
    guides->ShowTooltip({.TooltipId = "newlobby_shop", .Priority = 3, .StateRestriction = true});
    guides->ShowTooltip({.TooltipId = "newlobby_shop1",
        .UseArrow = true,
        .Priority = 2,
        .HighlightedElements = {View()->_loyaltyBtn},
        .StateRestriction = true});
}

void ShopPopupController::UpdateShopBonus() {
    const auto* const loyalty = GetFeature<LoyaltyFeature>()->CurrentStatusData().Tier;
    const LevelTierModel* const tier = GetFeature<LevelTierFeature>()->TryGetCurrentLevelTier();
    View()->_shopBonusView->SetShopLevel(tier ? tier->Id : 1);
    SetShown(View()->_shopBonusView->_tierWord, !GetFeature<LoyaltyFeature>()->IsOpen());
    View()->_shopBonusView->SetBonusAmount((loyalty ? loyalty->bonuses().bonusvcpurchasepct() : 0) +
                                           (tier ? tier->DisplayContext.ShopCurrencyBonusAmountPct : 0));
}

void ShopPopupController::OnChildrenDisposed() {
    const auto shop = GetFeature<ShopFeature>();
    GetFeature<TooltipFeature>()->ForcefullyStop();
    shop->OutOfMoneyErrorHandler = {};
    shop->UntrackOpenShopPopup();
}

}  // namespace Engine
