#include "game/race/room_race_feature.h"

#include "game/player/user_level_feature.h"
#include "game/race/card_minigame_assets.h"
#include "game/race/card_minigame_feature.h"
#include "game/race/card_minigame_model.h"
#include "game/round/card_purchase_feature.h"
#include "game/round/room_feature.h"
#include "game/round/room_tables.h"

namespace Engine {

void RoomRaceFeature::Initialize() {
    Keep(GetFeature<CardMinigameFeature>()->OnCardMinigamesUpdated.Subscribe([this] { FollowRace(); }));
    Keep(GetFeature<RoomFeature>()->OnJoinRoomCompleted.Subscribe(
        [this](const RoomData&) { _race = std::make_shared<Race>(); }));
    Keep(GetFeature<CardPurchaseFeature>()->OnCardsPurchaseCompleted.Subscribe(
        [this](const auto&, const RoomData* room) {
            if (room) UpdateLanternsPerCard(room->SelectedCardsNumber);
        }));
}

std::shared_ptr<const CardMinigameGameConfigModel> RoomRaceFeature::TryGetCardMinigameGameConfig(
    int cardsNumber) const {
    const auto active = GetFeature<CardMinigameFeature>()->TryGetActiveCardMinigame();
    if (!active || GetFeature<UserLevelFeature>()->Userlevel() < active->Config->UnlockLevel) return nullptr;
    const RoomData& room = *GetFeature<RoomFeature>()->Data();
    const auto* const row = FindTier(room.ServerRoomData->cardminigames(), room.ShadowTier);
    const auto* const entry = row ? FindCards(*row, cardsNumber) : nullptr;
    if (entry)
        for (const auto& value : entry->value())
            if (value.cardminigameid() == active->Config->Id)
                return std::make_shared<CardMinigameGameConfigModel>(
                    CardMinigameGameConfigModel{active, value.tokenspercard(), value.tokenattritionperball()});
    return nullptr;
}

// Updates how many lanterns each card can win, since this may depend on the number of cards. If another race has
// started in the meantime, the cards keep the race for which they were bought.
void RoomRaceFeature::UpdateLanternsPerCard(int cardsNumber) {
    const auto lanterns = TryGetCardMinigameGameConfig(cardsNumber);
    auto& known = _race->Config;
    const bool isAnother = lanterns && known && lanterns->CardMinigame->Config->Id != known->CardMinigame->Config->Id;
    if (known && !isAnother) known = lanterns;
}

// Loads the new race while the player is choosing cards.
void RoomRaceFeature::FollowRace() {
    const auto room = GetFeature<RoomFeature>();
    if (!room->IsActiveRoom() || room->CurrentRoomSubState() != RoomSubState::PurchaseCards ||
        GetFeature<CardPurchaseFeature>()->IsPurchasingCards())
        return;
    TryLoadCardMinigameGameAssets(WhileAlive([this](const Result<>&) { OnRaceChanged.Raise(); }));
}

// Finds the room's race and loads its images. The player hasn't bought any cards yet, so this assumes the usual number,
// four.
void RoomRaceFeature::TryLoadCardMinigameGameAssets(ResultCallback onComplete) {
    // Replace the previous race: it may be over.
    _race = std::make_shared<Race>(Race{TryGetCardMinigameGameConfig(4), nullptr});
    if (!_race->Config) return onComplete({});
    GetFeature<CardMinigameFeature>()->LoadCardMinigameGameAssets(
        [race = _race, onComplete = std::move(onComplete)](const Result<Engine::CardMinigameGameAssets>& assets) {
            if (assets.Success()) race->Assets = assets.SharedData();
            onComplete({});
        });
}

}  // namespace Engine
