// The player looks at the leaderboards of the tournaments.
#include "tests/game/evening.h"

namespace Engine {
namespace {

void ReadTournaments(Evening& evening) {
    // Tournaments are locked for beginners.
    if (!evening.Press("TournamentLobbyIcon") || !evening.Press("DailyTab")) return;
    for (const char* const tab : {"WeeklyTab", "FameTab", "MainTab"})
        if (evening.Sometimes(0.6)) evening.Press(tab);
    evening.Press("Close");
}

const Activities activities{{"reads the tournaments", 0.5, StateId::Lobby, ReadTournaments}};

}  // namespace
}  // namespace Engine
