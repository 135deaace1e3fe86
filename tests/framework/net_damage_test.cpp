// Damaged messages must not crash the client. The environment variable PELLAVO_DAMAGES sets how many messages are
// damaged. The default is 300.
#include <cstdlib>
#include <random>

#include "protocol/cmdDataAlive.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/core/log.h"
#include "tests/framework/practice_fixture.h"

namespace Foundation {
namespace {

using stage::wire::Frame;

// A value that isn't a number becomes 0. The test needs a positive number, because without a
// single round no request is answered.
int WantedDamages() {
    const char* const wanted = std::getenv("PELLAVO_DAMAGES");
    return wanted ? std::atoi(wanted) : 300;
}

class Vandal {
public:
    explicit Vandal(unsigned seed) : _random(seed) {}

    int Damages() const { return _damages; }
    // Returns a number from 0 to `limit` - 1. A limit of 0 gives 0, as a division by zero would
    // crash the test.
    std::size_t Below(std::size_t limit) { return limit ? _random() % limit : 0; }

    // Picks a part of the message that never reaches beyond its end: in 10 bytes, place 4 allows a
    // length of 0 to 6. An empty message gives place 0 and length 0, which erase and insert
    // accept. The damage counts even if it changes nothing, for example with a length of 0.
    void Damage(std::string& bytes) {
        ++_damages;
        const std::size_t place = Below(bytes.size() + 1);
        const std::size_t length = Below(bytes.size() - place + 1);
        switch (Below(7)) {
            case 0: return bytes.resize(place);
            case 1: return void(bytes.erase(place, length));
            case 2: return void(bytes.insert(place, bytes.substr(place, length)));
            case 3: return void(bytes.insert(place, Below(200000), static_cast<char>(_random())));
            case 4:
                for (std::size_t i = place; i < place + length; ++i) bytes[i] = static_cast<char>(_random());
                return;
            default:
                // Flips one to four single bits, since the loop starts at a random number below 4.
                // Two of the seven numbers lead here, so this damage is twice as likely as each of
                // the others.
                for (std::size_t i = Below(4); i < 4 && !bytes.empty(); ++i)
                    bytes[Below(bytes.size())] ^= static_cast<char>(1 << Below(8));
        }
    }

private:
    std::mt19937 _random;
    int _damages = 0;
};

// Damages every third message on average, in both directions.
class DamagedSocket final : public stage::wire::WebSocket {
public:
    // The handlers of the inner socket look up the handlers of this one when an event arrives, so
    // the client can set them after Open has returned.
    DamagedSocket(std::shared_ptr<WebSocket> socket, Vandal& vandal) : _socket(std::move(socket)), _vandal(vandal) {
        // Copy the handlers before calling them: they may release this socket.
        _socket->onOpen = [this] {
            if (const auto handler = onOpen) handler();
        };
        _socket->onMessage = [this](Frame frame) {
            if (const auto handler = onMessage) handler(Pass(std::move(frame)));
        };
        _socket->onClose = [this](const std::string& reason) {
            if (const auto handler = onClose) handler(reason);
        };
    }
    void Send(Frame frame) override { _socket->Send(Pass(std::move(frame))); }

private:
    Frame Pass(Frame frame) {
        // Both draws are independent: a frame can be damaged, change between text and binary, or
        // both. Only the first kind adds to Damages.
        if (_vandal.Below(3) == 0) _vandal.Damage(frame.data);
        if (_vandal.Below(100) == 0) frame.isBinary = !frame.isBinary;
        return frame;
    }

    const std::shared_ptr<WebSocket> _socket;
    Vandal& _vandal;
};

class DamagedNetwork final : public stage::wire::Transport {
public:
    DamagedNetwork(std::shared_ptr<Transport> network, Vandal& vandal)
        : _network(std::move(network)), _vandal(vandal) {}

    std::shared_ptr<stage::wire::WebSocket> Open(const std::string& url) override {
        return std::make_shared<DamagedSocket>(_network->Open(url), _vandal);
    }
    // HTTP requests pass unchanged; only the sockets are damaged.
    std::shared_ptr<stage::wire::Exchange> Send(stage::wire::Request request) override {
        return _network->Send(std::move(request));
    }
    bool IsReachable() const override { return _network->IsReachable(); }
    void Poll(double now) override { _network->Poll(now); }

private:
    const std::shared_ptr<Transport> _network;
    Vandal& _vandal;
};

TEST_F(PracticeTest, DamagedMessagesDontCrashTheClient) {
    stage::SetConsoleLog(false);
    Vandal vandal(1);
    stage::Get<stage::Network>().Use(std::make_shared<DamagedNetwork>(_network, vandal));
    _socket->MapEvent("UserStateGetBeforeResponse", "UserStateGetBefore");
    _socket->MapEvent("AliveResponse", "Alive");
    const auto listener = _socket->Register<pellavo::AliveResponse>([](const auto&) {});
    int answered = 0;
    while (vandal.Damages() < WantedDamages()) {
        // Damage can end the connection. Without a new one no messages would flow, the count would
        // stop growing and the loop would never end.
        const auto status = _socket->ConnectionStatus();
        if (status == SocketConnectionStatus::Disconnected || status == SocketConnectionStatus::NotInitialized)
            _socket->Connect(_server.Address(), {{"jwt", _player.GetAccount().jwt()}}, {});
        for (int i = 0; i < 10; ++i) {
            _socket->Emit<pellavo::UserStateGetBeforeResponse>(
                pellavo::UserStateGetBeforeRequest(), stage::InAnyCase([&](const auto&) { ++answered; }));
            _player.Push(pellavo::AliveResponse(), i % 3);
        }
        Step(0.1, 10);
    }
    // The callback also counts answers that report a failure, so this shows only that requests
    // still come back to their callers.
    EXPECT_GT(answered, 0);
    stage::SetConsoleLog(true);
}

}  // namespace
}  // namespace Foundation
