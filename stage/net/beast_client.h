// WebSockets over real connections, through Boost.Beast.
#pragma once

#include <memory>
#include <string>

#include "stage/wire/transport.h"

namespace stage {

class BeastClient {
public:
    explicit BeastClient(std::string authorities);
    ~BeastClient();

    std::shared_ptr<wire::WebSocket> Open(const std::string& url);
    void Poll();
    // Sends everything that is waiting, but calls no handlers. Without this function, each part of a longer message
    // would have to wait for another frame.
    void Flush();

private:
    struct State;
    std::unique_ptr<State> _state;
};

}  // namespace stage
