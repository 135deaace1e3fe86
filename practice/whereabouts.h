// Where everybody is this evening: away, in the lobby, or in a room. Friends hear of each move.
//
// The regulars spend it as players do: a few minutes here, a few there, and some come later. Rooms take their company
// from here, so that nobody sits in two at once.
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
    bool isHere = false;
    // 0 in the lobby.
    int roomId = 0;

    bool operator==(const Place&) const = default;
};

class Whereabouts {
public:
    explicit Whereabouts(Server& server);

    // A player's or a regular's.
    Place Of(int userId) const;
    // As much of it as he lets this one see.
    Place As(Player& viewer, int userId) const;
    std::vector<int> RegularsIn(int roomId) const;

    // He has come or gone, or shows himself otherwise: in a moment his friends know.
    void Moved(int userId);
    // One of the two has blocked the other, or no longer.
    void SeeOtherwise(int userId, int otherId);
    // The player is told in a moment that this is his friend from now on, and takes him to be in the lobby then.
    void Met(int userId, int friendId);
    // What he was told while they were friends before, he has forgotten since.
    void Forget(int userId, int friendId) { _told[userId].erase(friendId); }
    // Where all of a player's friends are, and who has gone since he was told. After the answer to his command.
    void TellAll(Player& player);

    // The first player comes into a room: so many regulars sit there, if the hall has them. Those who are there already
    // stay, his friends first.
    std::vector<int> Gather(int roomId, int wanted, Player& player);
    // Somebody whose time is up goes on, and somebody else comes. Nothing while all stay.
    std::optional<std::pair<int, int>> Relieve(int roomId);

private:
    struct Stay {
        Place place;
        // By the server's clock.
        double until = 0;
    };

    void LookAround();
    void GoTo(std::size_t person, Place place);
    Place ChooseNext(std::size_t person);
    // One that he and a player who is here may enter; 0 when there is none.
    int ChooseRoom(std::size_t person);
    // Whoever has nothing better to do. Nobody is called from a room in which somebody plays.
    std::optional<std::size_t> CallIn(int roomId);
    bool IsHeld(int roomId) const;
    void Tell(Player& viewer, int userId);

    Server& _server;
    // For itself, so that it changes no cards.
    std::mt19937 _chance;
    std::vector<Stay> _stays;
    bool _isAwake = false;
    // By viewer and friend: where the one believes the other to be.
    std::map<int, std::map<int, Place>> _told;
};

}  // namespace practice
