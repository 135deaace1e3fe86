/*
 * Turns the event for a reached level into popups: first one for the level itself, then one for
 * each room that the climb has opened. The event supplies only the earlier level. Both methods
 * read the new one from UserLevelFeature, which must therefore be up to date before it raises the
 * event.
 */
#include "game/round_end/new_level_feature.h"

#include "framework/ui/popups/popup_service.h"
#include "game/boosters/booster_origins.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/player/user_level_feature.h"
#include "game/round_end/room_unlocked_popup.h"
#include "game/round_end/user_level_up_popup.h"
#include "protocol/cmdDataGameSummary.pb.h"

namespace Engine {

void NewLevelFeature::Initialize() {
    Keep(GetFeature<UserLevelFeature>()->OnLevelReached.Subscribe(
        [this](int previous, const pellavo::GameSummaryResponse& summary) {
            AnnounceLevel(previous, summary);
            AnnounceRooms(previous);
        }));
}

void NewLevelFeature::AnnounceLevel(int previous, const pellavo::GameSummaryResponse& summary) const {
    const auto levels = GetFeature<UserLevelFeature>();
    // LspGained is the difference between two totals in the summary: 120 before and 150 after give
    // 30. EndsFreeDaubAlert is true only if the alert was free at the previous level and no longer
    // is at the new one.
    const UserLevelPopupData data{
        .Level = levels->Userlevel(),
        // The player may reach several levels in one round: include the prizes of each.
        .Rewards = levels->PrizesOfLevels(previous, levels->Userlevel()),
        .LspGained = summary.loyalty().newlsp() - summary.loyalty().previouslsp(),
        .CurrentLoyaltyLevel = GetFeature<LoyaltyFeature>()->CurrentStatusData().Level,
        .EndsFreeDaubAlert = TBDaubAlert::IsFreeAt(previous) && !TBDaubAlert::IsFreeAt(levels->Userlevel()),
    };
    GetPopupService()->Show(
        Create<UserLevelUpPopupController>(data), {.WaitsWhileBusy = true, .CloseReaction = PopupCloseReaction::None});
}

void NewLevelFeature::AnnounceRooms(int previous) const {
    const int level = GetFeature<UserLevelFeature>()->Userlevel();
    const auto lobby = GetFeature<LobbyRoomFeature>();
    for (const auto& [id, room] : GetFeature<GameContentFeature>()->GetGameContentModel().Rooms) {
        // The previous level is excluded and the new one included: a climb from 4 to 7 can
        // announce rooms that unlock at 5, 6 or 7, but not at 4.
        if (room->UnlockLevelId <= previous || room->UnlockLevelId > level || !room->ShowUnlockPopup) continue;
        // Skip rooms that are still locked: some need a set of souvenirs as well.
        if (room->IsSagaRoom || !lobby->IsRoomShowable(*room) || lobby->IsRoomLocked(id)) continue;
        GetPopupService()->Show(Create<RoomUnlockedPopupController>(*room), {.WaitsWhileBusy = true});
    }
}

}  // namespace Engine
