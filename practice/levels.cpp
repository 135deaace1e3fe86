#include "practice/levels.h"

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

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

auto& InfoOf(Player& player) { return *player.Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info(); }

}  // namespace

void GainXp(Player& player, int xp, pellavo::GameSummaryResponse& summary) {
    auto& info = InfoOf(player);
    const int previous = LevelOf(info.xp());
    info.set_xp(info.xp() + xp);
    const int current = LevelOf(info.xp());

    summary.mutable_deltas()->set_xp(xp);
    auto& state = *summary.mutable_finaluserstate();
    state.set_xp(info.xp());
    state.mutable_level()->set_previous(previous);
    state.mutable_level()->set_current(current);
    for (const auto& level : Catalogue().c_level()) {
        if (level.id() <= previous || level.id() > current) continue;
        auto& reached = *summary.add_levels();
        reached.set_id(level.id());
        *reached.mutable_items() = level.package().items();
        summary.mutable_finalitems()->MergeFrom(level.package().items());
    }
    if (TierOf(current) == TierOf(previous)) return;
    pellavo::PlayerStateChange push;
    push.set_leveltier(TierOf(current));
    // After the answer.
    Server& server = player.GetServer();
    server.After(0, [&server, id = player.Id(), push] { server.FindPlayer(id)->Push(push); });
}

void LiftToLevel(Player& player, int level) {
    for (const auto& row : Catalogue().c_level())
        if (row.id() == level && InfoOf(player).xp() < row.min_xp()) InfoOf(player).set_xp(row.min_xp());
}

}  // namespace practice
