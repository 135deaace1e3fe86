#include "practice/rooms/card_loot.h"

#include <algorithm>
#include <set>
#include <string>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/features/collections.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rows.h"
#include "practice/wallet.h"

namespace practice {

namespace {

constexpr std::size_t CardsForAChest = 4;
constexpr int CoinsOnASquare = 20;
constexpr int OneBagfulIn = 4, OneOfTheContinentIn = 3, OneChestIn = 3;  // rounds
// The level from which cards can have collectibles of the continent. Not level 4: its reward contains collectibles of
// the first room. Each collection that grows opens a popup, and one popup is enough.
constexpr int LevelForContinents = 5;
// How many of a thousand chests are of each rank, with the cheapest first.
constexpr int ChestsInAThousand[] = {800, 150, 38, 9, 3};

bool Has(Player& player, int collectible) { return Held(player, "collectibles/" + std::to_string(collectible)) > 0; }

int CollectionOfContinent(int roomId) {
    const int continentId = RowOf(Catalogue().c_continent_room(), roomId).continent_id();
    return RowOf(Catalogue().c_continent(), continentId).collection_id();
}

const auto& CollectiblesIn(const pellavo::PrizePackage& prize) {
    return prize.package().items().container().artifacts().collectibles().data();
}

// The ids of prizes that contain the room's collectibles.
std::vector<int> BagfulsOf(int roomId) {
    std::set<std::string> all;
    for (const auto& [number, tier] : TiersOf(CollectionOf(roomId)))
        for (const int id : tier) all.insert(std::to_string(id));
    std::vector<int> bagfuls;
    for (const auto& prize : Catalogue().c_prize_package())
        if (!CollectiblesIn(prize).empty() && all.contains(CollectiblesIn(prize)[0].id()))
            bagfuls.push_back(prize.id());
    return bagfuls;
}

// The tier of the collection that the player is completing, with its number: the first incomplete tier, or else the
// last.
std::pair<int, std::vector<int>> CurrentTier(Player& player, int collectionId) {
    const auto tiers = TiersOf(collectionId);
    for (const auto& [number, tier] : tiers)
        if (!std::all_of(tier.begin(), tier.end(), [&](int id) { return Has(player, id); })) return {number, tier};
    if (tiers.empty()) return {};
    return *tiers.rbegin();
}

// Draws a chest. Empty if the catalogue has none.
std::string DrawChest(Chance& chance) {
    auto roll = static_cast<int>(chance() % 1000);
    const auto& chests = Catalogue().chests();
    for (int i = 0; i < std::min<int>(chests.size(), std::size(ChestsInAThousand)); ++i)
        if ((roll -= ChestsInAThousand[i]) < 0) return chests[i].hri();
    return {};
}

// Adds a bonus to a random square, except for the free one in the centre.
void AddBonus(Card& card, const char* type, int amount, Chance& chance) {
    constexpr int Centre = 13, Squares = 25;
    const int square = static_cast<int>(chance() % (Squares - 1)) + 1;
    auto& bonus = *card.add_bonuses();
    bonus.set_type(type);
    bonus.add_square(amount);
    bonus.add_square(square < Centre ? square : square + 1);
}

}  // namespace

void AddLoot(Player& player, int roomId, std::vector<Card>& cards, Chance& chance) {
    for (std::size_t i = 0; i < cards.size(); ++i) {
        AddBonus(cards[i], "coins", CoinsOnASquare, chance);
        if (i % 2 == 1) AddBonus(cards[i], i % 4 == 1 ? "house" : "daub_bombs", 1, chance);
    }
    const bool isOfContinent = chance() % OneOfTheContinentIn == 0 && CollectionOfContinent(roomId) > 0 &&
                               LevelOf(player) >= LevelForContinents;
    const auto [number, tier] =
        CurrentTier(player, isOfContinent ? CollectionOfContinent(roomId) : CollectionOf(roomId));
    if (!tier.empty()) {
        std::vector<int> missing;
        std::copy_if(tier.begin(), tier.end(), std::back_inserter(missing), [&](int id) { return !Has(player, id); });
        // In the first tier, choose a collectible that the player lacks. In later tiers, do that half of the time, and
        // choose any collectible of the tier the other half.
        const auto& choice = !missing.empty() && (number == 1 || chance() % 2 == 0) ? missing : tier;
        cards[0].mutable_shadow_card()->set_collectibleid(choice[chance() % choice.size()]);
    }
    const std::vector<int> bagfuls = BagfulsOf(roomId);
    // Don't add a bag if there is a collectible of the continent: each collection that grows opens a popup after the
    // round, and one popup is enough.
    if (!bagfuls.empty() && chance() % OneBagfulIn == 0 && !isOfContinent) {
        cards.back().clear_shadow_card();
        cards.back().set_stocking_card(bagfuls[chance() % bagfuls.size()]);
    }
    if (cards.size() >= CardsForAChest && chance() % OneChestIn == 0)
        cards[chance() % cards.size()].set_chest(DrawChest(chance));
}

Loot LootOf(const std::vector<Card>& cards) {
    Loot loot;
    for (const Card& card : cards) {
        if (card.has_shadow_card())
            loot.collectibles.MergeFrom(
                MakeItems({{"collectibles/" + std::to_string(card.shadow_card().collectibleid()), 1}}));
        for (const auto& prize : Catalogue().c_prize_package())
            if (card.stocking_card() == prize.id()) loot.bagfuls.push_back(prize.package().items());
        if (!card.chest().empty()) loot.chests.MergeFrom(MakeItems({{"chests/" + card.chest(), 1}}));
    }
    return loot;
}

}  // namespace practice
