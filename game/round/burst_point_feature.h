// Daubs near a burst point charge it, until it releases its bonuses. The server counts; here it is only decided which
// squares are burst points, and which daubs have to be told at once because they charge one.
#pragma once

#include <string>

#include "framework/core/base_feature.h"

namespace Engine {

class CardData;

class BurstPointFeature final : public BaseFeature {
public:
    bool IsSquareBurstPoint(const CardData& card, int squarePosition) const;
    bool SquareAffectAnyBp(const CardData& card, int squarePosition) const;

    // In squares. "square" counts the longer side, "circle" the straight line, and all else is out of reach.
    static float GetDistance(
        const CardData& card, int squarePosition, int burstPointPosition, const std::string& method);
    // What a daub at that distance adds.
    static float GetValue(float valuePerDaub, float distance, float valueRangeFalloff);
};

}  // namespace Engine
