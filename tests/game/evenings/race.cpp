// In the lobby and between rounds, the player uses lanterns to move ahead in the race. Sometimes the player restarts
// the game before the car has arrived.
#include "game/race/card_minigame_feature.h"
#include "game/race/card_minigame_model.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

void Drive(Evening& evening, const char* entry) {
    if (!evening.Press(entry)) return;
    evening.game.Pass(1);
    evening.Press("DriveOn") || evening.Press("BurnThem");
    evening.game.Pass(evening.Between(0, 8));
    if (evening.Sometimes(0.2)) evening.StartAgain();
}

const Activities activities{
    {"burns lanterns in the race", 1, StateId::Lobby, [](Evening& evening) { Drive(evening, "Race"); }},
    {"drives between rounds", 0.7, StateId::Room, [](Evening& evening) { Drive(evening, "OpenRace"); }},
};

const Comparisons comparisons{
    {"positions in the race",
        []() -> Amounts {
            const auto race = Game::GetFeature<CardMinigameFeature>()->TryGetActiveCardMinigame();
            return race ? Amounts({{race->Config->Id, static_cast<std::int64_t>(race->Progress)}}) : Amounts();
        },
        [](practice::Player& player) -> Amounts {
            const auto race = Game::GetFeature<CardMinigameFeature>()->TryGetActiveCardMinigame();
            if (!race) return {};
            const auto& all = player.Recall<pellavo::UserStateGetAfterResponse>().cardminigames();
            const auto found = all.find(race->Config->Id);
            return Amounts({{race->Config->Id, found == all.end() ? 0 : found->second}});
        }},
};

}  // namespace
}  // namespace Engine
