// What the server has to hear in this order, however slow a command is: each is told when the one before has been
// answered. So of two choices the last one counts.
//
//     _choices.Emit<pellavo::PassportUpdateCountryResponse>(GetSocketService(), request, WhileAlive(…));
#pragma once

#include <deque>
#include <functional>
#include <utility>

namespace Foundation {

class OneByOne {
public:
    // Tells the server, and calls back when it has answered.
    using Tell = std::function<void(std::function<void()> answered)>;

    void Add(Tell tell) {
        _waiting.push_back(std::move(tell));
        if (_waiting.size() == 1) TellFirst();
    }

    // The callback holds the owner until the answer.
    template <class TAnswer, class TSocket, class TRequest, class TCallback>
    void Emit(const TSocket& socket, const TRequest& request, TCallback onAnswer) {
        Add([socket, request, onAnswer = std::move(onAnswer)](std::function<void()> answered) {
            socket->template Emit<TAnswer>(
                request, [answered = std::move(answered), onAnswer](const auto& answer) mutable {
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
