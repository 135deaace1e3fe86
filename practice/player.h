// A player of this server: their account, which is stored, and their seat in a room, which is not.
#pragma once

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

namespace google::protobuf {
class Descriptor;
class Message;
}  // namespace google::protobuf
namespace stage::wire {
class Session;
}

namespace practice {

class Account;
class Server;

class Player {
public:
    // Loads what the store has about the player. A new player has nothing there yet.
    Player(Server& server, int id);
    ~Player();

    Server& GetServer() const { return _server; }
    int Id() const { return _id; }
    const Account& GetAccount() const { return *_account; }
    // The account, for changing it right now. Don't keep the reference: later changes might not be saved.
    Account& ChangeAccount();
    // Deletes everything about the player, even the keys for signing in. Only the player's id stays.
    void Forget();
    // Whether the player has closed this account, or merged it into another one.
    bool HasLeft() const;
    // Copies what features remember about another player, except where they already remember something about this one.
    void Inherit(Player& other);

    // What a feature remembers about the player, in a message type of its own. Its fields are empty until the feature
    // sets them.
    template <class T>
    const T& Recall() {
        return static_cast<const T&>(Remembered({T::descriptor(), 0}));
    }
    // Returns what a feature remembers about the player, so that the feature can change it. The change is saved before
    // the client gets its answer. Don't keep the reference: later changes might not be saved.
    template <class T>
    T& Change() {
        return static_cast<T&>(Changing({T::descriptor(), 0}));
    }

    bool IsConnected() const { return _session != nullptr; }
    // When the player last connected, in seconds on the server's clock.
    double ConnectedAt() const { return _connectedAt; }
    // Sends a push that is named after its message type. It is lost if the player isn't connected.
    void Push(const google::protobuf::Message& push) { Push(push, 0); }
    // Sends a push after the answer to the running command. If the client reconnects and repeats the command, it gets
    // both again.
    void PushAfterAnswer(const google::protobuf::Message& push);

    // Seats the player. From now on the room's pushes are numbered and kept, so that a player who reconnects gets those
    // they missed. `onLeft` is called when the seat is given up: the player leaves, stays away too long or restarts the
    // game, or the server restarts.
    void JoinRoom(std::function<void()> onLeft = {});
    void LeaveRoom();
    // Leaves the room because the player wants to. ReloadIfSeatIsLost won't make the client reload afterwards.
    void LeaveVoluntarily();
    bool IsInRoom() const { return _isInRoom; }
    // Makes the client reload if it still shows a room in which the player has no seat any more: they were away for too
    // long, or the server has restarted.
    void ReloadIfSeatIsLost();
    void PushInRoom(const google::protobuf::Message& push);

    // For tests: sends a push with any sequence number.
    void Push(const google::protobuf::Message& push, int sequence);
    // For tests: breaks the connection.
    void Drop();

private:
    friend class Server;

    struct RoomPush {
        int sequence;
        std::string name;
        std::string payload;
    };
    struct AnswerPush {
        std::string msgId;
        std::shared_ptr<const google::protobuf::Message> push;
        // The connection over which the push was last sent.
        std::weak_ptr<stage::wire::Session> session;
    };

    // The key of a message in `_kept`: its type and a number. The number is 0, except for answers, because several of
    // these are kept.
    using Place = std::pair<const google::protobuf::Descriptor*, int>;

    google::protobuf::Message& Remembered(Place place);
    google::protobuf::Message& Changing(Place place);
    // Drops all changes that were not stored, and loads the player again.
    void Restore();
    void Send(const RoomPush& push, bool isReplay = false);

    // The envelope that answered this command, or null if it isn't among the latest answers.
    const std::string* FindAnswer(const std::string& msgId) const;
    // Keeps an answer, in case the client repeats the command. It is stored only if the command has changed something:
    // any other command may run again after a restart.
    void Remember(std::string msgId, std::string envelope, bool hasChanged);
    void Reply(const std::string& envelope);
    // Repeats an answer that the client has missed. Over a new connection, the pushes that followed the answer are
    // repeated too.
    void ReplyAgain(const std::string& msgId, const std::string& envelope);

    // Takes over a new connection. `lastPlayed` is the number of the last room push that a reconnecting client has
    // received. It is nullopt if the client has just started.
    void Arrive(std::shared_ptr<stage::wire::Session> session, std::optional<int> lastPlayed);

    Server& _server;
    const int _id;
    std::map<Place, std::unique_ptr<google::protobuf::Message>> _kept;
    // What has changed since the player was last stored.
    std::set<Place> _changed;
    Account* _account = nullptr;
    int _answered = 0;

    std::shared_ptr<stage::wire::Session> _session;
    double _connectedAt = 0;
    // Commands that haven't been answered yet, by id. Calling the function carries out its command immediately.
    std::map<std::string, std::function<void()>> _running;
    // The id of the command that is being carried out, and the pushes that followed the latest answers.
    std::string _answering;
    std::deque<AnswerPush> _answerPushes;

    int _sequence = 0;
    bool _isInRoom = false;
    std::function<void()> _onLeft;
    std::vector<RoomPush> _roomPushes;  // since the player joined
    int _absences = 0;
};

}  // namespace practice
