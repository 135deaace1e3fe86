#include <gtest/gtest.h>

#include "game/minigames/count_type_activator.h"
#include "stage/assets/template.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"

namespace Engine {
namespace {

TEST(CountTypeActivatorTest, ShowsWhatTheCountHasReached) {
    stage::Stage stage({.drivenClocks = true});
    stage::Object& minigame = stage::ParseTemplate(R"({ "CountTypeActivator": { "_activators": [
        { "_type": "Coins", "_intComparator": "MoreEqual", "_count": 3, "_enables": ["Prize", "Both"], "_disables": ["Hope", "Both"] }] },
        "children": [{ "name": "Prize", "active": false }, { "name": "Hope" }, { "name": "Both" }] })",
                                                   "minigame")
                                  ->Instantiate();
    const auto shown = [&](std::int64_t count, MinigameItemType type) {
        minigame.Find<CountTypeActivator>()->Execute(count, type);
        return minigame.Child("Prize")->IsActive() && !minigame.Child("Hope")->IsActive() &&
               minigame.Child("Both")->IsActive();
    };
    EXPECT_FALSE(shown(2, MinigameItemType::Coins));
    EXPECT_FALSE(shown(3, MinigameItemType::Credits));
    EXPECT_TRUE(shown(3, MinigameItemType::Coins));
}

}  // namespace
}  // namespace Engine
