/*
 * Limits, remembers and changes the player's stake. The current stake lives in RoomFeature's data,
 * so room look-ups there see a change at once, while the last choice is kept in the preferences
 * under a key for each user.
 */
#include "game/round/shadow_tier_feature.h"

#include "framework/ui/sound_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/player/level_tier_feature.h"
#include "game/player/user_state_feature.h"
#include "game/round/room_feature.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Engine {

int ShadowTierFeature::GetCurrentTier() const { return GetFeature<RoomFeature>()->Data()->ShadowTier; }

// With a highest stake of 5, tier 4 can still go up and tier 5 can't.
bool ShadowTierFeature::CanIncreaseTier() const { return GetCurrentTier() <= PreMaxShadowTier(); }

int ShadowTierFeature::PreMaxShadowTier() const { return MaxShadowTier(GetFeature<RoomFeature>()->Data()->RoomId) - 1; }

// Returns the room's highest stake, or that of the player's level tier if it is lower.
int ShadowTierFeature::MaxShadowTier(int roomId) const {
    const GameContentRoom* const room = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(roomId);
    // An unknown room allows just the lowest stake.
    if (!room) return 1;
    const LevelTierModel* const levelTier = GetFeature<LevelTierFeature>()->TryGetCurrentLevelTier();
    return levelTier ? std::min(room->MaxShadowTier, levelTier->Id) : room->MaxShadowTier;
}

int ShadowTierFeature::GetLastShadowTier(int roomId) const {
    // A saved 5 becomes 3 if the highest stake is 3. The result is at least 1.
    return std::max(1, std::min(stage::Get<stage::Preferences>().GetInt(LastTierKey(), 1), MaxShadowTier(roomId)));
}

void ShadowTierFeature::SetLastShadowTier(int lastTier) {
    stage::Get<stage::Preferences>().SetInt(LastTierKey(), lastTier);
}

std::string ShadowTierFeature::LastTierKey() const { return GetFeature<UserStateFeature>()->OwnKey("LastShadowTier"); }

// The sound is chosen before the change: going up from 2 plays "sfx_dp_up_2". Limits aren't
// applied here.
void ShadowTierFeature::ChangeTier(int by, const std::string& sound) {
    const auto room = GetFeature<RoomFeature>()->Data();
    GetSoundService()->LoadAndPlaySound(sound + std::to_string(room->ShadowTier));
    room->ShadowTier += by;
    OnTierChanged.Raise(by > 0);
}

}  // namespace Engine
