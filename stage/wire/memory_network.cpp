/*
 * Simulates a network without real connections by keeping a queue of actions sorted by time.
 * Opening, sending and dropping a socket each put an action into the queue, and Poll runs the due
 * ones in order while it moves the clock from event to event. The queue, the clock, the faults and
 * the one random generator are shared in World, so the same seed and the same calls give the same
 * run. The two ends of a WebSocket share a link, through which a cut reaches both.
 */
#include "stage/wire/memory_network.h"

#include <random>

#include "stage/wire/address.h"

namespace stage::wire {

namespace {

// A connection between a client and a host: a WebSocket or a web request.
struct Link {
    std::string host;
    bool isOver = false;
    bool isSilent = false;
    std::function<void(const std::string& reason)> onCut;

    // Marks the link as over before calling the handler, so a handler that leads to a second cut
    // has no effect and `onCut` runs at most once.
    void Cut(const std::string& reason) {
        if (!std::exchange(isOver, true)) onCut(reason);
    }
};

enum End { ClientEnd, ServerEnd };

struct SocketLink final : Link {
    // Weak, because each socket owns the link, and owning pointers both ways would keep them all
    // alive forever. An expired entry means that this end was dropped or isn't made yet.
    std::array<std::weak_ptr<WebSocket>, 2> ends;
    // For each end of the connection, the time at which the last message to it arrives. Later messages to the same end
    // must not arrive earlier.
    std::array<double, 2> lastArrival{};

    void Close(End end, const std::string& reason) {
        const auto socket = ends[end].lock();
        if (!socket) return;
        if (const auto handler = std::exchange(socket->onClose, nullptr)) handler(reason);
    }
};

constexpr auto Refused = "cannot connect to the host";
constexpr auto Lost = "the connection was lost";
constexpr auto Closed = "the other end closed the connection";

}  // namespace

struct MemoryNetwork::World : std::enable_shared_from_this<World> {
    World(std::uint64_t seed) : random(seed) {}

    // Scales the top 53 bits of a draw to a number from 0 up to but not including 1. Because 1
    // can't occur, the logarithm in AtRandomTime never gets 0.
    double Uniform() { return static_cast<double>(random() >> 11) * 0x1p-53; }
    bool Chance(double probability) { return probability > 0 && Uniform() < probability; }
    double Delay() {
        // The shortest delay of a message. Without any delay, two ends that answer each other would never stop, because
        // no time would pass.
        constexpr double Shortest = 1e-6;
        return std::max(Shortest, faults.shortestDelay + Uniform() * (faults.longestDelay - faults.shortestDelay));
    }
    void After(double seconds, std::function<void()> action) { due.emplace(now + seconds, std::move(action)); }
    // Runs an action once, after a random time. On average, this is an hour divided by `rate`. If `rate` is 0, the
    // action never runs.
    void AtRandomTime(double rate, std::function<void()> action) {
        // The waiting time has an exponential distribution: with a rate of 2 and a draw of 0.5, it
        // is 0.693 * 1800, about 1248 seconds.
        if (rate > 0) After(-std::log(1 - Uniform()) * 3600 / rate, std::move(action));
    }

    Service* Find(const std::string& host) const {
        const auto found = services.find(host);
        return isReachable && now >= downUntil && found != services.end() ? found->second : nullptr;
    }

    void Add(const std::shared_ptr<Link>& link) {
        std::erase_if(links, [](const auto& old) { return old.expired(); });
        links.push_back(link);
    }

    void Cut(const std::string* host = nullptr) {
        // Loops over a copy, because a handler may open a connection and so change `links`.
        for (const auto& weak : std::vector(links))
            if (const auto link = weak.lock(); link && (!host || link->host == *host)) link->Cut(Lost);
    }

    void Restart() {
        downUntil = now + faults.downtime;
        Cut();
        for (const auto& [host, service] : std::map(services)) service->OnRestart();
    }

    void PlanRestart() {
        // A newer plan makes this one void, so only one chain of restarts is active at a time. The
        // number goes up even if the rate is 0, which is how SetFaults cancels an earlier plan.
        AtRandomTime(faults.restarts, [this, plan = ++restartPlan] {
            if (plan != restartPlan) return;
            Restart();
            PlanRestart();
        });
    }

    void Deliver(const std::shared_ptr<SocketLink>& link, End to, std::function<void()> action) {
        double& arrival = link->lastArrival[to];
        // If a message arrives at 5.03 and the next would arrive at 5.02, the next is held back
        // until 5.03. It still runs second, because the queue keeps the order of equal times.
        arrival = std::max(arrival, now + Delay());
        due.emplace(arrival, [link, action = std::move(action)] {
            // Checked on arrival, so messages that are under way when the link is cut or falls
            // silent are lost too.
            if (!link->isOver && !link->isSilent) action();
        });
    }

    std::mt19937_64 random;
    Faults faults;
    double now = 0;
    double downUntil = 0;
    bool isReachable = true;
    int restartPlan = 0;
    // Counts calls of EndFaults. Faults that were planned before the last call don't happen.
    int faultResets = 0;
    // Not owned: a service must live until it is removed or replaced here.
    std::map<std::string, Service*> services;
    std::vector<std::weak_ptr<Link>> links;
    // Actions by the time at which they are due. If several are due at the same time, they run in the order in which
    // they were planned.
    std::multimap<double, std::function<void()>> due;
};

namespace {

// World is a private type of MemoryNetwork, which code outside the class can't name, so Open
// passes it in as a template parameter.
template <class World>
class MemorySocket final : public WebSocket {
public:
    MemorySocket(std::weak_ptr<World> world, std::shared_ptr<SocketLink> link, End end)
        : _world(std::move(world)), _link(std::move(link)), _other(end == ClientEnd ? ServerEnd : ClientEnd) {}

    // Dropping a socket is how an end closes the connection. The notice goes through Deliver, so
    // it arrives after everything sent before it, and only then is the link over.
    ~MemorySocket() override {
        const auto world = _world.lock();
        if (!world || _link->isOver) return;
        world->Deliver(_link, _other, [link = _link, other = _other] {
            link->isOver = true;
            link->Close(other, Closed);
        });
    }

    void Send(Frame frame) override {
        const auto world = _world.lock();
        if (!world || _link->isOver) return;
        world->Deliver(_link, _other, [link = _link, other = _other, frame = std::move(frame)]() mutable {
            const auto socket = link->ends[other].lock();
            if (socket && socket->onMessage) socket->onMessage(std::move(frame));
        });
    }

private:
    const std::weak_ptr<World> _world;
    const std::shared_ptr<SocketLink> _link;
    const End _other;
};

// The answer that a client is waiting for. If this is destroyed without an answer, the connection is cut.
template <class World>
struct PendingAnswer {
    PendingAnswer(std::weak_ptr<World> world, std::shared_ptr<Link> link)
        : world(std::move(world)), link(std::move(link)) {}
    // Runs when the last copy of the service's callback is gone. Without this, the client would
    // never hear that no answer is coming.
    ~PendingAnswer() {
        if (const auto network = world.lock(); network && !isAnswered)
            network->After(network->Delay(), [link = link] { link->Cut(Closed); });
    }
    const std::weak_ptr<World> world;
    const std::shared_ptr<Link> link;
    bool isAnswered = false;
};

}  // namespace

MemoryNetwork::MemoryNetwork(std::uint64_t seed, Faults faults) : _world(std::make_shared<World>(seed)) {
    SetFaults(faults);
}

MemoryNetwork::~MemoryNetwork() = default;

void MemoryNetwork::SetFaults(const Faults& faults) {
    _world->faults = faults;
    _world->PlanRestart();
}

void MemoryNetwork::Listen(std::string host, Service& service) { _world->services[std::move(host)] = &service; }

void MemoryNetwork::StopListening(const std::string& host) {
    _world->services.erase(host);
    _world->Cut(&host);
}

void MemoryNetwork::SetReachable(bool isReachable) {
    _world->isReachable = isReachable;
    if (!isReachable) _world->Cut();
}

void MemoryNetwork::Restart() { _world->Restart(); }

void MemoryNetwork::EndFaults() {
    SetFaults({});
    ++_world->faultResets;
    _world->isReachable = true;
    for (const auto& weak : std::vector(_world->links))
        if (const auto link = weak.lock(); link && link->isSilent) link->Cut(Lost);
}

double MemoryNetwork::Now() const { return _world->now; }
bool MemoryNetwork::IsReachable() const { return _world->isReachable; }

std::optional<double> MemoryNetwork::NextDue() const {
    return _world->due.empty() ? std::nullopt : std::optional(_world->due.begin()->first);
}

// Reports nothing from inside this call, even if the URL can't be parsed, so the caller has time
// to set its handlers.
std::shared_ptr<WebSocket> MemoryNetwork::Open(const std::string& url) {
    const auto link = std::make_shared<SocketLink>();
    const auto client = std::make_shared<MemorySocket<World>>(_world, link, ClientEnd);
    link->ends[ClientEnd] = client;
    link->onCut = [link = link.get()](const std::string& reason) {
        link->Close(ServerEnd, reason);
        link->Close(ClientEnd, reason);
    };

    const auto address = ParseAddress(url);
    if (address) link->host = address->host;
    _world->Add(link);
    _world->After(_world->Delay(), [world = _world.get(), link, target = address ? address->Target() : ""] {
        if (link->isOver || link->ends[ClientEnd].expired()) return;
        Service* const service = world->Find(link->host);
        if (!service) return link->Cut(Refused);

        const auto goWrong = [world, weak = std::weak_ptr(link)](double rate, void (*happen)(Link&)) {
            // Holds the link weakly, because a fault planned hours ahead shouldn't keep a closed
            // connection alive until then.
            world->AtRandomTime(rate, [world, weak, happen, faultResets = world->faultResets] {
                if (const auto link = weak.lock(); link && faultResets == world->faultResets) happen(*link);
            });
        };
        goWrong(world->faults.cuts, [](Link& link) { link.Cut(Lost); });
        goWrong(world->faults.silences, [](Link& link) { link.isSilent = true; });
        // Planned before the service gets its socket, so the client's onOpen runs before any
        // message that the service sends from OnSocket.
        world->Deliver(link, ClientEnd, [link] {
            const auto socket = link->ends[ClientEnd].lock();
            if (socket && socket->onOpen) socket->onOpen();
        });
        auto server = std::make_shared<MemorySocket<World>>(world->weak_from_this(), link, ServerEnd);
        link->ends[ServerEnd] = server;
        service->OnSocket(target, std::move(server));
    });
    return client;
}

std::shared_ptr<Exchange> MemoryNetwork::Send(Request request) {
    auto exchange = std::make_shared<Exchange>();
    const auto link = std::make_shared<Link>();
    link->onCut = [weak = std::weak_ptr(exchange)](const std::string& reason) {
        const auto exchange = weak.lock();
        if (exchange && exchange->onFailure) exchange->onFailure(Failure::NoConnection, reason);
    };

    const auto address = ParseAddress(request.url);
    if (address) {
        link->host = address->host;
        request.url = address->Target();
    }
    _world->Add(link);

    const bool isLost = _world->Chance(_world->faults.lostRequests);
    // Splits the losses evenly: with `lostRequests` at 0.2, about 10% of requests never arrive and
    // about 10% lose their answer. Both copies of a repeated request share this fate.
    const bool isAnswerLost = isLost && _world->Chance(0.5);
    const auto arrive = [world = _world.get(), link, weak = std::weak_ptr(exchange), request = std::move(request),
                            isLost, isAnswerLost] {
        if (link->isOver) return;
        Service* const service = world->Find(link->host);
        if (!service) return link->Cut(Refused);
        // A lost request ends in silence: no handler is called, so the client needs its own time
        // limit.
        if (isLost && !isAnswerLost) return;

        const auto pending = std::make_shared<PendingAnswer<World>>(world->weak_from_this(), link);
        service->OnRequest(request, [pending, weak, isAnswerLost](Answer answer) {
            const auto network = pending->world.lock();
            // The answer is marked as given before a lost one is dropped; otherwise the destructor
            // of PendingAnswer would cut the link and tell the client.
            if (!network || std::exchange(pending->isAnswered, true) || isAnswerLost) return;
            network->After(network->Delay(), [link = pending->link, weak, answer = std::move(answer)]() mutable {
                auto exchange = weak.lock();
                // The first answer to arrive ends the link, so a second answer to a repeated
                // request is ignored.
                if (std::exchange(link->isOver, true) || !exchange) return;
                exchange->received = exchange->total = answer.body.size();
                if (exchange->onAnswer) exchange->onAnswer(std::move(answer));
            });
        });
    };
    _world->After(_world->Delay(), arrive);
    if (_world->Chance(_world->faults.repeatedRequests)) _world->After(_world->Delay(), arrive);
    return exchange;
}

void MemoryNetwork::Poll(double now) {
    // Keeps World alive if an action destroys the network.
    const auto world = _world;
    while (!world->due.empty() && world->due.begin()->first <= now) {
        const auto next = world->due.extract(world->due.begin());
        // New delays count from the event: in Poll(10), a reply to an event at 3 with a delay of 1
        // is due at 4 and runs in the same call.
        world->now = std::max(world->now, next.key());
        next.mapped()();
    }
    world->now = std::max(world->now, now);
}

}  // namespace stage::wire
