/*
 * Connects the double achievements held by TimedBoosterFeature with their popup and with rooms. A
 * deposited booster requests the popup by itself, and other code can request it again through
 * ShowPopup. No booster is stored here, so each lookup reads the current ones.
 */
#include "game/happy_hours/double_achievement_feature.h"

#include "framework/ui/popups/popup_service.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/collections/collection_feature.h"
#include "game/happy_hours/double_achievement_popup.h"
#include "game/session/state_ids.h"

namespace Engine {

void DoubleAchievementFeature::Initialize() {
    Keep(TBDoubleAchievement().OnDeposited.Subscribe(
        [this](const TBDoubleAchievement::Ptr& booster) { ShowPopup(booster->Variant); }));
}

void DoubleAchievementFeature::ShowPopup(const std::string& achievementId) const {
    const auto popup = Create<DoubleAchievementPopupController>();
    popup->Init(achievementId);
    GetPopupService()->Show(popup, {.AllowedStates = {StateId::Lobby}, .WaitsWhileBusy = true});
}

TBDoubleAchievement& DoubleAchievementFeature::TBDoubleAchievement() const {
    return GetFeature<TimedBoosterFeature>()->DoubleAchievements();
}

// Goes from the room to its collection, from the collection's current tier to an achievement id,
// and from there to the booster. Returns null as soon as a step finds nothing.
TBDoubleAchievement::Ptr DoubleAchievementFeature::TryGetRoomBooster(int roomId) const {
    const GameContentRoom* const room = GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(roomId);
    const auto collections = GetFeature<CollectionFeature>();
    const GameContentCollection* const collection = room ? collections->TryGetCollection(room->CollectionId) : nullptr;
    if (!collection) return nullptr;
    const std::string tier = std::to_string(collections->GetCollectionTier(*collection));
    // The keys are tiers as decimal text: tier 2 is looked up as "2".
    const std::string* const achievement = collection->RollingGroupsCompletionAchievementIds.Find(tier);
    return achievement ? TBDoubleAchievement().TryGetBooster(*achievement) : nullptr;
}

}  // namespace Engine
