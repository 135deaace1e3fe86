#include "game/loyalty/loyalty_feature.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "game/catalogue/game_content_feature.h"

namespace Engine {

void LoyaltyFeature::Initialize() {
    Keep(GetFeature<GameContentFeature>()->OnGameContentLoaded.Subscribe(
        [this](const pellavo::GameContent& content) { OnGameContentLoaded(content); }));
}

void LoyaltyFeature::OnGameContentLoaded(const pellavo::GameContent& content) {
    if (content.loyaltyprogram().tiers().empty()) return;
    _tiers.clear();
    for (const auto& tier : content.loyaltyprogram().tiers())
        _tiers.push_back({.Name = tier.displayname(), .PointsMin = tier.lsp(), .Tier = &tier});
    std::ranges::stable_sort(_tiers, {}, &LoyaltyTierData::PointsMin);
    for (std::size_t level = 0; level < _tiers.size(); ++level) _tiers[level].Level = static_cast<int>(level);
}

const LoyaltyTierData& LoyaltyFeature::GetStatusDataByPoints(int points) const {
    const auto above = std::ranges::upper_bound(_tiers, points, {}, &LoyaltyTierData::PointsMin);
    return above == _tiers.begin() ? _tiers.front() : *std::prev(above);
}

const LoyaltyTierData& LoyaltyFeature::GetNextStatusDataFrom(const LoyaltyTierData& target) const {
    return _tiers[std::min(static_cast<std::size_t>(target.Level) + 1, _tiers.size() - 1)];
}

bool LoyaltyFeature::PremiumSupport() const {
    const auto* const tier = CurrentStatusData().Tier;
    return tier && tier->displaycontext().premiumsupport();
}

}  // namespace Engine
