// A server that breaks the rules of the connection.
#include <thread>

#include <gtest/gtest.h>
#include <boost/asio/ip/tcp.hpp>
#include <boost/beast/websocket.hpp>

#include "stage/net/sockets.h"

namespace {

using namespace stage;
namespace asio = boost::asio;
using Tcp = asio::ip::tcp;

// The client closes the connection on the first message, and the server answers with more frames
// instead of a close. These must neither reach the handler nor disturb polling.
TEST(RudeServer, FramesAfterClosingAreIgnored) {
    asio::io_context io;
    Tcp::acceptor door(io, Tcp::endpoint(asio::ip::address_v4::loopback(), 0));
    std::string said;
    std::thread server([&] {
        boost::beast::websocket::stream<Tcp::socket> visitor(door.accept());
        visitor.accept();
        visitor.write(asio::buffer("hello", 5));
        char heard[64];
        boost::system::error_code error;
        // Reads from the TCP socket beneath the WebSocket stream, so that the client's frame is
        // kept as raw bytes.
        const std::size_t count = visitor.next_layer().read_some(asio::buffer(heard), error);
        said.assign(heard, count);
        // Send a message in several parts, and between them a frame of a kind that doesn't exist.
        for (const std::string_view piece : {std::string_view("\x01\x01"
                                                              "a"),
                 std::string_view("\x8b\0", 2),
                 std::string_view("\x01\x01"
                                  "b"),
                 std::string_view("\x80\x01"
                                  "c")})
            asio::write(visitor.next_layer(), asio::buffer(piece), error);
        visitor.next_layer().shutdown(Tcp::socket::shutdown_send, error);
        while (!error) visitor.next_layer().read_some(asio::buffer(heard), error);
    });
    Sockets sockets;
    auto socket = sockets.Open("ws://127.0.0.1:" + std::to_string(door.local_endpoint().port()));
    socket->onMessage = [&](const wire::Frame&) { socket.reset(); };
    // Polls at least 100 times, even after the socket is gone, so that the late frames arrive
    // while someone is still polling.
    for (int i = 0; i < 100 || socket; ++i) {
        sockets.Poll(0);
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    // The thread writes said, so it may be read only after the join.
    server.join();
    // The explicit length is needed because the literal contains zero bytes, at which a conversion
    // from a plain C string would stop.
    EXPECT_EQ(said, std::string("\x88\x82\0\0\0\0\x03\xe8", 8)) << "the close frame of a client";
}

}  // namespace
