// The player looks through the collections: trades duplicate souvenirs, uses aces, and goes from set to set and from
// place to place.
#include "game/catalogue/collection.h"
#include "game/collections/collection_feature.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

void LeaveCollection(Evening& evening) {
    // Complete sets are celebrated first. The player gets the prize even when leaving with the back key.
    if (evening.game.Shows("PrizePaper") && evening.Sometimes(0.8)) evening.Press("Claim");
    evening.Press("Close");
}

void Trade(Evening& evening) {
    if (!evening.Press("Collection")) return;
    for (int i = evening.Between(1, 3); i > 0; --i)
        if (!evening.Press("TradeAll")) break;
    LeaveCollection(evening);
}

// Presses a random souvenir of the visible set.
bool PressPiece(Evening& evening) {
    evening.game.Pass(1);
    std::vector<std::string> shown;
    for (const auto* const collection : Game::GetFeature<CollectionFeature>()->Collections())
        for (const auto& [tier, pieces] : collection->Collectibles)
            for (const auto* const piece : pieces)
                if (evening.game.Shows(piece->Name)) shown.push_back(piece->Name);
    return !shown.empty() &&
           evening.Press(shown[static_cast<std::size_t>(evening.Between(0, static_cast<int>(shown.size()) - 1))]);
}

void UseAnAce(Evening& evening) {
    if (!evening.Press("Collection") || !PressPiece(evening)) return LeaveCollection(evening);
    if (evening.Press("Ace")) evening.Press(evening.Sometimes(0.8) ? "Use" : "Keep");
    evening.Press("Close");
    LeaveCollection(evening);
}

void GoOnATour(Evening& evening) {
    if (!evening.Press("Continent")) return;
    for (int i = evening.Between(1, 4); i > 0; --i) {
        evening.Press("Stop " + std::to_string(evening.Between(1, 4)));
        evening.Press("Set " + std::to_string(evening.Between(1, 3)));
        if (evening.Sometimes(0.6) && evening.Press("TradeUp")) evening.Press("Trade"), evening.Press("Close");
    }
    LeaveCollection(evening);
}

const Activities activities{
    {"trades duplicate souvenirs", 0.4, StateId::Lobby, Trade},
    {"looks at a souvenir", 0.2, StateId::Lobby, UseAnAce},
    {"goes on a tour", 0.2, StateId::Lobby, GoOnATour},
};

// By now, the player must have seen the celebration of every complete set, so none may be left.
const Comparisons comparisons{{"sets still to be celebrated",
    [] {
        const auto collections = Game::GetFeature<CollectionFeature>();
        return std::ranges::count_if(collections->Collections(),
            [&](const auto* one) { return collections->IsCollectionCompleteStored(one->Id); });
    },
    [](practice::Player&) { return 0; }}};

}  // namespace
}  // namespace Engine
