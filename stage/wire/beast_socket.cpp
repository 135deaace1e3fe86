#include "stage/wire/beast_socket.h"

namespace stage::wire {

template class BeastConnection<boost::beast::tcp_stream>;

}  // namespace stage::wire
