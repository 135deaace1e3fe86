#include "stage/net/secure_socket.h"

namespace stage::wire {

template class BeastConnection<boost::beast::ssl_stream<GatheringStream>>;

}  // namespace stage::wire
