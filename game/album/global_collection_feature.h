// The albums, and the cards in them, which are found in chests. A full set wins a prize, and doubles can be traded for
// chests.
//
//     // Holds back wildcards and completed sets while a screen shows rewards of its own.
//     _hold = GetFeature<GlobalCollectionFeature>()->HoldRewards();
//     // Calls back when the hold is released and the player has seen them all, or now if there are none.
//     GetFeature<GlobalCollectionFeature>()->AfterRewards(WhileAlive([this] { LeaveIsland(); }));
#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "game/album/global_collection_model.h"
#include "game/inventory/joint_claims.h"
#include "stage/core/event.h"
#include "stage/core/ordered_map.h"

namespace Foundation {
class PopupControllerBase;
}
namespace pellavo {
class GlobalCollectionsFetchResponse;
}

namespace Engine {

class PurchaseResult;
class RewardQueue;
struct AlbumVisit;
struct BuddyUser;
struct MailMessage;

class GlobalCollectionFeature final : public BaseFeature {
public:
    static constexpr const char* MainAlbum = "00_Main";

    // Raised when the albums have been fetched and the main album is running.
    stage::Event<> OnFeatureActivated;
    // Raised when the main album ends. The game requests the next one a few seconds later.
    stage::Event<> OnExpired;
    // Raised when an event album has begun or ended.
    stage::Event<> OnTimedCollectionChanged;
    // Raised with a card's id when the player has received or given away copies of it.
    stage::Event<const std::string&> OnCollectibleAdded;
    stage::Event<const GlobalCollectionModel&> OnCollectionCompleted;
    // Raised when the player has looked at a collection, so that nothing in it is new any more.
    stage::Event<> OnCollectionViewed;
    stage::Event<> OnTradeShopUpdated, OnMegaRewardUpdated, OnWildcardsChanged;
    // Raised when the player has paid to restart a completed album. The album is already empty.
    stage::Event<const GlobalCollectionAlbumModel&> OnReplayAlbumPurchased;

    // Fetches the albums. Reports a success even if the request fails, because the game works without albums.
    void FetchGlobalCollectionAlbums(ResultCallback onComplete);

    bool IsActive() const { return _isActive; }
    // Whether the albums have been fetched, or are switched off. True even if the server has sent no album.
    bool AreAlbumsFetched() const { return _areAlbumsFetched; }
    // Whether albums and chests are locked, because there is no album now or the player's level is too low. False until
    // the albums have been fetched.
    bool IsLocked() const;
    int UnlockLevel() const { return _unlockLevel; }
    std::int64_t EndsAt() const { return _endsAt; }

    // All albums except events, in the server's order.
    const std::vector<AlbumPtr>& Albums() const { return _albums; }
    // The event that is running now, or null.
    AlbumPtr TimedCollection() const;
    // These search all albums. They return null if there is no such collection or card.
    AlbumCollectionPtr TryGetCollection(const std::string& hri) const;
    AlbumCollectiblePtr TryGetCollectible(const std::string& hri) const;
    // The first card in a letter, or null.
    AlbumCollectiblePtr GetCollectible(const MailMessage& letter) const;
    AlbumPtr TryGetSagaWeekendAlbum() const;
    bool HasAnyCollectibles() const;
    int GetNewCollectiblesCount() const;
    // Marks everything in this collection as seen.
    void UpdateCollectionViewed(GlobalCollectionModel& collection);

    // Whether this card usually can't be sent, but can be sent at the moment.
    bool IsNowTradable(const GlobalCollectionCollectibleModel& collectible) const;
    std::vector<AlbumCollectiblePtr> GetNowTradableCollectibles() const;
    // Some cards can only be sent during certain hours. Returns the current period or, if there is none now, the next
    // one. nullopt if none is planned.
    std::optional<DateRange> TryGetNowTradableTime() const;

    // The number of stars that the player's doubles are worth in trades for chests.
    std::int64_t GetDuplicateStars() const;
    std::vector<AlbumCollectiblePtr> GetCollectiblesWithDuplicates() const;
    // The number from which the counter of stars on the screen counts up: the one that the player saw last, or had when
    // the albums were fetched.
    std::int64_t LastDuplicatesCount = 0;

    const GlobalCollectionTradeShopModel& TradeShop() const { return _tradeShop; }
    bool EnoughDuplicateStars(const TradeShopChestModel& chest) const;
    bool EnoughDuplicateStars() const;
    // False while the chest is on cooldown.
    bool CanClaim(const TradeShopChestModel& chest) const;
    // The number of chests for which the player has enough stars. Leaves out chests on a cooldown that can't be
    // skipped.
    int GetClaimableChestsCount() const;
    // Trades doubles for a chest, which is added to the inventory, and calls back with its id. `selectedIds` contains a
    // card's id once for each copy that is traded.
    void ClaimTradeShopChest(const TradeShopChestModel& chest, const std::vector<std::string>& selectedIds,
        ResultCallbackOf<std::string> onComplete);
    void ClearTradeShopChestCooldown(const TradeShopChestModel& chest, ResultCallback onComplete);

    // When the next mystery chest is due, in milliseconds since 1970. nullopt if there is none.
    std::optional<std::int64_t> TimedClaimCooldown() const { return _cooldownExpiresAt; }
    // Claims the mystery chest and deposits its contents. If it contains only an ordinary chest, calls back with the id
    // of that chest, otherwise with an empty id.
    void ClaimTimedClaim(ResultCallbackOf<std::string> onComplete);

    const GlobalCollectionMegaRewardModel& MegaReward() const { return _megaReward; }
    // Reads the next grand prize. It is described in the letter about the prize that the player has just won.
    void UpdateMegaReward(const MailMessage& letter);

    // Lets the player choose friends who get doubles of this card.
    void SendGlobalCollectibleToFriend(const AlbumCollectiblePtr& collectible);

    // Opens the popup at this album or collection. While an event is running, ShowPopup opens the first album instead.
    // Does nothing if albums are locked, or if the popup is open already.
    void ShowPopup(const std::string& albumHri = {});
    void ShowPopupAtCollection(const AlbumCollectionPtr& collection);
    void ShowCollectiblePopup(const AlbumCollectiblePtr& collectible);
    // Offers to restart a completed album.
    void ShowReplayAlbumPopup(const AlbumPtr& album);

    // Called by the inventory, which doesn't keep these items itself.
    void Deposit(const pellavo::Item& item);
    void DepositActivatedWildcards(const std::vector<pellavo::ItemActivatedWildcard>& wildcards);
    void DepositMegaRewardTokens(std::int64_t amount);

    // HoldRewards holds back wildcards and completed sets for as long as its result exists. AfterRewards calls back
    // when the player has seen all of them.
    std::shared_ptr<void> HoldRewards();
    void AfterRewards(std::function<void()> callback);
    // Offers the wildcards that the player hasn't used yet, one after the other.
    void ClaimActivatedWildcards();
    std::size_t GetWildcardsCount() const { return _activatedWildcards.size(); }
    void ClaimWildCard(const std::string& uid, const std::string& collectibleHri, ResultCallback onComplete);
    // These functions show a letter about a complete set, a complete album, or a grand prize. The popup waits for its
    // turn in the queue of rewards.
    void ShowCollectionCompletePopup(const std::shared_ptr<MailMessage>& letter);
    void ShowAlbumCompleted(const std::shared_ptr<MailMessage>& letter);
    void ShowMegaRewardCompleted(const std::shared_ptr<MailMessage>& letter);

private:
    void Initialize() override;
    void DescribeLetters();
    void Apply(const pellavo::GlobalCollectionsFetchResponse& answer);
    void AddAlbum(const AlbumPtr& album);
    void SubtractPendingRewards();
    void StartEndTimer();
    void StartEventTimer();
    // The id of a grand prize in the queue of rewards.
    static std::string GrandPrizeId(int tier);
    void Show(AlbumVisit visit);
    void ShowFound(const AlbumCollectiblePtr& collectible);
    void OfferPrize(const std::string& id, const std::shared_ptr<MailMessage>& letter,
        std::function<std::shared_ptr<PopupControllerBase>()> makePopup);
    void OfferWildcard(const pellavo::ItemActivatedWildcard& wildcard);
    void SendTo(const AlbumCollectiblePtr& collectible, const std::vector<BuddyUser>& friends);
    void OnPurchased(const PurchaseResult& result);
    // Claims a letter without a popup, because its album is over or it contains no prize.
    void ClaimWithoutPopup(const MailMessage& letter) const;
    std::vector<AlbumCollectiblePtr> Select(
        const std::function<bool(const GlobalCollectionCollectibleModel&)>& isWanted) const;

    // Until this is true, IsLocked returns false.
    bool _areAlbumsFetched = false;
    bool _isActive = false;
    int _unlockLevel = 0;
    int _levelWhenFetched = 0;
    std::int64_t _endsAt = 0;
    TimerPtr _endTimer, _eventTimer, _retryTimer;
    std::vector<AlbumPtr> _albums;
    AlbumPtr _timedCollection;
    // The collections and cards of all albums, in the server's order.
    stage::OrderedMap<std::string, AlbumCollectionPtr> _collections;
    stage::OrderedMap<std::string, AlbumCollectiblePtr> _collectibles;
    GlobalCollectionMegaRewardModel _megaReward;
    GlobalCollectionTradeShopModel _tradeShop;
    std::string _timedClaim;
    std::optional<std::int64_t> _cooldownExpiresAt;
    // The claims that the server hasn't answered yet: trades of doubles for a chest, and claims of the free mystery
    // chest.
    JointClaims<Result<std::string>> _trades;
    std::vector<pellavo::ItemActivatedWildcard> _activatedWildcards;
    std::shared_ptr<RewardQueue> _rewards;
    bool _isPopupOpen = false;
    stage::Subscription _popupClosing, _wildcardClosing;
    std::set<std::string> _usedWildcards;
};

}  // namespace Engine
