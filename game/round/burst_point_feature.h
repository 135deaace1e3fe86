// Daubs near a burst point charge it until it releases its bonuses. The server does the counting. This class only tells
// which squares are burst points, and which daubs charge one and therefore have to be sent immediately.
#pragma once

#include <string>

#include "framework/core/base_feature.h"

namespace Engine {

class CardData;

class BurstPointFeature final : public BaseFeature {
public:
    bool IsSquareBurstPoint(const CardData& card, int squarePosition) const;
    bool SquareAffectAnyBp(const CardData& card, int squarePosition) const;

    // Returns the distance in squares. With the method "square", it is the number of columns or rows, whichever is
    // larger; with "circle", the straight line. With any other method, the burst point is out of reach.
    static float GetDistance(
        const CardData& card, int squarePosition, int burstPointPosition, const std::string& method);
    // Returns what a daub at this distance adds to the charge.
    static float GetValue(float valuePerDaub, float distance, float valueRangeFalloff);
};

}  // namespace Engine
