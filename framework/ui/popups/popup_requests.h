// Requests to show a popup, and stacks of them. Code that is called during a loop over a stack may request or close
// other popups, so removed requests leave an empty slot until the loop ends.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/ui/popups/popup_controller.h"

namespace stage {
class Template;
}

namespace Foundation {

class ShowRequest {
public:
    ShowRequest(PopupDisplayMode displayMode, int primaryPriority, int secondaryPriority,
        std::shared_ptr<PopupControllerBase> controller, ResultCallback onCompleteShow);

    const PopupDisplayMode DisplayMode;
    const int PrimaryPriority;
    const int SecondaryPriority;
    const std::shared_ptr<PopupControllerBase> Controller;
    // PopupService's subscription to the state of the popup.
    stage::Subscription StateChanges;
    TimerPtr LoadTimeout;
    // The popup's template. It is loaded while the popup waits, so that the popup can then open faster.
    std::shared_ptr<const stage::Template> Prepared;
    // Set while the popup is being closed, because a callback may try to close it again.
    bool IsClosing = false;

    bool IsOnTop() const { return DisplayMode != PopupDisplayMode::Regular; }
    // Whether the popup has finished loading, successfully or not. It may not be visible yet.
    bool HasShown() const { return _hasShown; }
    bool HasClosed() const { return _hasClosed; }

    void AddOnCompleteClose(ResultCallback onComplete);
    void OnShowComplete(const Result<>& result);
    // Reports to the callers that the popup has closed. If it was never shown, the callback of Show gets a failure or,
    // with `closeBeforeShowLegal`, isn't called.
    void OnCloseComplete(bool closeBeforeShowLegal);

private:
    ResultCallback _onCompleteShow;
    std::vector<ResultCallback> _onCompleteClose;
    bool _hasShown = false;
    bool _hasClosed = false;
};

using ShowRequestPtr = std::shared_ptr<ShowRequest>;

// A stack of requests. The last one is on top.
class ShowRequestStack {
public:
    using Filter = std::function<bool(const ShowRequest&)>;

    void Push(ShowRequestPtr request);
    void Remove(const Filter& filter);
    void Remove(const ShowRequest& request);
    bool Contains(const ShowRequest& request) const;
    ShowRequestPtr Get(const PopupControllerBase& controller) const;
    ShowRequestPtr Get(int controllerId) const;
    ShowRequestPtr Peek() const;
    bool IsEmpty() const { return _activeCount == 0; }

    // Calls `action` for each request, from the top. Leaves out those that are added or removed during the loop.
    void Foreach(const std::function<void(const ShowRequestPtr&)>& action);
    ShowRequestPtr Find(const Filter& filter);
    bool HasAny(const Filter& filter) const;
    // Sorts the requests. The one to show next is on top.
    void Sort();

private:
    // Exists during a loop over the stack. Requests that are removed in the meantime leave an empty slot.
    class Walk {
    public:
        explicit Walk(ShowRequestStack& stack) : _stack(stack) { ++_stack._lockCleanup; }
        ~Walk() {
            --_stack._lockCleanup;
            _stack.Cleanup();
        }

    private:
        ShowRequestStack& _stack;
    };
    void Cleanup();

    std::vector<ShowRequestPtr> _stack;
    std::size_t _activeCount = 0;
    int _lockCleanup = 0;
};

}  // namespace Foundation
