// The server rests for a minute, and says so two minutes before.
#pragma once

#include <set>

namespace practice {

class Server;

class Maintenance {
public:
    explicit Maintenance(Server& server) : _server(server) {}

    void Announce();
    // Whoever signs in is asked to come back later.
    bool IsResting() const;

    // Who played when it began, until he has been thanked for his patience.
    std::set<int> sentAway;

private:
    Server& _server;
    double _end = 0;
};

}  // namespace practice
