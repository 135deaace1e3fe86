// Whenever items are granted, replaces "powerupRanks", which exist only in the catalogue, with real power-ups.
#include <algorithm>

#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace practice {

namespace {

// Divides the power-ups equally between the kinds of their rank: 1 is simple, 2 advanced, 3 unique. The remainder goes
// to the kinds that the player has fewest of.
void DrawPowerUps(Player& player, pellavo::Items& items) {
    struct Rank {
        std::string id;
        int first, last;
    };
    static const Rank ranks[] = {{"1", 1, 5}, {"2", 6, 9}, {"3", 10, 11}};
    auto& artifacts = *items.mutable_container()->mutable_artifacts();
    const pellavo::ArtifactContainer drawn = artifacts.powerupranks();
    artifacts.clear_powerupranks();
    for (const auto& item : drawn.data())
        for (const auto& [id, first, last] : ranks) {
            if (item.id() != id) continue;
            std::vector<std::string> kinds;
            for (int kind = first; kind <= last; ++kind) kinds.push_back("powerups/" + std::to_string(kind));
            std::ranges::stable_sort(kinds, {}, [&](const std::string& kind) { return Held(player, kind); });
            for (std::int64_t others = std::ssize(kinds); const std::string& kind : kinds)
                items.MergeFrom(MakeItems({{kind, (item.amount() + --others) / std::ssize(kinds)}}));
        }
}
const Granting powerUps{"powerupRanks", {.Before = DrawPowerUps}};

}  // namespace

}  // namespace practice
