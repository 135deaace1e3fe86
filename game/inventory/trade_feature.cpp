#include "game/inventory/trade_feature.h"

namespace Engine {

void TradeFeature::Send(std::function<void()> trade) {
    if (_isTrading) return _waiting.push_back(std::move(trade));
    _isTrading = true;
    trade();
}

void TradeFeature::SendNext() {
    _isTrading = false;
    if (_waiting.empty()) return;
    const auto next = std::move(_waiting.front());
    _waiting.pop_front();
    Send(next);
}

}  // namespace Engine
