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
    // Sends everything that is waiting, but calls no handlers. Without this, a message of several parts would need a
    // frame for each part.
    void Flush();

private:
    struct State;
    std::unique_ptr<State> _state;
};

}  // namespace stage
