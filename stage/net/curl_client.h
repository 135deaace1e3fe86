// Web requests over real connections, through libcurl.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "stage/wire/transport.h"

namespace stage {

class CurlClient {
public:
    explicit CurlClient(std::string authorities);
    ~CurlClient();

    std::shared_ptr<wire::Exchange> Send(wire::Request request);
    void Poll();

private:
    class Transfer;
    // Transfers may outlive the client.
    std::shared_ptr<void> _multi;
    const std::string _authorities;
    std::vector<std::pair<std::weak_ptr<Transfer>, std::string>> _refused;
};

}  // namespace stage
