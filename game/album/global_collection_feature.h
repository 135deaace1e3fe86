// The albums of the whole tour. Cards for them hop out of chests; a full set pays, and doubles become the next chest.
//
//     // While a screen shows rewards of its own, wildcards and completed sets wait…
//     _hold = GetFeature<GlobalCollectionFeature>()->HoldRewards();
//     // …and when it has let go and all of them have been seen, this calls back. At once when there are none.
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

    // The server has said which albums there are, or that there are none.
    stage::Event<> OnKnown;
    // The albums are here, and the main one has not ended.
    stage::Event<> OnFeatureActivated;
    // The main album is over. Soon the next one begins.
    stage::Event<> OnExpired;
    // An event has begun, or is over.
    stage::Event<> OnTimedCollectionChanged;
    // With the card's hri, whenever its count has changed.
    stage::Event<const std::string&> OnCollectibleAdded;
    stage::Event<const GlobalCollectionModel&> OnCollectionCompleted;
    // The player has looked at a collection: nothing in it is new any more.
    stage::Event<> OnCollectionViewed;
    stage::Event<> OnTradeShopUpdated, OnTimedClaimUpdated, OnMegaRewardUpdated, OnWildcardsChanged;
    // An album has been bought anew, and is empty again.
    stage::Event<const GlobalCollectionAlbumModel&> OnReplayAlbumPurchased;

    // A step of every start. Always succeeds: without albums the game goes on.
    void FetchGlobalCollectionAlbums(ResultCallback onComplete);

    bool IsActive() const { return _isActive; }
    // The server has said whether there are albums.
    bool IsKnown() const { return _isKnown; }
    // There is none, or the player's level is too low. Chests are locked, too.
    bool IsLocked() const;
    int UnlockLevel() const { return _unlockLevel; }
    std::int64_t EndsAt() const { return _endsAt; }

    // In the server's order, without events.
    const std::vector<AlbumPtr>& Albums() const { return _albums; }
    // The event that runs now. Nothing when there is none.
    AlbumPtr TimedCollection() const;
    // Of any album. Nothing when there is none.
    AlbumCollectionPtr TryGetCollection(const std::string& hri) const;
    AlbumCollectiblePtr TryGetCollectible(const std::string& hri) const;
    // The first card in a letter.
    AlbumCollectiblePtr GetCollectible(const MailMessage& letter) const;
    AlbumPtr TryGetSagaWeekendAlbum() const;
    bool HasAnyCollectibles() const;
    int GetNewCollectiblesCount() const;
    // He has seen what is new there.
    void UpdateCollectionViewed(GlobalCollectionModel& collection);

    // It can be sent now, though others of its rank can't.
    bool IsNowTradable(const GlobalCollectionCollectibleModel& collectible) const;
    std::vector<AlbumCollectiblePtr> GetNowTradableCollectibles() const;
    // For which the first of them can. While there are none, the next time.
    std::optional<DateRange> TryGetNowTradableTime() const;

    // What doubles are worth.
    std::int64_t GetDuplicateStars() const;
    std::vector<AlbumCollectiblePtr> GetCollectiblesWithDuplicates() const;
    // As the counter of stars showed them last.
    std::int64_t LastDuplicatesCount = 0;

    const GlobalCollectionTradeShopModel& TradeShop() const { return _tradeShop; }
    bool EnoughDuplicateStars(const TradeShopChestModel& chest) const;
    bool EnoughDuplicateStars() const;
    // It does not rest, or no longer.
    bool CanClaim(const TradeShopChestModel& chest) const;
    // Chests for which he has enough stars, also those that he would wake first.
    int GetClaimableChestsCount() const;
    // With a card for each copy given. Answers with the chest, which is the player's.
    void ClaimTradeShopChest(const TradeShopChestModel& chest, const std::vector<std::string>& selectedIds,
        ResultCallbackOf<std::string> onComplete);
    void ClearTradeShopChestCooldown(const TradeShopChestModel& chest, ResultCallback onComplete);

    // When the next mystery chest is due, in milliseconds since 1970. Nothing when there is none to come.
    std::optional<std::int64_t> TimedClaimCooldown() const { return _cooldownExpiresAt; }
    // The player has it at once. Answers with the chest that was in it; empty when something else was.
    void ClaimTimedClaim(ResultCallbackOf<std::string> onComplete);

    const GlobalCollectionMegaRewardModel& MegaReward() const { return _megaReward; }
    // The letter about one says what comes next.
    void UpdateMegaReward(const MailMessage& letter);

    // Lets the player choose who gets doubles of it.
    void SendGlobalCollectibleToFriend(const AlbumCollectiblePtr& collectible);

    // On the page of this album, or at this collection. Nothing happens while it is open.
    void ShowPopup(const std::string& albumHri = {});
    void ShowPopupAtCollection(const AlbumCollectionPtr& collection);
    void ShowCollectiblePopup(const AlbumCollectiblePtr& collectible);
    // For whoever fills a season once more.
    void ShowReplayAlbumPopup(const AlbumPtr& album);

    // From the inventory, which keeps none of these.
    void Deposit(const pellavo::Item& item);
    void DepositActivatedWildcards(const std::vector<pellavo::ItemActivatedWildcard>& wildcards);
    void DepositMegaRewardTokens(std::int64_t amount);

    // See above.
    std::shared_ptr<void> HoldRewards();
    void AfterRewards(std::function<void()> callback);
    // Offers the wildcards that he has not used yet, one after the other.
    void ClaimActivatedWildcards();
    std::size_t GetWildcardsCount() const { return _activatedWildcards.size(); }
    void ClaimWildCard(const std::string& uid, const std::string& collectibleHri, ResultCallback onComplete);
    // For letters about something that is complete: they are shown when their turn comes.
    void ShowCollectionCompletePopup(const std::shared_ptr<MailMessage>& letter);
    void ShowAlbumCompleted(const std::shared_ptr<MailMessage>& letter);
    void ShowMegaRewardCompleted(const std::shared_ptr<MailMessage>& letter);

private:
    void Initialize() override;
    void Apply(const pellavo::GlobalCollectionsFetchResponse& answer);
    void AddAlbum(const AlbumPtr& album);
    void LeaveOutWhatIsOnItsWay();
    void ExpectEnd();
    void FollowEvent();
    // In the queue of rewards.
    static std::string GrandPrizeId(int tier);
    void Show(AlbumVisit visit);
    void ShowFound(const AlbumCollectiblePtr& collectible);
    void OfferPrize(const std::string& id, const std::shared_ptr<MailMessage>& letter,
        std::function<std::shared_ptr<PopupControllerBase>()> makePopup);
    void OfferWildcard(const pellavo::ItemActivatedWildcard& wildcard);
    void SendTo(const AlbumCollectiblePtr& collectible, const std::vector<BuddyUser>& friends);
    void OnPurchased(const PurchaseResult& result);
    // What is over has no popup any more, but it pays.
    void ClaimQuietly(const MailMessage& letter) const;
    std::vector<AlbumCollectiblePtr> Select(
        const std::function<bool(const GlobalCollectionCollectibleModel&)>& isWanted) const;

    // The server has said whether there are albums. Until then nothing is locked.
    bool _isKnown = false;
    bool _isActive = false;
    int _unlockLevel = 0;
    // The player's, when the server told of the albums.
    int _levelWhenTold = 0;
    std::int64_t _endsAt = 0;
    TimerPtr _ending, _event, _askingAgain;
    std::vector<AlbumPtr> _albums;
    AlbumPtr _timedCollection;
    // Of all albums, in the server's order.
    stage::OrderedMap<std::string, AlbumCollectionPtr> _collections;
    stage::OrderedMap<std::string, AlbumCollectiblePtr> _collectibles;
    GlobalCollectionMegaRewardModel _megaReward;
    GlobalCollectionTradeShopModel _tradeShop;
    std::string _timedClaim;
    std::optional<std::int64_t> _cooldownExpiresAt;
    // Doubles for a chest, and the chest that comes by itself.
    JointClaims<Result<std::string>> _trades;
    std::vector<pellavo::ItemActivatedWildcard> _activatedWildcards;
    std::shared_ptr<RewardQueue> _rewards;
    bool _isPopupOpen = false;
    stage::Subscription _popupClosing, _wildcardClosing;
    std::set<std::string> _usedWildcards;
};

}  // namespace Engine
