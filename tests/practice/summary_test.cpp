/*
 * Builds cards by hand or at a table and checks what the summary of a round pays out and counts.
 * Most of the work lies in preparing the cards: a house or a chest brings something if its square
 * or card is in the right state when the summary is made. Fixed seeds make the dealt cards and the
 * drawn prizes repeatable.
 */
#include "practice/rooms/summary.h"

#include <set>

#include <gtest/gtest.h>

#include "practice/deeds.h"
#include "practice/player.h"
#include "practice/rooms/card_loot.h"
#include "practice/rooms/rooms.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

TEST(SummaryTest, FourCardsCanBringEveryKindOfHouse) {
    constexpr int Room = 1, Kinds = 5;
    Server server({.seed = 1});
    Player& player = server.SignIn("", 0);
    // One of the houses is a museum. It gives souvenirs only from the second set on, so complete the first set.
    for (int id = 101101; id <= 101106; ++id) Grant(player, {{"collectibles/" + std::to_string(id), 1}});
    // The table's own source of chance is used for both cards and loot, so the seed decides the
    // whole round.
    Instance& table = server.Part<Rooms>().OpenTable(player, Room);
    std::vector<Card> cards;
    for (int i = 0; i < 4; ++i) cards.push_back(DealCard(Room, table.GetChance()));
    AddLoot(player, Room, cards, table.GetChance());
    table.Deal(player, cards);
    // The houses have to be on the cards before the loop below, which frees the squares that hold
    // a bonus.
    Ask(player, "UsePowerupHouses");

    Hand& hand = *table.FindPlayed(player);
    for (PlayedCard& card : hand.cards)
        for (const auto& [square, bonus] : card.bonuses) card.freed.insert(card.NumberAt(square));
    pellavo::GameSummaryRequest request;
    request.set_gameid(hand.gameId);
    pellavo::GameSummaryResponse summary;
    table.Summarize(player, request, summary);
    std::set<int> kinds;
    for (const auto& house : summary.houses()) kinds.insert(house.id());
    EXPECT_EQ(kinds.size(), Kinds) << "of " << summary.houses_size() << " houses";
}

// The number of rounds equals the number of kinds, so a single repetition would leave a kind out
// and fail the test. The player is kept between rounds, while the card is new.
TEST(SummaryTest, PowerUpFactoryGrantsAllKinds) {
    Server server({.seed = 1});
    Player& player = server.SignIn("", 0);
    const RoomRules rules = *FindRoom(1);
    Chance chance(1);
    std::set<std::string> kinds;
    for (int round = 0; round < KindsOfPowerUps; ++round) {
        PlayedCard card{.card = DealCard(rules.id, chance)};
        // The square with the bonus must be daubed, or its house would not count as won.
        card.daubed.insert(card.NumberAt(1));
        card.bonuses[1] = {"houses", 3};
        pellavo::GameSummaryResponse summary;
        SumUp(player, rules, {.cards = {card}}, summary);
        kinds.insert(summary.houses(2).items().container().artifacts().powerups().data(0).id());
    }
    EXPECT_EQ(kinds.size(), std::size_t{KindsOfPowerUps});
}

TEST(SummaryTest, AllFindsAreCounted) {
    constexpr int CellarBagful = 10808, SouvenirsInIt = 3;
    Server server({.seed = 1});
    Player& player = server.SignIn("", 0);
    const RoomRules rules = *FindRoom(8);
    Chance chance(1);
    PlayedCard card{.card = DealCard(rules.id, chance)};
    card.card.set_stocking_card(CellarBagful);
    card.card.set_chest("oak");
    pellavo::GameSummaryResponse summary;
    // One bag must count as the three souvenirs in it, and one oak chest as two because of the
    // twin chests.
    SumUp(player, rules, {.cards = {card}, .findsTwinChests = true}, summary);
    EXPECT_EQ(TimesDone(player, "finds"), SouvenirsInIt);
    EXPECT_EQ(TimesDone(player, "chests_found"), 2);
}

// The lobby marks the captain's room with "High rollers", so a round there must cost more and pay more.
TEST(RoomRulesTest, CaptainsTableCostsAndPaysMore) {
    const RoomRules harbour = *FindRoom(1), captain = *FindRoom(3);
    EXPECT_GT(captain.Price(1, 4), harbour.Price(1, 4));
    // A single bingo on one card must cover the price of a round with four.
    EXPECT_GT(captain.CoinsForBingo(1, 1), captain.Price(1, 4)) << "the first bingo must pay more than four cards cost";
}

}  // namespace
}  // namespace practice
