// The player sails to the treasure island from the lobby or a room, digs there, and sometimes restarts the game.
#include "game/island/treasure_island_feature.h"
#include "practice/island.pb.h"
#include "protocol/sharedTreasureIsland.pb.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

void Dig(Evening& evening) {
    for (int press = evening.Between(1, 12); press > 0 && IsIn(StateId::TreasureIsland); --press) {
        const std::string chest = "Chest" + std::to_string(evening.Between(1, 5));
        // The chest may be open already, or a popup or guide may be in the way.
        if (!evening.game.TryPress(chest)) evening.PressAnything();
        evening.game.Pass(evening.Sometimes(0.3) ? 0.1 : 1.5);
    }
    if (evening.Sometimes(0.1)) return evening.StartAgain();
    if (IsIn(StateId::TreasureIsland) && evening.Sometimes(0.4)) evening.Press("Leave");
}

const Activities activities{
    {"sails to the island", 0.7, StateId::Lobby, [](Evening& evening) { evening.Press("Island"); }},
    {"sails to the island from the room", 0.7, StateId::Room, [](Evening& evening) { evening.Press("ToIsland"); }},
    {"digs on the island", 20, StateId::TreasureIsland, Dig},
};

std::string NameOf(int chest) { return "chest " + std::to_string(chest); }

const Comparisons comparisons{
    {"the island's chests",
        []() -> Amounts {
            const auto island = Game::GetFeature<TreasureIslandFeature>()->TryGetTreasureIslandData();
            if (!island) return {};
            std::map<std::string, std::int64_t> known{
                {"level", island->currentlevel().level()}, {"used keys", island->consumedkeycount()}};
            for (const auto& chest : island->currentlevel().unlockedchests()) known[NameOf(chest.id())] = 1;
            return known;
        },
        [](practice::Player& player) -> Amounts {
            const auto known = Game::GetFeature<TreasureIslandFeature>()->TryGetTreasureIslandData();
            const auto& island = player.Recall<practice::Island>();
            // The island has sunk, and the game doesn't know the next one yet.
            if (!known || known->endsat() != island.endsat()) return {};
            std::map<std::string, std::int64_t> chests{{"level", island.level()}, {"used keys", island.usedkeys()}};
            for (const auto& [id, items] : island.chests()) chests[NameOf(id)] = 1;
            return chests;
        },
        {"TreasureIslandGet"}},
};

}  // namespace
}  // namespace Engine
