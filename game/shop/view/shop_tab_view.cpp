/*
 * Lays out a shop tab, with its widgets to the left of a shelf that scrolls sideways, or above one
 * that scrolls down if the screen is upright. One widget is shown at a time: ShowWidget stops the
 * running slide, shows the chosen widget and, if there are several, lets SlideWidgets take turns
 * from there. Arrange adapts the layout to the screen and to whether there are widgets, and also
 * scrolls the shelf back to its start. ReturnTo can restore the place after that.
 */
#include "game/shop/view/shop_tab_view.h"

#include <algorithm>
#include <cmath>

#include "framework/ui/shown.h"
#include "stage/core/stage.h"
#include "stage/screen/surface.h"
#include "stage/widgets/input.h"

namespace Engine {

namespace {

// Space for the first pack's button, which grows under the mouse. Must be equal to the left padding in
// assets/shop/Tab.json.
constexpr float BeforeFirstPack = 12;

}  // namespace

// Makes the packs of a horizontal shelf just wide enough that none is cut off at its end.
class WholePacksFitter final : public stage::ContentSizeFitter {
    // The base class must set the preferred width first, or each call would stretch the result of
    // the last. The width of n packs is edges + n * pack, where pack includes one spacing. Say
    // edges is 10, pack 250 and the parent 1000 wide: room is 3.96, so three packs fit and the row
    // grows by 3.96 / 3 = 1.32. Six packs then go from 1510 to 1990, which gives each 330, and
    // three fill the 990 exactly. If not even one fits, the divisor stays 1 and the row shrinks
    // instead. All packs are taken to be as wide as the first.
    void Arrange(stage::Axis axis) override {
        ContentSizeFitter::Arrange(axis);
        if (axis != stage::Axis::Horizontal || stage::Get<stage::Surface>().IsUpright()) return;
        if (GetObject().ChildCount() == 0) return;
        const auto& row = *GetObject().Find<stage::RowLayout>();
        const float edges = row.GetPadding().Along(axis) - row.Spacing();
        const float pack = stage::PreferredSizeOf(*GetObject().Child(0), axis) + row.Spacing();
        const float room = (GetObject().Parent()->GetRect()->Width() - edges) / pack;
        const float wider = room / std::max(std::floor(room), 1.f);
        GetRect()->SetWidth((GetRect()->Width() - edges) * wider + edges);
    }
    STAGE_DESCRIBE(WholePacksFitter, (stage::ContentSizeFitter))
};
STAGE_REGISTER(WholePacksFitter);

STAGE_REGISTER(ShopTabButtonView);

void ShopTabButtonView::ChangeSelectionState(bool isSelected) {
    for (const auto& part : {_tabOnFrame, _tabOnText}) SetShown(part, isSelected);
    for (const auto& part : {_tabOffFrame, _tabOffText}) SetShown(part, !isSelected);
}

void ShopTabButtonView::SetEnabled(bool isEnabled) {
    if (const auto button = GetObject().Find<stage::Button>()) button->SetEnabled(isEnabled);
    SetShown(_closedNote, !isEnabled);
}

// A free claim takes precedence over a sale, so the two ribbons never appear together.
void ShopTabButtonView::UpdateRibbonsDisplayState(bool hasSale, bool hasFreeClaim) {
    SetShown(_freeRibbon, hasFreeClaim);
    SetShown(_saleRibbon, hasSale && !hasFreeClaim);
}

void ShopTabView::OnEnable() {
    BaseTabContentView::OnEnable();
    // Drop the subscriptions from the last time the tab was enabled, or each event would be
    // handled twice.
    _following.End();
    _following += stage::Get<stage::Surface>().OnResized.Subscribe([this] { Arrange(); });
    _following += _shelf->OnValueChanged.Subscribe([this](stage::Vector2) { ShowArrows(); });
    _following += _back->OnClick.Subscribe([this] { ScrollPages(-1); });
    _following += _forward->OnClick.Subscribe([this] { ScrollPages(1); });
    // Don't let a widget slide away while a finger is on the screen, or while a tip covers it.
    _following += stage::Get<stage::Input>().OnRead.Subscribe([this] {
        if (!_sliding) return;
        const bool waits = !stage::Get<stage::Input>().Touches().empty() || (IsCovered && IsCovered());
        waits ? _sliding.Pause() : _sliding.Play();
    });
    // Begin again with the first widget: the player may have been away for a while.
    ShowFirstWidget();
}

void ShopTabView::OnBaseMonoDestroy() {
    // The callbacks of the slide use this view, so they must not run after it is gone.
    _sliding.Kill();
    _scrolling.Kill();
    BaseTabContentView::OnBaseMonoDestroy();
}

void ShopTabView::Arrange() {
    const bool isUpright = stage::Get<stage::Surface>().IsUpright();
    const bool hasWidget = !_widgets.empty();
    _widgetPlace->GetObject().SetActive(hasWidget);
    _widgetPlace->SetAnchors({0, isUpright ? 1.f : 0.f}, {isUpright ? 1.f : 0.f, 1});
    _widgetPlace->SetPivot({0, 1});
    _widgetPlace->SetAnchoredPosition({0, 0});
    _widgetPlace->SetSizeDelta(isUpright ? stage::Vector2{0, _widgetHeight} : stage::Vector2{_widgetWidth, 0});

    stage::RectTransform& shelf = *_shelf->GetRect();
    // The shelf starts 12 further left than the packs should. With a widget 300 wide and a
    // distance of 20, it starts at 308, and its padding puts the first pack at 320.
    shelf.SetOffsetMin({(hasWidget && !isUpright ? _widgetWidth + _distance : 0) - BeforeFirstPack, 0});
    shelf.SetOffsetMax({0, hasWidget && isUpright ? -_widgetHeight - _distance : 0});
    _shelf->SetAxes(!isUpright, isUpright);

    stage::RectTransform& goods = *_shelf->Content();
    goods.SetAnchors({0, isUpright ? 1.f : 0.f}, {isUpright ? 1.f : 0.f, 1});
    goods.SetPivot({0, 1});
    goods.SetAnchoredPosition({0, 0});
    goods.SetSizeDelta({0, 0});
    using enum stage::FitMode;
    // Fit the content to its packs only in the direction of scrolling. In the other one, the
    // anchors stretch it to the viewport.
    _goods->SetFit(isUpright ? None : Preferred, isUpright ? Preferred : None);
    _back->GetRect()->SetAnchoredPosition({shelf.OffsetMin().x, 0});
    ShowArrows();
}

// Only a horizontal shelf has arrows. On a vertical one, a pack that is cut off shows that there are more.
void ShopTabView::ShowArrows() {
    const float scrolled = -_shelf->Content()->AnchoredPosition().x;
    const float hidden = _shelf->Content()->Width() - _shelf->Viewport().Width();
    // The margin of 1, here and below, keeps rounding errors from showing an arrow with nothing
    // behind it.
    const bool hasArrows = !stage::Get<stage::Surface>().IsUpright() && hidden > 1;
    SetShown(_back, hasArrows && scrolled > 1);
    SetShown(_forward, hasArrows && scrolled < hidden - 1);
}

void ShopTabView::ScrollPages(float pages) {
    constexpr float Seconds = 0.3f;
    const stage::RectTransform& goods = *_shelf->Content();
    if (_scrolling || goods.GetObject().ChildCount() == 0) return;
    // Scroll by whole packs.
    const float card = goods.GetObject().Child(0)->GetRect()->Width() + _distance, view = _shelf->Viewport().Width();
    // If a card takes 330 and the view is 1000 wide, a page is 3 * 330 = 990. From 1320, the next
    // page would be at 2310, but with 1980 hidden the shelf stops there.
    const float to = -goods.AnchoredPosition().x + pages * card * std::floor(view / card);
    // Not below zero, even if all packs fit: std::clamp needs an upper bound that isn't less than
    // the lower one.
    const float hidden = std::max(goods.Width() - view, 0.f);
    _shelf->StopMovement();
    _scrolling = stage::Tween::MoveAnchoredX(_shelf->Content(), -std::clamp(to, 0.f, hidden), Seconds)
                     .SetEase(stage::Ease::OutSine);
}

bool ShopTabView::CanScroll() const {
    const stage::Vector2 room = _shelf->Viewport().Size(), goods = _shelf->Content()->Size();
    return goods.x > room.x + 1 || goods.y > room.y + 1;
}

void ShopTabView::ReturnTo(stage::Vector2 place) {
    // The position is relative to the size of the content, so measure the new packs first.
    stage::Get<stage::Layouts>().Rebuild(*_shelf->Content());
    _shelf->SetNormalizedPosition(place);
}

void ShopTabView::AddWidget(stage::Object& widget, std::size_t place) {
    widget.SetParent(&_widgetPlace->GetObject(), stage::Reparent::KeepLocal);
    // A place past the end means the end. ShopTabController relies on this to put the tab's own
    // widget after the banners, however many of them have loaded.
    _widgets.emplace(_widgets.begin() + static_cast<std::ptrdiff_t>(std::min(place, _widgets.size())), &widget);
    ShowFirstWidget();
}

void ShopTabView::RemoveWidget(const stage::Object& widget) {
    std::erase_if(_widgets, [&](const auto& other) { return !other || other == &widget; });
    ShowWidget(0);
    // Only move the packs if there is no widget left beside them: the player may be about to press a pack.
    if (_widgets.empty()) Arrange();
}

void ShopTabView::BringForward(const stage::Object& widget) {
    std::erase(_widgets, nullptr);
    const auto place = std::find(_widgets.begin(), _widgets.end(), &widget);
    if (place != _widgets.end()) ShowWidget(static_cast<std::size_t>(place - _widgets.begin()));
}

void ShopTabView::ShowFirstWidget() {
    std::erase(_widgets, nullptr);
    ShowWidget(0);
    Arrange();
}

void ShopTabView::ShowWidget(std::size_t next) {
    // Stop the slide before anything else: its callback uses _currentWidget as an index, which may
    // no longer fit a list that has changed. Callers remove null widgets first, as the loop uses
    // each one. With an empty list, the loop never reads _widgets[next].
    _sliding.Kill();
    _currentWidget = next;
    for (const auto& widget : _widgets) {
        widget->SetActive(widget == _widgets[next]);
        // A slide that was stopped halfway may have left widgets off their place.
        widget->GetRect()->SetAnchoredPosition({0, 0});
    }
    if (_widgets.size() > 1) SlideWidgets();
}

// The current widget leaves to the left, while the next one comes in from the right.
void ShopTabView::SlideWidgets() {
    const auto slide = stage::Tween::Sequence();
    slide.Wait(_widgetSlideInterval).Call([this] {
        const auto leaving = _widgets[_currentWidget];
        // After the last widget comes the first: with three, 2 is followed by (2 + 1) % 3 = 0.
        _currentWidget = (_currentWidget + 1) % _widgets.size();
        const auto coming = _widgets[_currentWidget];
        const float width = _widgetPlace->Size().x;
        coming->Show();
        coming->GetRect()->SetAnchoredPosition({width, 0});
        const auto move = [&](const stage::Ref<stage::Object>& widget, float to) {
            return stage::Tween::MoveAnchoredX(widget->GetRect(), to, _widgetSlideDuration).SetEase(_widgetSlideEase);
        };
        const auto change = stage::Tween::Sequence();
        // Both moves have the same length, duration and ease, so the widgets stay side by side.
        // The one that leaves may be destroyed on the way, hence the check.
        change.Append(move(leaving, -width)).Join(move(coming, 0)).Call([this, leaving] {
            if (leaving) leaving->Hide();
            SlideWidgets();
        });
        // Replace the finished wait, so that pausing or killing _sliding affects the move that is
        // now running.
        _sliding = change;
    });
    _sliding = slide;
}

}  // namespace Engine
