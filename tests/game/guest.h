// A second player on the practice server, without a client: the test sends the requests that a client would send.
//
//     Guest ann(game.server, "Ann");
//     ann.Join(1);
//     ann.Say("good evening");
#pragma once

#include <string>

#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataChatMsg.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "tests/practice/ask.h"

namespace Engine {

class Guest {
public:
    Guest(practice::Server& server, const std::string& name) : _server(server), _id(server.SignIn("", 0).Id()) {
        Ask<pellavo::UserStateGetBeforeResponse>("UserStateGetBefore", pellavo::UserStateGetBeforeRequest());
        OnServer().Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info()->set_name(name);
    }

    int Id() const { return _id; }

    // Throws a practice::Refusal if the server refuses.
    template <class Answer, class Request>
    Answer Ask(const std::string& command, const Request& request) {
        return practice::Ask<Answer>(OnServer(), command, request);
    }

    void Join(int roomId) {
        pellavo::JoinRoomRequest request;
        request.set_roomid(roomId);
        Ask<pellavo::JoinRoomResponse>("join_room", request);
    }
    void Say(const std::string& line) {
        pellavo::ChatMsgRequest request;
        request.set_msg(line);
        Ask<pellavo::ChatMsgResponse>("chat_msg", request);
    }

private:
    // Returns the player's data on the server. Looked up each time, because the server replaces the object when it
    // restarts.
    practice::Player& OnServer() { return *_server.FindPlayer(_id); }

    practice::Server& _server;
    int _id;
};

}  // namespace Engine
