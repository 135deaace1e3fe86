// A client that is connected to a practice server through a network in memory: tests need no sockets and never wait.
#pragma once

#include "framework/net/command_channel.h"
#include "framework/net/proto_serializer.h"
#include "practice/accounts.pb.h"
#include "practice/player.h"
#include "practice/server.h"
#include "stage/core/clock.h"
#include "stage/net/network.h"
#include "stage/wire/memory_network.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {

// Client and server share one loop and one thread of events. The server only works when a step
// reaches the Arrivals phase, so nothing is exchanged between two calls of `Step`.
class PracticeTest : public ClientTest {
protected:
    PracticeTest() {
        _network->Listen("practice", _server);
        stage::Get<stage::Network>().Use(_network);
        _serverFrame =
            _loop.At(stage::Phase::Arrivals).Subscribe([this] { _server.Poll(stage::Get<stage::Clock>().RealTime()); });
        Inject<IProtoSerializer>(std::make_shared<ProtoSerializer>());
        _socket = Inject<ISocketService>(std::make_shared<SocketService>());
    }

    // Connects as the player who was signed in when the fixture was built. The assertion leaves
    // only this method, so a test that cannot go on without a connection has to check for a
    // failure itself.
    void Connect() {
        _socket->Connect(_server.Address(), {{"jwt", _player.GetAccount().jwt()}}, {});
        Step(0.01, 10);
        ASSERT_EQ(_socket->ConnectionStatus(), SocketConnectionStatus::Connected);
    }

    const std::shared_ptr<stage::wire::MemoryNetwork> _network = std::make_shared<stage::wire::MemoryNetwork>();
    practice::Server _server{{.seed = 1}};
    // Refers to a player inside `_server`, so it must be declared after it. `_serverFrame` comes
    // last and is therefore destroyed first, before the server that its callback polls.
    practice::Player& _player = _server.SignIn("", 0);
    std::shared_ptr<SocketService> _socket;
    stage::Subscription _serverFrame;
};

}  // namespace Foundation
