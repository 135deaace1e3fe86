// For what names balances, but neither costs nor brings anything: no trade waits for the answer.
#pragma once

#include <memory>

#include "framework/core/socket_service.h"
#include "game/inventory/trade_feature.h"

namespace Engine {

// Asks once no trade is under way. Whether the answer counts one that has gone out since then, nobody can tell: it may
// be the repeated answer to a question of long ago. Then it is asked for again.
template <class TAnswer, class TRequest>
void AskBetweenTrades(const std::shared_ptr<TradeFeature>& trades, const std::shared_ptr<ISocketService>& socket,
    const TRequest& request, const ApiCallback<TAnswer>& onAnswer) {
    trades->Between([=](int before) {
        socket->Emit<TAnswer>(request, [=](const ApiResponse<TAnswer>& answer) {
            trades->Between([=](int sent) {
                if (sent != before && answer.Success()) AskBetweenTrades<TAnswer>(trades, socket, request, onAnswer);
                else onAnswer(answer);
            });
        });
    });
}

}  // namespace Engine
