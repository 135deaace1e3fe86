#include "stage/net/curl_client.h"

#include "stage/core/main_thread.h"
#include "stage/system/optional_libraries.h"
#include "stage/wire/address.h"

namespace stage {

namespace {

// Corrects the address of a request. Returns why the request can't be sent, or an empty string.
std::string Prepare(wire::Request& request) {
    const auto address = wire::ParseAddress(request.url);
    if (!address || (address->scheme != "http" && address->scheme != "https"))
        return "Only http and https addresses can be requested";
    request.url = address->ToText();

    // Refuse line breaks: the text after a line break would be sent as another header.
    const auto hasBreak = [](const std::string& text) { return text.find_first_of("\r\n") != text.npos; };
    if (hasBreak(request.method)) return "The method of the request holds a line break";
    for (const auto& [name, value] : request.headers)
        if (hasBreak(name) || hasBreak(value)) return "A header of the request holds a line break";
    return {};
}

}  // namespace

struct CurlClient::Outgoing final : wire::Exchange {
    wire::Request request;
    // Null until the request is sent.
    std::shared_ptr<void> transfer;
};

CurlClient::CurlClient(std::string authorities) : _authorities(std::move(authorities)) {}
CurlClient::~CurlClient() = default;

std::shared_ptr<wire::Exchange> CurlClient::Send(wire::Request request) {
    auto outgoing = std::make_shared<Outgoing>();
    outgoing->request = std::move(request);
    _outgoing.push_back(outgoing);
    return outgoing;
}

void CurlClient::Poll() {
    if (_outgoing.empty() && !_transfers) return;
    // Wait one more frame before loading the library. The game makes its first requests before its first frame is
    // visible, and loading the library then would delay that frame.
    if (!_transfers && !std::exchange(_isAwaited, true)) return;
    std::string missing;
    if (!_transfers) {
        // Load the library on another thread, because that takes longer than a frame.
        if (!_library.valid())
            _library = std::async(std::launch::async, [authorities = _authorities] {
                NameThread("web library");
                Library library;
                if (const auto open = FindInLibrary<decltype(OpenWebTransfers)>(
                        "web_transfers.so", "OpenWebTransfers", library.fault))
                    library.transfers.reset(open(authorities));
                return library;
            });
        if (_library.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
        Library library = _library.get();
        _transfers = std::move(library.transfers);
        missing = std::move(library.fault);
    }
    for (const auto& weak : std::exchange(_outgoing, {})) {
        const auto outgoing = weak.lock();
        if (!outgoing) continue;
        const std::string fault = missing.empty() ? Prepare(outgoing->request) : missing;
        if (fault.empty()) outgoing->transfer = _transfers->Send(std::move(outgoing->request), *outgoing);
        else if (const auto handler = std::exchange(outgoing->onFailure, nullptr))
            handler(wire::Failure::NoConnection, fault);
    }
    if (_transfers) _transfers->Poll();
}

}  // namespace stage
