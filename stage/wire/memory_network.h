// A network in memory: client and server meet in one thread, and the seed decides what goes wrong on the way.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "stage/wire/transport.h"

namespace stage::wire {

// Like a real network, it keeps the order of a WebSocket's messages and repeats none. A web request may arrive twice.
struct Faults {
    // One way, in seconds.
    double shortestDelay = 0.001;
    double longestDelay = 0.001;
    // Chances from 0 to 1, for each web request: it or its answer is lost without a word, it arrives twice.
    double lostRequests = 0;
    double repeatedRequests = 0;
    // How often in an hour a WebSocket breaks, and how often it falls silent while both ends believe it open.
    double cuts = 0;
    double silences = 0;
    // How often in an hour the servers restart, and for how many seconds nobody answers then.
    double restarts = 0;
    double downtime = 2;
};

class MemoryNetwork final : public Transport {
public:
    explicit MemoryNetwork(std::uint64_t seed = 1, Faults faults = {});
    ~MemoryNetwork() override;

    // From now on; connections that are open keep the faults they were born with.
    void SetFaults(const Faults& faults);

    // Serves all addresses of `host` ("practice" for "http://practice/user/signin") until StopListening.
    void Listen(std::string host, Service& service);
    // Cuts all its connections. Further ones are refused.
    void StopListening(const std::string& host);
    // Cuts every connection, as when a train enters a tunnel. Until it ends nothing connects, and IsReachable is false.
    void SetReachable(bool isReachable);
    void Restart();
    // All is well from now on, for open connections too. Those that had fallen silent are cut.
    void Mend();

    // The time of what is happening, also between two polls.
    double Now() const;
    // When something happens next, so that a run without a screen may jump there.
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
