/*
 * Writes the headers of unmasked WebSocket frames, and compiles the connection template.
 */
#include "stage/wire/beast_socket.h"

namespace stage::wire {

std::string HeadOf(const Frame& frame) {
    constexpr std::size_t LargestInOneByte = 125, LargestInTwo = 0xFFFF;
    const std::size_t size = frame.data.size();
    const int bytes = size <= LargestInOneByte ? 0 : size <= LargestInTwo ? 2 : 8;
    std::string head{frame.isBinary ? '\x82' : '\x81', static_cast<char>(bytes == 0 ? size : bytes == 2 ? 126 : 127)};
    // Append the length with its highest byte first: 300 follows the marker 126 as the bytes 1 and
    // 44.
    for (int byte = bytes - 1; byte >= 0; --byte) head += static_cast<char>(size >> 8 * byte);
    return head;
}

template class BeastConnection<GatheringStream>;

}  // namespace stage::wire
