/*
 * Checks two building blocks of the minigames without starting the whole game. The first needs a
 * bare stage and a small template, and shows or hides objects when a count of one kind of item is
 * reached. The second is pure arithmetic: it turns tokens into tiers and goes on counting after
 * the table of required amounts has ended.
 */
#include <gtest/gtest.h>

#include "game/minigames/count_type_activator.h"
#include "game/minigames/mega_tiers.h"
#include "stage/assets/template.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"

namespace Engine {
namespace {

TEST(CountTypeActivatorTest, TogglesObjectsWhenTheCountIsReached) {
    stage::Stage stage({.drivenClocks = true});
    stage::Object& minigame = stage::ParseTemplate(R"({ "CountTypeActivator": { "_activators": [
        { "_type": "Coins", "_intComparator": "MoreEqual", "_count": 3, "_enables": ["Prize", "Both"], "_disables": ["Hope", "Both"] }] },
        "children": [{ "name": "Prize", "active": false }, { "name": "Hope" }, { "name": "Both" }] })",
        "minigame")
                                  ->Instantiate();
    // True only if the prize has appeared and the hope has gone. "Both" stands in both lists and
    // must end up visible, so enabling has to win over disabling.
    const auto shown = [&](std::int64_t count, MinigameItemType type) {
        minigame.Find<CountTypeActivator>()->Execute(count, type);
        return minigame.Child("Prize")->IsActive() && !minigame.Child("Hope")->IsActive() &&
               minigame.Child("Both")->IsActive();
    };
    // The order matters, since the object keeps its state: the two calls that must change nothing
    // come before the one that does.
    EXPECT_FALSE(shown(2, MinigameItemType::Coins));
    EXPECT_FALSE(shown(3, MinigameItemType::Credits));
    EXPECT_TRUE(shown(3, MinigameItemType::Coins));
}

// Beyond the table, the last step repeats: after 10, 25 and 45 come 65 and 85, so 70 tokens reach
// tier 4. A table with one entry repeats that entry. The available rewards fit the tier minus the
// claimed ones, where at most the table's size less one is subtracted: with 65 tokens and 4
// claimed, 4 - 2 = 2.
TEST(MegaTiersTest, ContinueBeyondTheirTable) {
    const struct {
        std::vector<std::int64_t> Required;
        std::int64_t Tokens;
        int Claimed, Tier, Available;
    } Cases[] = {
        {{10, 25, 45}, 9, 0, 0, 0},
        {{10, 25, 45}, 10, 0, 1, 1},
        {{10, 25, 45}, 44, 1, 2, 1},
        {{10, 25, 45}, 70, 0, 4, 4},
        {{10, 25, 45}, 45, 3, 3, 1},
        {{10, 25, 45}, 44, 3, 2, 0},
        {{10, 25, 45}, 50, 4, 3, 1},
        {{10, 25, 45}, 65, 4, 4, 2},
        {{100}, 250, 0, 2, 2},
    };
    for (const auto& [required, tokens, claimed, tier, available] : Cases) {
        const MegaTiers tiers(required);
        EXPECT_EQ(tiers.TierOf(tokens), tier) << tokens;
        EXPECT_EQ(tiers.Available(tokens, claimed), available) << tokens << " after " << claimed;
    }
    // Tiers are counted from 0 here, so 4 asks for the fifth amount.
    EXPECT_EQ(MegaTiers({10, 25, 45}).RequiredFor(4), 85);
    // In these tables the last step isn't positive, or there is none, so the count of tiers would
    // have no end.
    for (const std::vector<std::int64_t>& endless : {std::vector<std::int64_t>{}, {10, 10}, {10, 5}, {0}})
        EXPECT_FALSE(MegaTiers(endless).IsValid());
}

}  // namespace
}  // namespace Engine
