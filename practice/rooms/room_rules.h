// What holds in a room: its prices and prizes, and how long everything takes.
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
    // High rollers pay twice as much for a card, and win twice the coins.
    int stakes = 1;
    int highestTier = 1;
    int mostCards = 4;
    // As the client's files for the room say; and from the start of a game to its first ball.
    Gaps gaps = Gaps::Stay;
    bool isAlwaysNitro = false;
    double initialDelay = 0;
    // A new player has it for himself and three others, who let him win.
    bool isTutorial = false;
    int millisecondsBetweenBalls = MillisecondsBetweenBalls;

    // For so many cards at this stake.
    int Price(int tier, int cards) const { return isTutorial ? 0 : (isPaidInCoins ? 250 : 2) * stakes * tier * cards; }
    // While a discount for the room runs.
    int DiscountedPrice(int tier, int cards) const { return Price(tier, cards) / 2; }
    // Who comes first has more than four cards cost.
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
    pellavo::RoomInfoResponse_RoomData Tell() const;
};

// Those of the catalogue that count there.
std::vector<std::string> DiscountsFor(int roomId);

// Nothing for a room that is closed: the catalogue does not know it, or its files do not say when the first ball comes.
std::optional<RoomRules> FindRoom(int roomId);

}  // namespace practice
