// All open rooms of a server.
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

// For tests: changes cards and balls before anybody sees them, rejects the next claims of a bingo, and receives the
// cards of each round when the player requests its summary.
struct Rigging {
    std::function<void(std::vector<Card>& cards)> deal;
    std::function<void(std::vector<int>& balls)> draw;
    std::function<void(const Hand& hand)> played;
    int falseClaims = 0;
    // Switches off what rounds pay besides their winnings: tokens and key fragments on cards, surprises, and rewards
    // for completed sets.
    bool isPlain = false;
};

class Rooms final {
public:
    explicit Rooms(Server& server);

    // Returns the room, and opens it if necessary. Refuses the command if the room is closed. `userId` is set only for
    // rooms with a single player.
    Instance& Open(int roomId, int userId = 0);
    void Join(Player& player, int roomId, pellavo::JoinRoomResponse& answer);
    // Closes an instance to new players: those who enter the room from now on get another one.
    void Close(const Instance& instance);
    // For tests: starts a game with this player alone. The game sends the player no pushes.
    Instance& OpenTable(Player& player, int roomId);
    // The instance where the player is. Refuses the command if the player is in no room.
    Instance& Of(const Player& player);
    // The instance where the player is. Null if the player is in no room.
    Instance* FindSeat(const Player& player) const;
    // The instance that is open in this room. Null if there is none.
    Instance* FindOpen(int roomId) const;

    Rigging rigging;
    // How many bots play in each room that opens from now on.
    int bots;

    Server& GetServer() const { return _server; }
    // A new number for a game or an instance. The first one is random, so that numbers don't repeat when the server has
    // restarted.
    int NewNumber() { return ++_lastNumber; }

private:
    Server& _server;
    int _lastNumber;
    std::map<std::pair<int, int>, std::shared_ptr<Instance>> _instances;
    std::map<int, std::weak_ptr<Instance>> _seats;
    std::shared_ptr<Instance> _table;
};

}  // namespace practice
