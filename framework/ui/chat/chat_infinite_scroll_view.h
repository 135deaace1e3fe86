// A list of many chat messages, each with its own height. Only the visible ones have views.
#pragma once

#include <functional>
#include <vector>

#include "framework/ui/chat/chat_message.h"
#include "framework/ui/lists/row_window.h"
#include "stage/widgets/scroll_view.h"

namespace Foundation {

class ChatInfiniteScrollView final : public BaseView<> {
public:
    ChatInfiniteScrollView();

    // Set these two functions before InitData. `OnHeight` returns the height of a message. `OnFill` shows a message in
    // one of Views().
    std::function<int(int item)> OnHeight;
    std::function<void(int item, int view)> OnFill;

    const std::vector<stage::Ref<BaseChatMessageView>>& Views() const { return _views; }
    // Sets views that the caller has created. If more are needed, they are copied from the template.
    void SetViews(std::vector<stage::Ref<BaseChatMessageView>> views);

    // Shows `count` messages and scrolls to the last one.
    void InitData(int count);
    // Another name for InitData.
    void ApplyDataTo(int count) { InitData(count); }
    void ScrollToBottom();

    void OnWake() override;

private:
    float CalcSizesPositions(int count);
    float Top(int item) const { return _tops[static_cast<std::size_t>(item)]; }
    float Height(int item) const { return _heights[static_cast<std::size_t>(item)]; }
    // Returns the last message that begins no further than `depth` from the top of the list.
    int ItemAt(float depth) const;
    void ShowVisible(Rebinding rebinding);
    void Place(ViewBase& view, int item);

    stage::Ref<BaseChatMessageView> _prefab;
    int TopPadding = 10;
    int BottomPadding = 10;
    int ItemSpacing = 2;
    stage::Ref<stage::ScrollView> _scroll;

    std::vector<stage::Ref<BaseChatMessageView>> _views;
    RowWindow _window;
    int _count = 0;
    std::vector<float> _heights, _tops;
    bool _isChanging = false;
    stage::Subscription _following;

    STAGE_DESCRIBE(
        ChatInfiniteScrollView, (BaseView<>), ScrollToBottom, _prefab, TopPadding, BottomPadding, ItemSpacing, _scroll)
};

}  // namespace Foundation
