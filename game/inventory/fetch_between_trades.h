// Sends requests that neither cost nor grant anything, but whose answers contain balances. Trades don't wait for these
// answers.
#pragma once

#include <memory>

#include "framework/core/socket_service.h"
#include "game/inventory/trade_feature.h"

namespace Engine {

// Sends the request while no trade is under way. If a trade is sent before the answer arrives, the client can't tell
// whether the balances in the answer include that trade. It then sends the request again.
template <class TAnswer, class TRequest>
void FetchBetweenTrades(const std::shared_ptr<TradeFeature>& trades, const std::shared_ptr<ISocketService>& socket,
    const TRequest& request, stage::LateCallback<const ApiResponse<TAnswer>&> onAnswer) {
    trades->WhenIdle(stage::InAnyCase([=, onAnswer = onAnswer.Take()](int before) {
        socket->Emit<TAnswer>(request, stage::InAnyCase([=](const ApiResponse<TAnswer>& answer) {
            trades->WhenIdle(stage::InAnyCase([=](int sent) {
                if (sent != before && answer.Success()) FetchBetweenTrades<TAnswer>(trades, socket, request, onAnswer);
                else onAnswer(answer);
            }));
        }));
    }));
}

}  // namespace Engine
