// Sends single messages to one address. There is no answer, and a message may arrive late or not at all.
#pragma once

#include <string>
#include <string_view>

namespace stage {

class Datagrams {
public:
    // Sets the destination. `address` must be numeric, such as "127.0.0.1" or "::1". Throws if it isn't.
    Datagrams(const std::string& address, int port);
    ~Datagrams();
    Datagrams(const Datagrams&) = delete;
    Datagrams& operator=(const Datagrams&) = delete;

    // Sends a text, or as much of it as fits into one datagram. Returns false if the system refuses to send it.
    bool Send(std::string_view text);

private:
    int _socket = -1;
};

}  // namespace stage
