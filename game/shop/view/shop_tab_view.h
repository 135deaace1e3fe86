// The layout of a tab in the shop. The packs are on a shelf that scrolls sideways, with the tab's widgets to the left.
// On a portrait screen the shelf scrolls up and down, with the widgets above.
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
    // Shows at most one ribbon. If there are both a sale and a free item, it is the ribbon for the free item.
    void UpdateRibbonsDisplayState(bool hasSale, bool hasFreeClaim);

private:
    stage::Ref<stage::Object> _tabOnFrame, _tabOffFrame, _tabOnText, _tabOffText;
    stage::Ref<stage::Object> _freeRibbon, _saleRibbon;
    // The note that says at which level the player can use this tab.
    stage::Ref<stage::Object> _closedNote;

    STAGE_DESCRIBE(ShopTabButtonView, (BaseTabButtonView), _tabOnFrame, _tabOffFrame, _tabOnText, _tabOffText,
        _freeRibbon, _saleRibbon, _closedNote)
};

class ShopTabView final : public BaseTabContentView<> {
public:
    ShopType Shop() const { return _shop; }
    stage::Ref<ShopTabButtonView> ShopTabButton;

    void AddGoods(stage::Object& card) { card.SetParent(&_goods->GetObject(), stage::Reparent::KeepLocal); }
    // Adds a widget beside the shelf. Several widgets take turns, beginning with the one in place 0.
    void AddWidget(stage::Object& widget, std::size_t place);
    // Whether a tip covers the widgets. While it does, they don't take turns, because the player can't press them.
    std::function<bool()> IsCovered;
    void RemoveWidget(const stage::Object& widget);
    // Shows this widget immediately. Call this when something that the player has bought is about to fly to the widget.
    void BringForward(const stage::Object& widget);
    // Whether there are more packs than fit on the screen.
    bool CanScroll() const;
    // How far the player has scrolled. Pass it to ReturnTo after replacing the packs.
    stage::Vector2 Place() const { return _shelf->NormalizedPosition(); }
    void ReturnTo(stage::Vector2 place);

private:
    void OnEnable() override;
    void OnBaseMonoDestroy() override;
    void Arrange();
    void ShowFirstWidget();
    void ShowWidget(std::size_t next);
    void SlideWidgets();
    void ShowArrows();
    // Scrolls forward by this many pages, or back if the number is negative.
    void ScrollPages(float pages);

    ShopType _shop = ShopType::BingoCredits;
    stage::Ref<stage::ScrollView> _shelf;
    stage::Ref<stage::ContentSizeFitter> _goods;
    stage::Ref<stage::RectTransform> _widgetPlace;
    // Arrows that scroll to packs out of sight.
    stage::Ref<stage::Button> _back, _forward;
    // The width of the widgets if they are beside the shelf, their height if they are above it, and the gap between
    // widgets and shelf.
    float _widgetWidth = 344, _widgetHeight = 264, _distance = 24;
    // How long each widget is shown, and how long the next one takes to slide in. Seconds.
    float _widgetSlideInterval = 2, _widgetSlideDuration = 1;
    stage::Ease _widgetSlideEase = stage::Ease::OutSine;

    std::vector<stage::Ref<stage::Object>> _widgets;
    std::size_t _currentWidget = 0;
    stage::Tween _sliding;
    stage::Subscriptions _following;
    stage::Tween _scrolling;

    STAGE_DESCRIBE(ShopTabView, (BaseTabContentView<>), ShopTabButton, _shop, _shelf, _goods, _widgetPlace, _back,
        _forward, _widgetWidth, _widgetHeight, _distance, _widgetSlideInterval, _widgetSlideDuration, _widgetSlideEase)
};

}  // namespace Engine
