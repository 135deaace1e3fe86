// Pushes of a round take effect in the server's order, each once, also when the server tells them again after a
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
    // A push went missing and did not come in time.
    std::function<void()> OnBroken;
    // While pushes are told again.
    std::function<void(bool isReplaying)> OnReplayMode;

    void StartSequence() { _trackSequence = true; }
    void StopSequence();
    // Forgets what is still to be released.
    void Clear();

    // The highest number that took effect, or 0.
    std::int64_t CurrentSequence() const { return _currentSequence; }

    void ProcessPush(PushPtr push);

    // "SequenceBuffer: $5 last played sequence, 2 sequences count, [7, 8] sequences queued"
    std::string ToString() const;

private:
    bool IsSequencePlayed(std::int64_t sequence) const { return _playedSequence.contains(sequence); }
    bool IsSequenceValid(std::int64_t sequence) const;
    // Nothing when the push has to wait, or is a repeat.
    PushPtr Admit(PushPtr push);
    void Delay(PushPtr push);
    // And those that waited for it.
    void Release(PushPtr push);
    void WaitForMissing();
    void UpdateReplayMode();

    const SocketConfig& _config;
    const std::shared_ptr<ITimerService> _timers;

    bool _trackSequence = false;
    std::int64_t _currentSequence = 0;
    std::unordered_set<std::int64_t> _playedSequence;
    std::unordered_set<int> _seenPushSequences;
    std::map<std::int64_t, PushPtr> _sequences;  // came early
    std::map<PushPtr, TimerPtr> _delays;         // told again
    TimerPtr _replayHistoryTimer;
    bool _isReplaying = false;
};

}  // namespace Foundation
