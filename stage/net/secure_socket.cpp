/*
 * Compiles the encrypted connection once, for the header's extern template.
 */
#include "stage/net/secure_socket.h"

namespace stage::wire {

template class BeastConnection<boost::asio::ssl::stream<GatheringStream>>;

}  // namespace stage::wire
