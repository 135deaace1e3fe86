// The server rests for a minute, and says so two minutes before.
#pragma once

namespace practice {

class Server;

class Maintenance {
public:
    explicit Maintenance(Server& server) : _server(server) {}

    void Announce();
    // Whoever signs in is asked to come back later.
    bool IsResting() const;

private:
    Server& _server;
    double _end = 0;
};

}  // namespace practice
