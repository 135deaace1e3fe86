#include "game/album/reward_queue.h"

#include <algorithm>
#include <utility>

#include "framework/ui/popups/popup_controller.h"
#include "game/session/state_ids.h"

namespace Engine {

namespace {

// Seconds to wait for the letter with a prize.
constexpr double LetterTimeout = 5;

const PopupOptions Options{
    .AllowedStates = {StateId::Lobby, StateId::Saga, StateId::Room, StateId::EndGame, StateId::TreasureIsland},
    .WaitsWhileBusy = true,
    .CloseReaction = PopupCloseReaction::None,
};

}  // namespace

RewardQueue::RewardQueue(
    const stage::Disposable& owner, const std::shared_ptr<IPopupService>& popups, std::weak_ptr<ITimerService> timers)
    : _owner(owner), _popups(popups), _timers(std::move(timers)) {
    _otherPopupsEnd = popups->OnNoMorePopupsToShow.Subscribe([this] { Run(); });
}

void RewardQueue::Add(const std::string& id, MakePopup make, bool isNews) {
    _expected.erase(id);
    const bool isKnown = _running.Id == id || std::ranges::find(_waiting, id, &Entry::Id) != _waiting.end();
    const auto place = isNews ? std::ranges::find(_waiting, false, &Entry::IsNews) : _waiting.end();
    if (!isKnown) _waiting.insert(place, {id, std::move(make), isNews});
    Run();
}

std::shared_ptr<void> RewardQueue::Hold() {
    if (auto held = _hold.lock()) return held;
    std::shared_ptr<void> hold(this, [queue = weak_from_this()](void*) {
        const auto still = queue.lock();
        // The resolver is null while the game closes: no popup can be shown then.
        if (still && BaseEngineBehaviour::GetServiceResolver()) still->Run();
    });
    _hold = hold;
    return hold;
}

void RewardQueue::WhenEmpty(std::function<void()> callback) {
    _whenEmpty.push_back(std::move(callback));
    BringToFront();
    NotifyIfEmpty();
}

// If this queue's popup hasn't opened yet, shows it in front of the current popup. The current popup may be waiting
// until this queue is empty, and would then never close.
void RewardQueue::BringToFront() {
    const auto popup = _popup.lock();
    const auto popups = _popups.lock();
    if (!popup || !popups || popup->State() != PopupState::Queued) return;
    _waiting.push_front(std::exchange(_running, {}));
    popups->Close(popup->Id());
    Run();
}

void RewardQueue::Expect(const std::string& id) {
    _expected.insert(id);
    const auto timers = _timers.lock();
    if (!timers) return;
    timers->StartTimer(LetterTimeout, stage::InAnyCase([queue = weak_from_this(), id] {
        const auto still = queue.lock();
        if (still && still->_expected.erase(id) > 0) still->NotifyIfEmpty();
    }));
}

void RewardQueue::Run() {
    // Do nothing if the game has already ended: some screens release their hold on this queue only after that.
    if (_owner.IsDisposed() || !_running.Id.empty() || !_hold.expired()) return;
    if (_waiting.empty()) return NotifyIfEmpty();
    const Entry next = std::move(_waiting.front());
    _waiting.pop_front();
    _running = next;
    const auto popup = next.Make();
    const auto popups = _popups.lock();
    if (!popup || !popups) {
        _running = {};
        return Run();
    }
    _popup = popup;
    const auto finish = [queue = weak_from_this(), next] {
        if (const auto still = queue.lock()) still->Finish(next);
    };
    // Remember whether the player closes the popup. If they go to another screen instead, popups are blocked when this
    // one begins to disappear, and Finish shows it again later. Don't check this in Finish: by then, the next screen
    // may have blocked popups.
    _isClosedByPlayer = false;
    _leaving = popup->OnStateChange.Subscribe([this, popups = popups.get()](const PopupControllerBase& leaving) {
        if (leaving.State() == PopupState::HideTransition) _isClosedByPlayer = !popups->IsLogicallyBlocked();
    });
    _closing = popup->OnClose.Subscribe([finish](const PopupControllerBase&) { finish(); });
    const auto finishFailed = [finish](const Result<>& shown) {
        if (shown.Failed()) finish();
    };
    PopupOptions options = Options;
    options.AllowedClosingByHotkey = options.CloseOnBlockerClick = next.IsNews;
    popups->Show(popup, PopupDisplayMode::OnTopShowPrevious, finishFailed, std::move(options));
}

void RewardQueue::Finish(const Entry& entry) {
    if (_running.Id != entry.Id) return;
    _running = {};
    const auto popups = _popups.lock();
    // If the player has gone to another screen without closing the popup, show it again there.
    if (popups && popups->IsLogicallyBlocked() && !_isClosedByPlayer) return _waiting.push_front(entry);
    Run();
}

void RewardQueue::NotifyIfEmpty() {
    if (!_running.Id.empty() || !_waiting.empty() || !_expected.empty()) return;
    for (const auto& callback : std::exchange(_whenEmpty, {})) callback();
}

}  // namespace Engine
