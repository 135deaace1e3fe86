// The encrypted WebSocket of beast_client.cpp, compiled separately. Include this only in sources: it takes long to
// compile.
#pragma once

#include <boost/asio/ssl/stream.hpp>
#include <boost/beast/websocket/ssl.hpp>

#include "stage/wire/beast_socket.h"

namespace stage::wire {

extern template class BeastConnection<boost::asio::ssl::stream<GatheringStream>>;

}  // namespace stage::wire
