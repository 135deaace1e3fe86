// Passes on the pushes of a round in the server's order, and each only once, even if the server repeats them after a
// reconnection.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <unordered_set>

#include "framework/core/timer_service.h"
#include "framework/net/socket_config.h"

namespace messages {
class CmdPush;
}

namespace Foundation {

class SequenceBuffer {
public:
    using PushPtr = std::shared_ptr<const messages::CmdPush>;

    SequenceBuffer(const SocketConfig& config, std::shared_ptr<ITimerService> timers)
        : _config(config), _timers(std::move(timers)) {}
    ~SequenceBuffer() { Clear(); }

    std::function<void(const messages::CmdPush& push)> OnRelease;
    // Called when a missing push hasn't arrived in time.
    std::function<void()> OnBroken;
    // Called with true when repeated pushes arrive, and with false when all of them have been passed on.
    std::function<void(bool isReplaying)> OnReplayMode;

    void StartSequence() { _trackSequence = true; }
    void StopSequence();
    // Drops all pushes that haven't been passed on.
    void Clear();

    // The highest number of a push that has been passed on, or 0.
    std::int64_t CurrentSequence() const { return _currentSequence; }

    void ProcessPush(PushPtr push);

    // Describes the state for logs: the last push that was passed on, and the pushes that are waiting.
    std::string ToString() const;

private:
    bool IsSequencePlayed(std::int64_t sequence) const { return _playedSequence.contains(sequence); }
    bool IsSequenceValid(std::int64_t sequence) const;
    // Returns the push if it can be passed on now. Null if it has to wait, or has already been passed on.
    PushPtr Admit(PushPtr push);
    void Delay(PushPtr push);
    // Passes on a push, and then those that were waiting for it.
    void Release(PushPtr push);
    void WaitForMissing();
    void UpdateReplayMode();

    const SocketConfig& _config;
    const std::shared_ptr<ITimerService> _timers;

    bool _trackSequence = false;
    std::int64_t _currentSequence = 0;
    std::unordered_set<std::int64_t> _playedSequence;
    std::unordered_set<int> _seenPushSequences;
    std::map<std::int64_t, PushPtr> _sequences;  // arrived too early
    std::map<PushPtr, TimerPtr> _delays;         // repeated by the server
    TimerPtr _replayHistoryTimer;
    bool _isReplaying = false;
};

}  // namespace Foundation
