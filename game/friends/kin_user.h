// Guests are friends whom the player has invited. They complete tiers of quests, and the player gets a reward for each
// tier.
#pragma once

#include <string>
#include <vector>

#include "protocol/cmdDataKinLeaderBoard.pb.h"

namespace Engine {

struct GameContentPackage;

struct KinQuest {
    std::string Id;
    // What the guest has to do, such as "Plays 5 rounds".
    std::string Description;
    int Tier = 0;
    // The progress that completes the quest, such as 5 for "Plays 5 rounds".
    int Amount = 0;
};

struct KinTier {
    int TierNumber = 0;
    std::vector<KinQuest> KinQuests;
    // The player's reward. Null if the catalogue doesn't contain it.
    const GameContentPackage* Package = nullptr;
};

struct KinProgress {
    std::string KinQuestId;
    int Tier = 0;
    int Count = 0;
};

struct KinUser {
    KinUser() = default;
    // A player who has just followed an invitation.
    explicit KinUser(const pellavo::SharedKin& kin);
    explicit KinUser(const pellavo::KinLeaderBoardResponse_User& user);

    // The tier whose reward is the next to claim. The guest may already be at a higher one.
    int RewardTier() const { return LastClaimedTier + 1; }
    bool IsFullyCollected() const { return RewardTier() > CurrentTier; }
    bool IsTierCompleted() const { return LastClaimedTier < CurrentTier - 1 || (IsCompleted && !IsFullyCollected()); }
    bool HasCompleted(const KinQuest& quest) const;
    int GetProgressCount(const KinTier& tier) const;

    std::string UserId;
    std::string Nickname, ProfilePictureId;
    // The social network that the guest signs in with, and their id there.
    std::string Provider, Puid;
    int Level = 0;
    // The tier that the guest is working on, from 1. Stays at the last tier when the guest has completed all of them.
    int CurrentTier = 0;
    bool IsCompleted = false;
    int LastClaimedTier = 0;
    std::vector<KinProgress> Progress;
};

}  // namespace Engine
