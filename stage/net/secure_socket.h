// The encrypted WebSocket of beast_client.cpp, compiled apart from it. Heavy: for sources only.
#pragma once

#include <boost/beast/ssl.hpp>

#include "stage/wire/beast_socket.h"

namespace stage::wire {

extern template class BeastConnection<boost::beast::ssl_stream<GatheringStream>>;

}  // namespace stage::wire
