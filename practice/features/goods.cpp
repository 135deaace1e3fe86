// What the catalogue only describes becomes something that can be owned, whoever grants it.
#include <algorithm>

#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace practice {

namespace {

// Power-ups of a rank come evenly: simple, advanced and unique ones.
void DrawPowerUps(Player&, pellavo::Items& items) {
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
            const int kinds = last - first + 1;
            for (int kind = 0; kind < kinds; ++kind)
                if (const std::int64_t amount = (item.amount() + kinds - 1 - kind) / kinds; amount > 0)
                    items.MergeFrom(MakeItems({{"powerups/" + std::to_string(first + kind), amount}}));
        }
}
const Granting powerUps{"powerupRanks", {.Before = DrawPowerUps}};

}  // namespace

}  // namespace practice
