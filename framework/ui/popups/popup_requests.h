// Popups that were asked for, in stacks. Whoever is called for a popup may ask for others or close some, so stacks stay
// in order while they are walked.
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
    // The scheduler follows the popup's state.
    stage::Subscription StateChanges;
    TimerPtr LoadTimeout;
    // Held while it waits, so that its view is there at once.
    std::shared_ptr<const stage::Template> Prepared;
    // Whoever is told of its end may end it once more.
    bool IsClosing = false;

    bool IsOnTop() const { return DisplayMode != PopupDisplayMode::Regular; }
    // Loaded, or given up.
    bool HasShown() const { return _hasShown; }
    bool HasClosed() const { return _hasClosed; }

    void AddOnCompleteClose(ResultCallback onComplete);
    void OnShowComplete(const Result<>& result);
    // `closeBeforeShowLegal`: nobody is told that it was never shown.
    void OnCloseComplete(bool closeBeforeShowLegal);

private:
    ResultCallback _onCompleteShow;
    std::vector<ResultCallback> _onCompleteClose;
    bool _hasShown = false;
    bool _hasClosed = false;
};

using ShowRequestPtr = std::shared_ptr<ShowRequest>;

// The last one is on top.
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

    // From the top, those that are there when it begins and still are when their turn comes.
    void Foreach(const std::function<void(const ShowRequestPtr&)>& action);
    ShowRequestPtr Find(const Filter& filter);
    bool HasAny(const Filter& filter) const;
    // The best on top.
    void Sort();

private:
    // While somebody walks, removed requests leave an empty slot.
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
