// What the catalogue only describes becomes something that can be owned, whoever grants it.
#include <algorithm>

#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace practice {

namespace {

// Power-ups of a rank come evenly: simple, advanced and unique ones. Odd ones are of the kinds that he has fewest of.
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
