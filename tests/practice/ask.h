// Sends a command to the practice server, as a player's client would:
//
//     const auto shop = Ask<pellavo::ShopGetResponse>(player, "ShopGet");
#pragma once

#include <stdexcept>
#include <string>

#include <google/protobuf/empty.pb.h>

#include "practice/handlers.h"

namespace practice {

// Throws a Refusal if the server refuses the command.
template <class Answer = google::protobuf::Empty>
Answer Ask(Player& player, const std::string& command,
    const google::protobuf::Message& request = google::protobuf::Empty::default_instance()) {
    const CommandHandler* const handler = Handlers::FindCommand(command);
    if (!handler) throw std::runtime_error("there is no command " + command);
    Answer answer;
    Decode((*handler)(player, Encode(request)), answer);
    return answer;
}

}  // namespace practice
