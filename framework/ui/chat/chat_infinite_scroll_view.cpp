/*
 * Shows a long chat with few views: only the messages inside the viewport get one. InitData asks
 * for all heights at once and turns them into offsets from the top. Then ShowVisible finds the
 * visible range, and `_window` calls Bind for its views. Later scrolling repeats only the last
 * step, so a message whose height changes needs a new InitData.
 */
#include "framework/ui/chat/chat_infinite_scroll_view.h"

#include <algorithm>

#include "framework/ui/lists/copies.h"

namespace Foundation {

STAGE_REGISTER(ChatInfiniteScrollView);

ChatInfiniteScrollView::ChatInfiniteScrollView() {
    _window.Bind = [this](ViewBase& view, int item) {
        view.GetObject().SetActive(item < _count);
        // Place reads `_tops` and `_heights` by item, so it must not run for an item beyond the
        // count.
        if (item >= _count) return;
        Place(view, item);
        const auto number = std::find_if(_views.begin(), _views.end(), [&](const auto& v) { return v.Get() == &view; });
        if (OnFill) OnFill(item, static_cast<int>(number - _views.begin()));
    };
}

void ChatInfiniteScrollView::OnWake() {
    if (_prefab) _prefab->GetObject().Hide();
    _following = _scroll->OnValueChanged.Subscribe([this](stage::Vector2) {
        if (!_isChanging) ShowVisible(Rebinding::New);
    });
}

void ChatInfiniteScrollView::SetViews(std::vector<stage::Ref<BaseChatMessageView>> views) {
    _views = std::move(views);
    _window.SetViews({_views.begin(), _views.end()});
}

float ChatInfiniteScrollView::CalcSizesPositions(int count) {
    _heights.clear();
    _tops.clear();
    float depth = static_cast<float>(TopPadding);
    for (int item = 0; item < count; ++item) {
        const auto height = static_cast<float>(OnHeight ? OnHeight(item) : 0);
        _tops.push_back(depth);
        _heights.push_back(height);
        depth += height + static_cast<float>(ItemSpacing);
    }
    // The loop adds spacing after the last message too; take it off once. With the default
    // paddings, heights 30 and 40 give tops 10 and 42, a depth of 84, and a total of 92.
    const int gap = count > 0 ? ItemSpacing : 0;
    return depth + static_cast<float>(BottomPadding - gap);
}

void ChatInfiniteScrollView::InitData(int count) {
    _count = count;
    ScrollToBottom();
    ShowVisible(Rebinding::All);
}

void ChatInfiniteScrollView::ScrollToBottom() {
    // Keeps the scroll handler from binding views while the height and the position don't match
    // yet.
    _isChanging = true;
    _scroll->Content()->SetHeight(CalcSizesPositions(_count));
    _scroll->SetVerticalPosition(0);
    _isChanging = false;
}

// With tops 10 and 42, a depth of 41 gives message 0 and 42 gives message 1. A depth of 5, inside
// the padding, gives -1, which is raised to 0.
int ChatInfiniteScrollView::ItemAt(float depth) const {
    const auto next = std::upper_bound(_tops.begin(), _tops.end(), depth);
    return std::max(static_cast<int>(next - _tops.begin()) - 1, 0);
}

void ChatInfiniteScrollView::ShowVisible(Rebinding rebinding) {
    if (_count == 0) return _window.Refresh();
    const stage::RectTransform& room = _scroll->Viewport();
    const float hidden = _scroll->Content()->BoundsIn(room).Max().y - room.LocalRect().Max().y;
    const int first = ItemAt(hidden), last = ItemAt(hidden + room.Height());
    // Both ends count: messages 3 to 7 need five views, so a difference of 4 is already too much
    // for four views.
    if (last - first >= _window.Count() && _prefab) {
        while (last - first >= static_cast<int>(_views.size()))
            _views.emplace_back(ShowCopy(*_prefab, &_scroll->Content()->GetObject()));
        SetViews(_views);
        rebinding = Rebinding::All;
    }
    _window.Cover(first, last, rebinding);
}

void ChatInfiniteScrollView::Place(ViewBase& view, int item) {
    stage::RectTransform& rect = *view.GetRect();
    rect.SetAnchors({0, 1}, {1, 1});
    rect.SetPivot({0.5f, 1});
    rect.SetSizeDelta({rect.SizeDelta().x, Height(item)});
    rect.SetAnchoredPosition({0, -Top(item)});
}

}  // namespace Foundation
