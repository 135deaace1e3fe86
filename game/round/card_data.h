// A bingo card of the round, with its squares.
//
// A position names a place on the card, whatever shows there now: 1 is the top of the first column, and they run down
// column after column. Messages name squares by where they were dealt. CurrentPosition and OriginPosition lead from one
// to the other; nobody else needs to know that columns can be shifted.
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

// Spelled as the server spells them.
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
    // Kept here by the screen, once they are loaded.
    std::shared_ptr<const BonusEffectConfig> BonusConfig;
    std::shared_ptr<const stage::Sprite> TokenSprite;

    // That a minigame counts.
    bool IsToken() const {
        return Effect == BonusEffectType::minigameTokens || Effect == BonusEffectType::treasureIslandKeyFragments;
    }
};

struct SquareData {
    explicit SquareData(int number) : Number(number) {}

    // 0 for a free square.
    const int Number;
    bool IsDaub = false;
    bool IsFreeDaub = false;
    // The player's own mark on a number that was not called. Nobody else hears of it.
    bool FakeDaub = false;
    bool IsInstantBingo = false;
    // A layer with a number of its own covers the square until that is called.
    bool IsLayeredNumber = false;
    int LayerNumber = 0;
    std::shared_ptr<SquareBonusData> Bonus;
    // It was daubed, and waits for the pieces that belong to it.
    bool HasTokenPiece = false;

    bool IsDaubOrFree() const { return IsDaub || IsFreeDaub; }
    // That can be read there, and is waited for.
    int ShownNumber() const { return IsLayeredNumber ? LayerNumber : Number; }
    void SetDaub();
    // Not below a layer.
    void SetFreeDaub();
    void SetInstanceBingo() { IsInstantBingo = true; }
    void SetLayer(int number);
    void RemoveLayer();
    void AddBonus(SquareBonusData bonus) { Bonus = std::make_shared<SquareBonusData>(std::move(bonus)); }
};

// Column and row, from 1.
struct GridCell {
    int x = 0, y = 0;
    auto operator<=>(const GridCell&) const = default;
};

// Some squares of a card: bit 7 stands for position 7.
using SquareSet = std::uint64_t;
constexpr SquareSet SquareBit(int position) { return SquareSet{1} << (position & 63); }

class CardData final {
public:
    using Message = pellavo::PurchaseCardsResponse_Card;
    using BurstPoint = pellavo::PurchaseCardsResponse_Card_BurstPoint;
    using SquareMap = std::map<int, std::shared_ptr<SquareData>>;

    // Whether the numbers fill a grid of at most 25 squares. Nothing else makes a card.
    static bool IsGrid(const Message& card);

    CardData(std::shared_ptr<const Message> card, int cardPosition);
    ~CardData();

    // As the server dealt it, with its pattern targets.
    const Message& Dealt() const { return *_dealt; }

    // From 1, in the order in which the cards were bought.
    const int CardPosition;
    const int Columns, Rows;
    // Won by this card, in minigames that count by cards.
    int CardMinigameTokensGuaranteed = 0;

    // By position, as the card shows them now.
    const SquareMap& ShuffledSquares() const { return _shuffledSquares; }
    // The same squares where they were dealt.
    const SquareMap& Squares() const { return _squares; }
    // Nothing when the card has no such position.
    std::shared_ptr<SquareData> FindSquare(int position) const;
    // What is daubed or free.
    SquareSet Covered() const;

    // All give 0 for what is no square of the card.
    int OriginPosition(int position) const;
    int CurrentPosition(int dealtPosition) const;
    int CurrentPosition(const pellavo::SharedCardPosition& dealt) const;
    // Where the square shows now.
    int PositionOf(const SquareData& square) const;

    // Moves the squares of a column down from where they were dealt. False when there is no such column or row.
    bool ShiftColumn(int column, int shift);
    // By column, from 1.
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
    // What landed on the card while the round began, by collectible.
    const std::map<int, std::int64_t>& StackingCollectibles() const { return _stackingCollectibles; }
    void AddStackingCollectible(int collectibleId, std::int64_t amount) {
        _stackingCollectibles[collectibleId] += amount;
    }

    bool IsSquareUpBorder(int position) const { return position % Rows == 1 % Rows; }
    bool IsSquareDownBorder(int position) const { return position % Rows == 0; }
    bool IsSquareLeftBorder(int position) const { return position <= Rows; }
    bool IsSquareRightBorder(int position) const { return position > Rows * (Columns - 1); }
    // Counted from 0, as messages do.
    bool IsPlace(int x, int y) const { return x >= 0 && x < Columns && y >= 0 && y < Rows; }
    bool IsSquareGridBorder(GridCell cell) const {
        return cell.x >= 1 && cell.x <= Columns && cell.y >= 1 && cell.y <= Rows;
    }

private:
    void AddDealtBonuses();
    void AddLayers();
    void PlaceBurstPoints();
    // Logs when there is none.
    SquareData* NamedSquare(int position, const char* what) const;

    const std::shared_ptr<const Message> _dealt;
    SquareMap _squares, _shuffledSquares;
    std::map<int, int> _shifts;
    std::map<int, const BurstPoint*> _burstPoints;
    std::map<int, std::int64_t> _stackingCollectibles;
};

namespace SquarePositionUtils {

GridCell ConvertToGrid(const CardData& card, int position);
int ConvertFromGrid(const CardData& card, GridCell cell);
// Counted from 0, as messages do.
int ConvertFromGrid(const CardData& card, int x, int y);
// Of a cell counted from 0, row after row.
int ConvertFromRowPos(const CardData& card, int patternPos);

}  // namespace SquarePositionUtils

}  // namespace Engine
