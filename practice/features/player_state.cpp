// The second part of the player's state, which the client requests separately.
#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/features/race.h"
#include "practice/features/stamp_card.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"

namespace practice {

namespace {

using After = pellavo::UserStateGetAfterResponse;

bool Knows(const After& state, int achievementId) {
    return std::any_of(state.achievements_progress().begin(), state.achievements_progress().end(),
        [&](const auto& progress) { return progress.achievement_id() == achievementId; });
}

// Lists all achievements. The client ignores those that aren't completed.
void GetStateAfter(Player& player, const pellavo::UserStateGetAfterRequest&, After& answer) {
    ForgetOldPier(player);
    answer = player.Recall<After>();
    for (const auto& achievement : Catalogue().c_achievement())
        if (!Knows(answer, achievement.id())) answer.add_achievements_progress()->set_achievement_id(achievement.id());
    for (const auto& dauber : Catalogue().c_dauber())
        if (dauber.is_free()) answer.add_daubers()->set_dauber_id(dauber.id());
    DescribeStampCard(player, answer);
}

const Handlers playerStateHandlers{
    Command("UserStateGetAfter", GetStateAfter),
};

}  // namespace

}  // namespace practice
