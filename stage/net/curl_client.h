// Web requests over real connections, through libcurl.
#pragma once

#include <future>
#include <memory>
#include <string>
#include <vector>

#include "stage/web/transfers.h"
#include "stage/wire/transport.h"

namespace stage {

class CurlClient {
public:
    explicit CurlClient(std::string authorities);
    ~CurlClient();

    std::shared_ptr<wire::Exchange> Send(wire::Request request);
    void Poll();

private:
    struct Outgoing;
    // The loaded library, or the reason why it can't be loaded.
    struct Library {
        std::unique_ptr<WebTransfers> transfers;
        std::string fault;
    };

    const std::string _authorities;
    // Requests that haven't been sent yet.
    std::vector<std::weak_ptr<Outgoing>> _outgoing;
    std::unique_ptr<WebTransfers> _transfers;
    bool _isAwaited = false;
    std::future<Library> _library;
};

}  // namespace stage
