/*
 * Keeps the table of tiers and the id of the player's current one. Init fills both from the
 * catalogue and the player's level; later a server push changes the id and raises
 * OnLevelTierChanged, to which the feature itself subscribes to show the popup. The tiers above
 * and below are found by adding 1 to an id or subtracting 1, so neighbouring tiers need
 * consecutive ids.
 */
#include "game/player/level_tier_feature.h"

#include "content/gcMain.pb.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/player/level_tier_popup.h"
#include "game/player/user_level_feature.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"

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

void LevelTierFeature::Initialize() {
    Keep(GetSocketService()->Register<pellavo::PlayerStateChange>(
        [this](const auto& push) { OnPlayerStateChange(push); }));
    Keep(OnLevelTierChanged.Subscribe(
        [this](const LevelTierModel& reached, const LevelTierModel* previous) { ShowPopup(reached, previous); }));
}

void LevelTierFeature::OnPlayerStateChange(const ApiResponse<pellavo::PlayerStateChange>& push) {
    if (push.Failed()) return Debugger::LogError("[Feature][LevelTier] PlayerStateChange response error");
    // The server also sends this push for new gift limits and guides, without a tier.
    if (push.Data().leveltier() == 0) return;
    // Stored before the event is raised, so that listeners calling CurrentTierId() see the new
    // tier. An id that the table lacks is stored too, but raises no event.
    _currentTierId = push.Data().leveltier();
    if (const LevelTierModel* const reached = TryGetTierModelByTierId(_currentTierId))
        OnLevelTierChanged.Raise(*reached, TryGetTierModelByTierId(_currentTierId - 1));
}

void LevelTierFeature::ShowCurrentTier() const {
    const LevelTierModel* const current = TryGetTierModelByTierId(_currentTierId);
    // Id 0 means that the tier isn't known, yet the table may have a row with that id, so a
    // successful lookup alone is not enough.
    if (_currentTierId != 0 && current) ShowPopup(*current, TryGetTierModelByTierId(_currentTierId - 1));
}

void LevelTierFeature::ShowPopup(const LevelTierModel& reached, const LevelTierModel* previous) const {
    // LevelTierChange holds copies of both tiers. The popup may have to wait for the lobby, and
    // Init could clear the table in the meantime.
    GetPopupService()->Show(Create<LevelTierUpPopupController>(LevelTierChange{
                                .Reached = reached, .Previous = previous ? std::optional(*previous) : std::nullopt}),
        {.AllowedStates = {StateId::Lobby}, .WaitsWhileBusy = true, .CloseReaction = PopupCloseReaction::None});
}

void LevelTierFeature::Init(const ResultCallback& onComplete) {
    _levelTiers.Clear();
    for (const auto& row : GetFeature<GameContentFeature>()->GameContent().leveltiers())
        _levelTiers[row.id()] = LevelTierModel(row);
    // Needs the filled table. The id is set without raising the event, so loading the tiers shows
    // no popup.
    const LevelTierModel* const current = TryGetCurrentLevelTier();
    _currentTierId = current ? current->Id : 0;
    if (onComplete) onComplete({});
}

// Stopping at the first tier above the level requires the map to yield tiers by rising MinLevel.
// With tiers starting at levels 1, 10 and 25, level 12 passes the first two, stops at the third
// and returns the second. A level below all of them gets the tier with id 0, or null if there is
// none.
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

// Starts from the player's level rather than from _currentTierId, which changes only with Init or
// a push. Null at the highest tier.
const LevelTierModel* LevelTierFeature::TryGetNextLevelTier() const {
    const LevelTierModel* const current = TryGetCurrentLevelTier();
    return current ? TryGetTierModelByTierId(current->Id + 1) : nullptr;
}

}  // namespace Engine
