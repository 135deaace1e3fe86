/*
 * Translates between square numbers, the numbers printed on them and their places, and answers
 * what is covered on a card in play. A square keeps the number it was dealt with; moved columns
 * matter only to Layout, PlaceOf and NeighboursOf. Whether a square is covered isn't stored, but
 * worked out from `daubed` and `freed` on each call.
 */
#include "practice/rooms/hand.h"

#include <algorithm>

#include "protocol/sharedCardPosition.pb.h"
#include "stage/system/numbers.h"

namespace practice {

namespace {

// Takes the first column's length for all columns, so the card needs at least one.
int Rows(const Card& card) { return card.card(0).numbers_size(); }

}  // namespace

// With five rows, square 13 is column 2, row 2. Squares off the card give 0, like a free square.
// Square 0 needs its own check, because -1 / 5 is 0 and would pass for the first column.
int PlayedCard::NumberAt(int square) const {
    const int rows = Rows(card), column = (square - 1) / rows;
    return square >= 1 && column < card.card_size() ? card.card(column).numbers((square - 1) % rows) : 0;
}

// Don't search for 0: that finds the first free square, if there is one.
int PlayedCard::SquareOf(int number) const {
    for (int square = 1; square <= card.card_size() * Rows(card); ++square)
        if (NumberAt(square) == number) return square;
    return 0;
}

int PlayedCard::SquareAt(int column, int row) const { return column * Rows(card) + row + 1; }

// Goes by the number, so moved columns make no difference. A square off the card counts as
// covered, because its number is 0.
bool PlayedCard::IsCovered(int square) const {
    const int number = NumberAt(square);
    return number == 0 || daubed.contains(number) || freed.contains(number);
}

// Numbers that leave the column at the bottom come back at the top: with a shift of 2, row 4 moves
// to row 1. Shifts must not be negative. Reads from `card` and writes to the copy, so that no
// number is overwritten before it has moved.
Card PlayedCard::Layout(const std::map<int, int>& turned) const {
    Card layout = card;
    for (const auto& [column, shift] : turned) {
        const auto& dealt = card.card(column - 1).numbers();
        for (int row = 0; row < dealt.size(); ++row)
            layout.mutable_card(column - 1)->set_numbers((row + shift) % dealt.size(), dealt[row]);
    }
    return layout;
}

// The same calculation as in Layout, for one square and with the card's own shifts.
std::pair<int, int> PlayedCard::PlaceOf(int square) const {
    const int rows = Rows(card), column = (square - 1) / rows;
    const auto shift = shifts.find(column + 1);
    return {column, ((square - 1) % rows + (shift == shifts.end() ? 0 : shift->second)) % rows};
}

// The square must be on the card; otherwise `places.at` throws.
std::vector<int> PlayedCard::NeighboursOf(int square) const {
    // The squares that haven't disappeared, by column and row. With CloseFromAbove, squares fall down into gaps, so
    // count their rows from the bottom.
    std::map<std::pair<int, int>, int> left;
    for (int other = 1; other <= card.card_size() * Rows(card); ++other) {
        const auto [column, row] = PlaceOf(other);
        // The square itself stays in even if it is covered, since its own place is needed below.
        if (gaps == Gaps::Stay || other == square || !IsCovered(other))
            left[{column, gaps == Gaps::CloseFromAbove ? -row : row}] = other;
    }
    std::map<int, std::pair<int, int>> places;
    std::map<int, int> counts;
    // Closes the gaps by counting what is left in each column: squares in rows 0, 2 and 4 get
    // places 0, 1 and 2, so the first two become neighbours. This needs the order of `left`, by
    // column and then by row.
    for (const auto& [place, other] : left) places[other] = {place.first, counts[place.first]++};
    const auto [x, y] = places.at(square);
    std::vector<int> neighbours;
    for (const auto& [other, place] : places)
        if (std::abs(place.first - x) + std::abs(place.second - y) == 1) neighbours.push_back(other);
    return neighbours;
}

std::vector<int> PlayedCard::OpenSquares() const {
    std::vector<int> open;
    for (int square = 1; square <= card.card_size() * Rows(card); ++square) {
        const int column = (square - 1) / Rows(card), row = (square - 1) % Rows(card);
        // A card may have no layers, or fewer than columns.
        const bool isWrapped = column < card.layer_size() && card.layer(column).numbers(row) != 0;
        if (!IsCovered(square) && !isWrapped && !charges.contains(square)) open.push_back(square);
    }
    return open;
}

int PlayedCard::PlainSquare(Chance& chance) const {
    std::vector<int> squares = OpenSquares();
    std::erase_if(squares, [this](int square) { return bonuses.contains(square); });
    // Without a candidate, return before the remainder, which would divide by zero.
    return squares.empty() ? 0 : squares[chance() % squares.size()];
}

// Gives the place where the square was dealt, even if its column has moved since.
pellavo::SharedCardPosition PositionOf(const PlayedCard& card, int cardNumber, int square) {
    pellavo::SharedCardPosition position;
    position.set_card(cardNumber);
    position.set_x((square - 1) / Rows(card.card));
    position.set_y((square - 1) % Rows(card.card));
    return position;
}

// In the message, `square` holds the amount first and then the square. Other types of bonus are
// left out, and if two are on the same square, the later one stays.
std::map<int, PlayedCard::Bonus> BonusesOf(const Card& card) {
    static constexpr std::pair<std::string_view, const char*> Kinds[] = {
        {"coins", "coins"}, {"house", "houses"}, {"bingo", "bingoCredits"}, {"daub_bombs", "daubs"}};
    std::map<int, PlayedCard::Bonus> bonuses;
    for (const auto& bonus : card.bonuses())
        for (const auto& [type, effect] : Kinds)
            if (type == bonus.type() && bonus.square_size() > 1) bonuses[bonus.square(1)] = {effect, bonus.square(0)};
    return bonuses;
}

int ToNumber(const std::string& text) { return stage::ReadNumber(text).value_or(0); }

// The pointer goes into `cards`, so don't keep it while cards are added.
PlayedCard* Hand::FindCard(int number) {
    return number >= 1 && number <= static_cast<int>(cards.size()) ? &cards[static_cast<std::size_t>(number) - 1]
                                                                   : nullptr;
}

bool Hand::HasOpenCard() const {
    return std::any_of(cards.begin(), cards.end(), [](const PlayedCard& card) { return !card.isClosed; });
}

// Includes cards that have already won: squares covered after the bingo still count.
int Hand::Collected(std::string_view effect, std::string_view id) const {
    int sum = 0;
    for (const PlayedCard& card : cards)
        for (const auto& [square, bonus] : card.bonuses)
            if (bonus.effect == effect && bonus.id == id && card.IsCovered(square)) sum += bonus.amount;
    return sum;
}

}  // namespace practice
