// What the albums give by themselves, one after the other: an event's new card, a choice among cards, a full set, a
// full album. Each is a popup that waits for a break, and for whoever shows rewards of his own.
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
    // Made when its turn has come, and again when the place closes in which it was open. Nothing when there is nothing
    // to show any more.
    using MakePopup = std::function<std::shared_ptr<PopupControllerBase>()>;

    RewardQueue(const stage::Disposable& owner, const std::shared_ptr<IPopupService>& popups,
        std::weak_ptr<ITimerService> timers);

    // Each id once, for as long as it waits or is shown. News come first, and close like any other popup.
    void Add(const std::string& id, MakePopup make, bool isNews = false);
    // Nothing begins while somebody keeps one of these.
    std::shared_ptr<void> Hold();
    // Once, when nothing waits or shows; at once when that is so now.
    void WhenEmpty(std::function<void()> callback);
    // Something is on its way: whoever waits for the end gives it a moment to come.
    void Expect(const std::string& id);

private:
    struct Entry {
        std::string Id;
        MakePopup Make;
        bool IsNews = false;
    };

    void Run();
    void ComeToFront();
    void Finish(const Entry& entry);
    void TellIfEmpty();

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
