// Friends, as players make, find and keep them.
#include "game/friends/buddy_feature.h"
#include "game/friends/buddy_user.h"
#include "game/friends/private_chat_feature.h"
#include "game/player/user_state_feature.h"
#include "practice/company.h"
#include "practice/friends.h"
#include "practice/player.h"
#include "stage/widgets/input.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

constexpr int Odile = 3, Rosalind = 11;

class FriendsTest : public testing::Test {
protected:
    FriendsTest() { game.EnterLobby(2); }

    practice::Player& OnServer() { return *game.server.FindPlayer(Game::GetFeature<UserStateFeature>()->GetUserId()); }
    static std::shared_ptr<BuddyFeature> Friends() { return Game::GetFeature<BuddyFeature>(); }

    Game game{{}, "assets", {.seed = 1, .bots = 8, .level = 6}};
};

TEST_F(FriendsTest, WhoeverIsAskedAcceptsAndWritesBack) {
    const int odile = practice::RegularId(Odile);
    Friends()->RequestAddBuddy({.UserId = odile, .Name = "Odile", .PictureId = "ball_crown"});
    EXPECT_TRUE(Friends()->IsPendingToAddBuddy(odile));
    game.WaitUntil([&] { return Friends()->IsYourBuddy(odile); }, "her answer");
    for (int i = 5; i < 12; ++i) practice::Befriend(OnServer(), practice::RegularId(i));
    game.Press("Friends");
    game.WaitFor("Odile");
    game.Pass(1);
    EXPECT_EQ(game.LookAtAllSizes("friends"), std::vector<std::string>());
    Game::GetFeature<PrivateChatFeature>()->OpenPrivateChat(odile);
    game.Press("Field");
    stage::Get<stage::Input>().FeedText("Is this seat taken?");
    game.Pass(0.1);
    game.Press("Send");
    game.Pass(15);
    EXPECT_EQ(game.LookAtAllSizes("friends-chat"), std::vector<std::string>());
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

}  // namespace
}  // namespace Engine
