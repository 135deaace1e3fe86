// All rooms of a server in which somebody plays.
//
//     auto& rooms = server.Part<practice::Rooms>();
//     rooms.rigging.falseClaims = 1;
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "practice/rooms/instance.h"

namespace practice {

// For tests: cards and balls may be changed before anybody sees them, the next claims called false, and hands looked at
// when they are paid.
struct Rigging {
    std::function<void(std::vector<Card>& cards)> deal;
    std::function<void(std::vector<int>& balls)> draw;
    std::function<void(const Hand& hand)> played;
    int falseClaims = 0;
    // Rounds bring only what has been won in them, cards hide no tokens, and nobody is paid for a set.
    bool isPlain = false;
};

class Rooms final {
public:
    explicit Rooms(Server& server);

    // Refuses closed rooms. One that is for a single player is named with him.
    Instance& Open(int roomId, int userId = 0);
    void Join(Player& player, int roomId, pellavo::JoinRoomResponse& answer);
    // Whoever joins from now on finds another one.
    void Close(const Instance& instance);
    // For tests: a game in which the player sits by himself, and that tells him nothing.
    Instance& OpenTable(Player& player, int roomId);
    // Where the player sits. Refuses when he sits nowhere.
    Instance& Of(const Player& player);
    // Nothing when he sits nowhere.
    Instance* FindSeat(const Player& player) const;
    // Nothing when nobody has been there yet.
    Instance* FindOpen(int roomId) const;

    Rigging rigging;
    // They play along in each room that opens from now on.
    int bots;

    Server& GetServer() const { return _server; }
    // Of a game or an instance. The first one differs each time the server starts, so that none comes twice.
    int NewNumber() { return ++_lastNumber; }

private:
    Server& _server;
    int _lastNumber;
    std::map<std::pair<int, int>, std::shared_ptr<Instance>> _instances;
    std::map<int, std::weak_ptr<Instance>> _seats;
    std::shared_ptr<Instance> _table;
};

}  // namespace practice
