/*
 * Turns experience into a level by walking the catalogue's rows, which must be in ascending order
 * of min_xp, and keeps the player's own experience and level. Init has to run first, because
 * OnRideFinished adds to the stored experience and compares the server's level with the stored
 * one. If they differ, the new level is stored, then analytics are sent, then the two events are
 * raised.
 */
#include "game/player/user_level_feature.h"

#include "content/gcMain.pb.h"
#include "game/catalogue/game_content_feature.h"
#include "game/inventory/items_aggregator.h"
#include "game/session/marketing_analytics.h"
#include "protocol/cmdDataGameSummary.pb.h"

namespace Engine {

namespace {

using Levels = google::protobuf::RepeatedPtrField<pellavo::Level>;

// Levels that are also reported to the marketing partners as events of their own.
using enum MarketingAnalyticsEvent;
constexpr std::pair<int, MarketingAnalyticsEvent> Milestones[]{
    {5, access_to_2nd_room},
    {8, access_to_play_in_a_different_game_feature},
    {15, open_live_ops_content},
    {27, access_to_3rd_continent},
    {40, access_to_4th_continent},
    {60, access_to_2nd_highest_stake_playing},
};

// Every tenth level up to 30, then every fifth up to 70: 20 and 35 count, 25 and 75 don't.
bool HasOwnEvent(int level) { return level <= 30 ? level % 10 == 0 : level <= 70 && level % 5 == 0; }

// Returns the first level that needs more experience than the player has, or end() if there is none.
Levels::const_iterator FindNext(const Levels& levels, int userXp) {
    return std::find_if(levels.begin(), levels.end(), [&](const auto& level) { return level.min_xp() > userXp; });
}

// If rows 1, 2 and 3 begin at 0, 100 and 300, then 150 points find row 3 as the next one, and the
// row before it gives level 2.
int LevelOf(const Levels& levels, int userXp) {
    const auto next = FindNext(levels, userXp);
    // The player stays at level 1 until they have the experience for the second level.
    return next - levels.begin() < 2 ? 1 : std::prev(next)->id();
}

}  // namespace

void UserLevelFeature::Init(int initialUserXp) {
    _userXp = initialUserXp;
    _userLevel = GetUserLevel(initialUserXp);
}

void UserLevelFeature::OnRideFinished(const pellavo::GameSummaryResponse& summary) {
    // Added before the early return below, so that progress also grows after a round that brings
    // no new level.
    _userXp += summary.deltas().xp();
    const int level = summary.finaluserstate().level().current();
    // The level is 0 if the summary doesn't contain one.
    if (level == 0 || level == _userLevel) return;
    // Stored before anything is sent or raised: SendMilestones reads the field, and listeners may
    // ask for the level.
    const int previous = std::exchange(_userLevel, level);
    SendMilestones();
    OnLevelReached.Raise(previous, summary);
    OnUserLevelChanged.Raise(level);
}

void UserLevelFeature::SendMilestones() const {
    const auto marketing = GetService<IMarketingAnalyticsService>();
    const std::string level = std::to_string(_userLevel);
    marketing->SendEvent(levelUp, {{"level", level}});
    for (const auto& [reached, event] : Milestones)
        if (reached == _userLevel) marketing->SendEvent(event);
    if (HasOwnEvent(_userLevel)) marketing->SendEvent("levelUp" + level, {});
}

int UserLevelFeature::GetUserLevel(int userXp) const {
    return LevelOf(GetFeature<GameContentFeature>()->GameContent().c_level(), userXp);
}

LevelProgress UserLevelFeature::GetLevelProgress(int userXp) const {
    const Levels& levels = GetFeature<GameContentFeature>()->GameContent().c_level();
    const auto next = FindNext(levels, userXp);
    if (next == levels.end()) return {};
    // At level 1, progress is measured from 0.
    const int begin = next - levels.begin() < 2 ? 0 : std::prev(next)->min_xp();
    // With rows at 0, 100 and 300, 150 points give 50 gained of 200 needed, a share of 0.25.
    return {.Gained = userXp - begin, .Needed = next->min_xp() - begin};
}

const pellavo::Level* UserLevelFeature::TryGetLevel(int level) const {
    const Levels& levels = GetFeature<GameContentFeature>()->GameContent().c_level();
    const auto found = std::find_if(
        levels.begin(), levels.end(), [&](const auto& row) { return LevelOf(levels, row.min_xp()) == level; });
    return found == levels.end() ? nullptr : &*found;
}

pellavo::Items UserLevelFeature::PrizesOfLevels(int previous, int level) const {
    pellavo::Items prizes;
    // From level 4 to 6 this collects the prizes of 5 and 6. If `level` isn't above `previous`,
    // the result is made from an empty list.
    for (int passed = previous + 1; passed <= level; ++passed)
        if (const pellavo::Level* const row = GetLevelData(passed)) prizes.MergeFrom(row->package().items());
    return ItemsAggregator::Aggregate(prizes);
}

const pellavo::Level* UserLevelFeature::GetLevelData(int userLevel) const {
    return GetFeature<GameContentFeature>()->GetGameContentModel().Levels.Find(userLevel);
}

}  // namespace Engine
