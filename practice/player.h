// One who plays here: his account, which is kept, and his place in a room, which is not.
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
    // As he is stored, or a new one.
    Player(Server& server, int id);
    ~Player();

    Server& GetServer() const { return _server; }
    int Id() const { return _id; }
    const Account& GetAccount() const { return *_account; }
    // For the next moment only.
    Account& ChangeAccount();
    // Nothing is kept but his number, and nobody can sign in with it.
    void Forget();
    // He has closed his account, or joined it to another one.
    bool HasLeft() const;
    // Takes from another player what features remember of him, unless they remember something of this one, too.
    void Inherit(Player& other);

    // What a feature remembers of the player, in a message type of its own. At first all its fields are empty.
    template <class T>
    const T& Recall() {
        return static_cast<const T&>(Remembered({T::descriptor(), 0}));
    }
    // For the next moment only. Stored before the client hears of it.
    template <class T>
    T& Change() {
        return static_cast<T&>(Changing({T::descriptor(), 0}));
    }

    bool IsConnected() const { return _session != nullptr; }
    // When he connected last, by the server's clock.
    double ConnectedAt() const { return _connectedAt; }
    // Named like its type. Lost while the player is away.
    void Push(const google::protobuf::Message& push) { Push(push, 0); }
    // When the command that runs has been answered, and again when the answer was lost with the line.
    void PushAfterAnswer(const google::protobuf::Message& push);

    // From now on the room's pushes are numbered, and wait for a player who is away for a moment.
    // `onLeft` is called when he leaves, stays away for too long, or starts the game anew.
    void JoinRoom(std::function<void()> onLeft = {});
    void LeaveRoom();
    // Should he come back before he has heard of it, nothing is amiss.
    void LeaveByHimself();
    bool IsInRoom() const { return _isInRoom; }
    // He may not know it: while he was away, the server has given it to others, or started anew.
    void TellIfSeatIsLost();
    void PushInRoom(const google::protobuf::Message& push);

    // For tests: any number, and a connection that breaks.
    void Push(const google::protobuf::Message& push, int sequence);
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
        // That has heard it.
        std::weak_ptr<stage::wire::Session> session;
    };

    // A type of message, and which of them: only answers are many.
    using Place = std::pair<const google::protobuf::Descriptor*, int>;

    google::protobuf::Message& Remembered(Place place);
    google::protobuf::Message& Changing(Place place);
    // Forgets what has changed since he was stored.
    void Restore();
    void Send(const RoomPush& push, bool isReplay = false);

    // The envelope that answered the command, if it is among the latest.
    const std::string* FindAnswer(const std::string& msgId) const;
    // Stored beside what the command has changed. One that has changed nothing may run again after a restart.
    void Remember(std::string msgId, std::string envelope, bool hasChanged);
    void Reply(const std::string& envelope);
    // To whoever has not heard it. Over another line he has not heard what followed it either.
    void ReplyAgain(const std::string& msgId, const std::string& envelope);

    // In a room again, or anew.
    void Arrive(std::shared_ptr<stage::wire::Session> session, std::optional<int> lastPlayed);

    Server& _server;
    const int _id;
    std::map<Place, std::unique_ptr<google::protobuf::Message>> _kept;
    // Since he was stored.
    std::set<Place> _changed;
    Account* _account = nullptr;
    int _answered = 0;

    std::shared_ptr<stage::wire::Session> _session;
    double _connectedAt = 0;
    // Commands whose answer is still to come, by their ids: how to finish them at once.
    std::map<std::string, std::function<void()>> _running;
    // The one that is being carried out, and what the latest ones had for him beside their answers.
    std::string _answering;
    std::deque<AnswerPush> _answerPushes;

    int _sequence = 0;
    bool _isInRoom = false;
    std::function<void()> _onLeft;
    std::vector<RoomPush> _roomPushes;  // since he joined
    int _absences = 0;
};

}  // namespace practice
