// A bingo card of the round, with its squares.
//
// A position is a place on the card: 1 is the top of the first column, 2 is below it, and the second column follows the
// first. A shuffle moves squares to other positions, but messages still identify a square by the position where it was
// dealt. CurrentPosition and OriginPosition convert between the two, so other code doesn't need to know that columns
// can be shifted.
#pragma once

#include <compare>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "framework/engine.h"
#include "stage/core/enum.h"

namespace pellavo {
class PurchaseCardsResponse_Card;
class PurchaseCardsResponse_Card_BurstPoint;
class SharedBonus;
class SharedCardPosition;
}  // namespace pellavo

namespace stage {
class Sprite;
}

namespace Engine {

class BonusEffectConfig;

// The names must be spelled as in the server's messages.
enum class BonusEffectType {
    unknown,
    bingoCredits,
    bonusSquares,
    coins,
    daubs,
    doublePayout,
    doubleXp,
    houses,
    instantBingo,
    joker,
    luckyNumbers,
    multiple,
    nitro,
    shuffle,
    minigameTokens,
    treasureIslandKeyFragments
};
BOOST_DESCRIBE_ENUM(BonusEffectType, unknown, bingoCredits, bonusSquares, coins, daubs, doublePayout, doubleXp, houses,
    instantBingo, joker, luckyNumbers, multiple, nitro, shuffle, minigameTokens, treasureIslandKeyFragments)

struct SquareBonusData {
    BonusEffectType Effect = BonusEffectType::unknown;
    int Amount = 0;
    std::string Id;
    std::string AssetName;
    std::string Hri;
    // The look of the bonus. The room's screen loads both objects and sets them here.
    std::shared_ptr<const BonusEffectConfig> BonusConfig;
    std::shared_ptr<const stage::Sprite> TokenSprite;

    // Whether this bonus is a token of a minigame, or a part of a key for the treasure island.
    bool IsToken() const {
        return Effect == BonusEffectType::minigameTokens || Effect == BonusEffectType::treasureIslandKeyFragments;
    }
};

struct SquareData {
    explicit SquareData(int number) : Number(number) {}

    // The square's own number. 0 for a free square.
    const int Number;
    bool IsDaub = false;
    bool IsFreeDaub = false;
    // The player's own mark on a number that hasn't been called. It isn't sent to the server.
    bool FakeDaub = false;
    bool IsInstantBingo = false;
    // Whether a layer with its own number covers the square. Once that number has been called, a tap removes the layer.
    bool IsLayeredNumber = false;
    int LayerNumber = 0;
    std::shared_ptr<SquareBonusData> Bonus;
    // Whether this daubed square holds one piece of a token, while other pieces of that token are still missing.
    bool HasTokenPiece = false;

    bool IsDaubOrFree() const { return IsDaub || IsFreeDaub; }
    // The number that the player sees, and can daub once it is called.
    int ShownNumber() const { return IsLayeredNumber ? LayerNumber : Number; }
    void SetDaub();
    // Does nothing while a layer covers the square.
    void SetFreeDaub();
    void SetInstanceBingo() { IsInstantBingo = true; }
    void SetLayer(int number);
    void RemoveLayer();
    void AddBonus(SquareBonusData bonus) { Bonus = std::make_shared<SquareBonusData>(std::move(bonus)); }
};

// A column and a row, counted from 1.
struct GridCell {
    int x = 0, y = 0;
    auto operator<=>(const GridCell&) const = default;
};

// A set of squares. Bit 7 is set if the square at position 7 is in it.
using SquareSet = std::uint64_t;
constexpr SquareSet SquareBit(int position) { return SquareSet{1} << (position & 63); }

class CardData final {
public:
    using Message = pellavo::PurchaseCardsResponse_Card;
    using BurstPoint = pellavo::PurchaseCardsResponse_Card_BurstPoint;
    using SquareMap = std::map<int, std::shared_ptr<SquareData>>;

    // Whether the numbers form a grid of at most 25 squares. Nothing else can be used as a card.
    static bool IsGrid(const Message& card);

    CardData(std::shared_ptr<const Message> card, int cardPosition);
    ~CardData();

    // The card as the server dealt it, with its pattern targets.
    const Message& Dealt() const { return *_dealt; }

    // The number of the card, counted from 1 in the order in which the cards were bought.
    const int CardPosition;
    const int Columns, Rows;
    // The number of lanterns that this card has won. Lanterns are the tokens of a race.
    int CardMinigameTokensGuaranteed = 0;

    // The squares by their current position.
    const SquareMap& ShuffledSquares() const { return _shuffledSquares; }
    // The squares by the position where they were dealt.
    const SquareMap& Squares() const { return _squares; }
    // Null if the card has no such position.
    std::shared_ptr<SquareData> FindSquare(int position) const;
    // The squares that are daubed or free.
    SquareSet DaubedSquares() const;

    // Convert between the current position of a square and the position where it was dealt. Return 0 if there is no
    // such square on the card.
    int OriginPosition(int position) const;
    int CurrentPosition(int dealtPosition) const;
    int CurrentPosition(const pellavo::SharedCardPosition& dealt) const;
    // The square's current position, or 0 if the square isn't on this card.
    int PositionOf(const SquareData& square) const;

    // Moves a column's squares down from where they were dealt. Squares that leave the card at the bottom return at the
    // top. Returns false if there is no such column, or if the shift is longer than the column.
    bool ShiftColumn(int column, int shift);
    // How many rows each column is shifted down, by the number of the column. Columns are counted from 1.
    const std::map<int, int>& Shifts() const { return _shifts; }

    void AddBonus(int position, BonusEffectType effect, int amount);
    void AddSharedBonus(BonusEffectType effect, int position, const pellavo::SharedBonus& bonus);

    const std::map<int, const BurstPoint*>& BurstPoints() const { return _burstPoints; }

    std::optional<int> CollectibleId() const;
    bool HasRoomCollectible() const { return CollectibleId().has_value(); }
    int StockingCard() const;
    bool HasStockingCard() const { return StockingCard() != 0; }
    const std::string& ChestHri() const;
    bool HasChest() const { return !ChestHri().empty(); }
    // The souvenirs in the card's prize package: amounts by collectible id. Set when the round starts.
    const std::map<int, std::int64_t>& StackingCollectibles() const { return _stackingCollectibles; }
    void AddStackingCollectible(int collectibleId, std::int64_t amount) {
        _stackingCollectibles[collectibleId] += amount;
    }

    bool IsSquareUpBorder(int position) const { return position % Rows == 1 % Rows; }
    bool IsSquareDownBorder(int position) const { return position % Rows == 0; }
    bool IsSquareLeftBorder(int position) const { return position <= Rows; }
    bool IsSquareRightBorder(int position) const { return position > Rows * (Columns - 1); }
    // Whether the card has this column and row, counted from 0 as in messages.
    bool HasCell(int x, int y) const { return x >= 0 && x < Columns && y >= 0 && y < Rows; }
    // Whether the cell is on the card.
    bool IsSquareGridBorder(GridCell cell) const {
        return cell.x >= 1 && cell.x <= Columns && cell.y >= 1 && cell.y <= Rows;
    }

private:
    void AddDealtBonuses();
    void AddLayers();
    void PlaceBurstPoints();
    // Logs an error and returns null if there is no such square.
    SquareData* FindSquareOrLog(int position, const char* what) const;

    const std::shared_ptr<const Message> _dealt;
    SquareMap _squares, _shuffledSquares;
    std::map<int, int> _shifts;
    std::map<int, const BurstPoint*> _burstPoints;
    std::map<int, std::int64_t> _stackingCollectibles;
};

namespace SquarePositionUtils {

GridCell ConvertToGrid(const CardData& card, int position);
int ConvertFromGrid(const CardData& card, GridCell cell);
// Column and row are counted from 0, as in messages.
int ConvertFromGrid(const CardData& card, int x, int y);
// `patternPos` counts the card's cells from 0, row after row.
int ConvertFromRowPos(const CardData& card, int patternPos);

}  // namespace SquarePositionUtils

}  // namespace Engine
