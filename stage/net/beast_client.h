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
    // Writes what is to be sent, and calls nobody. A message of several parts would take a frame for each otherwise.
    void Hurry();

private:
    struct State;
    std::unique_ptr<State> _state;
};

}  // namespace stage
