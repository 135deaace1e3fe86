// The bingo cards that a player or a bot plays with, and what has happened to them so far.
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

// Squares are numbered by their place when the card was dealt. 1 is the top of the first column, 2 is below it.
struct PlayedCard {
    struct Bonus {
        std::string effect;
        int amount = 0;
        // The id of a minigame token. Empty for everything else.
        std::string id = {};
    };

    Card card;
    Gaps gaps = Gaps::Stay;
    // The numbers that were daubed, and the numbers that were covered for free. Numbers that were covered for free
    // count as called, even if they were not.
    std::set<int> daubed, freed;
    std::map<int, Bonus> bonuses;
    std::set<int> instantBingos;
    // How many rows each column has moved down. The keys are the columns' numbers, from 1.
    std::map<int, int> shifts;
    // The state of each burst point (a popcorn pot), by square, until it is gone.
    struct Charge {
        float value = 0;
        int bursts = 0;
    };
    std::map<int, Charge> charges;
    // Whether the card has won, and the lanterns that the player got for its bingo.
    bool isClosed = false;
    Lanterns lanterns = {};

    int NumberAt(int square) const;
    // 0 if the number isn't on the card.
    int SquareOf(int number) const;
    // `column` and `row` are counted from 0.
    int SquareAt(int column, int row) const;
    bool IsCovered(int square) const;
    // The card with its columns where a power-up has moved them.
    Card Layout() const { return Layout(shifts); }
    Card Layout(const std::map<int, int>& turned) const;
    // The squares that are now directly beside, above or below this one.
    std::vector<int> NeighboursOf(int square) const;
    // The square's column and row after a power-up has moved the columns, both counted from 0. Takes no account of gaps
    // that have closed.
    std::pair<int, int> PlaceOf(int square) const;
    // Squares that aren't covered yet, and can be covered for free. Leaves out burst points, and squares whose number
    // is hidden under a layer.
    std::vector<int> OpenSquares() const;
    // A random open square without a bonus. 0 if there is none.
    int PlainSquare(Chance& chance) const;
};

// The square's position, as in messages. Cards are numbered from 1.
pellavo::SharedCardPosition PositionOf(const PlayedCard& card, int cardNumber, int square);

// The bonuses with which the card was dealt, by square.
std::map<int, PlayedCard::Bonus> BonusesOf(const Card& card);

// 0 if the text isn't a number.
int ToNumber(const std::string& text);

// What a player or a bot has for one game.
struct Hand {
    int userId = 0;
    int gameId = 0;
    int tier = 1;
    // In seconds on the server's clock.
    double boughtAt = 0;
    std::vector<PlayedCard> cards;
    std::vector<int> ranks;
    // Whether bingos pay double, XP is doubled, power-ups charge faster, and chests are doubled.
    bool isPaidDouble = false, learnsDouble = false, chargesFast = false, findsTwinChests = false;
    // Power-ups that are ready for this game, by kind.
    std::multiset<int> powerUps;
    bool hasAutoDaub = false;
    // The ids of extras that were bought before the round, and whether the server has added bonuses of its own.
    std::set<std::string> extras;
    bool hasComplementaryBonuses = false;

    // Finds a card by its number, from 1. Null if there are fewer cards.
    PlayedCard* FindCard(int number);
    bool HasOpenCard() const;
    // The sum of all bonuses of this kind on covered squares.
    int Collected(std::string_view effect, std::string_view id = {}) const;
};

}  // namespace practice
