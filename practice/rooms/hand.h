// The cards that somebody plays with, and what has happened to them so far.
#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "practice/features/race.h"
#include "practice/rooms/cards.h"

namespace practice {

// Squares are named by where they were dealt: 1 is the top of the first column.
struct PlayedCard {
    struct Bonus {
        std::string effect;
        int amount = 0;
        // Of a minigame's token.
        std::string id = {};
    };

    Card card;
    Gaps gaps = Gaps::Stay;
    // By number. What is free counts as if it had been called.
    std::set<int> daubed, freed;
    std::map<int, Bonus> bonuses;
    std::set<int> instantBingos;
    // How far each column has turned, from 1.
    std::map<int, int> shifts;
    // Of the burst points, by square, until they are gone.
    struct Charge {
        float value = 0;
        int bursts = 0;
    };
    std::map<int, Charge> charges;
    // Won, and what the bingo has lit for a race.
    bool isClosed = false;
    Lanterns lanterns = {};

    int NumberAt(int square) const;
    // Nothing for a number that is not on the card.
    int SquareOf(int number) const;
    // Column and row count from 0.
    int SquareAt(int column, int row) const;
    bool IsCovered(int square) const;
    // As it shows now.
    Card Layout() const { return Layout(shifts); }
    Card Layout(const std::map<int, int>& turned) const;
    // Those that touch it now.
    std::vector<int> NeighboursOf(int square) const;
    // Column and row where it shows now, from 0.
    std::pair<int, int> PlaceOf(int square) const;
    // That nobody has covered yet, and that may be covered for free: neither wrapped numbers nor burst points.
    std::vector<int> OpenSquares() const;
    // One of those on which nothing lies yet. 0 when there is none left.
    int PlainSquare(Chance& chance) const;
};

// As messages name it. Cards count from 1.
pellavo::SharedCardPosition PositionOf(const PlayedCard& card, int cardNumber, int square);

// That a card was dealt with.
std::map<int, PlayedCard::Bonus> BonusesOf(const Card& card);

// 0 for what is none.
int ToNumber(const std::string& text);

// What somebody bought for one game.
struct Hand {
    int userId = 0;
    int gameId = 0;
    int tier = 1;
    // By the server's clock.
    double boughtAt = 0;
    std::vector<PlayedCard> cards;
    std::vector<int> ranks;
    bool isPaidDouble = false, learnsDouble = false, chargesFast = false, findsTwinChests = false;
    // That he has at hand, by their kinds.
    std::multiset<int> powerUps;
    bool hasAutoDaub = false;
    // Bought before the round, by their ids; and whether the house has added some of its own.
    std::set<std::string> extras;
    bool hasComplementaryBonuses = false;

    // From 1. Nothing when there are fewer.
    PlayedCard* FindCard(int number);
    bool HasOpenCard() const;
    // The amount of such a bonus on all squares that are covered.
    int Collected(std::string_view effect, std::string_view id = {}) const;
};

}  // namespace practice
