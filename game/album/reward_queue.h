// Popups for rewards from the albums: a new card from an event, a wildcard, or the prize for a full set, a full album
// or enough seals. They open one after the other, and wait while a screen shows rewards of its own.
#pragma once

#include <deque>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/popups/popup_service.h"

namespace Engine {

class RewardQueue final : public std::enable_shared_from_this<RewardQueue> {
public:
    // Makes the popup when it is its turn, and again if the screen on which it was open has closed. Returns null if
    // there is nothing left to show.
    using MakePopup = std::function<std::shared_ptr<PopupControllerBase>()>;

    RewardQueue(const stage::Disposable& owner, const std::shared_ptr<IPopupService>& popups,
        std::weak_ptr<ITimerService> timers);

    // Does nothing if the id is already waiting or shown. With `isNews`, the popup only announces something: it is
    // shown before the others, and closes with Escape or a tap beside it.
    void Add(const std::string& id, MakePopup make, bool isNews = false);
    // Holds back the popups of this queue for as long as the result exists.
    std::shared_ptr<void> Hold();
    // Calls back once, when nothing is waiting or shown any more. That may be immediately.
    void WhenEmpty(std::function<void()> callback);
    // Announces a reward that will arrive soon. WhenEmpty waits for it for a few seconds.
    void Expect(const std::string& id);

private:
    struct Entry {
        std::string Id;
        MakePopup Make;
        bool IsNews = false;
    };

    void Run();
    void BringToFront();
    void Finish(const Entry& entry);
    void NotifyIfEmpty();

    const stage::Disposable& _owner;
    const std::weak_ptr<IPopupService> _popups;
    const std::weak_ptr<ITimerService> _timers;
    std::deque<Entry> _waiting;
    Entry _running;
    std::weak_ptr<PopupControllerBase> _popup;
    stage::Subscription _leaving, _closing, _otherPopupsEnd;
    bool _isClosedByPlayer = false;
    std::set<std::string> _expected;
    std::weak_ptr<void> _hold;
    std::vector<std::function<void()>> _whenEmpty;
};

}  // namespace Engine
