// The player reads the quest board, goes to the rooms of quests, claims prizes, and swaps quests.
#include "game/quests/quest_feature.h"
#include "game/session/server_time_service.h"
#include "practice/deeds.h"
#include "practice/quests.pb.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

void ReadBoard(Evening& evening) {
    if (!evening.Press("Board")) return;
    evening.game.Pass(2);
    while (evening.game.Shows("Claim") && evening.Press("Claim"))
        if (evening.Sometimes(0.2)) break;
        else evening.game.Pass(3);
    if (evening.Sometimes(0.3) && evening.game.Shows("Swap") && evening.Press("Swap"))
        evening.Press(evening.Sometimes(0.7) ? "SwapIt" : "KeepIt");
    if (evening.Sometimes(0.3) && evening.game.Shows("Play")) evening.Press("Play");
    else evening.Press("Close");
}

// Lets the player achieve things that would take many rounds.
void AddAchievementProgress(Evening& evening) {
    for (const char* const deed :
        {"bingos", "rounds", "daubs", "powerups", "wins_with_four_cards", "finds", "columns", "chests", "gifts"})
        if (evening.Sometimes(0.5)) practice::Count(evening.game.OnServer(), deed, evening.Between(5, 500));
}

const Activities activities{
    {"has achieved something", 0.7, StateId::Lobby, AddAchievementProgress},
    {"reads the quest board", 1.5, StateId::Lobby, ReadBoard},
    {"reads the quest board in a room", 0.2, StateId::Room, ReadBoard},
};

const Comparisons comparisons{
    {"quests",
        []() -> Amounts {
            const auto quests = Game::GetFeature<QuestFeature>();
            // Don't compare yesterday's quests: after midnight, the game still shows them for a minute.
            const auto left = Game::GetService<ServerTimeService>()->TimeLeft(quests->DailyBoard().EndsAt);
            const bool areOld = left < stage::Ticks::zero() && left > -std::chrono::minutes(2);
            if (!quests->IsQuestsAvailable() || areOld) return {};
            std::map<std::string, std::int64_t> progress;
            for (const QuestBoardModel* const board : {&quests->DailyBoard(), &quests->CooldownBoard()})
                for (const QuestPtr& quest : board->Quests)
                    progress[quest->Message.title()] = quest->CurrentProgress() + 1;
            return progress;
        },
        [](practice::Player& player) -> Amounts {
            const auto& boards = player.Recall<practice::QuestBoards>();
            // Use the progress that the server has already announced to the game. After the player has left a round,
            // the server may take a minute to announce the latest progress.
            std::map<std::string, std::int64_t> progress;
            for (const auto* const board : {&boards.daily(), &boards.repeatable()})
                for (const auto& quest : *board) progress[quest.name()] = quest.told() + 1;
            return progress;
        },
        {"QuestProgress"}},
};

}  // namespace
}  // namespace Engine
