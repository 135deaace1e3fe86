/*
 * Turns a dealt card message into squares and keeps track of where they lie once columns are
 * shifted. Two maps, one by dealt and one by current position, point to the same square objects,
 * so a daub, layer or bonus travels with its square. The constructor creates the squares first,
 * because bonuses, layers and burst points are placed by looking squares up. A message has to pass
 * IsGrid before a card is built from it.
 */
#include "game/round/card_data.h"

#include <string_view>

#include "framework/logs/debugger.h"
#include "protocol/cmdDataPurchaseCards.pb.h"

namespace Engine {

namespace {

// The templates of bingo cards have no room for more squares.
constexpr int MostSquares = 25;

std::string Describe(int cardPosition, std::string_view detail) {
    return "card " + std::to_string(cardPosition) + ", " + std::string(detail);
}

}  // namespace

void SquareData::SetDaub() {
    FakeDaub = false;
    IsDaub = true;
}

void SquareData::SetFreeDaub() {
    if (!IsLayeredNumber) IsFreeDaub = true;
}

void SquareData::SetLayer(int number) {
    LayerNumber = number;
    IsLayeredNumber = true;
}

// Leaves IsFreeDaub as it is. A free square whose SetFreeDaub call was ignored under the layer
// needs another call after this one.
void SquareData::RemoveLayer() {
    LayerNumber = 0;
    IsLayeredNumber = false;
}

bool CardData::IsGrid(const Message& card) {
    if (card.card_size() < 1 || card.card_size() > MostSquares) return false;
    const int rows = card.card(0).numbers_size();
    // The division keeps columns times rows within 25: 5 columns allow 5 rows, and 4 columns allow
    // 6. The check above has already ruled out a division by zero.
    if (rows < 1 || rows > MostSquares / card.card_size()) return false;
    return std::all_of(
        card.card().begin(), card.card().end(), [&](const auto& column) { return column.numbers_size() == rows; });
}

// Needs a card that passes IsGrid, since the first column is read unchecked and the position
// arithmetic divides by Rows. The pointer is moved last, after the column and row counts have been
// read through it.
CardData::CardData(std::shared_ptr<const Message> card, int cardPosition)
    : CardPosition(cardPosition),
      Columns(card->card_size()),
      Rows(card->card(0).numbers_size()),
      _dealt(std::move(card)) {
    int position = 0;
    for (const auto& column : _dealt->card())
        for (const int number : column.numbers()) _squares[++position] = std::make_shared<SquareData>(number);
    // Until the first ShiftColumn, a dealt position is also the current one. AddDealtBonuses and
    // AddLayers rely on this when they look up positions from the message.
    _shuffledSquares = _squares;
    for (int column = 1; column <= Columns; ++column) _shifts[column] = 0;
    AddDealtBonuses();
    AddLayers();
    PlaceBurstPoints();
}

CardData::~CardData() = default;

std::shared_ptr<SquareData> CardData::FindSquare(int position) const {
    const auto found = _shuffledSquares.find(position);
    return found == _shuffledSquares.end() ? nullptr : found->second;
}

SquareData* CardData::FindSquareOrLog(int position, const char* what) const {
    const auto square = FindSquare(position);
    if (!square)
        Debugger::LogError("[Config][CardData] There is no such square",
            Describe(CardPosition, std::string(what) + " at " + std::to_string(position)));
    return square.get();
}

// Bits follow current positions, so the set changes when a column is shifted. Daubed squares at 1
// and 3 give 2 + 8 = 10; bit 0 stays clear.
SquareSet CardData::DaubedSquares() const {
    SquareSet daubed = 0;
    for (const auto& [position, square] : _shuffledSquares)
        if (square->IsDaubOrFree()) daubed |= SquareBit(position);
    return daubed;
}

int CardData::OriginPosition(int position) const {
    const auto square = FindSquare(position);
    // Compares the objects, not their numbers. An unknown position gives a null square, which
    // matches no candidate and ends in 0.
    for (const auto& [dealt, candidate] : _squares)
        if (candidate == square) return dealt;
    return 0;
}

int CardData::CurrentPosition(int dealtPosition) const {
    const auto square = _squares.find(dealtPosition);
    return square == _squares.end() ? 0 : PositionOf(*square->second);
}

int CardData::PositionOf(const SquareData& square) const {
    for (const auto& [position, candidate] : _shuffledSquares)
        if (candidate.get() == &square) return position;
    return 0;
}

int CardData::CurrentPosition(const pellavo::SharedCardPosition& dealt) const {
    // Without this check, a row past the end would land in the next column: with 5 rows, x 0 and y
    // 5 would become position 6.
    if (!HasCell(dealt.x(), dealt.y())) return 0;
    return CurrentPosition(SquarePositionUtils::ConvertFromGrid(*this, dealt.x(), dealt.y()));
}

bool CardData::ShiftColumn(int column, int shift) {
    if (column < 1 || column > Columns || shift < 0 || shift > Rows) return false;
    _shifts[column] = shift;
    const int above = (column - 1) * Rows;
    // Shifts count from the dealt order and don't add up, so a shift of 0 restores the column.
    // With 5 rows, shifting column 2 by 2 puts the square dealt at 6 on position 8, and the one
    // dealt at 9 wraps round to 6.
    for (int row = 0; row < Rows; ++row) _shuffledSquares[above + (row + shift) % Rows + 1] = _squares[above + row + 1];
    // Burst points move with their squares, so they are placed again once the column has its new
    // order.
    PlaceBurstPoints();
    return true;
}

void CardData::AddBonus(int position, BonusEffectType effect, int amount) {
    if (SquareData* const square = FindSquareOrLog(position, "bonus"))
        square->AddBonus({.Effect = effect, .Amount = amount});
}

void CardData::AddSharedBonus(BonusEffectType effect, int position, const pellavo::SharedBonus& bonus) {
    // An effect that isn't listed below is logged and dropped before the square is touched.
    SquareBonusData data{
        .Effect = effect, .Amount = bonus.amount(), .Id = bonus.variant(), .AssetName = bonus.assetname()};
    switch (effect) {
        case BonusEffectType::minigameTokens: data.Hri = bonus.variant(); break;
        case BonusEffectType::instantBingo:
        case BonusEffectType::bingoCredits:
        case BonusEffectType::bonusSquares:
        case BonusEffectType::coins:
        case BonusEffectType::daubs:
        case BonusEffectType::houses:
        case BonusEffectType::treasureIslandKeyFragments: break;
        default:
            return Debugger::LogError(
                "[Config][CardData] Unimplemented bonus effect type", "Effect:  " + stage::EnumName(effect));
    }
    SquareData* const square = FindSquareOrLog(position, "shared bonus");
    if (!square) return;
    square->AddBonus(std::move(data));
    if (effect == BonusEffectType::instantBingo) square->SetInstanceBingo();
}

// Adds the bonuses and tokens that the card was dealt with. In the message, a bonus has two numbers in `square`: first
// its amount, which only some kinds use, then its position.
void CardData::AddDealtBonuses() {
    static constexpr struct {
        std::string_view type;
        BonusEffectType effect;
        bool hasAmount;
    } Kinds[] = {
        {"coins", BonusEffectType::coins, true},
        {"house", BonusEffectType::houses, false},
        {"bingo", BonusEffectType::bingoCredits, true},
        {"daub_bombs", BonusEffectType::daubs, false},
    };
    // A coins bonus with the numbers 50 and 7 puts 50 coins on position 7. A bonus without a
    // second number gets position 0, which is logged as missing, and a type outside the table is
    // skipped silently.
    for (const auto& bonus : _dealt->bonuses())
        for (const auto& kind : Kinds)
            if (kind.type == bonus.type())
                AddBonus(bonus.square_size() > 1 ? bonus.square(1) : 0, kind.effect,
                    kind.hasAmount && bonus.square_size() ? bonus.square(0) : 1);
    // Tokens come second, and a square holds one bonus, so a token replaces a dealt bonus on the
    // same square.
    for (const auto& token : _dealt->minigametokens())
        if (SquareData* const square = FindSquareOrLog(token.daubnum(), "minigame token"))
            square->AddBonus({.Effect = BonusEffectType::minigameTokens, .Amount = token.amount(), .Id = token.id()});
}

void CardData::AddLayers() {
    for (int column = 0; column < _dealt->layer_size(); ++column)
        for (int row = 0; row < _dealt->layer(column).numbers_size(); ++row) {
            const int number = _dealt->layer(column).numbers(row);
            if (number == 0) continue;
            // A row below the card is turned into position 0 to get it logged, as it would
            // otherwise cover a square of the next column.
            const int position = row < Rows ? SquarePositionUtils::ConvertFromGrid(*this, column, row) : 0;
            if (SquareData* const square = FindSquareOrLog(position, "layer")) square->SetLayer(number);
        }
}

void CardData::PlaceBurstPoints() {
    _burstPoints.clear();
    for (const BurstPoint& point : _dealt->burstpoints())
        for (const auto& place : point.positions()) {
            pellavo::SharedCardPosition dealt;
            dealt.set_x(place.x());
            dealt.set_y(place.y());
            const int position = CurrentPosition(dealt);
            // The stored pointers lead into the dealt message, which the card keeps alive. If two
            // points share a square, the first one stays.
            if (FindSquareOrLog(position, "burst point")) _burstPoints.emplace(position, &point);
        }
}

std::optional<int> CardData::CollectibleId() const {
    return _dealt->has_shadow_card() ? std::optional(_dealt->shadow_card().collectibleid()) : std::nullopt;
}
int CardData::StockingCard() const { return _dealt->stocking_card(); }
const std::string& CardData::ChestHri() const { return _dealt->chest(); }

namespace SquarePositionUtils {

// With 5 rows, position 8 is column 2, row 3.
GridCell ConvertToGrid(const CardData& card, int position) {
    return {(position - 1) / card.Rows + 1, (position - 1) % card.Rows + 1};
}

int ConvertFromGrid(const CardData& card, GridCell cell) { return (cell.x - 1) * card.Rows + cell.y; }

int ConvertFromGrid(const CardData& card, int x, int y) { return x * card.Rows + y + 1; }

// On a card of 5 by 5, cell 7 is the third column of the second row, counted from 0 as x 2 and y
// 1, which gives position 2 * 5 + 1 + 1 = 12.
int ConvertFromRowPos(const CardData& card, int patternPos) {
    return ConvertFromGrid(card, patternPos % card.Columns, patternPos / card.Columns);
}

}  // namespace SquarePositionUtils

}  // namespace Engine
