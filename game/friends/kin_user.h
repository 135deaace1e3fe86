// Guests: friends whom the player has invited. Each works through tiers, and every finished one pays the player.
#pragma once

#include <string>
#include <vector>

#include "protocol/cmdDataKinLeaderBoard.pb.h"

namespace Engine {

struct GameContentPackage;

struct KinQuest {
    std::string Id;
    // "Plays 5 rounds"
    std::string Description;
    int Tier = 0;
    // The count at which it is done.
    int Amount = 0;
};

struct KinTier {
    int TierNumber = 0;
    std::vector<KinQuest> KinQuests;
    // What it pays. Nothing when the catalogue does not know it.
    const GameContentPackage* Package = nullptr;
};

struct KinProgress {
    std::string KinQuestId;
    int Tier = 0;
    int Count = 0;
};

struct KinUser {
    KinUser() = default;
    // Somebody who has just followed an invitation.
    explicit KinUser(const pellavo::SharedKin& kin);
    explicit KinUser(const pellavo::KinLeaderBoardResponse_User& user);

    // The one whose reward comes next. The guest himself may be further.
    int RewardTier() const { return LastClaimedTier + 1; }
    bool IsFullyCollected() const { return RewardTier() > CurrentTier; }
    bool IsTierCompleted() const { return LastClaimedTier < CurrentTier - 1 || (IsCompleted && !IsFullyCollected()); }
    bool HasDone(const KinQuest& quest) const;
    int GetProgressCount(const KinTier& tier) const;

    std::string UserId;
    std::string Nickname, ProfilePictureId;
    // The social network that he has come by, and his id there.
    std::string Provider, Puid;
    int Level = 0;
    // From 1. After the last one it stays, and he has completed all.
    int CurrentTier = 0;
    bool IsCompleted = false;
    int LastClaimedTier = 0;
    std::vector<KinProgress> Progress;
};

}  // namespace Engine
