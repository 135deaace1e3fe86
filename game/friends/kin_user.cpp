/*
 * Turns the server's guest messages into a KinUser and checks the guest's progress entries against
 * the quests of a tier.
 */
#include "game/friends/kin_user.h"

#include <algorithm>

namespace Engine {

// A tier below 1 becomes 1. Otherwise tier 0 with nothing claimed would count as fully collected,
// because RewardTier() is 1 then.
KinUser::KinUser(const pellavo::SharedKin& kin)
    : UserId(kin.userid()),
      Nickname(kin.nickname()),
      ProfilePictureId(kin.profilepictureid()),
      Provider(kin.provider().name()),
      Puid(kin.provider().puid()),
      Level(kin.level()),
      CurrentTier(std::max(kin.currenttier(), 1)),
      IsCompleted(kin.iscompleted()),
      LastClaimedTier(kin.lastclaimedtier()) {}

KinUser::KinUser(const pellavo::KinLeaderBoardResponse_User& user) : KinUser(user.kin()) {
    // Replaces the raised tier with the one as sent, so a 0 stays 0 here.
    CurrentTier = user.kin().currenttier();
    for (const auto& progress : user.progress())
        Progress.push_back({progress.kinquestid(), progress.tier(), progress.count()});
}

bool KinUser::HasCompleted(const KinQuest& quest) const {
    // A count of 5 completes an amount of 5; without an entry the quest is open.
    return std::ranges::any_of(Progress,
        [&](const KinProgress& progress) { return progress.KinQuestId == quest.Id && progress.Count >= quest.Amount; });
}

int KinUser::GetProgressCount(const KinTier& tier) const {
    return static_cast<int>(
        std::ranges::count_if(tier.KinQuests, [this](const KinQuest& quest) { return HasCompleted(quest); }));
}

}  // namespace Engine
