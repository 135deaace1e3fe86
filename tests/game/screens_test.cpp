// Every screen, where people see it: nothing is cut off. With PICTURES=1 each is drawn into build/pictures for a look.
#include "protocol/cmdDataLogin.pb.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

class ScreensTest : public testing::Test {
protected:
    void Look(const std::string& name) { EXPECT_EQ(_game.LookAtAllSizes(name), std::vector<std::string>()) << name; }
    void AnswerSignInWith(void (pellavo::LoginResponse::*flag)(bool)) {
        pellavo::LoginResponse answer;
        answer.set_success(true);
        (answer.*flag)(true);
        _game.door.onSignIn = [body = answer.SerializeAsString()](const Doorman::Reply& reply) { reply({.body = body}); };
    }

    Game _game;
};

TEST_F(ScreensTest, TheWayIn) {
    _game.WaitFor("Guest");
    _game.Pass(1);
    Look("sign-in");

    _game.door.onSignIn = [](const Doorman::Reply& reply) { reply({.status = 500}); };
    _game.Press("Guest");
    _game.WaitFor("Something went wrong");
    _game.Pass(1);
    Look("sign-in-failed");
    _game.Press("Close");

    AnswerSignInWith(&pellavo::LoginResponse::set_maintenance);
    _game.Press("Guest");
    _game.WaitFor("We'll be right back");
    _game.Pass(1);
    Look("maintenance");
    _game.Press("Close");

    AnswerSignInWith(&pellavo::LoginResponse::set_forceupdate);
    _game.WaitFor("Guest");
    _game.Press("Guest");
    _game.WaitFor("Please update your game.");
    _game.Pass(1);
    Look("update");
}

TEST_F(ScreensTest, TheConnection) {
    _game.WaitFor("Guest");
    _game.network->SetFaults({.shortestDelay = 0.3, .longestDelay = 0.3});
    _game.Press("Guest");
    _game.WaitFor("Shuffling");
    Look("loading");
    _game.WaitFor("You are connected");
    _game.Pass(1);
    Look("connected");

    _game.network->StopListening("practice");
    _game.WaitFor("Reconnecting");
    _game.Pass(2);
    Look("reconnecting");
    _game.WaitFor("Connection lost");
    _game.Pass(1);
    Look("connection-lost");
    _game.Press("Close");
    Look("restart");
}

}  // namespace
}  // namespace Engine
