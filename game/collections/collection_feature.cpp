/*
 * Answers questions about collections from the game content model, opens the popups that show
 * them, and looks after the prizes for completed sets. A push from the server goes to
 * OnCollectionComplete, which turns the prize into a pending reward and appends the set to
 * `_completed`. The set stays there until some screen takes it with TakeStoredCollectionComplete.
 * ShowStoredCollectionCompletes makes a popup for each stored set of a known collection that has
 * none yet. It runs after each push and again whenever the game state, the room's sub-state or the
 * open popups change, because it does nothing while CanShowCompleteCollectionPopup is false.
 */
#include "game/collections/collection_feature.h"

#include "framework/core/socket_service.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_service.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/room.h"
#include "game/collections/collection_data.h"
#include "game/collections/collection_popup.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/pending_reward.h"
#include "game/lobby/lobby_room_configuration.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "game/session/marketing_analytics.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataCollectionComplete.pb.h"

namespace Engine {

namespace {

// Achievements that have marketing events of their own.
constexpr int NiagaraFalls = 1101, MountRushmore = 1201;

constexpr int FirstRoom = 1;

}  // namespace

// Returns an empty message and leaves `items` as it was if there are no chests. Otherwise the
// contents are swapped, not copied, so a caller that grants `items` afterwards doesn't pay the
// chests twice.
pellavo::Items TakeChests(pellavo::Items& items) {
    pellavo::Items chests;
    // Ask with the read-only accessors first: the mutable_ ones would create the container and the
    // artifacts in a prize that has neither.
    if (items.container().artifacts().has_chests())
        chests.mutable_container()->mutable_artifacts()->mutable_chests()->Swap(
            items.mutable_container()->mutable_artifacts()->mutable_chests());
    return chests;
}

void CollectionFeature::Initialize() {
    Keep(GetSocketService()->Register<pellavo::CollectionComplete>(
        [this](const auto& push) { OnCollectionComplete(push.Data()); }));
    // The three subscriptions below cover what can hold a popup back. The end of a subscription
    // from DontShowCompleteCollectionPopup raises nothing here, so a set that a popup held back is
    // tried again when that popup has closed.
    Keep(GetService<ClientFSM>()->OnStateChange.Subscribe([this](FSMState&) { ShowStoredCollectionCompletes(); }));
    Keep(GetPopupService()->OnPopupClosed.Subscribe([this](PopupControllerBase&) { ShowStoredCollectionCompletes(); }));
    Keep(GetFeature<RoomFeature>()->OnRoomStateChanged.Subscribe(
        [this](RoomSubState) { ShowStoredCollectionCompletes(); }));
}

const std::vector<const GameContentCollection*>& CollectionFeature::Collections() const {
    return GetFeature<GameContentFeature>()->GetGameContentModel().Collections;
}

const GameContentCollection* CollectionFeature::TryGetCollection(int collectionId) const {
    return GetFeature<GameContentFeature>()->GetGameContentModel().CollectionsById.Find(collectionId);
}

// Searches the tiers of all collections in order, and the first match wins.
const GameContentCollection* CollectionFeature::TryGetCollection(const std::string& achievementId) const {
    for (const GameContentCollection* collection : Collections())
        for (const auto& [tier, achievement] : collection->RollingGroupsCompletionAchievementIds)
            if (achievement == achievementId) return collection;
    return nullptr;
}

int CollectionFeature::GetCollectionTier(const GameContentCollection& collection) const {
    return GetCollectionTier(collection, GetFeature<CollectibleItemFeature>()->UserCollectibles());
}

int CollectionFeature::GetCollectionTier(
    const GameContentCollection& collection, const CollectibleDictionary& userCollectibles) const {
    return GetFeature<CollectibleItemFeature>()->GetCurrentTier(collection, userCollectibles).Tier;
}

// Finds the collection first, then searches its tiers again for the key. The keys are text, so the
// tier "3" is returned as 3.
int CollectionFeature::GetCollectionTier(const std::string& achievementId) const {
    if (const GameContentCollection* const collection = TryGetCollection(achievementId))
        for (const auto& [tier, achievement] : collection->RollingGroupsCompletionAchievementIds)
            if (achievement == achievementId) return std::atoi(tier.c_str());
    return -1;
}

std::shared_ptr<const LobbyRoomIdConfig> CollectionFeature::LookOfRoom(const GameContentCollection& collection) const {
    const auto& looks = GetFeature<LobbyRoomFeature>()->RoomConfigs();
    const int roomId = collection.Room ? collection.Room->Id : RoomPrefs::GetLastPlayedRoomId(FirstRoom);
    const auto look = looks.find(roomId);
    // A room without an entry gets a default configuration instead of null, so callers test
    // whether Host is empty, not the pointer.
    return look == looks.end() ? std::make_shared<const LobbyRoomIdConfig>() : look->second;
}

std::string CollectionFeature::ColorOfHost(const GameContentCollection& collection) const {
    constexpr std::pair<char, const char*> Colors[]{{'b', "blue"}, {'i', "red"}, {'g', "green"}, {'o', "gold"}};
    // The first letter of the host's name says which colour the ball has: "hosts/b7" is blue.
    const std::string host = LookOfRoom(collection)->Host;
    // For "hosts/b7" the slash is at 5, so the letter at 6 is 'b'. Without a slash, rfind returns
    // npos, and adding 1 wraps it to 0, the first letter of the whole name. For an empty name this
    // reads the terminating null character, which matches no colour and ends as "purple".
    const char letter = host[std::min(host.size(), host.rfind('/') + 1)];
    const auto color = std::ranges::find(Colors, letter, &std::pair<char, const char*>::first);
    return color == std::end(Colors) ? "purple" : color->second;
}

// The popup's data keeps a pointer to `collection`, so the collection must outlive the popup.
void CollectionFeature::ShowCollectionPopup(
    const GameContentCollection& collection, const CollectibleDictionary& userCollectibles, bool isMine) {
    const auto popup = Create<CollectionPopupController>(CollectionData{
        .Collection = &collection,
        .Tier = GetCollectionTier(collection, userCollectibles),
        .UserCollectibles = userCollectibles,
        .IsMyCollection = isMine,
    });
    // Choose the tour before showing the popup: its length decides in which place of the view the
    // set is loaded.
    popup->InitTour();
    GetPopupService()->Show(popup, PopupDisplayMode::OnTopShowPrevious, {}, PopupOptions{.CloseOnBlockerClick = false});
}

void CollectionFeature::ShowCollectionPopup(
    int collectionId, const std::vector<const GameContentRoom*>& rooms, int tier, bool calledFromSagaTradeUpBtn) {
    const GameContentCollection* const collection = TryGetCollection(collectionId);
    if (!collection) return;
    const auto popup = Create<CollectionPopupController>(CollectionData{
        .Collection = collection,
        .Tier = tier < 0 ? GetCollectionTier(*collection) : tier,
        .UserCollectibles = GetFeature<CollectibleItemFeature>()->UserCollectibles(),
    });
    popup->InitTour(rooms);
    if (calledFromSagaTradeUpBtn)
        Keep(popup->OnClose.Subscribe([this, popup = popup.get()](PopupControllerBase&) {
            // The handler captures a plain pointer. A shared one would be stored in the popup's
            // own event, and the popup would keep itself alive.
            if (popup->HasTakenPrize()) OnCollectionFromSagaTradeUpBtnClosed.Raise();
        }));
    GetPopupService()->Show(popup,
        popup->Data()->IsSaga() ? PopupDisplayMode::OnTopShowPrevious : PopupDisplayMode::Regular, {},
        PopupOptions{.CloseOnBlockerClick = false});
}

// `won` is passed apart from the player's holdings, because the popup compares the two: a
// collectible counts as new if it is in `won` and the player has none of it yet. Two copies of one
// such collectible count as one new souvenir.
void CollectionFeature::ShowWon(const GameContentCollection& collection, const CollectibleDictionary& won) {
    const auto popup = Create<CollectionPopupController>(CollectionData{
        .Collection = &collection,
        .Tier = GetCollectionTier(collection),
        .UserCollectibles = GetFeature<CollectibleItemFeature>()->UserCollectibles(),
        .IsAfterRound = true,
    });
    popup->InitWon(won);
    // Stored sets open no popups of their own in EndGame. If the round completed this set, this
    // popup takes the prize from the store itself.
    GetPopupService()->Show(popup,
        {.AllowedStates = {StateId::EndGame}, .CloseOnBlockerClick = false, .HideViewBeforeLoadCompleted = true});
}

// Prizes

void CollectionFeature::OnCollectionComplete(const pellavo::CollectionComplete& push) {
    const std::string achievement = std::to_string(push.achievementid());
    const auto inventory = GetService<InventoryBingoService>();
    pellavo::Items honour;
    AddEntry(honour, ItemType::Achievement, 1, achievement);
    // The achievement is deposited at once, while the prize below becomes a pending reward that
    // waits for its celebration.
    inventory->Deposit(honour);
    // If a booster has doubled the prize, the server has used one of its charges. Remove the charge here, too.
    if (const auto booster = GetFeature<TimedBoosterFeature>()->DoubleAchievements().TryGetBooster(achievement))
        booster->Consume();
    SendMilestones(push.achievementid());
    // Copy the items, because the push is const and subscribers of OnPrize may remove some. Grant
    // must come after the event, or it would include what they removed.
    pellavo::Items prize = push.items();
    OnPrize.Raise(push, prize);
    _completed.push_back({.CollectionId = push.collectionid(),
        .Tier = push.rollinggroupid(),
        .AchievementId = push.achievementid(),
        .Reward = inventory->Grant(prize)});
    // Pass a copy. An open collection popup may react by taking this set out of `_completed`,
    // which would leave a reference to the element dangling.
    OnSetCompleted.Raise(CompletedSet(_completed.back()));
    // Comes after OnSetCompleted, so that a screen that already shows the set can take it first.
    // Then no extra popup is made for it.
    ShowStoredCollectionCompletes();
}

void CollectionFeature::SendMilestones(int achievementId) const {
    const auto marketing = GetService<IMarketingAnalyticsService>();
    marketing->SendEvent(
        MarketingAnalyticsEvent::after_finishing_collection, {{"ach_id", std::to_string(achievementId)}});
    // These events are sent in addition to the general one: achievement 1101 sends both
    // after_finishing_collection and niagara_falls_complete.
    if (achievementId == NiagaraFalls) marketing->SendEvent(MarketingAnalyticsEvent::niagara_falls_complete);
    if (achievementId == MountRushmore) marketing->SendEvent(MarketingAnalyticsEvent::mount_rushmore_complete);
}

bool CollectionFeature::IsCollectionCompleteStored(int collectionId) const {
    return std::ranges::any_of(_completed, [&](const auto& set) { return set.CollectionId == collectionId; });
}

// Taking a set removes it, so only the first screen to ask gets the prize. Later callers get
// nullopt and must not celebrate. If the same set is stored twice, one call takes one of them.
std::optional<CompletedSet> CollectionFeature::TakeStoredCollectionComplete(int collectionId, int tier) {
    const auto found = std::ranges::find_if(
        _completed, [&](const auto& set) { return set.CollectionId == collectionId && set.Tier == tier; });
    if (found == _completed.end()) return {};
    // Move the set out before erasing it, because erase invalidates `found`.
    CompletedSet taken = std::move(*found);
    _completed.erase(found);
    return taken;
}

stage::Subscription CollectionFeature::DontShowCompleteCollectionPopup() {
    // The handler is empty because `_holders` is never raised. Only its number of subscribers
    // matters, so several screens can hold popups back at once, and the last one to let go frees
    // them.
    return _holders.Subscribe([] {});
}

// False while a round is being played or its prizes are shown, and while another screen shows sets.
bool CollectionFeature::CanShowCompleteCollectionPopup() const {
    const auto state = static_cast<StateId>(GetService<ClientFSM>()->CurrentState()->StateId());
    const bool isPlaying = GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game;
    // The sub-state counts only in the Room state. In a room between rounds, popups may open.
    return state != StateId::EndGame && !(state == StateId::Room && isPlaying) && !_holders.HasSubscribers();
}

// Can be called any number of times. A set stays in `_completed` while its popup waits, and
// `set.Popup` prevents a second popup for it.
void CollectionFeature::ShowStoredCollectionCompletes() {
    if (!CanShowCompleteCollectionPopup()) return;
    std::vector<std::shared_ptr<CollectionPopupController>> popups;
    for (CompletedSet& set : _completed) {
        const GameContentCollection* const collection = TryGetCollection(set.CollectionId);
        const auto announced = set.Popup.lock();
        // A popup that is gone or disposed without taking its set no longer counts, so the set
        // gets a new one. A set whose collection is unknown stays stored.
        if (!collection || (announced && !announced->IsDisposed())) continue;
        const auto& popup = popups.emplace_back(Create<CollectionPopupController>(CollectionData{
            .Collection = collection,
            .Tier = set.Tier,
            .UserCollectibles = GetFeature<CollectibleItemFeature>()->UserCollectibles(),
        }));
        popup->InitTour();
        // This is a weak pointer, so the store doesn't keep a dismissed popup alive. `popups` owns
        // the new ones until they are shown.
        set.Popup = popup;
    }
    // Don't show the popups in the loop above: a popup that opens immediately removes its set from `_completed`, which
    // that loop reads.
    for (const auto& popup : popups) {
        popup->InitCompleted();
        GetPopupService()->Show(popup, {.AllowedStates = {StateId::Lobby, StateId::Saga, StateId::Room},
                                           .CloseOnBlockerClick = false,
                                           .WaitsWhileBusy = true});
    }
}

}  // namespace Engine
