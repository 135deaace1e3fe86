/*
 * Keeps one player's state as protobuf messages, each under its type and a number, and carries
 * answers and pushes to the player's connection. Restore reads the messages from the server's
 * store; Changing marks those that are altered, so that Restore can replace them. Pushes from a
 * room are numbered and kept while the player is in it, and Arrive repeats the ones that a
 * returning client hasn't played. Answers are kept too, for commands that are sent again.
 */
#include "practice/player.h"

#include "practice/accounts.pb.h"
#include "practice/features/mail.h"
#include "practice/handlers.h"
#include "practice/server.h"
#include "practice/whereabouts.h"
#include "protocol/cmdDataReload.pb.h"
#include "protocol/messages.pb.h"

namespace practice {

namespace {

constexpr int AnswersKept = 256;
// Seconds within which a client repeats a command that wasn't answered.
constexpr double UntilSentAgain = 12;

}  // namespace

Player::Player(Server& server, int id) : _server(server), _id(id) { Restore(); }
Player::~Player() = default;

void Player::Restore() {
    // Only changed messages are dropped and read again; the others stay in `_kept` and are skipped
    // below. A changed message that the store doesn't have is gone afterwards.
    for (const Place& place : std::exchange(_changed, {})) _kept.erase(place);
    for (const auto& row : _server._store.Read(_id)) {
        const auto* const type = google::protobuf::DescriptorPool::generated_pool()->FindMessageTypeByName(row.type);
        // Skip messages that this version doesn't know: they belong to features of another version.
        if (!type || _kept.contains({type, row.place})) continue;
        auto& message = Remembered({type, row.place});
        message.ParseFromString(row.message);
        if (const auto* const answer = dynamic_cast<KeptAnswer*>(&message))
            _answered = std::max(_answered, answer->number());
    }
    // The old account may just have been erased, so the pointer must be set again.
    _account = static_cast<Account*>(&Remembered({Account::descriptor(), 0}));
    _account->set_userid(_id);
}

Account& Player::ChangeAccount() { return Change<Account>(); }

// Empties the messages in place, because `_account` points to one of them. The server key goes
// too, so HasLeft is true from now on.
void Player::Forget() {
    for (const auto& [place, message] : _kept) Changing(place).Clear();
    _account->set_userid(_id);
}

bool Player::HasLeft() const { return _account->serverkey().empty(); }

// Fills only gaps: a message that already has content here wins over the other player's. Kept
// answers stay behind, because they belong to the other player's commands.
void Player::Inherit(Player& other) {
    for (const auto& [place, message] : other._kept)
        if (place.first != KeptAnswer::descriptor() && Remembered(place).ByteSizeLong() == 0)
            Changing(place).CopyFrom(*message);
}

google::protobuf::Message& Player::Remembered(Place place) {
    auto& message = _kept[place];
    if (!message) {
        auto& factory = *google::protobuf::MessageFactory::generated_factory();
        message.reset(factory.GetPrototype(place.first)->New());
    }
    return *message;
}

// Call this before altering a message: Restore undoes only what is in `_changed`.
google::protobuf::Message& Player::Changing(Place place) {
    _changed.insert(place);
    ++_server._changes;
    return Remembered(place);
}

const std::string* Player::FindAnswer(const std::string& msgId) const {
    for (const auto& [place, message] : _kept) {
        const auto* const answer = dynamic_cast<const KeptAnswer*>(message.get());
        if (answer && answer->msgid() == msgId) return &answer->envelope();
    }
    return nullptr;
}

void Player::Remember(std::string msgId, std::string envelope, bool hasChanged) {
    // Overwrite the oldest answer.
    const Place place{KeptAnswer::descriptor(), ++_answered % AnswersKept};
    // The 257th answer goes to place 1, over the first. Using Remembered instead of Changing
    // doesn't raise the server's count of changes.
    auto& answer = static_cast<KeptAnswer&>(Remembered(place));
    answer.set_number(_answered);
    answer.set_msgid(std::move(msgId));
    answer.set_envelope(std::move(envelope));
    if (hasChanged) _changed.insert(place);
}

void Player::Reply(const std::string& envelope) {
    if (!_session) return;
    _session->Emit("response", envelope);
    messages::CmdResponse response;
    response.ParseFromString(envelope);
    _server.Note({.userId = Id(),
        .kind = Traffic::Response,
        .name = response.name(),
        .msgId = response.msgid(),
        .errorCode = response.errorcode(),
        .payload = response.payload()});
}

void Player::ReplyAgain(const std::string& msgId, const std::string& envelope) {
    Reply(envelope);
    // Pushes that followed the first answer may have been lost with the old connection. Updating
    // `told.session` keeps them from being repeated twice over the same connection, where their
    // items could count double.
    for (AnswerPush& told : _answerPushes)
        if (told.msgId == msgId && told.session.lock() != _session) {
            told.session = _session;
            Push(*told.push);
        }
}

void Player::Arrive(std::shared_ptr<stage::wire::Session> session, std::optional<int> lastPlayed) {
    pellavo::Reload reload;
    reload.set_force(true);
    // This goes to the old connection, so it must come before `_session` is replaced.
    if (_session) Push(reload);
    _session = std::move(session);
    _connectedAt = _server.Now();

    if (!lastPlayed) LeaveVoluntarily();
    else StartMailChecks(*this);
    _server.Part<Whereabouts>().Moved(Id());
    if (!_isInRoom) {
        // The player has lost their seat. If the client has received pushes from the room, it still shows the room, and
        // must reload. If it has received none, it may still be requesting a seat: wait for that request.
        if (lastPlayed.value_or(0) > 0) ReloadIfSeatIsLost();
        else
            _server.After(UntilSentAgain, [this, absence = _absences] {
                if (absence == _absences) ReloadIfSeatIsLost();
            });
        // Continue the client's numbering of room pushes.
        _sequence = lastPlayed.value_or(0);
        return;
    }
    // `lastPlayed` has a value here, because without one LeaveVoluntarily has ended the stay in
    // the room. After 7, pushes 8 and 9 are sent again.
    for (const RoomPush& push : _roomPushes)
        if (push.sequence > *lastPlayed) Send(push, true);
}

// Leaves the previous room before `_onLeft` is set, or the new room's callback would run at once.
void Player::JoinRoom(std::function<void()> onLeft) {
    LeaveRoom();
    _isInRoom = true;
    ChangeAccount().set_isseated(true);
    _onLeft = std::move(onLeft);
}

// LeaveRoom alone leaves `isseated` set, and that is how ReloadIfSeatIsLost recognizes a seat that
// the player hasn't given up.
void Player::LeaveVoluntarily() {
    LeaveRoom();
    if (_account->isseated()) ChangeAccount().set_isseated(false);
}

void Player::ReloadIfSeatIsLost() {
    if (_isInRoom || !_account->isseated()) return;
    pellavo::Reload reload;
    reload.set_force(true);
    Push(reload);
}

void Player::LeaveRoom() {
    if (std::exchange(_isInRoom, false)) _server.Part<Whereabouts>().Moved(Id());
    _roomPushes.clear();
    // Empty `_onLeft` before the call, so that a callback which leads back to LeaveRoom doesn't
    // run twice.
    if (const auto onLeft = std::exchange(_onLeft, nullptr)) onLeft();
}

void Player::PushInRoom(const google::protobuf::Message& push) {
    if (!_isInRoom) return;
    _roomPushes.push_back({++_sequence, push.GetDescriptor()->name(), EncodeForClient(_server, push)});
    Send(_roomPushes.back());
}

void Player::PushAfterAnswer(const google::protobuf::Message& push) {
    if (_server.quirks.pushDelay < 0) return Push(push);
    if (_server.quirks.pushDelay > 0)
        _server.Note({.userId = Id(), .kind = Traffic::DelayedPush, .name = push.GetDescriptor()->name()});
    const std::shared_ptr<google::protobuf::Message> copy(push.New());
    copy->CopyFrom(push);
    if (!_answering.empty()) _answerPushes.push_back({_answering, copy, _session});
    if (_answerPushes.size() > AnswersKept) _answerPushes.pop_front();
    // Capture the id and a weak pointer, because the player may be gone by then, and the timer
    // must not keep the old connection alive.
    _server.After(_server.quirks.pushDelay, [&server = _server, id = Id(), copy, session = std::weak_ptr(_session)] {
        Player* const player = server.FindPlayer(id);
        if (!player) return;
        if (player->_session == session.lock()) return player->Push(*copy);
        // Don't send the push over a newer connection: if the client has restarted, it has already requested what the
        // player owns, and would count the push's items twice.
        server.Note({.userId = id, .kind = Traffic::MissedPush, .name = copy->GetDescriptor()->name()});
    });
}

void Player::Push(const google::protobuf::Message& push, int sequence) {
    Send({sequence, push.GetDescriptor()->name(), EncodeForClient(_server, push)});
}

void Player::Send(const RoomPush& push, bool isReplay) {
    if (!_session) {
        // Only pushes without a number are lost. Numbered pushes belong to a room, and Arrive sends them again.
        if (!push.sequence) _server.Note({.userId = Id(), .kind = Traffic::MissedPush, .name = push.name});
        return;
    }
    messages::CmdPush envelope;
    envelope.set_name(push.name);
    envelope.set_payload(push.payload);
    envelope.set_sequence(push.sequence);
    envelope.set_replay(isReplay);
    _session->Emit("push", Encode(envelope));
    // Spares copying the payload when nobody listens.
    if (!_server.onTraffic) return;
    _server.Note(
        {.userId = Id(), .kind = Traffic::Push, .name = push.name, .sequence = push.sequence, .payload = push.payload});
}

void Player::Drop() { _server.Leave(*this, _session.get()); }

}  // namespace practice
