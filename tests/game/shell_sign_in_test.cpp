// How a player comes in, and what he reads when he cannot.
#include "game/shell/login_feature.h"
#include "game/shell/server_time_service.h"
#include "practice/accounts.pb.h"
#include "practice/player.h"
#include "protocol/cmdDataLogin.pb.h"
#include "stage/system/preferences.h"
#include "tests/game/game_fixture.h"

namespace Engine {
namespace {

constexpr const char* Connected = "You are connected";
// The alert for a failed sign-in says this whatever the reason was, so the test can wait for the
// same text after each trouble.
constexpr const char* Oops = "Something went wrong";

TEST_F(GameTest, AGuestFindsHisAccountAgain) {
    std::string log;
    // Subscribes before the game starts, so that nothing written during the sign-in escapes the
    // search for secrets at the end.
    const auto listening = stage::OnLogLine().Subscribe([&](const stage::LogLine& line) { log += line.text + '\n'; });
    // Where he lives it is hours later.
    stage::Get<stage::Clock>().SetUtc(stage::Get<stage::Clock>().UtcNow() + std::chrono::hours(5));

    StartGame();
    // Press tells whether it could press the button. Within WaitUntil it is tried again until the
    // button has appeared.
    ASSERT_TRUE(WaitUntil([] { return Press("Guest"); }));
    ASSERT_TRUE(WaitUntil([] { return Shows(Connected); }));
    const int userId = Feature<LoginFeature>()->UserId();
    ASSERT_TRUE(_server.FindPlayer(userId));

    Foundation::Client::RestartApplication("a new day");
    // Waits for the old screen to go first. Without this, the next line would be content with the
    // text that the old client still shows.
    ASSERT_TRUE(WaitUntil([] { return !Shows(Connected); }));
    // Nobody presses Guest here: the restarted client has to sign in with what it has stored.
    ASSERT_TRUE(WaitUntil([] { return Shows(Connected); })) << "by itself";
    EXPECT_EQ(Feature<LoginFeature>()->UserId(), userId);

    // The device's clock was set five hours ahead above, so only a time taken from the server
    // comes within a second of it.
    const auto ahead = Service<ServerTimeService>()->GetUtcTime() - _server.UtcNow();
    EXPECT_LT(std::chrono::abs(ahead), std::chrono::seconds(1)) << "whatever the device's clock says";

    // Whoever has the key is this player.
    const practice::Account& account = _server.FindPlayer(userId)->GetAccount();
    EXPECT_FALSE(stage::Get<stage::Preferences>().Has("LoginServerKey"));
    for (const std::string& secret : {account.serverkey(), account.jwt(), account.longlivedtoken()})
        EXPECT_EQ(log.find(secret), std::string::npos);
}

TEST_F(GameTest, WhoCannotComeInReadsWhyAndTriesAgain) {
    // The response is turned into bytes when this is called, and the function it returns replies
    // at once, whatever the request was.
    const auto answer = [](int status, const pellavo::LoginResponse& response) {
        return [status, body = response.SerializeAsString()](const Doorman::Reply& reply) {
            reply({.status = status, .body = body});
        };
    };
    pellavo::LoginResponse maintenance;
    maintenance.set_success(true);
    maintenance.set_maintenance(true);

    // Keeps the replies of the silent server alive. Destroying them would turn this case into the
    // one that hangs up.
    std::vector<Doorman::Reply> unanswered;
    const std::map<std::string, std::function<void(Doorman::Reply)>> troubles{
        {"refused", answer(200, {})},
        {"broken down", answer(500, {})},
        {"silent", [&](Doorman::Reply reply) { unanswered.push_back(std::move(reply)); }},
        {"hanging up", [](const Doorman::Reply&) {}},
        {"talking nonsense", [](const Doorman::Reply& reply) { reply({.body = "\xFF\xFF\xFF"}); }},
    };
    StartGame();
    for (const auto& [trouble, onSignIn] : troubles) {
        _door.onSignIn = onSignIn;
        ASSERT_TRUE(WaitUntil([] { return Press("Guest"); })) << trouble;
        // This limit has to be longer than the client's own patience with a silent server, which
        // is the case that takes time.
        ASSERT_TRUE(WaitUntil([] { return Shows(Oops); }, 15)) << trouble;
        ASSERT_TRUE(WaitUntil([] { return Press("Close"); })) << trouble;
        // An alert that is still closing would satisfy the wait of the next round before its
        // trouble has even begun.
        ASSERT_TRUE(WaitUntil([] { return !Shows(Oops); })) << trouble;
    }

    _door.onSignIn = answer(200, maintenance);
    ASSERT_TRUE(WaitUntil([] { return Press("Guest"); }));
    ASSERT_TRUE(WaitUntil([] { return Shows("We'll be right back"); }));
    Step(10);
    EXPECT_TRUE(Shows("We'll be right back")) << "until he has read it";
    // Set before the alert is closed, so that the next sign-in reaches the practice server itself
    // and no longer the maintenance answer.
    _door.onSignIn = {};
    ASSERT_TRUE(Press("Close"));
    ASSERT_TRUE(WaitUntil([] { return Press("Guest"); }));
    EXPECT_TRUE(WaitUntil([] { return Shows(Connected); }));
}

}  // namespace
}  // namespace Engine
