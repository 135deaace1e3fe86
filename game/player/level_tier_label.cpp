#include "game/player/level_tier_label.h"

#include "game/player/level_tier_feature.h"

namespace Engine {

namespace {

// A plain number beside the level reads like a second one.
std::string RomanNumeral(int number) {
    constexpr std::pair<int, const char*> Signs[] = {{10, "X"}, {9, "IX"}, {5, "V"}, {4, "IV"}, {1, "I"}};
    std::string numeral;
    for (const auto& [value, sign] : Signs)
        for (; number >= value; number -= value) numeral += sign;
    return numeral;
}

}  // namespace

void LevelTierController::OnViewLoaded() {
    const auto tiers = GetFeature<LevelTierFeature>();
    const auto show = [this](const LevelTierModel& tier) { View()->SetLevelTier(RomanNumeral(tier.Id)); };
    if (const LevelTierModel* const current = tiers->TryGetTierModelByTierId(tiers->CurrentTierId())) show(*current);
    Keep(
        tiers->OnLevelTierChanged.Subscribe([show](const LevelTierModel& tier, const LevelTierModel*) { show(tier); }));
}

REGISTER_SCREEN(LevelTier, LevelTierController);

}  // namespace Engine
