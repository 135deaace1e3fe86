// What the server has to hear in this order, however slow a command is: each is told when the one before has been
// answered. So of two choices the last one counts.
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
