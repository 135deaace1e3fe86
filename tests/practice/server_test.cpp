/*
 * Drives a server through an in-memory network with simulated time, and checks that it carries out
 * commands once, repeats missed pushes, and keeps its players through restarts, kills and full
 * disks. A test signs in to get a jwt, opens a Visitor with it, sends commands and then calls Run,
 * since the answers arrive while the network and the server are polled. The Earn command adds 10
 * to a stored purse, so its answers reveal how often it has run. Tests about files build their own
 * servers, because the fixture's server is given no file.
 */
#include "practice/server.h"

#include <filesystem>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <thread>

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include "practice/accounts.pb.h"
#include "practice/former_players.pb.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "protocol/cmdDataAlive.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataNewPlayerJoin.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "protocol/messages.pb.h"
#include "stage/system/files.h"
#include "stage/wire/address.h"
#include "stage/wire/memory_network.h"
#include "tests/full_disk.h"
#include "tests/own_folder.h"

namespace practice {

namespace {

using namespace stage::wire;

// A command that must not be carried out twice.
const Handlers handlers{
    Command("Earn",
        [](Player& player, const pellavo::AliveRequest&, pellavo::AliveResponse& answer) {
            // The purse belongs to the player's stored state and starts at 0. An answer of 30
            // therefore means that the command has run three times, whatever number of requests
            // was sent.
            auto& purse = player.Change<pellavo::AliveResponse>();
            purse.set_time(purse.time() + 10);
            answer = purse;
        }),
};

// A client that sends single commands, and keeps all answers and pushes.
class Visitor {
public:
    // Extra query entries let a test pose as a returning client, for example with "reconnect" and
    // the last "sequence" it has seen.
    Visitor(MemoryNetwork& network, std::string jwt, Query query = {}) {
        query.emplace_back("EIO", "4");
        query.emplace_back("jwt", std::move(jwt));
        _session = std::make_unique<Session>(
            network.Open("ws://practice/socket.io/?" + stage::wire::ToText(query)), Revision::Four);
        // The callbacks hold a pointer to this visitor, so it must stay at the same address while
        // the session lives. Tests that pass visitors around keep them in a unique_ptr.
        _session->onEvent = [this](const Packet& event) {
            if (event.event == "response") responses.emplace_back().ParseFromString(event.attachments.at(0));
            if (event.event == "push") pushes.emplace_back().ParseFromString(event.attachments.at(0));
        };
        _session->onEnd = [this](auto, const std::string&) { isGone = true; };
    }
    // The msgId identifies the command. Sending the same one again is a repeat, while a new one
    // asks for another execution.
    void Ask(const std::string& name, const std::string& msgId, std::string params = {}) {
        messages::CmdRequest request;
        request.set_name(name);
        request.set_msgid(msgId);
        request.set_params(std::move(params));
        _session->Emit("request", Encode(request));
    }
    bool IsConnected() const { return _session->IsOpen(); }
    void Leave() { _session->Close(); }

    // The numbers of all pushes, such as "3 4r 5r". An r marks those that were sent again.
    std::string Pushed() const {
        std::string text;
        for (const auto& push : pushes)
            text += (text.empty() ? "" : " ") + std::to_string(push.sequence()) + (push.replay() ? "r" : "");
        return text;
    }

    std::vector<messages::CmdResponse> responses;
    std::vector<messages::CmdPush> pushes;
    bool isGone = false;

private:
    std::unique_ptr<Session> _session;
};

class ServerTest : public testing::Test {
protected:
    ServerTest() { _network.Listen("practice", _server); }

    // Moves the network and the server forward together in steps of 0.05 seconds, without real
    // waiting. The default covers about two steps, enough for a request and its answer. Timeouts
    // are tested by passing longer spans.
    void Run(double seconds = 0.1) {
        for (const double end = _now + seconds; _now < end;) {
            _network.Poll(_now += 0.05);
            _server.Poll(_now);
        }
    }

    pellavo::LoginResponse SignIn(const std::string& serverKey = {}) {
        pellavo::LoginRequest request;
        request.set_serverkey(serverKey);
        pellavo::LoginResponse response;
        const auto exchange = _network.Send(
            {.method = "POST", .url = "http://practice/user/signin", .body = request.SerializeAsString()});
        // The callback writes to a local variable, so the answer has to arrive during the Run
        // below. Without an answer, the caller gets an empty response.
        exchange->onAnswer = [&](const Answer& answer) { response.ParseFromString(answer.body); };
        Run();
        return response;
    }

    static int Purse(const messages::CmdResponse& response) {
        pellavo::AliveResponse purse;
        purse.ParseFromString(response.payload());
        return purse.time();
    }

    double _now = 0;
    MemoryNetwork _network;
    Server _server{{.seed = 1}};
};

TEST_F(ServerTest, GuestKeyFindsItsAccount) {
    const auto first = SignIn();
    EXPECT_TRUE(first.success());
    EXPECT_GE(first.userid(), 1'000'000);
    EXPECT_EQ(first.serverendpoint(), "http://practice");

    // An unknown key is no error. It leads to a new account, just as an empty key does.
    const auto second = SignIn("unknown");
    EXPECT_NE(second.userid(), first.userid());

    // The account must outlive its connections: after the restart, the same key leads to the same
    // user id and the same jwt.
    _network.Restart();
    Run(3);
    EXPECT_EQ(SignIn(first.serverkey()).userid(), first.userid());
    EXPECT_EQ(SignIn(first.serverkey()).jwt(), first.jwt());
}

TEST_F(ServerTest, AnswersCommands) {
    const auto login = SignIn();
    Visitor visitor(_network, login.jwt());
    Run();
    ASSERT_TRUE(visitor.IsConnected());

    visitor.Ask("UserStateGetBefore", "a");
    visitor.Ask("Alive", "b");
    visitor.Ask("NobodyKnowsThis", "c");
    Run();
    ASSERT_EQ(visitor.responses.size(), 3u);
    // The unknown command counts as a success too. Its payload is empty, as checked at the end.
    for (const auto& response : visitor.responses) EXPECT_TRUE(response.success() && !response.errorcode());

    pellavo::UserStateGetBeforeResponse state;
    ASSERT_TRUE(state.ParseFromString(visitor.responses[0].payload()));
    EXPECT_EQ(state.base_info().id(), login.userid());
    EXPECT_EQ(state.base_info().coins(), 20000);
    EXPECT_TRUE(state.limits().has_giftsend());

    pellavo::AliveResponse time;
    ASSERT_TRUE(time.ParseFromString(visitor.responses[1].payload()));
    // Without a start option, the server's clock begins at the first of January 2025. It counts in
    // milliseconds, so after 0.3 simulated seconds it should be about 300 ahead, give or take 200.
    EXPECT_NEAR(
        static_cast<double>(time.servertime() -
                            UtcTime(std::chrono::sys_days{std::chrono::January / 1 / 2025}).time_since_epoch().count()),
        _now * 1000, 200);
    EXPECT_EQ(visitor.responses[2].payload(), "");
}

TEST_F(ServerTest, ExecutesEachCommandOnce) {
    const auto login = SignIn();
    Visitor visitor(_network, login.jwt());
    Run();

    // The command still runs and raises the purse to 10, but its answer gets lost. To the client,
    // this looks like a command that never arrived.
    _server.DropNextAnswer("Earn");
    visitor.Ask("Earn", "swallowed");
    Run();
    EXPECT_EQ(visitor.responses.size(), 0u);
    _server.DelayNext("Earn", 5);
    visitor.Ask("Earn", "delayed");
    Run();
    visitor.Ask("Earn", "delayed");
    // The repeat of "delayed" has been sent before "again", but as it is ignored, it must not use
    // up this refusal. Otherwise "again" would succeed, and the error code below would be missing.
    _server.RefuseNext("Earn", 666);
    visitor.Ask("Earn", "again");
    Run();
    ASSERT_EQ(visitor.responses.size(), 1u);
    EXPECT_EQ(visitor.responses[0].errorcode(), 666);
    EXPECT_FALSE(visitor.responses[0].success());
    // A refused command has not run, so the same msgId may be tried again and is then carried out.
    visitor.Ask("Earn", "again");
    Run(6);
    ASSERT_EQ(visitor.responses.size(), 3u) << "a repeat is ignored while the original runs";
    // The three executions are "swallowed", "delayed" and the second try of "again". The refusal
    // and the ignored repeat have added nothing.
    EXPECT_EQ(Purse(visitor.responses[2]), 30);

    // The server restarts after it has stored the results, and the client repeats a command.
    _network.Restart();
    Run(3);
    Visitor returned(_network, login.jwt(), {{"reconnect", "true"}, {"sequence", "0"}});
    Run();
    returned.Ask("Earn", "swallowed");
    returned.Ask("Earn", "new");
    Run();
    ASSERT_EQ(returned.responses.size(), 2u);
    // The purse stands at 30 by now, so an answer of 10 can only be the stored result of the first
    // execution. The new command then raises the purse to 40.
    EXPECT_EQ(Purse(returned.responses[0]), 10);
    EXPECT_EQ(Purse(returned.responses[1]), 40);
}

// Plays through three ways to come back: within the time for which the seat is kept, after that
// time, and on another device. The variable left counts how often the player has lost a seat.
TEST_F(ServerTest, RepeatsMissedPushesAfterReconnecting) {
    const auto login = SignIn();
    Player& player = *_server.FindPlayer(login.userid());
    const pellavo::AliveResponse push;
    int left = 0;
    const auto connect = [&](Query query = {}) {
        auto visitor = std::make_unique<Visitor>(_network, login.jwt(), std::move(query));
        Run();
        return visitor;
    };
    const auto reconnect = [&](const char* sequence) {
        return connect({{"reconnect", "true"}, {"sequence", sequence}});
    };

    auto visitor = connect();
    // The player has not joined a room yet, so this push must neither arrive nor take a number.
    player.PushInRoom(push);
    player.JoinRoom([&] { ++left; });
    for (int i = 0; i < 3; ++i) player.PushInRoom(push);
    player.Push(push);
    Run();
    // Pushes in the room are numbered from 1. The last push was sent outside the room and has
    // number 0, so it is not part of the sequence.
    EXPECT_EQ(visitor->Pushed(), "1 2 3 0") << "pushes of other rooms must not arrive";

    player.Drop();
    // The connection is given up within these 50 seconds, but the seat is kept. That is why the
    // next push still gets number 4 and can be delivered later.
    Run(50);
    EXPECT_TRUE(visitor->isGone);
    player.PushInRoom(push);
    // The client reports 2 as the last number it has seen, so 3 and 4 are sent again and marked as
    // replays. The push after that is new and gets number 5.
    visitor = reconnect("2");
    player.PushInRoom(push);
    Run();
    EXPECT_EQ(visitor->Pushed(), "3r 4r 5");

    player.Drop();
    // This time, the absence is longer than the seat is kept. The limit lies somewhere between the
    // 50 seconds above and these 70.
    Run(70);
    EXPECT_EQ(left, 1) << "the player's seat must be free";
    visitor = reconnect("5");
    ASSERT_EQ(visitor->pushes.size(), 1u) << "the client must learn that its room is gone";
    EXPECT_EQ(visitor->pushes[0].name(), "Reload");
    player.JoinRoom([&] { ++left; });
    player.PushInRoom(push);
    Run();
    // The 0 belongs to the Reload. The numbers go on after 5 although the room is a new one,
    // because the client has reconnected instead of starting afresh.
    EXPECT_EQ(visitor->Pushed(), "0 6");

    // The player starts the game on another device.
    const auto second = connect();
    EXPECT_EQ(left, 2);
    ASSERT_EQ(visitor->pushes.size(), 3u);
    EXPECT_EQ(visitor->pushes[2].name(), "Reload");
    player.JoinRoom();
    player.PushInRoom(push);
    Run();
    EXPECT_EQ(second->Pushed(), "1");
}

// Two sign-ins with the same server key share one account. The phone may come back as long as the
// other device has changed nothing. After the desktop's first command, the phone's state is
// outdated and it has to reload.
TEST_F(ServerTest, PlayingOnAnotherDeviceForcesAReload) {
    const auto connect = [&](const pellavo::LoginResponse& login, Query query = {}) {
        query.emplace_back("access_token", login.longlivedtoken());
        auto visitor = std::make_unique<Visitor>(_network, login.jwt(), std::move(query));
        Run();
        // The token doubles as the msgId, so a device that returns repeats its own earlier
        // command, while the other device sends a new one.
        visitor->Ask("Earn", login.longlivedtoken());
        Run();
        return visitor;
    };
    const Query again = {{"reconnect", "true"}, {"sequence", "0"}};
    const auto phone = SignIn();
    Player& player = *_server.FindPlayer(phone.userid());
    connect(phone);
    player.Drop();
    const auto second = SignIn(phone.serverkey());
    // This one answer belongs to the repeated command, which changes nothing anew.
    EXPECT_EQ(connect(phone, again)->responses.size(), 1u) << "the other device has changed nothing yet";
    player.Drop();

    const auto desktop = connect(second);
    const auto awake = connect(phone, again);
    EXPECT_EQ(awake->responses.size(), 0u) << "an outdated client must get no answers";
    ASSERT_EQ(awake->pushes.size(), 1u);
    EXPECT_EQ(awake->pushes[0].name(), "Reload");
    EXPECT_TRUE(desktop->pushes.empty()) << "the newer client must not be disturbed";
}

TEST_F(ServerTest, SimultaneousPlayersAreIntroducedOnce) {
    std::map<int, std::unique_ptr<Visitor>> crowd;
    for (int i = 0; i < 20; ++i) {
        const auto login = SignIn();
        crowd[login.userid()] = std::make_unique<Visitor>(_network, login.jwt());
    }
    Run();
    pellavo::JoinRoomRequest join;
    join.set_roomid(1);
    // All requests are sent before the next Run, so the joins overlap.
    for (const auto& [id, visitor] : crowd) visitor->Ask("join_room", "a", Encode(join));
    Run();

    for (const auto& [id, visitor] : crowd) {
        pellavo::JoinRoomResponse room;
        ASSERT_TRUE(room.ParseFromString(visitor->responses.at(0).payload()));
        // Players can be introduced in the answer or by a later push. A multiset keeps duplicates,
        // so someone introduced both ways counts as 2 and fails the test. If the answer to A lists
        // just A, then A must get exactly one push about B.
        std::multiset<std::string> met;
        for (const auto& [other, introduction] : room.leaderboard_info().users()) met.insert(other);
        int counts = 0;
        for (const auto& push : visitor->pushes) {
            counts += push.name() == "InstanceInfoChange";
            pellavo::NewPlayerJoin other;
            // Pushes about the visitor itself are left out, so it must find itself in the answer's
            // leaderboard.
            if (push.name() == "NewPlayerJoin" && other.ParseFromString(push.payload()) &&
                other.setting().user_id() != id)
                met.insert(std::to_string(other.setting().user_id()));
        }
        EXPECT_EQ(counts, 1);
        for (const auto& [other, itself] : crowd) EXPECT_EQ(met.count(std::to_string(other)), 1u);
    }
}

TEST_F(ServerTest, KeepsPlayersInAFile) {
    const OwnFolder folder;
    const std::filesystem::path file = folder / "players";
    std::string serverKey;
    {
        // The block ends the server's life and thereby frees the file, which two servers must not
        // share. The poll before that stores the changes.
        Server server({.file = file});
        Player& player = server.SignIn("", 0);
        serverKey = player.GetAccount().serverkey();
        player.Change<pellavo::AliveResponse>().set_time(7);
        server.SignIn("", 0);
        server.Poll(1);
    }
    using std::filesystem::perms;
    EXPECT_EQ(std::filesystem::status(file).permissions(), perms::owner_read | perms::owner_write);

    // The optional allows the test to close this server before the next one opens the same file.
    std::optional<Server> server(std::in_place, Options{.file = file});
    const Player& player = server->SignIn(serverKey, 0);
    const int id = player.Id();
    EXPECT_EQ(id, 1'000'000);
    EXPECT_EQ(server->SignIn(serverKey, 0).Recall<pellavo::AliveResponse>().time(), 7);
    EXPECT_NE(server->SignIn("", id).Id(), id) << "a user id alone must not sign in";
    EXPECT_THROW(Server({.file = file}), std::runtime_error) << "two servers must not share a file";
    server.reset();
    // With this option, the user id is enough to sign in. Without it, the same call has just
    // created another account.
    EXPECT_EQ(Server({.file = file, .trustsUserId = true}).SignIn("", id).Id(), id);

    // A file that has been cut off must not keep the server from starting. It is set aside under
    // the name ".damaged", and the server begins without the old players. Removing that copy makes
    // sure that the second pass finds one of its own.
    for (const int left : {20, 4096}) {
        std::filesystem::resize_file(file, static_cast<std::uintmax_t>(left));
        EXPECT_FALSE(Server({.file = file}).FindPlayer(id));
        EXPECT_TRUE(std::filesystem::remove(file.string() + ".damaged"));
    }
}

TEST_F(ServerTest, ImportsPlayersOfTheFormerFile) {
    const OwnFolder folder;
    const std::filesystem::path former = folder / "players", file = folder / "players.sqlite";
    Account account;
    account.set_userid(1'000'005);
    account.set_serverkey("key");
    pellavo::AliveResponse purse;
    purse.set_time(7);
    FormerPlayers::Player belongings;
    belongings.add_state()->PackFrom(purse);
    FormerPlayers players;
    // Protobuf messages can be merged by joining their encodings. The entry thus carries the
    // fields of the account next to the player's state.
    players.add_players()->ParseFromString(Encode(account) + Encode(belongings));
    stage::WriteFile(former, Encode(players));

    // The first pass imports 7 and changes it to 8. The second pass must find 8, so the former
    // file must not be imported over newer data.
    for (const int time : {7, 8}) {
        Server server({.file = file, .formerFile = former});
        Player& player = server.SignIn("key", 0);
        EXPECT_EQ(player.Id(), 1'000'005);
        EXPECT_EQ(player.Recall<pellavo::AliveResponse>().time(), time);
        player.Change<pellavo::AliveResponse>().set_time(8);
        server.Poll(1);
    }
    EXPECT_EQ(stage::ReadFile(former), Encode(players)) << "older versions must still find their players";
}

// A child process stores rising numbers and reports each through a pipe once Poll has returned.
// The parent kills it at a different moment in each pass, then opens the file and compares.
TEST_F(ServerTest, KillLosesNoConfirmedChange) {
    const OwnFolder folder;
    const std::filesystem::path file = folder / "players";
    const Options options{.file = file, .trustsUserId = true};
    int confirmed = 0;
    for (int kill = 0; kill < 10; ++kill) {
        int pipe[2];
        ASSERT_EQ(::pipe(pipe), 0);
        const pid_t process = ::fork();
        if (process == 0) {
            // Close this end of the pipe. Otherwise, this process would keep running if the test itself is killed.
            ::close(pipe[0]);
            Server server(options);
            Player& player = server.SignIn("", 1'000'000);
            do {
                // The child counts in its own copy of the variable, because a fork shares no
                // memory. The parent learns the numbers through the pipe alone.
                player.Change<pellavo::AliveResponse>().set_time(++confirmed);
                player.Change<pellavo::JoinRoomRequest>().set_roomid(confirmed);
                server.Poll(confirmed);
            } while (::write(pipe[1], &confirmed, sizeof confirmed) > 0);
            ::_exit(0);
        }
        ::close(pipe[1]);
        // Waiting for the first number ensures that the child has stored something before it is
        // killed.
        EXPECT_GT(::read(pipe[0], &confirmed, sizeof confirmed), 0);
        std::this_thread::sleep_for(std::chrono::microseconds(700 * kill));
        ::kill(process, SIGKILL);
        ::waitpid(process, nullptr, 0);
        // Reads what the child has reported before its end. The loop stops because no process
        // holds the writing end any more, so the last number remains in the variable.
        while (::read(pipe[0], &confirmed, sizeof confirmed) > 0) {
        }
        ::close(pipe[0]);

        Server server(options);
        Player& player = server.SignIn("", 1'000'000);
        const int stored = static_cast<int>(player.Recall<pellavo::AliveResponse>().time());
        // The kill may come after storing a number but before reporting it. With 5 as the last
        // report, the file may therefore hold 5 or 6, but not 4.
        EXPECT_TRUE(stored == confirmed || stored == confirmed + 1) << stored << " of " << confirmed;
        EXPECT_EQ(player.Recall<pellavo::JoinRoomRequest>().roomid(), stored)
            << "changes of the same moment must be stored together";
        // The next child continues from what is really in the file, so its first number is new.
        confirmed = stored;
    }
}

TEST_F(ServerTest, RefusesChangesOnAFullDisk) {
    const OwnFolder folder;
    const std::filesystem::path file = folder / "players";
    Server server({.file = file});
    MemoryNetwork network;
    network.Listen("practice", server);
    double now = 0;
    const auto run = [&](double seconds) {
        for (const double end = now + seconds; now < end;) network.Poll(now += 0.05), server.Poll(now);
    };
    const std::string jwt = server.SignIn("", 0).GetAccount().jwt();
    run(0.1);

    Visitor visitor(network, jwt);
    run(0.1);
    std::optional<FullDisk> disk(std::in_place);
    visitor.Ask("Earn", "a");
    visitor.Ask("Alive", "b");
    run(0.2);
    ASSERT_EQ(visitor.responses.size(), 2u);
    // The change cannot be stored, so the command is refused instead of being confirmed and lost
    // later.
    EXPECT_EQ(visitor.responses[0].errorcode(), 500);
    EXPECT_TRUE(visitor.responses[1].success()) << "this command changes nothing";
    EXPECT_THROW(Server({.file = folder / ""}), std::runtime_error) << "other players must not be overwritten";

    disk.reset();
    // The msgId is the same as before. The refusal must not be remembered as the final answer, and
    // the purse must show 10, not 20.
    visitor.Ask("Earn", "a");
    run(0.2);
    ASSERT_EQ(visitor.responses.size(), 3u);
    EXPECT_EQ(Purse(visitor.responses[2]), 10) << "the refused command must have no effect";
}

TEST_F(ServerTest, FindsItsPlayersAfterAFullDisk) {
    const OwnFolder folder;
    const std::filesystem::path file = folder / "players";
    std::string serverKey;
    {
        Server server({.file = file});
        serverKey = server.SignIn("", 0).GetAccount().serverkey();
        server.Poll(1);
    }
    Server server({.file = file});
    {
        const FullDisk disk;
        // This change cannot be stored. The failure must not make the server forget the player, or
        // the sign-in below would create a new account.
        server.SignIn(serverKey, 0).Change<pellavo::AliveResponse>().set_time(7);
        server.Poll(1);
    }
    EXPECT_EQ(server.SignIn(serverKey, 0).Id(), 1'000'000);
}

TEST_F(ServerTest, RejectsInvalidRequests) {
    const auto login = SignIn();
    // Closing an account leaves it without a key. A visitor with an empty jwt must not be matched
    // with it.
    _server.SignIn("", 0).Forget();
    Visitor stranger(_network, "nobody"), nobody(_network, "");
    Visitor visitor(_network, login.jwt());
    Run();
    EXPECT_TRUE(stranger.isGone);
    EXPECT_TRUE(nobody.isGone) << "a closed account has no key";

    // The second byte announces five bytes of text, but three follow, so the parameters cannot be
    // parsed.
    visitor.Ask("Alive", "a", "\x0a\x05too");
    Run();
    ASSERT_EQ(visitor.responses.size(), 1u);
    EXPECT_EQ(visitor.responses[0].errorcode(), 777);

    _server.Publish({{"manifest.json", R"({"hash": )"}});
    // A lone brace is invalid in both formats: unfinished as JSON, and an unclosed group as
    // protobuf.
    for (const auto& [method, url, type, body, status] :
        {std::tuple{"POST", "/user/signin", "application/json", "{", 400},
            {"POST", "/user/signin", "application/json", R"({"userId": 1})", 200},
            {"POST", "/user/signin", "application/octet-stream", "{", 400}, {"GET", "/user/signin", "", "", 400},
            {"POST", "/AssetBundles/ManifestVersion-1.json", "", "", 404},
            {"POST", "/nowhere", "application/json", "", 404}}) {
        // It starts at 0, which is no status, so a request without an answer fails as well.
        int answered = 0;
        const auto exchange =
            _network.Send({method, std::string("http://practice") + url, {{"content-type", type}}, body});
        exchange->onAnswer = [&](const Answer& answer) { answered = answer.status; };
        Run();
        EXPECT_EQ(answered, status) << url << body;
    }
}

}  // namespace

}  // namespace practice
