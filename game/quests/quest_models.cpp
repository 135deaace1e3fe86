/*
 * Looks up quests on a board, merges a server answer into the board and decides which quests get a
 * card.
 */
#include "game/quests/quest_models.h"

namespace Engine {

QuestPtr QuestBoardModel::Find(const std::string& playerQuestId) const {
    const auto found =
        std::ranges::find(Quests, playerQuestId, [](const QuestPtr& quest) { return quest->PlayerQuestId(); });
    return found == Quests.end() ? nullptr : *found;
}

void QuestBoardModel::Apply(const pellavo::QuestFetchResponse& answer) {
    EndsAt = answer.endsat();
    MinLevel = answer.minlevel();
    Forfeitable = answer.forfeitable();
    ForfeitCount = answer.forfeitcount();
    ForfeitCountMax = answer.forfeitcountmax();
    // Build a separate list, because Find still has to search the old one for each quest in the
    // answer. Quests that the answer lacks leave the board.
    std::vector<QuestPtr> quests;
    for (const auto& told : answer.quests()) {
        const QuestPtr known = Find(told.playerquestid());
        quests.push_back(known ? known : std::make_shared<QuestModel>());
        quests.back()->Message = told;
    }
    Quests = std::move(quests);
}

bool HasCard(const QuestModel& quest, std::int64_t now) {
    // An unfinished quest with `endsat` 1000 has a card at 999 but not at 1000, unless it is on
    // cooldown.
    return !quest.Message.asset().name().empty() &&
           (quest.IsComplete() || now < quest.Message.endsat() || quest.IsOnCooldown(now));
}

}  // namespace Engine
