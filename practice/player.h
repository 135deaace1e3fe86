// One who plays here: his account, which is kept, and his place in a room, which is not.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace google::protobuf {
class Message;
}
namespace stage::wire {
class Session;
}

namespace practice {

class Account;
class Server;

class Player {
public:
    Player(Server& server, const Account& account);
    ~Player();

    Server& GetServer() const { return _server; }
    int Id() const;
    const Account& GetAccount() const { return *_account; }
    // For the next moment only.
    Account& ChangeAccount() {
        MarkChanged();
        return *_account;
    }
    // Nothing is kept but his number, and nobody can sign in with it.
    void Forget();
    // He has closed his account, or joined it to another one.
    bool HasLeft() const;
    // Takes from another player what features remember of him, unless they remember something of this one, too.
    void Inherit(Player& other);

    // What a feature remembers of the player, in a message type of its own. At first all its fields are empty.
    template <class T>
    const T& Recall() {
        return static_cast<const T&>(Remembered(T::default_instance()));
    }
    // For the next moment only. Stored before the client hears of it.
    template <class T>
    T& Change() {
        MarkChanged();
        return static_cast<T&>(Remembered(T::default_instance()));
    }

    bool IsConnected() const { return _session != nullptr; }
    // Named like its type. Lost while the player is away.
    void Push(const google::protobuf::Message& push) { Push(push, 0); }
    // When the command that runs has been answered.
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

    google::protobuf::Message& Remembered(const google::protobuf::Message& prototype);
    void MarkChanged() { _isChanged = true; }
    void Send(const RoomPush& push, bool isReplay = false);

    // The envelope that answered the command, if it is among the latest.
    const std::string* FindAnswer(const std::string& msgId) const;
    void Remember(std::string msgId, std::string envelope);
    void Reply(const std::string& envelope);
    std::string Store();

    // In a room again, or anew.
    void Arrive(std::shared_ptr<stage::wire::Session> session, std::optional<int> lastPlayed);

    Server& _server;
    const std::unique_ptr<Account> _account;
    std::vector<std::unique_ptr<google::protobuf::Message>> _state;
    bool _isChanged = true;
    std::string _stored;

    std::shared_ptr<stage::wire::Session> _session;
    // Commands whose answer is still to come, by their ids: how to finish them at once.
    std::map<std::string, std::function<void()>> _running;

    int _sequence = 0;
    bool _isInRoom = false;
    std::function<void()> _onLeft;
    std::vector<RoomPush> _roomPushes;  // since he joined
    int _absences = 0;
};

}  // namespace practice
