// What hangs on the player's two boards. The quests of a day go at midnight; repeatable ones rest after each claim.
#pragma once

#include <algorithm>
#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "protocol/cmdDataQuestFetch.pb.h"

namespace Engine {

// Feature, board and card share it: a claim lets it rest, and a newer answer of the server changes it, wherever it
// shows.
struct QuestModel {
    explicit QuestModel(pellavo::Quest quest = {}) : Message(std::move(quest)) {}

    const std::string& PlayerQuestId() const { return Message.playerquestid(); }
    std::int64_t CurrentProgress() const { return Message.currentprogress(); }
    std::int64_t MaxProgress() const { return std::max<std::int64_t>(Message.maxprogress(), 1); }
    bool IsComplete() const { return CurrentProgress() >= MaxProgress(); }
    // Times are milliseconds since 1970.
    bool IsResting(std::int64_t now) const { return now < Message.cooldownexpiresat(); }
    bool CanClaim(std::int64_t now) const { return IsComplete() && !IsResting(now); }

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
    // Nothing when it hangs somewhere else.
    QuestPtr Find(const std::string& playerQuestId) const;
    // Those that hang there already stay the same objects.
    void Take(const pellavo::QuestFetchResponse& answer);
};

// Whether the board has a card for it: what has run out without being done is gone, unless it only rests.
bool HasCard(const QuestModel& quest, std::int64_t now);

}  // namespace Engine
