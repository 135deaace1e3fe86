/*
 * Keeps the requests for popups in order and reports to the callers, first that loading has ended,
 * then that the popup has closed. A stack clears the slot of a removed request, and erases the
 * slot once no loop runs over the stack. `_activeCount` counts only the filled slots, so a
 * difference from the size means that there is something to erase.
 */
#include "framework/ui/popups/popup_requests.h"

#include <tuple>

#include "framework/logs/debugger.h"

namespace Foundation {

namespace {

// Calls the callback, and logs any exception that it throws, so that the other callbacks are still called.
void Tell(const ResultCallback& waiting, const Result<>& result) {
    try {
        if (waiting) waiting(result);
    } catch (...) {
        Debugger::LogException("[Service][Popup] callback of a shown or closed popup");
    }
}

}  // namespace

ShowRequest::ShowRequest(PopupDisplayMode displayMode, int primaryPriority, int secondaryPriority,
    std::shared_ptr<PopupControllerBase> controller, ResultCallback onCompleteShow)
    : DisplayMode(displayMode),
      PrimaryPriority(primaryPriority),
      SecondaryPriority(secondaryPriority),
      Controller(std::move(controller)),
      _onCompleteShow(std::move(onCompleteShow)) {}

void ShowRequest::AddOnCompleteClose(ResultCallback onComplete) {
    if (onComplete) _onCompleteClose.push_back(std::move(onComplete));
}

void ShowRequest::OnShowComplete(const Result<>& result) {
    Debugger::Assert(
        "[Service][Popup] A popup was reported as shown twice, or after it had closed", !_hasShown && !_hasClosed);
    // Set before the callback runs, because the callback may close the popup at once.
    // OnCloseComplete then has no failure to report.
    _hasShown = true;
    Tell(std::exchange(_onCompleteShow, {}), result);
}

void ShowRequest::OnCloseComplete(bool closeBeforeShowLegal) {
    if (!_hasShown && !closeBeforeShowLegal) OnShowComplete(Result<>::Failure("forced to close before show"));
    // Set before the loop, so that PopupService answers a further attempt to close at once. A
    // callback added during the loop would go into the new, empty list and not be called.
    _hasClosed = true;
    _onCompleteShow = {};
    for (const ResultCallback& onComplete : std::exchange(_onCompleteClose, {})) Tell(onComplete, {});
}

void ShowRequestStack::Push(ShowRequestPtr request) {
    Debugger::Assert("[Service][Popup] A popup was added to a queue twice, or after it had closed",
        !request->HasClosed() && !Contains(*request), request->Controller->ToString());
    _stack.push_back(std::move(request));
    ++_activeCount;
}

void ShowRequestStack::Remove(const Filter& filter) {
    for (std::size_t i = _stack.size(); i-- > 0;) {
        if (!_stack[i] || !filter(*_stack[i])) continue;
        _stack[i] = nullptr;
        --_activeCount;
    }
    Cleanup();
}

void ShowRequestStack::Remove(const ShowRequest& request) {
    // Compares the controllers, not the requests. The caller must hold its own pointer to
    // `request`: clearing the slot may release the stack's last one while the filter still reads
    // it.
    Remove([&](const ShowRequest& other) { return other.Controller == request.Controller; });
}

bool ShowRequestStack::Contains(const ShowRequest& request) const { return Get(*request.Controller) != nullptr; }

ShowRequestPtr ShowRequestStack::Get(const PopupControllerBase& controller) const {
    for (const ShowRequestPtr& request : _stack)
        if (request && request->Controller.get() == &controller) return request;
    return nullptr;
}

ShowRequestPtr ShowRequestStack::Get(int controllerId) const {
    for (const ShowRequestPtr& request : _stack)
        if (request && request->Controller->Id() == controllerId) return request;
    return nullptr;
}

ShowRequestPtr ShowRequestStack::Peek() const {
    for (std::size_t i = _stack.size(); i-- > 0;)
        if (_stack[i]) return _stack[i];
    return nullptr;
}

void ShowRequestStack::Foreach(const std::function<void(const ShowRequestPtr&)>& action) {
    const Walk walk(*this);
    // A request that is pushed during the loop lands above `i` and isn't visited. The local
    // pointer keeps a request alive if `action` removes it.
    for (std::size_t i = _stack.size(); i-- > 0;)
        if (const ShowRequestPtr request = _stack[i]) action(request);
}

ShowRequestPtr ShowRequestStack::Find(const Filter& filter) {
    const Walk walk(*this);
    for (std::size_t i = _stack.size(); i-- > 0;)
        if (ShowRequestPtr request = _stack[i]; request && filter(*request)) return request;
    return nullptr;
}

bool ShowRequestStack::HasAny(const Filter& filter) const {
    // There is no Walk here, so `filter` must not change the stack.
    return std::any_of(
        _stack.begin(), _stack.end(), [&](const ShowRequestPtr& request) { return request && filter(*request); });
}

void ShowRequestStack::Sort() {
    const auto rank = [](const ShowRequestPtr& request) {
        if (!request) return std::tuple(true, false, false, 0, 0);
        // The highest rank ends on top. If the priorities are equal, the secondary one decides: of
        // (5, -1) and (5, -2), the first is on top. It is the older request, because PopupService
        // counts this number down.
        return std::tuple(false, IsLoading(request->Controller->State()), request->IsOnTop(), request->PrimaryPriority,
            request->SecondaryPriority);
    };
    const Walk walk(*this);
    std::stable_sort(_stack.begin(), _stack.end(),
        [&](const ShowRequestPtr& a, const ShowRequestPtr& b) { return rank(a) < rank(b); });
}

void ShowRequestStack::Cleanup() {
    if (_lockCleanup == 0 && _activeCount != _stack.size()) std::erase(_stack, nullptr);
}

}  // namespace Foundation
