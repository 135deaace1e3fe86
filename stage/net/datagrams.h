// Single messages to one address, without any answer: what arrives late or not at all is nobody's concern.
#pragma once

#include <string>
#include <string_view>

namespace stage {

class Datagrams {
public:
    // "127.0.0.1", or an address of the newer kind. Throws when it is neither.
    Datagrams(const std::string& address, int port);
    ~Datagrams();
    Datagrams(const Datagrams&) = delete;
    Datagrams& operator=(const Datagrams&) = delete;

    // What is too long for one datagram is cut. False when the system refused it.
    bool Send(std::string_view text);

private:
    int _socket = -1;
};

}  // namespace stage
