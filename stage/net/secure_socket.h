// Encrypted WebSockets for beast_client.cpp. They are compiled separately, in secure_socket.cpp. Include this header
// only in source files: it is slow to compile.
#pragma once

#include <boost/asio/ssl/stream.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include "stage/wire/beast_socket.h"

namespace stage::wire {

extern template class BeastConnection<boost::asio::ssl::stream<GatheringStream>>;

}  // namespace stage::wire
