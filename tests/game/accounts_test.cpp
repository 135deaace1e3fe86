// Guests and members of a social network: how they come, become one, and go.
#include "game/shell/login_feature.h"
#include "practice/accounts.pb.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "stage/scene/scene.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// Plays sign-in, merging, sign-out and deletion through the game's buttons, with a practice server
// behind them. SignIn brings the player to the lobby and returns the user id, which the tests
// compare after later steps and use to look up the account on the server. PressInSettings starts
// the other steps, and the tests then answer the dialogs that open.
class AccountsTest : public testing::Test {
protected:
    // The name of the way is both the text to wait for and the button to press. Facebook asks for
    // a friend as well, so that way needs one more press.
    int SignIn(const std::string& way) {
        // The client may be starting anew.
        _game.Pass(5);
        _game.WaitFor(way);
        _game.Press(way);
        if (way == "Facebook") {
            _game.WaitFor("Old friend");
            _game.Pass(1);
            _game.Press("_oldFriendButton");
        }
        return WaitForLobby();
    }
    int WaitForLobby() {
        _game.WaitFor("World tour");
        _game.Pass(2);
        return Game::GetFeature<LoginFeature>()->UserId();
    }
    void PressInSettings(const std::string& button) {
        _game.Press("Settings");
        _game.WaitFor(button);
        _game.Pass(1);
        _game.Press(button);
    }
    // Reads the server's record, so it shows what was really moved there. The id must belong to an
    // existing player.
    std::int64_t Coins(int userId) { return practice::Held(*_game.server.FindPlayer(userId), "coins"); }

    Game _game;
};

TEST_F(AccountsTest, AGuestTakesAllHeOwnsIntoHisOtherAccount) {
    const int friendId = SignIn("Facebook");
    PressInSettings("SignOut");
    _game.WaitFor("Out");
    _game.Pass(1);
    EXPECT_EQ(_game.LookAtAllSizes("sign-out"), std::vector<std::string>());
    _game.Press("Out");
    const int guestId = SignIn("Guest");
    ASSERT_NE(guestId, friendId);
    // Added up before the merge, since afterwards the coins of both are in one account.
    const std::int64_t both = Coins(friendId) + Coins(guestId);

    PressInSettings("SignIn");
    // The network still knows him.
    _game.WaitFor("Merge");
    _game.Pass(1);
    EXPECT_EQ(_game.LookAtAllSizes("merge"), std::vector<std::string>());
    _game.Press("Merge");
    EXPECT_EQ(WaitForLobby(), friendId);
    EXPECT_EQ(Coins(friendId), both);
    EXPECT_TRUE(_game.server.FindPlayer(guestId)->GetAccount().serverkey().empty());
}

TEST_F(AccountsTest, WhoRefusesKeepsBoth) {
    const int friendId = SignIn("Facebook");
    PressInSettings("SignOut");
    _game.WaitFor("Out");
    _game.Pass(1);
    _game.Press("Out");
    const int guestId = SignIn("Guest");
    const std::int64_t coins = Coins(friendId);
    PressInSettings("SignIn");
    // The network still knows him.
    _game.WaitFor("Keep");
    _game.Pass(1);
    _game.Press("Keep");
    EXPECT_EQ(WaitForLobby(), friendId);
    EXPECT_EQ(Coins(friendId), coins);
    PressInSettings("SignOut");
    _game.WaitFor("Out");
    _game.Pass(1);
    _game.Press("Out");
    // The same id shows that the refused merge left the guest's account in place.
    EXPECT_EQ(SignIn("Guest"), guestId);
}

TEST_F(AccountsTest, ADeletedAccountIsGone) {
    const int userId = SignIn("Guest");
    PressInSettings("Delete");
    _game.WaitFor("ForGood");
    _game.Pass(1);
    EXPECT_EQ(_game.LookAtAllSizes("delete"), std::vector<std::string>());
    // Staying must leave the account and the settings as they were, so that Delete can be pressed
    // again.
    _game.Press("Stay");
    _game.Pass(1);
    _game.Press("Delete");
    _game.WaitFor("ForGood");
    _game.Pass(1);
    _game.Press("ForGood");
    _game.WaitFor("Your account have been successfully deleted!");
    _game.Pass(1);
    _game.Press(*stage::Get<stage::Scene>().Root().Descendant("Dialog")->Descendant("Close"));
    EXPECT_NE(SignIn("Guest"), userId);
}

}  // namespace
}  // namespace Engine
