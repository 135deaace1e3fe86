// How a tab of the shop is laid out: goods in a row that scrolls sideways, or on an upright screen in a column; what
// belongs to its kind stands at the left, or above.
#pragma once

#include <functional>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/widgets/tabs.h"
#include "game/catalogue/sellable.h"
#include "stage/motion/tween.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"
#include "stage/widgets/layout.h"
#include "stage/widgets/scroll_view.h"

namespace Engine {

class ShopTabButtonView final : public BaseTabButtonView {
public:
    void ChangeSelectionState(bool isSelected) override;
    void SetEnabled(bool isEnabled);
    // Free wins.
    void UpdateRibbonsDisplayState(bool hasSale, bool hasFreeClaim);

private:
    stage::Ref<stage::Object> _tabOnFrame, _tabOffFrame, _tabOnText, _tabOffText;
    stage::Ref<stage::Object> _freeRibbon, _saleRibbon;
    // Says from which level on it opens.
    stage::Ref<stage::Object> _closedNote;

    STAGE_DESCRIBE(ShopTabButtonView, (BaseTabButtonView), _tabOnFrame, _tabOffFrame, _tabOnText, _tabOffText,
        _freeRibbon, _saleRibbon, _closedNote)
};

class ShopTabView final : public BaseTabContentView<> {
public:
    ShopType Shop() const { return _shop; }
    stage::Ref<ShopTabButtonView> ShopTabButton;

    // At the end of the shelf.
    void AddGoods(stage::Object& card) { card.SetParent(&_goods->GetObject(), stage::Reparent::KeepLocal); }
    // Several take turns, the one in place 0 first.
    void AddWidget(stage::Object& widget, std::size_t place);
    // While it says so he can't press them, and their time stands still.
    std::function<bool()> IsCovered;
    void RemoveWidget(const stage::Object& widget);
    // It has its turn now: what he has bought flies there.
    void BringForward(const stage::Object& widget);
    // There are more goods than find room.
    bool CanScroll() const;
    // How far he has scrolled, and back there once the goods have come anew.
    stage::Vector2 Place() const { return _shelf->NormalizedPosition(); }
    void ReturnTo(stage::Vector2 place);

private:
    void OnEnable() override;
    void OnBaseMonoDestroy() override;
    void Arrange();
    void BeginTurns();
    void GiveTurn(std::size_t next);
    void SlideWidgets();
    void ShowArrows();
    // So many pages on.
    void Turn(float pages);

    ShopType _shop = ShopType::BingoCredits;
    stage::Ref<stage::ScrollView> _shelf;
    stage::Ref<stage::ContentSizeFitter> _goods;
    stage::Ref<stage::RectTransform> _widgetPlace;
    // To what stands on the shelf out of sight.
    stage::Ref<stage::Button> _back, _further;
    // Beside the goods, and above them.
    float _widgetWidth = 344, _widgetHeight = 264, _distance = 24;
    // Seconds that each of several is seen, and that it needs to come in.
    float _widgetSlideInterval = 2, _widgetSlideDuration = 1;
    stage::Ease _widgetSlideEase = stage::Ease::OutSine;

    std::vector<stage::Ref<stage::Object>> _widgets;
    std::size_t _currentWidget = 0;
    stage::Tween _sliding;
    stage::Subscriptions _following;
    stage::Tween _turning;

    STAGE_DESCRIBE(ShopTabView, (BaseTabContentView<>), ShopTabButton, _shop, _shelf, _goods, _widgetPlace, _back,
        _further, _widgetWidth, _widgetHeight, _distance, _widgetSlideInterval, _widgetSlideDuration, _widgetSlideEase)
};

}  // namespace Engine
