// The rules of a room: prices, prizes, and how long everything takes.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "practice/rooms/cards.h"
#include "protocol/cmdDataRoomInfo.pb.h"

namespace practice {

constexpr int BingosInAGame = 10;
constexpr int MillisecondsBetweenBalls = 3000;

struct RoomRules {
    int id = 0;
    int continentId = 0;
    bool isPaidInCoins = true;
    // Usually 1. In rooms for high rollers it is 2: a card costs twice as much, and wins twice the coins.
    int stakes = 1;
    int highestTier = 1;
    int mostCards = 4;
    // Rules that are read from the client's files for this room. `initialDelay` is the time from the start of a game to
    // its first ball, in seconds.
    Gaps gaps = Gaps::Stay;
    bool isAlwaysNitro = false;
    double initialDelay = 0;
    // Whether this is the room of the tutorial. There, a new player is alone with three bots, who let the player win.
    bool isTutorial = false;
    int millisecondsBetweenBalls = MillisecondsBetweenBalls;

    // The price for this number of cards at this stake.
    int Price(int tier, int cards) const { return isTutorial ? 0 : (isPaidInCoins ? 250 : 2) * stakes * tier * cards; }
    // The price while the player has a discount for the room.
    int DiscountedPrice(int tier, int cards) const { return Price(tier, cards) / 2; }
    // If cards are paid in coins, the first bingo pays more than four of them cost.
    int CoinsForBingo(int tier, int rank) const {
        constexpr int Coins[BingosInAGame] = {1050, 130, 100, 80, 65, 55, 45, 40, 35, 25};
        return Coins[rank - 1] * stakes * tier;
    }
    int CreditsForBingo(int tier, int rank) const { return isPaidInCoins ? rank <= 3 : (rank <= 3 ? 4 : 1) * tier; }
    int XpForDaub(int tier, int cards) const { return isTutorial ? 10 / cards : 1 + tier; }
    int AutoDaubPrice(int tier, int cards) const { return 40 * tier * cards; }

    bool IsForSale(int tier, int cards) const {
        return tier >= 1 && tier <= highestTier && cards >= 1 && cards <= mostCards;
    }
    pellavo::RoomInfoResponse_RoomData Describe() const;
};

// The catalogue's discounts for this room.
std::vector<std::string> DiscountsFor(int roomId);

// Nullopt if the room is closed: it isn't in the catalogue, or its files don't say when the first ball is called.
std::optional<RoomRules> FindRoom(int roomId);

}  // namespace practice
