#include "practice/rooms/summary.h"

#include <algorithm>

#include "practice/deeds.h"
#include "practice/features/album.h"
#include "practice/features/collections.h"
#include "practice/features/loyalty.h"
#include "practice/features/piggy_bank.h"
#include "practice/features/tournaments.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rooms/card_loot.h"
#include "practice/rooms/hand.h"
#include "practice/rooms/rehearsal.h"
#include "practice/rooms/room_rules.h"
#include "practice/rooms/square_loot.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"

namespace practice {

namespace {

// The most XP for the tutorial's rounds. The first round ends with a new car, so it must not also lead to a new level.
// The second one, with two cards, leads to level 3.
constexpr int XpOfFirstRound = 34, XpOfRehearsal = 40;
constexpr int CoinsForDaub = 5;

void AddBingos(const RoomRules& rules, const Hand& hand, pellavo::GameSummaryResponse& answer) {
    std::int64_t coins = 0, credits = 0;
    for (const int rank : hand.ranks) {
        const int wonCoins = rules.CoinsForBingo(hand.tier, rank);
        const int wonCredits = rules.CreditsForBingo(hand.tier, rank);
        auto& payout = *answer.add_payouts();
        payout.set_rank(rank);
        *payout.mutable_items() = MakeItems({{"coins", wonCoins}, {"bingoCredits", wonCredits}});
        coins += wonCoins;
        credits += wonCredits;
    }
    const pellavo::Items won = MakeItems({{"coins", coins}, {"bingoCredits", credits}});
    answer.mutable_finalitems()->MergeFrom(won);
    if (!hand.isPaidDouble || coins + credits == 0) return;
    *answer.mutable_doublepayout()->mutable_items() = won;
    answer.mutable_finalitems()->MergeFrom(won);
}

// Adds what the daubs have won, and returns their XP.
int AddDaubs(const RoomRules& rules, const Hand& hand, bool learnsDouble, pellavo::GameSummaryResponse& answer) {
    const int cards = static_cast<int>(hand.cards.size());
    int daubs = 0;
    for (const PlayedCard& card : hand.cards) daubs += static_cast<int>(card.daubed.size());
    if (daubs == 0) return 0;
    int xp = daubs * rules.XpForDaub(hand.tier, cards) * (learnsDouble ? 2 : 1);
    // Limit the XP in the tutorial: players who take their time have more daubs, and would rise even higher.
    if (rules.isTutorial) xp = std::min(xp, cards == 1 ? XpOfFirstRound : XpOfRehearsal);
    const int coins = daubs * CoinsForDaub;
    // If the XP is doubled, the additional half is shown separately, in `doublexp`.
    *answer.mutable_baserewards()->mutable_items() = MakeItems({{"xp", learnsDouble ? xp / 2 : xp}, {"coins", coins}});
    answer.mutable_finalitems()->MergeFrom(MakeItems({{"coins", coins}}));
    if (learnsDouble) *answer.mutable_doublexp()->mutable_items() = MakeItems({{"xp", xp / 2}});
    return xp;
}

// Grants the prizes for the house bonuses on covered squares. Each bonus adds the next house of a street, and each kind
// of house has its own prize. Four cards have one such bonus, and a power-up adds eight. So players need the power-up
// to reach the end of the street.
void AddHouses(Player& player, const RoomRules& rules, int count, pellavo::GameSummaryResponse& answer) {
    enum House { Bank, BingoHall, PowerUpsFactory, Museum, CarShop };
    constexpr House street[] = {
        Bank, BingoHall, PowerUpsFactory, Museum, Bank, BingoHall, PowerUpsFactory, Bank, CarShop};
    const std::string piece = MuseumPieceOf(player, rules.id);
    // Choose the kind of power-up by the number of daubs so far. To players, it looks random.
    const std::string powerUp = "powerups/" + std::to_string(1 + TimesDone(player, "daubs") % KindsOfPowerUps);
    const std::pair<std::string, int> pays[] = {
        {"coins", 100}, {"bingoCredits", 1}, {powerUp, 1}, {piece, 1}, {"gems", 1}};
    for (int i = 0; i < count; ++i) {
        House kind = street[i % std::size(street)];
        if (kind == Museum && piece.empty()) kind = Bank;
        auto& house = *answer.add_houses();
        house.set_id(kind + 1);
        *house.mutable_items() = MakeItems({{pays[kind].first, pays[kind].second}});
        answer.mutable_finalitems()->MergeFrom(house.items());
    }
}

// Adds the coins, credits and houses on all covered squares, whether they were daubed or covered for free.
void SumUpBonuses(Player& player, const RoomRules& rules, const Hand& hand, pellavo::GameSummaryResponse& answer) {
    const int coins = hand.Collected("coins"), credits = hand.Collected("bingoCredits");
    if (coins + credits > 0) {
        const pellavo::Items items = MakeItems({{"coins", coins}, {"bingoCredits", credits}});
        answer.mutable_baserewards()->mutable_items()->MergeFrom(items);
        answer.mutable_finalitems()->MergeFrom(items);
    }
    AddHouses(player, rules, hand.Collected("houses"), answer);
}

// Adds the collectibles, chests and bags that the cards carried. The game shows them separately, but they are granted
// together with all other prizes.
void SumUpLoot(const Hand& hand, pellavo::GameSummaryResponse& answer) {
    std::vector<Card> cards;
    for (const PlayedCard& card : hand.cards) cards.push_back(card.card);
    const Loot loot = LootOf(cards);
    *answer.mutable_shadowcollectibles() = loot.collectibles;
    *answer.mutable_chests() = loot.chests;
    for (const auto& items : {loot.collectibles, loot.chests}) answer.mutable_finalitems()->MergeFrom(items);
    for (const auto& items : loot.bagfuls) {
        *answer.mutable_baserewards()->add_stockingitems() = items;
        answer.mutable_finalitems()->MergeFrom(items);
    }
}

void CountRound(Player& player, const RoomRules& rules, const Hand& hand) {
    std::int64_t daubs = 0;
    for (const PlayedCard& card : hand.cards) daubs += static_cast<std::int64_t>(card.daubed.size());
    Count(player, "rounds");
    Count(player, "daubs", daubs);
    if (hand.cards.size() >= 4 && !hand.ranks.empty()) Count(player, "wins_with_four_cards");
    CountOnce(player, "rooms", std::to_string(rules.id));
    if (!rules.isTutorial) CountOnce(player, "continents", std::to_string(rules.continentId));
}

// Adds everything that a round has won, and returns its XP.
int AddAll(Player& player, const RoomRules& rules, const Hand& hand, pellavo::GameSummaryResponse& answer) {
    AddBingos(rules, hand, answer);
    const int xp = AddDaubs(rules, hand, hand.learnsDouble || HasBooster(player, "double_xp"), answer);
    SumUpBonuses(player, rules, hand, answer);
    SumUpLoot(hand, answer);
    PaySquareLoot(player, rules, hand, answer);
    if (hand.findsTwinChests || HasBooster(player, "double_chests"))
        answer.mutable_finalitems()->MergeFrom(answer.chests());
    // Count all collectibles and chests, including those from bags and museums, and doubled ones. Rewards for new
    // levels are added later.
    const auto& home = answer.finalitems().container().artifacts();
    for (const auto& thing : home.collectibles().data()) Count(player, "finds", thing.amount());
    for (const auto& thing : home.chests().data()) Count(player, "chests_found", thing.amount());
    return xp;
}

void Score(Player& player, const RoomRules& rules, const Hand& hand, pellavo::GameSummaryResponse& answer) {
    if (rules.isTutorial) return EndRehearsal(player, !hand.ranks.empty());
    ScoreRound(player, static_cast<int>(hand.cards.size()), static_cast<int>(hand.ranks.size()), answer);
    if (std::ranges::find(hand.ranks, 1) != hand.ranks.end()) WinTrophy(player, rules.id);
}

}  // namespace

void SumUp(Player& player, const RoomRules& rules, const Hand& hand, pellavo::GameSummaryResponse& answer) {
    const int xp = AddAll(player, rules, hand, answer);
    // Count the round before the player gets its XP, because the XP can lead to the level with the first quests. These
    // quests must not count the round: they have already missed its power-ups and bingos.
    CountRound(player, rules, hand);
    GainXp(player, xp, answer);
    GainPointsForRound(player, answer);
    Score(player, rules, hand, answer);
    if (!rules.isTutorial) FillPiggyBank(player, static_cast<int>(hand.ranks.size()), answer);
}

void SumUpForLater(Player& player, const RoomRules& rules, const Hand& hand, pellavo::GameSummaryResponse& answer) {
    answer.mutable_deltas()->set_xp(AddAll(player, rules, hand, answer));
    CountRound(player, rules, hand);
    Score(player, rules, hand, answer);
}

}  // namespace practice
