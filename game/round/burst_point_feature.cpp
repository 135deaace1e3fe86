/*
 * Finds out whether a daub on a square would add charge to at least one burst point of the card,
 * by turning the distance to each point into a value that shrinks with distance.
 */
#include "game/round/burst_point_feature.h"

#include <cmath>

#include "game/round/card_data.h"
#include "protocol/cmdDataPurchaseCards.pb.h"

namespace Engine {

namespace {

constexpr float OutOfReach = 2147483648.0f;

}  // namespace

bool BurstPointFeature::IsSquareBurstPoint(const CardData& card, int squarePosition) const {
    return card.BurstPoints().contains(squarePosition);
}

bool BurstPointFeature::SquareAffectAnyBp(const CardData& card, int squarePosition) const {
    for (const auto& [position, point] : card.BurstPoints()) {
        const float distance = GetDistance(card, squarePosition, position, point->rangefalloffmethod());
        if (GetValue(point->valueperdaub(), distance, point->valuerangefalloff()) > 0) return true;
    }
    return false;
}

float BurstPointFeature::GetDistance(
    const CardData& card, int squarePosition, int burstPointPosition, const std::string& method) {
    const GridCell a = SquarePositionUtils::ConvertToGrid(card, squarePosition);
    const GridCell b = SquarePositionUtils::ConvertToGrid(card, burstPointPosition);
    const int x = std::abs(a.x - b.x), y = std::abs(a.y - b.y);
    if (method == "square") return static_cast<float>(std::max(x, y));
    if (method == "circle") return std::sqrt(static_cast<float>(x * x + y * y));
    return OutOfReach;
}

// Distance 1 earns the full value, and each further square takes off the falloff. With 5 per daub
// and a falloff of 2, distance 3 gives 5 - 2 * 2 = 1. Distance 4 would give -1, which is raised to
// 0, so a far daub can't reduce the charge.
float BurstPointFeature::GetValue(float valuePerDaub, float distance, float valueRangeFalloff) {
    return std::max(0.0f, valuePerDaub - (distance - 1) * valueRangeFalloff);
}

}  // namespace Engine
