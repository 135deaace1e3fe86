// Commands that cost or bring money. They go out one after the other: some answers name whole balances, and what was on
// its way meanwhile would be counted twice, or not at all.
//
//     GetFeature<TradeFeature>()->Emit<pellavo::WheelSpinResponse>(request, [](const auto& answer) { … });
#pragma once

#include <deque>
#include <functional>
#include <utility>

#include "framework/core/base_feature.h"
#include "framework/core/socket_service.h"
#include "framework/engine.h"

namespace Engine {

class TradeFeature final : public BaseFeature {
public:
    // `onSend` takes a price ahead of the answer: balances that were named until then do not know of it.
    template <class TAnswer, class TRequest>
    void Emit(const TRequest& request, ApiCallback<TAnswer> onAnswer, std::function<void()> onSend = {}) {
        Send([this, request, onAnswer = std::move(onAnswer), onSend = std::move(onSend)] {
            if (onSend) onSend();
            GetSocketService()->Emit<TAnswer>(request, [this, self = shared_from_this(), onAnswer](const auto& answer) {
                SendNext();
                onAnswer(answer);
            });
        });
    }

private:
    void Send(std::function<void()> trade);
    void SendNext();

    bool _isTrading = false;
    std::deque<std::function<void()>> _waiting;
};

}  // namespace Engine
