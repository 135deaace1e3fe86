#include "stage/net/network.h"

#include "stage/core/clock.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/net/sockets.h"

namespace stage {

Network::Network(Stage& stage)
    : _clock(stage.Get<Clock>()), _frame(stage.Get<Loop>().At(Phase::Arrivals).Subscribe([this] { Poll(); })) {}

wire::Transport& Network::Transport() {
    if (!_transport) _transport = std::make_shared<Sockets>();
    return *_transport;
}

void Network::Poll() {
    // Keep the transport in memory: a handler may replace it.
    if (const auto transport = _transport) transport->Poll(_clock.RealTime());
    OnPolled.Raise();
}

}  // namespace stage
