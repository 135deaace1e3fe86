// How features answer commands and web requests. Each feature has a source file below features/ with a table:
//
//     const Handlers aliveHandlers{
//         Command("Alive", [](Player& player, const AliveRequest& request, AliveResponse& answer) { … }),
//         Post("/user/signin", [](Server& server, const LoginRequest& request, LoginResponse& answer) { … }),
//     };
#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <variant>

#include "stage/wire/transport.h"

namespace google::protobuf {
class Message;
}

namespace practice {

class Player;
class Server;

// Thrown by a handler that refuses a command. Throw it before you change anything, because changes are kept. The errors
// 666 and 999 make the client send the command again.
struct Refusal {
    int errorCode = 1;
};

using CommandHandler = std::function<std::string(Player& player, std::string_view params)>;
using PageHandler = std::function<stage::wire::Answer(Server& server, const stage::wire::Request& request)>;

struct Handler {
    std::string name;  // the name of the command, or the path of the page
    std::variant<CommandHandler, PageHandler> answer;
};

class Handlers {
public:
    Handlers(std::initializer_list<Handler> handlers);

    // Null if the name is unknown.
    static const CommandHandler* FindCommand(const std::string& name);
    static const PageHandler* FindPage(const std::string& path);
};

// Throws a Refusal if the bytes can't be parsed.
void Decode(std::string_view bytes, google::protobuf::Message& message);
std::string Encode(const google::protobuf::Message& message);
// Encodes a message for clients. Tests may change it first, see Server::Quirks.
std::string EncodeForClient(const Server& server, const google::protobuf::Message& message);
std::string EncodeForClient(const Player& player, const google::protobuf::Message& message);
// Reads a posted message, as JSON or as protobuf, depending on the request's content type.
void Decode(const stage::wire::Request& request, google::protobuf::Message& message);
// Finds the player whose token the request carries. Null if there is none.
Player* FindAsker(Server& server, const stage::wire::Request& request);
stage::wire::Answer MakeAnswer(
    const Server& server, const stage::wire::Request& request, const google::protobuf::Message& message);

template <class Request, class Answer>
Handler MakeCommand(std::string name, void (*handler)(Player&, const Request&, Answer&)) {
    return {std::move(name), CommandHandler([handler](Player& player, std::string_view params) {
                Request request;
                Decode(params, request);
                Answer answer;
                handler(player, request, answer);
                return EncodeForClient(player, answer);
            })};
}

template <class Request, class Answer>
Handler MakePost(std::string path, void (*handler)(Server&, const Request&, Answer&)) {
    return {std::move(path), PageHandler([handler](Server& server, const stage::wire::Request& post) {
                Request request;
                Decode(post, request);
                Answer answer;
                handler(server, request, answer);
                return MakeAnswer(server, post, answer);
            })};
}

// A page for signed-in players only. All other requests are answered with status 401.
template <class Request, class Answer>
Handler MakePost(std::string path, void (*handler)(Player&, const Request&, Answer&)) {
    return {std::move(path), PageHandler([handler](Server& server, const stage::wire::Request& post) {
                Player* const asker = FindAsker(server, post);
                if (!asker) return stage::wire::Answer{.status = 401};
                Request request;
                Decode(post, request);
                Answer answer;
                handler(*asker, request, answer);
                return MakeAnswer(server, post, answer);
            })};
}

template <class Function>
Handler Command(std::string name, Function handler) {
    return MakeCommand(std::move(name), +handler);
}

template <class Function>
Handler Post(std::string path, Function handler) {
    return MakePost(std::move(path), +handler);
}

}  // namespace practice
