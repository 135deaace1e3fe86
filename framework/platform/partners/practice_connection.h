// The connection between the Practice… partners and the practice server.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "stage/core/describe.h"

namespace stage {
class WebRequest;
}

namespace Foundation {

class PracticeConnection {
public:
    explicit PracticeConnection(std::string address) : _address(std::move(address)) {}
    ~PracticeConnection();

    // Sends a message. `answer` is null if the request fails. Doesn't call back after this object has been destroyed.
    void SendMessage(const std::string& path, const stage::Json& message,
        std::function<void(const stage::Json& answer)> onAnswer = {});

private:
    const std::string _address;
    std::set<std::shared_ptr<stage::WebRequest>> _requests;
};

// Returns the parameters of the link "pellavo://<kind>?…" that opened the game. Does so only once in a run of the
// program: a player who signs in again hasn't followed the link again.
std::optional<stage::Json> TakeOpenedLink(std::string_view kind);

}  // namespace Foundation
