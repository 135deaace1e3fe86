#include "practice/surprises.h"

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/features/collections.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "practice/wallet.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

using std::chrono::minutes;

// The time from the start of one happy hour to the start of the next, and how long each lasts. Players who keep playing
// get every kind of happy hour within about half an hour.
constexpr minutes Between{8}, Lasting{5};
// A double achievement doubles the reward for completing a set. Players get it only once, and it lasts long enough to
// complete a set, which takes about ten days at one round a day.
constexpr minutes DoubleAchievementLasting = std::chrono::weeks{2};
constexpr int LevelForBoosters = 10, LevelForDoubleAchievement = 11;
constexpr int FirstRoundWithDoubleAchievement = 2, RoundsBetweenMysteryChests = 5;

struct HappyHour {
    const char *id, *variant;
};
constexpr HappyHour InTurn[] = {{"double_chests", ""}, {"room_discount", "coast_at_half_price"}, {"double_xp", ""},
    {"room_discount", "dunes_at_half_price"}};
// The discount that the shop sells. It halves the price of cards in all rooms.
constexpr const char* BoughtDiscount = "tour_at_half_price";

pellavo::ItemTimedBooster& Add(
    pellavo::Items& items, const std::string& id, const std::string& variant, minutes lasting) {
    auto& booster = *items.mutable_container()->mutable_timedboosters()->add_data();
    booster.set_id(id);
    booster.set_variant(variant);
    booster.set_amount(lasting.count());
    return booster;
}

// Whether the player began with the tutorial and is still below this level. Such players still have plenty of other
// things to discover.
bool IsNewUntil(int level, Player& player) {
    return player.Recall<pellavo::UserStateGetBeforeResponse>().has_tutorialv2() && LevelOf(player) < level;
}

}  // namespace

pellavo::Items HappyHourFor(Player& player) {
    const UtcTime now = player.GetServer().UtcNow();
    pellavo::Items items;
    // Ignore a time that is too far away: it was set while the clock was ahead.
    const std::chrono::milliseconds wait(player.Recall<Surprises>().nexthappyhourat() - now.time_since_epoch().count());
    if (IsNewUntil(LevelForBoosters, player) || (wait > wait.zero() && wait <= Between)) return items;
    auto& surprises = player.Change<Surprises>();
    const auto& [id, variant] = InTurn[static_cast<std::size_t>(surprises.happyhours()) % std::size(InTurn)];
    surprises.set_happyhours(surprises.happyhours() + 1);
    surprises.set_nexthappyhourat((now + Between).time_since_epoch().count());
    // If the player has bought the discount that halves the price of cards, lengthen it instead of adding another one:
    // a room with two discounts may show the one that ends first.
    Add(items, id, HasBooster(player, id, BoughtDiscount) ? BoughtDiscount : variant, Lasting);
    if (LevelOf(player) >= LevelForBoosters) Add(items, "daub_alert", "", Lasting);
    return items;
}

pellavo::Items SurpriseAfterRound(Player& player, int roomId, bool tellsEnough) {
    auto& surprises = player.Change<Surprises>();
    surprises.set_rounds(surprises.rounds() + 1);
    pellavo::Items items;
    if (tellsEnough) return items;
    if (surprises.rounds() / RoundsBetweenMysteryChests > surprises.mysterychests()) {
        surprises.set_mysterychests(surprises.rounds() / RoundsBetweenMysteryChests);
        auto& package = *items.mutable_container()->mutable_unlockedrandompackages()->add_data();
        package.set_hri("mysteryChest");
        *package.mutable_items() = MakeItems({{"chests/oak", 1}});
    }
    if (IsNewUntil(LevelForDoubleAchievement, player) || surprises.rounds() < FirstRoundWithDoubleAchievement ||
        surprises.hashaddoubleachievement())
        return items;
    const std::string achievement = AchievementInReach(player, roomId);
    if (achievement.empty()) return items;
    surprises.set_hashaddoubleachievement(true);
    Add(items, "double_achievement", achievement, DoubleAchievementLasting).set_charges(1);
    return items;
}

}  // namespace practice
