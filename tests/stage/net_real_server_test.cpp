/*
 * Checks the network classes against a real server process, a mail server script and a plain UDP
 * socket. Players append what happens to them to a journal string, and the tests compare that
 * whole string, so an event that is extra, absent or out of order fails the test. Client events
 * are handled while the loop is stepped, which Until does as it waits for a condition. Signals and
 * restarts of the server, or a pause in the stepping, produce the failures from which the clients
 * must recover.
 */
#include <csignal>
#include <filesystem>
#include <thread>

#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/net/datagrams.h"
#include "stage/net/mail.h"
#include "stage/net/network.h"
#include "stage/net/socket_io.h"
#include "stage/net/sockets.h"
#include "stage/net/web_request.h"
#include "stage/system/files.h"
#include "tests/real_server.h"

namespace {

using namespace stage;
using wire::Revision;

// A client that records what happens to it.
struct Player {
    // The handlers capture this, so a player must stay at the address where it was constructed.
    // The array in the first test respects that, because its elements are initialized in place,
    // without a move.
    Player(const std::string& address, wire::Query query, Revision revision = Revision::Four)
        : revision(revision), socket(address, std::move(query), revision) {
        socket.OnConnected = [this](const std::string&) { journal += "connected "; };
        socket.OnDisconnected = [this] { journal += "disconnected "; };
        // Only a refusal by the server itself becomes "refused "; every other failure, such as an
        // absent server, becomes "error ".
        socket.OnError = [this](SocketIo::Error code, const std::string&) {
            journal += code == SocketIo::Error::Server ? "refused " : "error ";
        };
        socket.On("welcome", [this](const auto& attachments) { welcome = attachments.at(0); });
        socket.On("response", [this](const auto& attachments) { response = attachments.at(0); });
    }
    const Revision revision;
    SocketIo socket;
    std::string journal, welcome, response;
};

class RealServerTest : public testing::Test {
protected:
    // GTEST_SKIP in SetUp also skips the body of the test. The path is relative, so the tests must
    // run from the directory that contains tests.
    void SetUp() override {
        if (!std::filesystem::exists("tests/socketio/node_modules/socket.io"))
            GTEST_SKIP() << "the real Socket.IO server is not installed; ./test does that";
    }
    // Steps the loop up to 1000 times with 10 ms of sleep after each step, so it gives up after
    // about ten seconds or a little more. The condition is evaluated again for the result, so it
    // must be cheap and free of side effects.
    bool Until(const std::function<bool()>& condition) {
        for (int i = 0; i < 1000 && !condition(); ++i) {
            Get<Loop>().Step(0.01);
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        return condition();
    }
    Stage _stage;
};

TEST_F(RealServerTest, BothRevisionsReconnectAfterFailures) {
    using std::chrono::steady_clock;
    RealServer server;
    ASSERT_GT(server.Port(), 0);
    const std::string address = "http://localhost:" + std::to_string(server.Port()) + "/socket.io/";
    // The value contains a space, an ampersand, an equals sign and a letter outside ASCII, so it
    // arrives intact only if the client escapes it in the address.
    std::array<Player, 2> players{
        Player(address, {{"jwt", "a b&c=ö"}}, Revision::Three), Player(address, {{"jwt", "a b&c=ö"}}, Revision::Four)};
    // The condition must hold for both players at the same moment, not merely for each at some
    // time.
    const auto both = [&](auto condition) {
        return Until([&] { return std::all_of(players.begin(), players.end(), condition); });
    };
    const auto heard = [&](const char* journal) {
        return both([&](const Player& player) { return player.journal == journal; });
    };
    const auto open = [&] {
        for (Player& player : players) player.socket.Open();
    };

    open();
    ASSERT_TRUE(both([](const Player& player) { return !player.welcome.empty(); }));
    for (Player& player : players)
        EXPECT_EQ(player.welcome, std::to_string(int(player.revision)) + " a b&c=ö " + player.socket.Id());

    std::string bytes(900'000, '\0');
    // The pattern covers bytes that are not plain text: i = 0 gives 0, and i = 32 gives 1024 >> 3
    // = 128, which has the high bit set.
    for (std::size_t i = 0; i < bytes.size(); ++i) bytes[i] = static_cast<char>(i * i >> 3);
    for (Player& player : players) player.socket.Emit("request", bytes);
    // The server must answer with the bytes in reverse order, so a mere echo would not pass.
    std::reverse(bytes.begin(), bytes.end());
    EXPECT_TRUE(both([&](const Player& player) { return player.response == bytes; }));

    const auto start = steady_clock::now();
    // The result doesn't matter here. The call keeps the loop running for 1.5 seconds, so that the
    // clients can answer pings meanwhile.
    Until([&] { return steady_clock::now() - start > std::chrono::milliseconds(1500); });
    EXPECT_TRUE(heard("connected ")) << "pings must keep the connection open";

    // A stopped process keeps its connections open, so the clients can notice the failure only by
    // the silence.
    server.Signal(SIGSTOP);
    EXPECT_TRUE(heard("connected disconnected ")) << "without pings, the connection must end";
    // The server must run again before the clients open, since a stopped process can't answer
    // them.
    server.Signal(SIGCONT);
    open();
    EXPECT_TRUE(heard("connected disconnected connected "));

    server.Stop();
    EXPECT_TRUE(heard("connected disconnected connected disconnected "));
    open();
    EXPECT_TRUE(heard("connected disconnected connected disconnected error ")) << "there is no server";
    // The new server takes over the old port, because the players keep the address they were given
    // at the start.
    const RealServer restarted(server.Port());
    for (Player& player : players) player.journal.clear();
    open();
    EXPECT_TRUE(heard("connected "));

    // Sleeping without stepping the loop freezes the clients: they answer no pings, while the
    // server goes on counting.
    std::this_thread::sleep_for(std::chrono::milliseconds(1500));
    EXPECT_TRUE(heard("connected disconnected ")) << "the server drops a frozen client";
    open();
    EXPECT_TRUE(heard("connected disconnected connected "));
    for (Player& player : players) player.socket.Emit("leave", "");
    EXPECT_TRUE(heard("connected disconnected connected disconnected ")) << "the server has closed the connection";

    // A refused client must never report "connected ", so the journal has to consist of the
    // refusal alone.
    Player stranger(address, {{"jwt", "stranger"}});
    stranger.socket.Open();
    EXPECT_TRUE(Until([&] { return stranger.journal == "refused "; })) << stranger.journal;
}

TEST_F(RealServerTest, OnlyKnownCertificatesAreTrusted) {
    const Certificate certificate;
    const std::string& pem = certificate.pem;
    const RealServer server(0, pem);

    // Tries a Socket.IO connection and a web request to the same host, waits for both and joins
    // their results. With trust, "connected " and "a page" give "connected a page"; without it,
    // "error " is followed by the request's error text.
    const auto visit = [&](const std::string& host) {
        const std::string address = "https://" + host + ':' + std::to_string(server.Port());
        Player player(address, {});
        player.socket.Open();
        WebRequest request(address + "/moved");
        request.Send();
        EXPECT_TRUE(Until([&] { return request.IsDone() && !player.journal.empty(); }));
        return player.journal + request.Data() + request.Error();
    };
    const std::string refused = "error The certificate of the destination host is not trusted";
    EXPECT_EQ(visit("localhost"), refused);
    // From here on the certificate is known, so the visit that expects a refusal for localhost has
    // to come first.
    Get<Network>().Use(std::make_shared<Sockets>(pem));
    EXPECT_EQ(visit("localhost"), "connected a page");
    EXPECT_EQ(visit("127.0.0.1"), refused) << "the certificate is for another name";
}

TEST_F(RealServerTest, EmailsAreSentEncrypted) {
    const Certificate certificate;
    // Both files lie in the certificate's folder. The server script receives the second path and
    // writes there what it is sent.
    const auto attachment = certificate.folder / "log.txt", arrived = certificate.folder / "arrived";
    WriteFile(attachment, "all went well");
    const RealServer server(0, certificate.pem, "tests/socketio/mail.js", arrived);

    // An empty error means success, so the outcome starts as "waiting" to tell a missing answer
    // from a good one.
    const auto send = [&](const std::string& authorities, std::string subject) {
        std::string outcome = "waiting";
        SendMail({"localhost", server.Port(), authorities},
            {.from = "game@pellavo.example",
                .to = {"ada@example.org"},
                .subject = std::move(subject),
                .body = "<b>Hello</b>",
                .attachments = {attachment}},
            InAnyCase([&](const std::string& error) { outcome = error; }));
        EXPECT_TRUE(Until([&] { return outcome != "waiting"; }));
        return outcome;
    };
    EXPECT_NE(send("", "Logs"), "") << "the server's certificate is unknown";
    // The certificate is known this time, so the failure is due to the line break, which would
    // otherwise add a header to the letter.
    EXPECT_NE(send(certificate.pem, "Logs\r\nBcc: eve@example.org"), "");
    // This must precede the successful mail below, which creates the file.
    EXPECT_FALSE(std::filesystem::exists(arrived));

    EXPECT_EQ(send(certificate.pem, "Logs"), "");
    const std::string letter = ReadFile(arrived).value_or("");
    // The file also holds the commands of the conversation, so the recipient can be checked as the
    // server heard it.
    for (const char* part : {"RCPT TO:<ada@example.org>", "Subject: Logs", "text/html", "<b>Hello</b>",
             "filename=\"log.txt\"", "YWxsIHdlbnQgd2VsbA=="})
        EXPECT_NE(letter.find(part), letter.npos) << part << " in\n" << letter;
}

TEST(Datagrams, ArriveOneByOne) {
    const int listener = socket(AF_INET, SOCK_DGRAM, 0);
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof(place);
    ASSERT_EQ(bind(listener, reinterpret_cast<sockaddr*>(&place), size), 0);
    // Binding to port 0 lets the system choose a free port, which is read back here.
    getsockname(listener, reinterpret_cast<sockaddr*>(&place), &size);

    Datagrams datagrams("127.0.0.1", ntohs(place.sin_port));
    EXPECT_TRUE(datagrams.Send("one"));
    EXPECT_TRUE(datagrams.Send(std::string(100'000, 'x')));
    // The buffer is larger than any datagram, so recv returns the full length of each one.
    std::string heard(70'000, ' ');
    EXPECT_EQ(recv(listener, heard.data(), heard.size(), 0), 3);
    // Of the 100,000 bytes only the largest UDP payload over IPv4 arrives: 65,535 minus 20 bytes
    // of IP header and 8 of UDP header.
    EXPECT_EQ(recv(listener, heard.data(), heard.size(), 0), 65'507);
    close(listener);
    EXPECT_THROW(Datagrams("localhost", 1), std::invalid_argument) << "only numeric addresses are allowed";
}

}  // namespace
