// A network in memory, for a client and a server in the same thread. Its seed decides what goes wrong.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "stage/wire/transport.h"

namespace stage::wire {

// Faults of the network. As in a real one, the messages of a WebSocket stay in order, and none arrives twice. A web
// request may arrive twice.
struct Faults {
    // How long a message takes in one direction, in seconds.
    double shortestDelay = 0.001;
    double longestDelay = 0.001;
    // Chances from 0 to 1 that a web request or its answer is lost, and that a web request arrives twice.
    double lostRequests = 0;
    double repeatedRequests = 0;
    // How often per hour a WebSocket is cut, and how often it falls silent while both ends believe that it is open.
    double cuts = 0;
    double silences = 0;
    // How often per hour the servers restart, and for how many seconds they are down each time.
    double restarts = 0;
    double downtime = 2;
};

class MemoryNetwork final : public Transport {
public:
    explicit MemoryNetwork(std::uint64_t seed = 1, Faults faults = {});
    ~MemoryNetwork() override;

    // Changes the faults. Connections that are already open keep the cuts and silences that were planned for them.
    void SetFaults(const Faults& faults);

    // Serves all addresses of `host` ("practice" for "http://practice/user/signin") until StopListening.
    void Listen(std::string host, Service& service);
    // Cuts all connections of this host, and refuses new ones.
    void StopListening(const std::string& host);
    // Sets whether there is a network at all. `false` cuts every connection, as when a train enters a tunnel, and
    // nothing can connect until this is `true` again.
    void SetReachable(bool isReachable);
    void Restart();
    // Ends all faults, even for open connections. Cuts the connections that have already fallen silent. But requests
    // that are already lost stay lost, and servers that are down stay down until their restart ends.
    void EndFaults();

    // Returns the time of the event that is being handled or, between two polls, of the last poll.
    double Now() const;
    // Returns when the next event is due, so that a run without a window can skip to it. Nullopt if there is none.
    std::optional<double> NextDue() const;

    std::shared_ptr<WebSocket> Open(const std::string& url) override;
    std::shared_ptr<Exchange> Send(Request request) override;
    bool IsReachable() const override;
    void Poll(double now) override;

private:
    struct World;
    std::shared_ptr<World> _world;
};

}  // namespace stage::wire
