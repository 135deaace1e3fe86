// The feature and the popup that docs/architecture.md prints. The build takes them from there, so that what a newcomer
// copies works.
#include "game/gifts/gift_thanks_feature.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

TEST(ExampleFeatureTest, WhoGivesHearsThatItHasArrived) {
    Game game;
    game.EnterLobby();
    const Client& client = *Client::BaseInstance();
    const auto features = Game::GetService<FeatureResolver>();
    features->Add<GiftThanksFeature>();
    const auto gifts = features->Require<GiftThanksFeature>();
    gifts->Init(*client.GetServiceResolver(), *features, *client.GetConfigResolver());

    bool isGiven = false;
    gifts->Give(7, [&](const Result<>& result) { isGiven = result.Success(); });
    game.WaitFor("Your gift number 7 has arrived.");
    EXPECT_TRUE(isGiven);
    game.Press("Thanks");
}

}  // namespace
}  // namespace Engine
