// A simulated maintenance. The server announces it two minutes ahead, and then nobody can sign in for a minute.
#pragma once

#include <set>

namespace practice {

class Server;

class Maintenance {
public:
    explicit Maintenance(Server& server) : _server(server) {}

    void Announce();
    // Whether the maintenance is under way. Players who sign in are asked to come back later.
    bool IsResting() const;

    // Players who were online when the maintenance began, and haven't been thanked for their patience yet.
    std::set<int> sentAway;

private:
    Server& _server;
    double _end = 0;
};

}  // namespace practice
