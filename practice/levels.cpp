#include "practice/levels.h"

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/features/friends.h"
#include "practice/features/guides.h"
#include "practice/features/mail.h"
#include "practice/features/presents.h"
#include "practice/player.h"
#include "practice/rows.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

// Adds the two milestones on the way to the next level. `before` and `after` are the player's XP before and after the
// round. If the player has reached a milestone in this round, its gift is added to `won`.
void AddMilestones(const pellavo::Level& level, int before, int after, pellavo::GameSummaryResponse_Level& entry,
    pellavo::Items& won) {
    constexpr int Parts = 3;
    const auto* const next = FindRow(Catalogue().c_level(), level.id() + 1);
    if (!next) return;
    for (int part = 1; part < Parts; ++part) {
        auto& milestone = *entry.add_milestones();
        milestone.set_xp(
            level.min_xp() + static_cast<int>(std::int64_t{next->min_xp() - level.min_xp()} * part / Parts));
        milestone.set_active(milestone.xp() > before);
        *milestone.mutable_items() =
            part == 1 ? MakeItems({{"coins", 50 * level.id()}}) : MakeItems({{"powerups/1", 1}});
        if (milestone.xp() > before && milestone.xp() <= after) won.MergeFrom(milestone.items());
    }
}

}  // namespace

int LevelOf(int xp) {
    int reached = 1;
    for (const auto& level : Catalogue().c_level())
        if (level.min_xp() <= xp) reached = level.id();
    return reached;
}

int TierOf(int level) {
    int reached = 0;
    for (const auto& tier : Catalogue().leveltiers())
        if (tier.minlevel() <= level) reached = tier.id();
    return reached;
}

int LevelOf(Player& player) { return LevelOf(player.Recall<pellavo::UserStateGetBeforeResponse>().base_info().xp()); }
int LevelTierOf(Player& player) { return TierOf(LevelOf(player)); }
const pellavo::LevelTier_DisplayContext& LevelBonuses(Player& player) {
    return RowOf(Catalogue().leveltiers(), LevelTierOf(player)).displaycontext();
}

void GainXp(Player& player, int xp, pellavo::GameSummaryResponse& summary) {
    auto& info = *player.Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info();
    const int before = info.xp(), previous = LevelOf(before);
    info.set_xp(before + xp);
    const int current = LevelOf(info.xp());

    summary.mutable_deltas()->set_xp(xp);
    auto& state = *summary.mutable_finaluserstate();
    state.set_xp(info.xp());
    state.mutable_level()->set_previous(previous);
    state.mutable_level()->set_current(current);
    for (const auto& level : Catalogue().c_level()) {
        if (level.id() < previous || level.id() > current) continue;
        auto& passed = *summary.add_levels();
        passed.set_id(level.id());
        AddMilestones(level, before, info.xp(), passed, *summary.mutable_finalitems());
        if (level.id() == previous) continue;
        *passed.mutable_items() = level.package().items();
        summary.mutable_finalitems()->MergeFrom(level.package().items());
    }
    pellavo::PlayerStateChange push;
    if (TierOf(current) != TierOf(previous)) {
        push.set_leveltier(TierOf(current));
        // In a higher tier, a player may accept and send more gifts.
        DescribeLimits(player, *push.mutable_limits());
    }
    const bool isToldMore = AddGuides(player, current, current != previous, push);
    // Send the push even if it is empty: it also makes the client look for news, such as daily rewards.
    if (isToldMore || current != previous) player.PushAfterAnswer(push);
    if (current == previous) return;
    NotifyFriends(player);
    // Send letters that come with the new level now, before a guide shows the player where the inbox is.
    CheckMailAfterAnswer(player);
}

void LiftToLevel(Player& player, int level) {
    int xp = 0;
    for (const auto& row : Catalogue().c_level())
        if (row.id() <= level) xp = std::max(xp, row.min_xp());
    auto& info = *player.Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info();
    if (info.xp() < xp) info.set_xp(xp);
}

}  // namespace practice
