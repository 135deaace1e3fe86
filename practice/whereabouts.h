// Where everybody is: offline, in the lobby, or in a room. Friends are notified of each change.
//
// The bots behave like players: they stay somewhere for a few minutes, then move on, and some come online later. Rooms
// take their bots from here, so that no player sees a bot in two rooms at the same time.
#pragma once

#include <map>
#include <optional>
#include <random>
#include <utility>
#include <vector>

namespace practice {

class Player;
class Server;

struct Place {
    bool isOnline = false;
    // 0 in the lobby, and while offline.
    int roomId = 0;

    bool operator==(const Place&) const = default;
};

class Whereabouts {
public:
    explicit Whereabouts(Server& server);

    // Where a player or a bot is.
    Place Of(int userId) const;
    // Where a player or a bot is, as far as `viewer` may see it.
    Place As(Player& viewer, int userId) const;
    std::vector<int> RegularsIn(int roomId) const;

    // Call this when a player or a bot has moved, connected or disconnected, or has changed what others may see.
    // Friends are notified a moment later.
    void Moved(int userId);
    // Call this when a player has blocked or unblocked another one. If they are friends, tells each of them where the
    // other seems to be now.
    void OnBlockChanged(int userId, int otherId);
    // Call this when the client is about to be told of a new friend. The client then assumes that the friend is in the
    // lobby.
    void OnFriendAdded(int userId, int friendId);
    // Forgets what the client knew about a former friend: the client has forgotten it too.
    void Forget(int userId, int friendId) { _sentPlaces[userId].erase(friendId); }
    // Tells the player where each friend is, after the answer to the running command. Friends who are offline are
    // included: they may have gone offline since the client was last notified.
    void SendAllPlaces(Player& player);

    // Call this when the first player enters a room. Brings bots there until `wanted` are in the room, or no more are
    // free. Returns the ids of all bots in the room. If there are too many, some go to the lobby, but the player's
    // friends stay if possible.
    std::vector<int> Gather(int roomId, int wanted, Player& player);
    // Replaces one bot whose time in the room is up. Returns the ids of the bot who has left and of the new one, or
    // nullopt if no bot was replaced.
    std::optional<std::pair<int, int>> ReplaceRegular(int roomId);

private:
    struct Stay {
        Place place;
        // In seconds on the server's clock.
        double until = 0;
    };

    void MoveRegulars();
    void GoTo(std::size_t person, Place place);
    Place ChooseNext(std::size_t person);
    // Chooses a random room that both this bot and some connected player may enter. Returns 0 if there is none, or if
    // players are already in the chosen room.
    int ChooseRoom(std::size_t person);
    // Brings a bot to the room, and returns its index. Takes one from the lobby if possible, or else from a room
    // without players, or else one who is offline. Returns nullopt if all are busy.
    std::optional<std::size_t> CallIn(int roomId);
    bool IsRoomInUse(int roomId) const;
    void SendPlace(Player& viewer, int userId);

    Server& _server;
    // Random numbers for the bots' moves only. If the moves used the server's generator, they would change which cards
    // are dealt with a given seed.
    std::mt19937 _chance;
    std::vector<Stay> _stays;
    bool _isAwake = false;
    // Where each player's client believes their friends to be. The keys are the ids of the player and the friend.
    std::map<int, std::map<int, Place>> _sentPlaces;
};

}  // namespace practice
