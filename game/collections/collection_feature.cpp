#include "game/collections/collection_feature.h"

#include "framework/core/socket_service.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_service.h"
#include "game/boosters/double_achievement_feature.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/collections/achievement_feature.h"
#include "game/collections/collectible_item_feature.h"
#include "game/collections/collection_popups.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/round/room_feature.h"
#include "game/session/marketing_analytics.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataCollectionComplete.pb.h"

namespace Engine {

namespace {

// Achievements that advertisers know by name.
constexpr int NiagaraFalls = 1101, MountRushmore = 1201;

}  // namespace

void CollectionFeature::Initialize() {
    Keep(GetSocketService()->Register<pellavo::CollectionComplete>(
        [this](const auto& push) { OnCollectionComplete(push.Data()); }));
    Keep(GetService<ClientFSM>()->OnStateChange.Subscribe([this](FSMState&) { Celebrate(); }));
    Keep(GetFeature<RoomFeature>()->OnRoomStateChanged.Subscribe([this](RoomSubState) { Celebrate(); }));
}

const GameContentCollection* CollectionFeature::TryGetCollection(int collectionId) const {
    return GetFeature<GameContentFeature>()->GetGameContentModel().CollectionsById.Find(collectionId);
}

const GameContentCollection* CollectionFeature::TryGetCollection(const std::string& achievementId) const {
    for (const GameContentCollection* collection : GetFeature<GameContentFeature>()->GetGameContentModel().Collections)
        for (const auto& [tier, achievement] : collection->RollingGroupsCompletionAchievementIds)
            if (achievement == achievementId) return collection;
    return nullptr;
}

int CollectionFeature::GetCollectionTier(const GameContentCollection& collection) const {
    return GetFeature<CollectibleItemFeature>()->GetCurrentTier(collection).Tier;
}

int CollectionFeature::GetCollectionTier(const std::string& achievementId) const {
    if (const GameContentCollection* const collection = TryGetCollection(achievementId))
        for (const auto& [tier, achievement] : collection->RollingGroupsCompletionAchievementIds)
            if (achievement == achievementId) return std::atoi(tier.c_str());
    return -1;
}

bool CollectionFeature::CanShowCollectionPopup() const {
    const auto state = static_cast<StateId>(GetService<ClientFSM>()->CurrentState()->StateId());
    const bool isPlaying = GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game;
    return state != StateId::EndGame && !(state == StateId::Room && isPlaying);
}

void CollectionFeature::ShowCollectionPopup(int collectionId, const GameContentContinent&,
                                            const std::vector<const GameContentRoom*>&, int tier) {
    const GameContentCollection* const collection = TryGetCollection(collectionId);
    if (!collection) return;
    const auto popup = Create<CollectionPopupController>(*collection);
    popup->InitCollection(tier < 0 ? GetCollectionTier(*collection) : tier);
    GetPopupService()->Show(popup);
}

void CollectionFeature::SendMilestones(int achievementId) const {
    const auto marketing = GetService<IMarketingAnalyticsService>();
    marketing->SendEvent(MarketingAnalyticsEvent::after_finishing_collection,
                         {{"ach_id", std::to_string(achievementId)}});
    if (achievementId == NiagaraFalls) marketing->SendEvent(MarketingAnalyticsEvent::niagara_falls_complete);
    if (achievementId == MountRushmore) marketing->SendEvent(MarketingAnalyticsEvent::mount_rushmore_complete);
}

void CollectionFeature::ShowWon(const GameContentCollection& collection, const CollectibleDictionary& won) {
    const auto popup = Create<CollectionPopupController>(collection);
    popup->InitCollection(GetCollectionTier(collection), won, GetFeature<CollectibleItemFeature>()->UserCollectibles());
    GetPopupService()->Show(popup, {.AllowedStates = {StateId::EndGame}});
}

bool CollectionFeature::CanTradeUp(const GameContentCollectible& collectible) const {
    const auto collectibles = GetFeature<CollectibleItemFeature>();
    const auto* const collection = collectibles->TryGetCollectibleCollection(collectible.Id);
    const auto* const tier = collection ? collection->Collectibles.Find(collectible.RollingGroupId) : nullptr;
    return tier && tier->back()->Id != collectible.Id &&
           collectibles->UserCollectibles()[collectible.Id] > collection->CollectiblesTradeupRatio;
}

bool CollectionFeature::CanTradeAny(const GameContentCollection& collection) const {
    const CollectionTier current = GetFeature<CollectibleItemFeature>()->GetCurrentTier(collection);
    const auto* const tier = collection.Collectibles.Find(current.Tier);
    return tier && !current.Completed() &&
           std::ranges::any_of(*tier, [this](const auto* collectible) { return CanTradeUp(*collectible); });
}

// The player has it at once, and sees it as soon as he has time.
void CollectionFeature::OnCollectionComplete(const pellavo::CollectionComplete& push) {
    const std::string achievement = std::to_string(push.achievementid());
    pellavo::Items won = push.items();
    AddEntry(won, ItemType::Achievement, 1, achievement);
    GetService<InventoryBingoService>()->Deposit(won);
    // The server has counted it twice, and used a charge.
    if (const auto booster = GetFeature<DoubleAchievementFeature>()->TBDoubleAchievement().TryGetBooster(achievement))
        booster->Consume();
    SendMilestones(push.achievementid());
    _completed.push_back(std::make_shared<const pellavo::CollectionComplete>(push));
    Celebrate();
}

void CollectionFeature::Celebrate() {
    if (!CanShowCollectionPopup()) return;
    for (const auto& completed : std::exchange(_completed, {})) {
        const auto popup = GetControllerFactory()->Create<CollectionCompletePopupController>(completed->items());
        popup->InitAchievement(std::to_string(completed->achievementid()),
                               WhileAlive([this, completed] { _completed.push_back(completed); }));
        GetPopupService()->Show(popup, {.AllowedStates = {StateId::Lobby, StateId::Saga, StateId::Room}});
    }
}

}  // namespace Engine
