// What the server has to hear in this order, however slow a command is: each is told when the one before has been
// answered. So of two choices the last one counts.
//
//     _choices.Emit<pellavo::PassportUpdateCountryResponse>(*this, request, [this](const auto& answer) { … });
#pragma once

#include <deque>
#include <functional>
#include <utility>

namespace Foundation {

class ISocketService;

class OneByOne {
public:
    // Tells the server, and calls back when it has answered.
    using Tell = std::function<void(std::function<void()> answered)>;

    void Add(Tell tell) {
        _waiting.push_back(std::move(tell));
        if (_waiting.size() == 1) TellFirst();
    }

    // The question holds the feature. What waits for its turn does not, and goes with it.
    template <class TAnswer, class TFeature, class TRequest, class TCallback>
    void Emit(TFeature& feature, const TRequest& request, TCallback onAnswer) {
        Add([&feature, request, onAnswer = std::move(onAnswer)](std::function<void()> answered) {
            const auto socket = feature.GetServiceResolver()->template Require<ISocketService>();
            socket->template Emit<TAnswer>(request,
                [owner = feature.shared_from_this(), answered = std::move(answered), onAnswer](const auto& answer) {
                    if (owner->IsDisposed()) return;
                    answered();
                    onAnswer(answer);
                });
        });
    }

private:
    void TellFirst() {
        const Tell tell = _waiting.front();
        tell([this] {
            _waiting.pop_front();
            if (!_waiting.empty()) TellFirst();
        });
    }

    std::deque<Tell> _waiting;
};

}  // namespace Foundation
