// A winning pattern: the squares that must be daubed for a bingo. Each kind of pattern has its own class.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

#include "framework/engine.h"
#include "stage/core/enum.h"

namespace pellavo {
class GameContent;
}

namespace Engine {

class BoardData;
class CardData;

enum class PatternType { None, Static, Random, Path, Compound };
BOOST_DESCRIBE_ENUM(PatternType, None, Static, Random, Path, Compound)

struct PatternResult {
    // Positions of the pattern's squares.
    std::vector<int> Positions;
    // Whether a card that completes this pattern is disqualified instead of winning.
    bool Disqualify = false;
    int Priority = 1;
};

// The patterns that are complete on a card.
struct PatternsGroupResult {
    bool Successful = false;
    std::vector<PatternResult> PatternResults;

    bool HasDisqualifying() const;
    void Add(PatternResult result);
};

class BasePattern {
public:
    virtual ~BasePattern() = default;

    // Runs once for each purchase of cards, before any card is checked.
    virtual void CreateData(const BoardData& board, const pellavo::GameContent& content) = 0;
    virtual PatternsGroupResult Check(const CardData& card) = 0;

    struct Hint {
        int CardPosition = -1;
        int SquarePosition = -1;
    };
    // The square that brings a card closest to a bingo, or nullopt. Skips cards for which `isOpen` returns false.
    virtual std::optional<Hint> ClosestDaub(const BoardData&, const std::function<bool(int card)>& /*isOpen*/) const {
        return std::nullopt;
    }
};

}  // namespace Engine
