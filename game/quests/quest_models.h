// The player's quests, on two boards: daily quests end at midnight, repeatable ones are on cooldown after each claim.
#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "protocol/cmdDataQuestFetch.pb.h"

namespace Engine {

// A quest. Feature, board and card share the same object, so that all of them see its changes.
struct QuestModel {
    explicit QuestModel(pellavo::Quest quest = {}) : Message(std::move(quest)) {}

    const std::string& PlayerQuestId() const { return Message.playerquestid(); }
    std::int64_t CurrentProgress() const { return Message.currentprogress(); }
    std::int64_t MaxProgress() const { return std::max<std::int64_t>(Message.maxprogress(), 1); }
    bool IsComplete() const { return CurrentProgress() >= MaxProgress(); }
    // Times are milliseconds since 1970.
    bool IsOnCooldown(std::int64_t now) const { return now < Message.cooldownexpiresat(); }
    bool CanClaim(std::int64_t now) const { return IsComplete() && !IsOnCooldown(now); }

    pellavo::Quest Message;
};
using QuestPtr = std::shared_ptr<QuestModel>;

struct QuestBoardModel {
    std::int64_t EndsAt = 0;
    int MinLevel = 0;
    bool Forfeitable = false;
    int ForfeitCount = 0;
    int ForfeitCountMax = 0;
    std::vector<QuestPtr> Quests;

    bool CanForfeit() const { return Forfeitable && ForfeitCount < ForfeitCountMax; }
    // Null if the quest isn't on this board.
    QuestPtr Find(const std::string& playerQuestId) const;
    // Reads the quests from the server's answer. Quests that were on the board before remain the same objects.
    void Apply(const pellavo::QuestFetchResponse& answer);
};

// Whether the board shows a card for the quest. It doesn't if the quest names no template, or if the quest has run out
// before it was done. A quest on cooldown keeps its card.
bool HasCard(const QuestModel& quest, std::int64_t now);

}  // namespace Engine
