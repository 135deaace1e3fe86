#include "stage/wire/listener.h"

#include <map>
#include <thread>

#include <unistd.h>

#include <gtest/gtest.h>
#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/write.hpp>

namespace {

using namespace stage::wire;
namespace ip = boost::asio::ip;

struct Greeter final : Service {
    void OnRequest(Request, std::function<void(Answer)> reply) override {
        ++requests;
        reply({.status = 200});
    }
    void OnSocket(std::string, std::shared_ptr<WebSocket>) override { ++sockets; }
    int requests = 0, sockets = 0;
};

// Returns the status of the answer. Empty if the connection is cut, if this process may not act as `user`, or if this
// machine doesn't support this kind of address.
std::string Ask(Listener& listener, Greeter& greeter, const std::string& headers, const char* address = "127.0.0.1",
    uid_t user = ::geteuid()) {
    const ip::tcp::endpoint here(ip::make_address(address), static_cast<unsigned short>(listener.Port()));
    boost::asio::io_context io;
    ip::tcp::socket socket(io);
    boost::system::error_code error;
    const uid_t self = ::geteuid();
    if (::seteuid(user) != 0) return {};
    socket.open(here.protocol(), error);
    EXPECT_EQ(::seteuid(self), 0);
    if (error) return {};
    socket.connect(here);
    boost::asio::write(socket, boost::asio::buffer("GET / HTTP/1.1\r\nHost: here\r\n" + headers + "\r\n"));
    for (int i = 0; i < 50 && socket.available() == 0; ++i) {
        listener.Poll(greeter);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    std::string answer(12, ' ');
    socket.non_blocking(true);
    socket.read_some(boost::asio::buffer(answer), error);
    return error ? std::string() : answer.substr(9);
}

TEST(ListenerTest, ServesOnlyProgramsOfItsOwnUser) {
    Greeter greeter;
    Listener listener;
    const std::string page = "Origin: http://page.example\r\n";
    const std::string upgrade =
        "Connection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Version: 13\r\n"
        "Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n";
    const std::map<std::string, std::string> answers{
        {"", "200"}, {upgrade, "101"}, {page, "403"}, {page + upgrade, "403"}};
    for (const auto& [headers, answer] : answers) EXPECT_EQ(Ask(listener, greeter, headers), answer) << headers;
    EXPECT_EQ(greeter.sockets, 1);

    // Only root can act as another user. For anybody else, Ask returns an empty text in any case.
    constexpr uid_t SomebodyElse = 12345;
    for (const char* const address : {"127.0.0.1", "::ffff:127.0.0.1"})
        EXPECT_EQ(Ask(listener, greeter, "", address, SomebodyElse), "") << address;
}

TEST(ListenerTest, IgnoresClosedConnections) {
    Greeter greeter;
    Listener listener;
    {
        boost::asio::io_context io;
        ip::tcp::socket socket(io);
        socket.connect({ip::address_v4::loopback(), static_cast<unsigned short>(listener.Port())});
        boost::asio::write(socket, boost::asio::buffer(std::string("GET / HTTP/1.1\r\nHost: here\r\n\r\n")));
        // Reset the connection. It then disappears from the system's tables, and nothing says whose program it was.
        socket.set_option(ip::tcp::socket::linger(true, 0));
        socket.close();
    }
    for (int i = 0; i < 5; ++i) listener.Poll(greeter);
    EXPECT_EQ(greeter.requests, 0);
}

}  // namespace
