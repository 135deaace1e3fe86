/*
 * Takes each push through ProcessPush, where Admit drops it, queues it in `_sequences` behind a
 * gap, holds it back in `_delays` if the server repeated it, or hands it to Release. Release
 * passes it on and then tries the next queued number, again through Admit. A gap starts a timer
 * that ends in OnBroken, and a change between an empty and a filled `_delays` is reported through
 * OnReplayMode.
 */
#include "framework/net/sequence_buffer.h"

#include "framework/logs/debugger.h"
#include "protocol/messages.pb.h"
#include "stage/system/format.h"

namespace Foundation {

void SequenceBuffer::StopSequence() {
    _trackSequence = false;
    _currentSequence = 0;
    _playedSequence.clear();
    Clear();
}

// The numbers already passed on are kept: if 7 was the last, 8 is still the next.
void SequenceBuffer::Clear() {
    _sequences.clear();
    for (const auto& [push, timer] : std::exchange(_delays, {})) _timers->StopTimer(timer);
    _timers->StopTimer(std::exchange(_replayHistoryTimer, nullptr));
    UpdateReplayMode();
}

void SequenceBuffer::ProcessPush(PushPtr push) {
    Release(Admit(std::move(push)));
    UpdateReplayMode();
}

// Whether the push with this number can be passed on now. Pushes with the number 0 can always be passed on. The first
// push of a round can have any number. After that, each push has to wait for the one before it.
bool SequenceBuffer::IsSequenceValid(std::int64_t sequence) const {
    if (sequence == 0 || !_trackSequence) return true;
    if (!_playedSequence.empty()) return sequence == _currentSequence + 1;
    // If a repeated 5 is being held back as the first push, 6 has to queue, or it would be passed
    // on before 5.
    return std::none_of(_delays.begin(), _delays.end(), [](const auto& delay) { return delay.first->sequence() != 0; });
}

SequenceBuffer::PushPtr SequenceBuffer::Admit(PushPtr push) {
    const std::int64_t sequence = push->sequence();
    if (IsSequencePlayed(sequence)) {
        Debugger::LogError("Socket push command already played in sequence: " + push->name(),
            stage::Format("sequence={0}, len={1}", sequence, push->payload().size()));
        return nullptr;
    }
    if (!IsSequenceValid(sequence)) {
        WaitForMissing();
        _sequences.emplace(sequence, std::move(push));
        return nullptr;
    }
    _timers->StopTimer(std::exchange(_replayHistoryTimer, nullptr));
    if (!push->replay() || _config.ReplayHistoryDelay <= 0) return push;
    // While a repeated 8 is held back, 9 and 10 queue behind it. If they are repeated too, each
    // gets its own delay in turn: with 100 ms, the three are released after about 100, 200 and 300
    // ms.
    Delay(std::move(push));
    return nullptr;
}

void SequenceBuffer::Delay(PushPtr push) {
    _delays[push] = _timers->StartTimerMs(_config.ReplayHistoryDelay, stage::InAnyCase([this, push] {
        _delays.erase(push);
        // Ignore the push if it was passed on in the meantime: the server may have sent it again over another
        // connection.
        if (!IsSequencePlayed(push->sequence())) Release(push);
        UpdateReplayMode();
    }));
}

void SequenceBuffer::Release(PushPtr push) {
    while (push) {
        const std::int64_t sequence = push->sequence();
        if (sequence != 0) {
            // Recorded before OnRelease, so the same push is refused if the handler causes it to
            // come in again.
            _playedSequence.insert(sequence);
            _sequences.erase(sequence);
            _currentSequence = std::max(_currentSequence, sequence);
        }
        const int id = push->pushsequence();
        // A repeated id skips the handler only. Its number still counts, so the pushes behind it
        // can go on.
        if (id == 0 || _seenPushSequences.insert(id).second) OnRelease(*push);

        const auto next = sequence == 0 ? _sequences.end() : _sequences.find(sequence + 1);
        if (next == _sequences.end()) return;
        push = next->second;
        _sequences.erase(next);
        push = Admit(std::move(push));
    }
}

void SequenceBuffer::WaitForMissing() {
    // The time runs from the first early push, and later ones don't extend it.
    if (_replayHistoryTimer) return;
    _replayHistoryTimer = _timers->StartTimerMs(_config.ReplayHistoryTimeout, stage::InAnyCase([this] {
        _replayHistoryTimer.reset();
        Debugger::LogError(
            "Socket force disconnect due to broken sequence, could not replay a history on command", ToString());
        OnBroken();
    }));
}

void SequenceBuffer::UpdateReplayMode() {
    const bool isReplaying = !_delays.empty();
    if (std::exchange(_isReplaying, isReplaying) != isReplaying) OnReplayMode(isReplaying);
}

std::string SequenceBuffer::ToString() const {
    std::string queued;
    for (const auto& [sequence, push] : _sequences) queued += (queued.empty() ? "" : ", ") + std::to_string(sequence);
    return stage::Format("SequenceBuffer: ${0} last played sequence, {1} sequences count, [{2}] sequences queued",
        _currentSequence, _sequences.size(), queued);
}

}  // namespace Foundation
