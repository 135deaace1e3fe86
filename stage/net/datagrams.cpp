/*
 * Sends datagrams through a non-blocking socket whose destination is set once, in the constructor.
 */
#include "stage/net/datagrams.h"

#include <stdexcept>

#include <netdb.h>
#include <sys/socket.h>
#include <unistd.h>

namespace stage {

namespace {

// An IPv4 packet holds at most 65,535 bytes; 20 for its header and 8 for the UDP header leave
// 65,507.
constexpr std::size_t LongestText = 65'507;

}  // namespace

Datagrams::Datagrams(const std::string& address, int port) {
    addrinfo wanted{}, *found = nullptr;
    // Numeric input only: looking up a name could block the caller.
    wanted.ai_flags = AI_NUMERICHOST | AI_NUMERICSERV;
    wanted.ai_socktype = SOCK_DGRAM;
    if (getaddrinfo(address.c_str(), std::to_string(port).c_str(), &wanted, &found) == 0) {
        _socket = socket(found->ai_family, SOCK_DGRAM | SOCK_CLOEXEC | SOCK_NONBLOCK, 0);
        // This sends nothing yet. It only sets the destination.
        if (_socket >= 0 && connect(_socket, found->ai_addr, found->ai_addrlen) != 0) close(std::exchange(_socket, -1));
        freeaddrinfo(found);
    }
    if (_socket < 0) throw std::invalid_argument(address + ':' + std::to_string(port) + " can't be reached");
}

Datagrams::~Datagrams() { close(_socket); }

bool Datagrams::Send(std::string_view text) {
    text = text.substr(0, LongestText);
    // If the system's buffer is full, this returns false instead of waiting.
    return send(_socket, text.data(), text.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(text.size());
}

}  // namespace stage
