// Sends commands to the server one at a time, each after the answer to the one before it, so that they take effect in
// this order. If a player changes a setting twice, the second choice wins.
//
//     _choices.Emit<pellavo::PassportUpdateCountryResponse>(*this, request, [this](const auto& answer) { … });
#pragma once

#include <deque>
#include <functional>
#include <utility>

#include "stage/core/late_callback.h"

namespace Foundation {

class ISocketService;

class CommandQueue {
public:
    // Sends a command, and calls `answered` when its answer has arrived.
    using Send = std::function<void(std::function<void()> answered)>;

    void Add(Send send) {
        _waiting.push_back(std::move(send));
        if (_waiting.size() == 1) SendFirst();
    }

    // Sends the command once all earlier ones have been answered. A sent command keeps the feature in memory until its
    // answer arrives. Commands that are still waiting are dropped when the feature is disposed.
    template <class TAnswer, class TFeature, class TRequest, class TCallback>
    void Emit(TFeature& feature, const TRequest& request, TCallback onAnswer) {
        Add([&feature, request, onAnswer = std::move(onAnswer)](std::function<void()> answered) {
            const auto socket = feature.GetServiceResolver()->template Require<ISocketService>();
            socket->template Emit<TAnswer>(request,
                stage::InAnyCase(
                    [owner = feature.shared_from_this(), answered = std::move(answered), onAnswer](const auto& answer) {
                        if (owner->IsDisposed()) return;
                        answered();
                        onAnswer(answer);
                    }));
        });
    }

private:
    void SendFirst() {
        const Send send = _waiting.front();
        send([this] {
            _waiting.pop_front();
            if (!_waiting.empty()) SendFirst();
        });
    }

    std::deque<Send> _waiting;
};

}  // namespace Foundation
