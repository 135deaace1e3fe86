// The season pass. So far no season has begun.
#pragma once

#include <optional>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace pellavo {
class ItemCurrency;
}

namespace Engine {

struct HighwayPassSeason {
    std::string PassId;
    bool IsPurchased = false;
    bool IsPremiumPurchased = false;
};

class HighwayPassFeature final : public BaseFeature {
public:
    // Nothing between seasons.
    HighwayPassSeason* CurrentSeason() { return _currentSeason ? &*_currentSeason : nullptr; }
    void OnDepositedHighwayPassPoints(const pellavo::ItemCurrency&) {}

    // For tests: a season of their own.
    void Install(HighwayPassSeason season) { _currentSeason = std::move(season); }

private:
    std::optional<HighwayPassSeason> _currentSeason;
};

}  // namespace Engine
