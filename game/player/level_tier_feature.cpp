#include "game/player/level_tier_feature.h"

#include "content/gcMain.pb.h"
#include "game/catalogue/game_content_feature.h"
#include "game/player/user_level_feature.h"

namespace Engine {

LevelTierModel::LevelTierModel(const pellavo::LevelTier& row)
    : Id(row.id()),
      MinLevel(row.minlevel()),
      TextureName(row.texture()),
      Name(row.name()),
      DisplayContext{
          .ShopCurrencyBonusAmountPct = row.displaycontext().shopcurrencybonusamountpct(),
          .DailySpinBonusAmountPct = row.displaycontext().dailyspinbonusamountpct(),
          .DailyBingoCreditsBonusAmount = row.displaycontext().dailybingocreditsbonusamount(),
          .DailyCoinsBonusAmount = row.displaycontext().dailycoinsbonusamount(),
          .GiftReceiveLimitBonusAmount = row.displaycontext().giftreceivelimitbonusamount(),
          .GiftSendLimitBonusAmount = row.displaycontext().giftsendlimitbonusamount(),
          .ShadowTierUnlocked = row.displaycontext().maxshadowtier(),
      } {}

void LevelTierFeature::Init(const ResultCallback& onComplete) {
    _levelTiers.Clear();
    for (const auto& row : GetFeature<GameContentFeature>()->GameContent().leveltiers())
        _levelTiers[row.id()] = LevelTierModel(row);
    const LevelTierModel* const current = TryGetCurrentLevelTier();
    _currentTierId = current ? current->Id : 0;
    if (onComplete) onComplete({});
}

const LevelTierModel* LevelTierFeature::TryGetLevelTier(int userLevel) const {
    const LevelTierModel* reached = nullptr;
    for (const auto& [id, tier] : _levelTiers) {
        if (tier.MinLevel > userLevel) break;
        reached = &tier;
    }
    return reached ? reached : TryGetTierModelByTierId(0);
}

const LevelTierModel* LevelTierFeature::TryGetCurrentLevelTier() const {
    return TryGetLevelTier(GetFeature<UserLevelFeature>()->Userlevel());
}

const LevelTierModel* LevelTierFeature::TryGetNextLevelTier() const {
    const LevelTierModel* const current = TryGetCurrentLevelTier();
    return current ? TryGetTierModelByTierId(current->Id + 1) : nullptr;
}

}  // namespace Engine
