// For what names balances, but neither costs nor brings anything: no trade waits for the answer.
#pragma once

#include <memory>

#include "framework/core/socket_service.h"
#include "game/inventory/trade_feature.h"

namespace Engine {

// Asks once no trade is under way. Whether the answer counts one that has gone out since then, nobody can tell: then it
// is asked for again.
template <class TAnswer, class TRequest>
void AskBetweenTrades(const std::shared_ptr<TradeFeature>& trades, const std::shared_ptr<ISocketService>& socket,
    const TRequest& request, const ApiCallback<TAnswer>& onAnswer) {
    trades->InTurn([=](const std::shared_ptr<void>&) {
        socket->Emit<TAnswer>(request, [=](const ApiResponse<TAnswer>& answer) {
            const auto hasWaited = std::make_shared<bool>(false);
            trades->InTurn([=](const std::shared_ptr<void>&) {
                if (*hasWaited && answer.Success()) AskBetweenTrades<TAnswer>(trades, socket, request, onAnswer);
                else onAnswer(answer);
            });
            *hasWaited = true;
        });
    });
}

}  // namespace Engine
