#pragma once

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/room/purchase/pregame_tips_view.h"
#include "stage/assets/template.h"
#include "stage/motion/ease.h"
#include "stage/scene/transform.h"

namespace Engine {

class PreGamePanelView final : public BaseView<> {
public:
    // After a purchase of cards, the pressed button flies to PurchasedCardsTarget. The duration is in seconds, and each
    // axis has its own curve.
    const stage::Ref<stage::RectTransform>& PurchasedCardsContainer() const { return _purchasedCardsContainer; }
    const stage::Ref<stage::RectTransform>& PurchasedCardsTarget() const { return _purchasedCardsTarget; }
    float PurchaseAnimationDuration = 0.35f;
    stage::Curve PurchaseAnimationCurvePosX{{0, 0}, {1, 1}}, PurchaseAnimationCurvePosY{{0, 0}, {1, 1}};

    void OnWake() override {
        if (_purchasedCardsTarget) _purchasedCardsTarget->GetObject().Hide();
    }

    // Tips to read while the player waits.
    const stage::Ref<PregameTipView>& GetPregameTipView() const { return _pregameTipView; }
    // If the round has a shop, one of these templates replaces the tips.
    const stage::Ref<stage::RectTransform>& PregameShopContainer() const { return _pregameShopContainer; }
    const std::shared_ptr<const stage::Template>& PregameShopLucky() const { return _pregameShopLuckyPrefab; }
    const std::shared_ptr<const stage::Template>& PregameShopPickers() const { return _pregameShopPickersView; }
    const std::shared_ptr<const stage::Template>& PregameShopSerials() const { return _pregameShopSerialsView; }

private:
    stage::Ref<stage::RectTransform> _purchasedCardsContainer, _purchasedCardsTarget;
    stage::Ref<PregameTipView> _pregameTipView;
    stage::Ref<stage::RectTransform> _pregameShopContainer;
    std::shared_ptr<const stage::Template> _pregameShopLuckyPrefab, _pregameShopPickersView, _pregameShopSerialsView;

    STAGE_DESCRIBE(PreGamePanelView, (BaseView<>), PurchaseAnimationDuration, PurchaseAnimationCurvePosX,
        PurchaseAnimationCurvePosY, _purchasedCardsContainer, _purchasedCardsTarget, _pregameTipView,
        _pregameShopContainer, _pregameShopLuckyPrefab, _pregameShopPickersView, _pregameShopSerialsView)
};

}  // namespace Engine
