/*
 * Signs a new guest in, then starts the game a second time on the same practice server, and
 * compares the user number that the client's features report in both runs.
 */
#include "framework/core/reload_service.h"
#include "game/shell/preloader_feature.h"
#include "game/shell/server_time_service.h"
#include "game/shell/user_state_feature.h"
#include "practice/player.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

constexpr const char* Connected = "You are connected";

// Resolves the feature again on each call, so after StartAgain it comes from the new client and
// not from the closed one.
template <class T>
std::shared_ptr<T> Feature() {
    return Game::GetService<Foundation::FeatureResolver>()->Require<T>();
}

TEST(StartTest, AGuestSignsInOnceAndIsKnownFromThenOn) {
    Game game;
    game.WaitFor("Guest");
    EXPECT_FALSE(game.Shows("Facebook")) << "there is no social network here";
    game.Press("Guest");
    game.WaitFor(Connected);
    EXPECT_NEAR(Feature<PreLoaderFeature>()->Progress(), 95, 0.01);
    const int guest = Feature<UserStateFeature>()->GetUserId();
    EXPECT_GE(guest, 1'000'000);
    EXPECT_LT(std::chrono::abs(Game::GetService<ServerTimeService>()->GetUtcTime() - game.server.UtcNow()), std::chrono::seconds(1));

    game.StartAgain();
    // Guest isn't pressed this time, so the stored account must be enough to get in.
    game.WaitFor(Connected);
    EXPECT_EQ(Feature<UserStateFeature>()->GetUserId(), guest);
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

}  // namespace
}  // namespace Engine
