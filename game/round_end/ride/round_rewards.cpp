/*
 * Turns the summary of a finished round into what the car meets on the street, without keeping
 * state or changing the summary. Totals from the base rewards, chests, tournaments and houses are
 * appended one after another, and that order of calls is the order on the street. The chests can
 * also be grouped by kind and compared with what the player finally receives.
 */
#include "game/round_end/ride/round_rewards.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "game/inventory/item_kinds.h"
#include "game/tournaments/tournament_feature.h"
#include "protocol/cmdDataGameSummary.pb.h"

namespace Engine {

namespace {

// The order of this table decides the order of the houses' rewards on the street, whatever their
// order in the summary.
constexpr struct {
    HouseType House;
    ItemType Pays;
} Houses[] = {
    {HouseType::Bank, ItemType::Coins},
    {HouseType::BingoHall, ItemType::BingoCredits},
    {HouseType::PowerUpsFactory, ItemType::PowerUp},
    {HouseType::Museum, ItemType::Collectible},
    {HouseType::CarShop, ItemType::Gems},
};

// Counts entries, not their amounts. Without base rewards the result is 0, even if there are
// shadow collectibles.
std::size_t CountCollectibles(const pellavo::GameSummaryResponse& summary) {
    if (!summary.has_baserewards()) return 0;
    std::size_t count = EntriesOf<pellavo::Item>(summary.shadowcollectibles(), ItemType::Collectible).size();
    for (const auto& items : summary.baserewards().stockingitems())
        count += EntriesOf<pellavo::Item>(items, ItemType::Collectible).size();
    return count;
}

}  // namespace

IsWeeklyTournament WeeklyTournamentsOf(const pellavo::GameContent& content) {
    // The predicate keeps a reference to the tournaments, so `content` must outlive it.
    return [&tournaments = content.tournaments()](const std::string& id) {
        return std::ranges::any_of(tournaments, [&](const auto& tournament) {
            return tournament.id() == id && tournament.displaytype() == TournamentDisplay::Weekly;
        });
    };
}

std::int64_t TrophiesOf(const pellavo::GameSummaryResponse& summary, const IsWeeklyTournament& isWeekly) {
    std::int64_t trophies = 0;
    for (const auto& [id, tournament] : summary.tournaments())
        if (isWeekly(id))
            for (const auto& score : tournament.scores()) trophies += score.delta();
    return trophies;
}

std::vector<RoundReward> RewardsOnTheStreet(
    const pellavo::GameSummaryResponse& summary, const IsWeeklyTournament& isWeekly, bool hasMinigame) {
    std::vector<RoundReward> rewards;
    const auto add = [&](ItemType type, std::int64_t amount, bool isFromHouse = false) {
        if (amount != 0) rewards.push_back({type, amount, isFromHouse});
    };
    const auto& base = summary.baserewards().items();
    for (const ItemType type : {ItemType::Xp, ItemType::Coins, ItemType::BingoCredits}) add(type, TotalOf(base, type));
    add(ItemType::Chest, TotalOf(summary.chests(), ItemType::Chest));
    add(ItemType::Trophies, TrophiesOf(summary, isWeekly));
    for (const auto& [type, pays] : Houses)
        for (const auto& house : summary.houses())
            if (house.id() == static_cast<int>(type)) add(pays, TotalOf(house.items(), pays), true);
    if (hasMinigame) add(ItemType::MinigameToken, TotalOf(base, ItemType::MinigameToken));
    add(ItemType::Gems, TotalOf(base, ItemType::Gems));
    // Three collectibles become three entries with the amount 1, while those from a museum stay
    // one entry with their total.
    rewards.insert(rewards.end(), CountCollectibles(summary), {ItemType::Collectible, 1});
    return rewards;
}

std::vector<pellavo::Item> ChestsByKind(const pellavo::GameSummaryResponse& summary) {
    std::vector<pellavo::Item> kinds;
    for (const pellavo::Item& chest : EntriesOf<pellavo::Item>(summary.chests(), ItemType::Chest)) {
        // Chests with the ids 7, 9, 7 and the amounts 1, 2, 3 become 7 with 4, then 9 with 2.
        const auto known = std::ranges::find(kinds, chest.id(), &pellavo::Item::id);
        if (known == kinds.end()) kinds.push_back(chest);
        else known->set_amount(known->amount() + chest.amount());
    }
    return kinds;
}

bool HasDoubledChests(const pellavo::GameSummaryResponse& summary, const pellavo::Items& ofLevels) {
    const std::int64_t found = TotalOf(summary.chests(), ItemType::Chest);
    // With 2 chests found, 7 in the final items, 1 of them for levels and 2 for milestones, 4
    // remain. That is twice 2, so they count as doubled.
    std::int64_t won = TotalOf(summary.finalitems(), ItemType::Chest) - TotalOf(ofLevels, ItemType::Chest);
    for (const auto& level : summary.levels())
        for (const auto& gift : level.milestones()) won -= TotalOf(gift.items(), ItemType::Chest);
    // Without `found > 0`, a round without chests would count as doubled, because 0 >= 0.
    return found > 0 && won >= 2 * found;
}

}  // namespace Engine
