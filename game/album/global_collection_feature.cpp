/*
 * Keeps the player's albums of cards in step with the server and answers questions about them. A
 * fetch replaces the albums and both indexes by Hri; between fetches, the deposit methods change
 * the counts in place and raise events for the views. Timers and visits to the lobby start the
 * next fetch when an album or event ends. Claims and trades go through TradeFeature, and their
 * answers update the local state before the caller gets its result. Initialize must run first,
 * because it creates the reward queue that the deposits use.
 */
#include "game/album/global_collection_feature.h"

#include <algorithm>

#include "framework/core/ab_testing_service.h"
#include "framework/core/action_service.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/ui/popups/popup_service.h"
#include "game/album/card_letter.h"
#include "game/album/chest_cards.h"
#include "game/album/reward_queue.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/shop_pack.h"
#include "game/chests/chest_feature.h"
#include "game/inventory/fetch_between_trades.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/payments/payments_service.h"
#include "game/player/user_level_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/server_time_service.h"
#include "game/session/state_ids.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdDataGlobalCollectionsFetch.pb.h"
#include "protocol/cmdDataTimedClaimClaim.pb.h"
#include "protocol/cmdDataTradeShopClaimChest.pb.h"
#include "protocol/cmdDataTradeShopClearCooldown.pb.h"
#include "protocol/sharedMailboxMessage.pb.h"

namespace Engine {

namespace {

// Milliseconds between the end of an album and the request for the next one.
constexpr std::int64_t BetweenAlbums = 10'000;
// Milliseconds until the albums are requested again after a failure.
constexpr std::int64_t RetryDelay = 60'000;

}  // namespace

// The key under which the reward queue expects the prize of a tier, for example "grand prize 2".
// For a completed set, the key is the Hri of the set.
std::string GlobalCollectionFeature::GrandPrizeId(int tier) { return "grand prize " + std::to_string(tier); }

void GlobalCollectionFeature::Initialize() {
    // Created before anything below is registered, because HoldRewards, which ChestFeature may
    // call, uses it.
    _rewards = std::make_shared<RewardQueue>(*this, GetService<IPopupService>(), GetService<ITimerService>());
    if (const auto actions = GetService<IActionService>())
        actions->BindAction(
            BingoActions::ShowGlobalCollectionPopup, [this](const std::string& album, ResultCallback done) {
                // The action counts as done as soon as the popup has been requested, not when the
                // player closes it.
                ShowPopup(album);
                done({});
            });
    // Fetch the albums again if there may be new ones: some open at a later level, and each event is followed by
    // another. Do this only in the lobby. Elsewhere, the player may be about to receive cards that the server has
    // already counted.
    if (const auto fsm = GetService<ClientFSM>())
        Keep(fsm->OnStateChange.Subscribe([this](const FSMState& state) {
            // Apply stores the level of each fetch, so one rise in level causes one fetch: with a
            // single album fetched at level 9, the first visit to the lobby at level 10 asks
            // again.
            const bool mayHaveMore =
                _albums.size() == 1 && GetFeature<UserLevelFeature>()->Userlevel() > _levelWhenFetched;
            // This doesn't repeat after a successful fetch, because Apply clears
            // `_timedCollection` and AddAlbum sets it only for an event that hasn't ended.
            const bool isEventOver = _timedCollection && GetService<ServerTimeService>()->TimeLeft(
                                                             _timedCollection->EndsAt) <= stage::Ticks::zero();
            // Also fetch the albums if that failed when the game started.
            if (state.Is(StateId::Lobby) && (!_areAlbumsFetched || mayHaveMore || isEventOver))
                FetchGlobalCollectionAlbums({});
        }));
    // ChestFeature needs to know about albums, but its folder can't include this one. Give it the functions to call.
    GetFeature<ChestFeature>()->Album = {
        .IsLocked = [this] { return IsLocked(); },
        .TimedClaimCooldown = [this] { return TimedClaimCooldown(); },
        .ClaimTimedClaim = [this](ResultCallbackOf<std::string> onComplete) { ClaimTimedClaim(std::move(onComplete)); },
        .MakeCards = MakeAlbumCards,
        .HoldRewards = [this] { return HoldRewards(); },
    };
    if (const auto payments = GetService<PaymentsService>())
        Keep(payments->OnPurchaseCompleted.Subscribe([this](const PurchaseResult& result) { OnPurchased(result); }));
    DescribeLetters();
}

// Tells the inbox how to show the letters about cards and prizes, and when it may show them.
// IsKnown is asked later, not here, so its answer changes once the albums have arrived.
void GlobalCollectionFeature::DescribeLetters() {
    using Letter = InboxFeature::Letter;
    const auto inbox = GetFeature<InboxFeature>();
    MailKind& card = inbox->Kind("globalCollectible");
    card.SetCard<GlobalCollectibleMessageController>("MessageGlobalCollectible");
    // The letter can only be shown if its card is in one of the albums that have been fetched.
    card.IsKnown = [this](const MailMessage& letter) { return GetCollectible(letter) != nullptr; };
    // Each type of letter is paired with the method that shows it. The first entry is spelled out
    // as a pair so that the compiler can deduce the type of the list.
    for (const auto& [type, show] :
        {std::pair("globalCollectionCompleted", &GlobalCollectionFeature::ShowCollectionCompletePopup),
            {"globalCollectionAlbumCompleted", &GlobalCollectionFeature::ShowAlbumCompleted},
            {"megaRewardCompleted", &GlobalCollectionFeature::ShowMegaRewardCompleted}})
        inbox->Kind(type).Show = [this, show](const Letter& letter, int, const ResultCallback& onComplete) {
            (this->*show)(letter);
            onComplete({});
        };
    // Hold back letters of these types until the albums have been fetched.
    for (const char* const type : {"globalCollectionCompleted", "globalCollectionAlbumCompleted"})
        inbox->Kind(type).IsKnown = [this](const MailMessage&) { return _areAlbumsFetched; };
}

// Data from the server

void GlobalCollectionFeature::FetchGlobalCollectionAlbums(ResultCallback onComplete) {
    // Count the albums as fetched even though there are none. Otherwise each visit to the lobby
    // would ask again, and the letters that wait for the albums would stay held back.
    if (GetService<ABTestingService>()->FlagEnabled("disable_global_collection")) {
        _areAlbumsFetched = true;
        if (onComplete) onComplete({});
        return;
    }
    FetchBetweenTrades<pellavo::GlobalCollectionsFetchResponse>(GetFeature<TradeFeature>(), GetSocketService(),
        pellavo::GlobalCollectionsFetchRequest(),
        WhileAlive([this, onComplete = std::move(onComplete)](const auto& answer) {
            // The lobby may have started this fetch while a retry was waiting. Stop that timer, or
            // it would cause one more fetch.
            if (_retryTimer) std::exchange(_retryTimer, nullptr)->StopTimer();
            if (answer.Success()) {
                // Apply comes first, because the IsKnown checks of the letters look at the albums
                // and at `_areAlbumsFetched`.
                Apply(answer.Data());
                GetFeature<InboxFeature>()->FetchPostponed();
            } else {
                Debugger::LogError("[Feature][GC6] Error getting global collection album", answer.ToString());
                // If the retry fails too, it starts the next one, so the requests go on once a
                // minute until one succeeds.
                _retryTimer = GetTimerService()->StartTimerMs(
                    RetryDelay, WhileAlive([this] { FetchGlobalCollectionAlbums({}); }), TimeMode::RealTime);
            }
            // The result is empty after a failure as well: it tells the caller that the request is
            // over, not that there are new albums.
            if (onComplete) onComplete({});
        }));
}

// Replaces the local state with the server's answer. The order matters: remember which cards are
// new, rebuild the albums, correct the counts, restore the marks, start the timers, and only then
// tell the listeners.
void GlobalCollectionFeature::Apply(const pellavo::GlobalCollectionsFetchResponse& answer) {
    _areAlbumsFetched = true;
    _isActive = answer.active();
    // The old albums stay in memory in this case, but IsLocked returns true from now on.
    if (!_isActive) return;
    _levelWhenFetched = GetFeature<UserLevelFeature>()->Userlevel();
    _unlockLevel = answer.unlocklevel();
    _timedClaim = answer.timedclaim().hri();
    // Without a timed claim in the answer, the time stays empty, so no cooldown from an earlier
    // answer remains.
    _cooldownExpiresAt.reset();
    if (answer.has_timedclaim()) _cooldownExpiresAt = answer.timedclaim().cooldownexpiresat();
    GetFeature<ChestFeature>()->OnTimedClaimUpdated.Raise();
    _activatedWildcards.assign(answer.activatedwildcards().begin(), answer.activatedwildcards().end());
    _megaReward = {};
    _megaReward.Parse(answer.has_megareward() ? &answer.megareward() : nullptr);
    // If the answer has no mega reward, protobuf returns a default message here and the count
    // becomes 0.
    _megaReward.CurrentTokenCount = answer.megareward().currenttokencount();
    _tradeShop = {};
    _tradeShop.Parse(answer.tradeshop());

    std::vector<std::string> news;
    // Remember the cards by Hri, not by pointer: the objects that carry the marks are about to be
    // replaced.
    for (const auto& collectible : Select([](const auto& known) { return known.IsNew; }))
        news.push_back(collectible->Hri);
    // Views that still hold card objects from before must look them up again by Hri.
    // OnFeatureActivated tells them when.
    _albums.clear();
    _timedCollection = nullptr;
    _collections.Clear();
    _collectibles.Clear();
    const auto& packs = GetFeature<GameContentFeature>()->GetGameContentModel().ShopPacksByHri;
    for (const auto& record : answer.globalcollectionalbums()) {
        const auto album = std::make_shared<GlobalCollectionAlbumModel>(record);
        if (!record.shoppack().empty()) album->ShopPack = packs.Find(record.shoppack());
        AddAlbum(album);
    }
    // Correct the counts before the marks are restored. A card whose only copy is still pending
    // then has the count 0 and isn't marked as new; Deposit marks it when the copy arrives.
    SubtractPendingRewards();
    for (const std::string& hri : news)
        if (const AlbumCollectiblePtr collectible = TryGetCollectible(hri)) collectible->IsNew = collectible->Count > 0;
    // This can set `_isActive` to false if the main album has already ended, hence the second
    // check below.
    StartEndTimer();
    StartEventTimer();
    if (!_isActive) return;
    // Counted after the correction, so pending cards aren't included, and before the event, so
    // that listeners find the current value.
    LastDuplicatesCount = GetDuplicateStars();
    OnFeatureActivated.Raise();
}

// Files an album and indexes its sets and cards. Only the main album decides when everything
// expires.
void GlobalCollectionFeature::AddAlbum(const AlbumPtr& album) {
    if (album->Hri == MainAlbum) _endsAt = album->EndsAt;
    // Events are kept out of `_albums`. The span begins at 0 so that an event that hasn't started
    // yet is kept too; StartEventTimer waits for its start, and TimedCollection hides it until
    // then.
    if (!album->IsEvent) _albums.push_back(album);
    else if (GetService<ServerTimeService>()->IsTimeSpanCurrentlyActive(0, album->EndsAt)) _timedCollection = album;
    // The cards of an event are indexed even if it is over, so queries that shouldn't count them
    // must check this themselves, as GetNewCollectiblesCount does.
    for (auto& collection : album->Collections) {
        // The entry points at the set inside the album, so the album's sets and cards must stay
        // where they are after this.
        _collections.Add(collection.Hri, AlbumCollectionPtr(album, &collection));
        for (auto& collectible : collection.Collectibles)
            _collectibles.Add(collectible.Hri, AlbumCollectiblePtr(album, &collectible));
    }
}

// Corrects the counts that the server has sent: they already include cards and seals that the player hasn't received
// yet.
void GlobalCollectionFeature::SubtractPendingRewards() {
    const auto inventory = GetService<InventoryBingoService>();
    // Each pending entry takes off one copy: a count of 3 with 2 copies pending becomes 1. The
    // check for a count above 0 keeps it from going negative.
    inventory->VisitPendingRewards([this](const pellavo::Items& items) {
        for (const auto& card : EntriesOf<pellavo::Package>(items, ItemType::UnlockedGlobalCollectible))
            if (const AlbumCollectiblePtr known = TryGetCollectible(card.hri()); known && known->Count > 0)
                --known->Count;
    });
    _megaReward.CurrentTokenCount -= inventory->PendingAmount(ItemType::GlobalCollectionMegaReward);
}

// Waits for the end of the main album, raises OnExpired, and fetches the next album after a pause.
// Also decides whether the albums are active at all.
void GlobalCollectionFeature::StartEndTimer() {
    if (_endTimer) std::exchange(_endTimer, nullptr)->StopTimer();
    // A value of 0 means that no end is known. `_isActive` then keeps what the server said.
    if (_endsAt == 0) return;
    // Round up, so that the timer can't fire before the end: 0.4 milliseconds become 1, not 0.
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(GetService<ServerTimeService>()->TimeLeft(_endsAt));
    _isActive = left.count() > 0;
    if (!_isActive) return;
    const auto begin = [this] { FetchGlobalCollectionAlbums({}); };
    const auto end = [this, begin] {
        OnExpired.Raise();
        // Uses the same member as the first timer, so that a fetch that comes earlier can stop
        // this one too.
        _endTimer = GetTimerService()->StartTimerMs(BetweenAlbums, WhileAlive(begin), TimeMode::RealTime);
    };
    _endTimer = GetTimerService()->StartTimerMs(left.count(), WhileAlive(end), TimeMode::RealTime);
}

// Raises OnTimedCollectionChanged when the event starts and again when it ends, with one timer
// that is set anew after the first moment.
void GlobalCollectionFeature::StartEventTimer() {
    if (_eventTimer) std::exchange(_eventTimer, nullptr)->StopTimer();
    if (!_timedCollection) return;
    // The start must come before the end, because the loop takes the first moment that is still
    // ahead. If the event starts in 1 hour and ends in 3, the timer runs for 1 hour, and then for
    // 2.
    for (const std::int64_t moment : {_timedCollection->StartsAt, _timedCollection->EndsAt}) {
        const auto left =
            std::chrono::ceil<std::chrono::milliseconds>(GetService<ServerTimeService>()->TimeLeft(moment));
        if (left.count() <= 0) continue;
        const auto change = [this] {
            OnTimedCollectionChanged.Raise();
            // After the start, this finds the end. After the end, both moments are past and no
            // timer is set.
            StartEventTimer();
        };
        _eventTimer = GetTimerService()->StartTimerMs(left.count(), WhileAlive(change), TimeMode::RealTime);
        return;
    }
}

// Queries

bool GlobalCollectionFeature::IsLocked() const {
    // Before the first answer this returns false, because it isn't known yet whether the albums
    // are locked.
    return _areAlbumsFetched && (!_isActive || GetFeature<UserLevelFeature>()->Userlevel() < _unlockLevel);
}

AlbumPtr GlobalCollectionFeature::TimedCollection() const {
    // `_timedCollection` may be an event that hasn't started or has just ended, so the time is
    // checked at each call.
    const bool isRunning = _timedCollection && GetService<ServerTimeService>()->IsTimeSpanCurrentlyActive(
                                                   _timedCollection->StartsAt, _timedCollection->EndsAt);
    return isRunning ? _timedCollection : nullptr;
}

AlbumCollectionPtr GlobalCollectionFeature::TryGetCollection(const std::string& hri) const {
    // Find returns a pointer to the stored entry, or null if there is none.
    const auto* const found = _collections.Find(hri);
    return found ? *found : nullptr;
}

AlbumCollectiblePtr GlobalCollectionFeature::TryGetCollectible(const std::string& hri) const {
    const auto* const found = _collectibles.Find(hri);
    return found ? *found : nullptr;
}

AlbumCollectiblePtr GlobalCollectionFeature::GetCollectible(const MailMessage& letter) const {
    // Looks at the first card only. Missing parts of the message read as empty protobuf defaults,
    // so the chain needs no checks on the way.
    const auto& cards = letter.Record->package().items().container().artifacts().globalcollectibles().data();
    return cards.empty() ? nullptr : TryGetCollectible(cards[0].id());
}

AlbumPtr GlobalCollectionFeature::TryGetSagaWeekendAlbum() const {
    const auto isMeant = [](const AlbumPtr& album) {
        // Works on a lower-case copy, so "SagaWeekend" and "weekend_saga" both match: the two
        // words may be in either order.
        std::string hri = album->Hri;
        // The parameter is unsigned because std::tolower is undefined for negative values, which a
        // plain char can have.
        std::ranges::transform(hri, hri.begin(), [](unsigned char letter) { return std::tolower(letter); });
        return hri.find("weekend") != std::string::npos && hri.find("saga") != std::string::npos;
    };
    // Searches `_albums`, which doesn't contain events, and takes the first match.
    const auto found = std::ranges::find_if(_albums, isMeant);
    return found == _albums.end() ? nullptr : *found;
}

std::vector<AlbumCollectiblePtr> GlobalCollectionFeature::Select(
    const std::function<bool(const GlobalCollectionCollectibleModel&)>& isWanted) const {
    std::vector<AlbumCollectiblePtr> wanted;
    // Goes through the cards of all indexed albums, including events. Callers that want less must
    // say so in `isWanted`.
    for (const auto& [hri, collectible] : _collectibles)
        if (isWanted(*collectible)) wanted.push_back(collectible);
    return wanted;
}

bool GlobalCollectionFeature::HasAnyCollectibles() const {
    return std::ranges::any_of(_collectibles, [](const auto& entry) { return entry.second->Count > 0; });
}

int GlobalCollectionFeature::GetNewCollectiblesCount() const {
    // Leave out an event that is over: the player can no longer look at its new cards.
    const AlbumPtr timed = TimedCollection();
    const auto isNews = [&](const GlobalCollectionCollectibleModel& collectible) {
        // Compares addresses. When no event is running, `timed` is null and matches no album, so
        // new event cards are left out.
        return collectible.IsNew && (!collectible.IsEvent() || &collectible.Collection().Album() == timed.get());
    };
    return static_cast<int>(Select(isNews).size());
}

void GlobalCollectionFeature::UpdateCollectionViewed(GlobalCollectionModel& collection) {
    // Changes the objects in place, so pass the set from the index, not a copy, or the marks would
    // remain.
    for (auto& collectible : collection.Collectibles) collectible.IsNew = false;
    OnCollectionViewed.Raise();
}

bool GlobalCollectionFeature::IsNowTradable(const GlobalCollectionCollectibleModel& collectible) const {
    const auto& hours = collectible.TradableAt;
    // A card without hours is not tradable.
    return hours && GetService<ServerTimeService>()->IsTimeSpanCurrentlyActive(hours->From, hours->To);
}

std::vector<AlbumCollectiblePtr> GlobalCollectionFeature::GetNowTradableCollectibles() const {
    return Select([this](const auto& collectible) { return IsNowTradable(collectible); });
}

std::optional<DateRange> GlobalCollectionFeature::TryGetNowTradableTime() const {
    // If cards with different hours are tradable now, the hours of the first one found are
    // returned.
    if (const auto tradable = GetNowTradableCollectibles(); !tradable.empty()) return tradable.front()->TradableAt;
    const auto time = GetService<ServerTimeService>();
    std::optional<DateRange> next;
    for (const auto& [hri, collectible] : _collectibles) {
        const auto& hours = collectible->TradableAt;
        // Otherwise take the earliest start that is still ahead: of starts in 5 and 3 hours, the
        // one in 3. Without any, the result is empty.
        if (hours && time->TimeLeft(hours->From) > stage::Ticks::zero() && (!next || hours->From < next->From))
            next = hours;
    }
    return next;
}

// Deposits and claims

void GlobalCollectionFeature::Deposit(const pellavo::Item& item) {
    // A card that isn't in the albums is skipped without an event.
    const AlbumCollectiblePtr collectible = TryGetCollectible(item.id());
    if (!collectible) return;
    GlobalCollectionModel& collection = collectible->Collection();
    // Must be read before the count changes. Together with the check below, it makes sure that
    // only the deposit that completes the set goes on.
    const bool wasIncomplete = collection.Count() < collection.Total();
    // Only the first copy makes a card new. This also has to look at the count before the amount
    // is added.
    if (collectible->Count == 0 && item.amount() > 0) {
        collectible->IsNew = true;
        if (collectible->IsEvent()) ShowFound(collectible);
    }
    // Add before raising the event, because listeners such as the duplicates popup read the count
    // from the card.
    collectible->Count += item.amount();
    OnCollectibleAdded.Raise(item.id());
    // With a total of 9, a deposit that moves the set from 8 to 9 goes on. A later double, from 9
    // to 9, returns here.
    if (!wasIncomplete || collection.Count() < collection.Total()) return;
    // Tell the queue of rewards that a letter with the prize for this set will arrive soon, unless the letter is
    // already here.
    if (!collection.IsCompleted) _rewards->Expect(collection.Hri);
    OnCollectionCompleted.Raise(collection);
}

void GlobalCollectionFeature::DepositActivatedWildcards(const std::vector<pellavo::ItemActivatedWildcard>& wildcards) {
    // Skip wildcards with a known uid, because a fetch may have listed them already.
    for (const auto& wildcard : wildcards)
        if (std::ranges::find(_activatedWildcards, wildcard.uid(), &pellavo::ItemActivatedWildcard::uid) ==
            _activatedWildcards.end())
            _activatedWildcards.push_back(wildcard);
    ClaimActivatedWildcards();
}

void GlobalCollectionFeature::DepositMegaRewardTokens(std::int64_t amount) {
    // The goal is a running total: with 100 tokens before this tier and 50 within it, the goal is
    // 150. A deposit of 20 at 140 crosses it and expects the prize once; the next one finds
    // `wasShort` false.
    const std::int64_t goal = _megaReward.TokensBefore() + _megaReward.TotalProgress();
    const bool wasShort = _megaReward.CurrentTokenCount < goal;
    _megaReward.CurrentTokenCount += amount;
    if (wasShort && _megaReward.CurrentTokenCount >= goal) _rewards->Expect(GrandPrizeId(_megaReward.CurrentTier()));
    OnMegaRewardUpdated.Raise();
}

// The pointer has no type, so ChestFeature can keep a hold without knowing RewardQueue.
std::shared_ptr<void> GlobalCollectionFeature::HoldRewards() { return _rewards->Hold(); }
void GlobalCollectionFeature::AfterRewards(std::function<void()> callback) { _rewards->WhenEmpty(std::move(callback)); }

// Claims the current timed claim and passes on the id of a chest for the caller to show, or an
// empty id if the packages show their contents themselves.
void GlobalCollectionFeature::ClaimTimedClaim(ResultCallbackOf<std::string> onComplete) {
    // Begin takes the callback, and End passes it the result under the same key. If Begin refuses,
    // no request is sent.
    if (!_trades.Begin(_timedClaim, std::move(onComplete))) return;
    pellavo::TimedClaimClaimRequest request;
    request.set_timedclaim(_timedClaim);
    // The key is captured by value because the answer replaces `_timedClaim` before End is called.
    GetFeature<TradeFeature>()->Emit<pellavo::TimedClaimClaimResponse>(
        request, InAnyCase([this, claim = _timedClaim](const auto& answer) {
            // A failure leaves the claim and its cooldown as they were, so the same claim can be
            // sent again.
            if (answer.Failed()) return _trades.End(claim, Result<std::string>(answer, std::string()));
            _timedClaim = answer.Data().timedclaim().hri();
            _cooldownExpiresAt.reset();
            if (answer.Data().has_timedclaim()) _cooldownExpiresAt = answer.Data().timedclaim().cooldownexpiresat();
            // Take the contents out of their packages.
            const pellavo::Items& received = answer.Data().receiveditems();
            pellavo::Items held = received;
            held.mutable_container()->clear_unlockedrandompackages();
            for (const auto& package : received.container().unlockedrandompackages().data())
                held.MergeFrom(package.items());
            // What is left without the chests decides who shows the reward. A package with just a
            // chest leaves nothing, and the chest's id goes to the caller. A package with a chest
            // and coins leaves the coins, and the id is empty.
            pellavo::Items others = held;
            others.mutable_container()->mutable_artifacts()->clear_chests();
            const auto& chests = held.container().artifacts().chests().data();
            // If there is only a chest, the caller shows it. Grant it without its package, which would open a popup as
            // well. If there is anything else, grant the packages, whose popups show the contents.
            const bool isChest = !chests.empty() && !pellavo::Any(others);
            GetService<InventoryBingoService>()->Grant(isChest ? held : received)->Deposit();
            GetFeature<ChestFeature>()->OnTimedClaimUpdated.Raise();
            _trades.End(claim, isChest ? chests[0].id() : std::string());
        }));
}

// Trading doubles

std::vector<AlbumCollectiblePtr> GlobalCollectionFeature::GetCollectiblesWithDuplicates() const {
    // One copy always stays with the player, so a card needs at least 2. Albums that are excluded
    // from the trade shop don't count.
    return Select([](const auto& collectible) {
        return collectible.Count > 1 && !collectible.Collection().Album().ExcludeFromTradeShop;
    });
}

std::int64_t GlobalCollectionFeature::GetDuplicateStars() const {
    std::int64_t stars = 0;
    for (const auto& collectible : GetCollectiblesWithDuplicates()) stars += collectible->DuplicateStars();
    return stars;
}

bool GlobalCollectionFeature::EnoughDuplicateStars(const TradeShopChestModel& chest) const {
    return GetDuplicateStars() >= chest.PriceInDuplicateRanks;
}

bool GlobalCollectionFeature::EnoughDuplicateStars() const {
    // Looks at the stars only: a chest that is still cooling down counts too.
    return std::ranges::any_of(_tradeShop.Chests, [this](const auto& chest) { return EnoughDuplicateStars(*chest); });
}

bool GlobalCollectionFeature::CanClaim(const TradeShopChestModel& chest) const {
    // The flag dates from the last answer. The cooldown may have run out since then, so the clock
    // can allow the claim as well.
    return chest.CanClaim || GetService<ServerTimeService>()->TimeLeft(chest.CooldownExpiresAt) <= stage::Ticks::zero();
}

int GlobalCollectionFeature::GetClaimableChestsCount() const {
    return static_cast<int>(std::ranges::count_if(_tradeShop.Chests, [this](const auto& chest) {
        // A chest that is cooling down counts if its cooldown can be cleared, but only when the
        // doubles can pay for it.
        return (CanClaim(*chest) || chest->CanClearCooldown) && EnoughDuplicateStars(*chest);
    }));
}

// Trades the selected cards for a chest and passes the chest's id to the caller. `selectedIds`
// holds one id for each copy, so an id may occur more than once.
void GlobalCollectionFeature::ClaimTradeShopChest(const TradeShopChestModel& chest,
    const std::vector<std::string>& selectedIds, ResultCallbackOf<std::string> onComplete) {
    pellavo::TradeShopClaimChestRequest request;
    request.set_chest(chest.Hri);
    request.mutable_globalcollectibles()->Add(selectedIds.begin(), selectedIds.end());
    // The whole request is the key, so the same chest with other cards is a different trade.
    const std::string claim = request.SerializeAsString();
    if (!_trades.Begin(claim, std::move(onComplete))) return;
    using ChestId = Result<std::string>;
    GetFeature<TradeFeature>()->Claim<pellavo::TradeShopClaimChestResponse>(
        request, InAnyCase([this, claim](const auto& answer, const auto& reward) {
            if (!reward) return _trades.End(claim, ChestId::Failure("Error occured trading chest", answer.ErrorCode()));
            // Deposit the chest before it is opened, because opening takes it out of the inventory.
            reward->Deposit();
            _tradeShop.Parse(answer.Data().tradeshop());
            OnTradeShopUpdated.Raise();
            const auto& chests = reward->Items().container().artifacts().chests().data();
            // An answer without a usable chest is a failure for the caller, although the rest of
            // the reward has been deposited by now.
            if (chests.empty() || chests[0].id().empty())
                return _trades.End(claim, ChestId::Failure("Error occured trading chest: chest was not given"));
            // Comes last, so that the inventory and the trade shop are up to date when the caller
            // opens the chest.
            _trades.End(claim, ChestId(chests[0].id()));
        }));
}

void GlobalCollectionFeature::ClearTradeShopChestCooldown(const TradeShopChestModel& chest, ResultCallback onComplete) {
    pellavo::TradeShopClearCooldownRequest request;
    request.set_chest(chest.Hri);
    GetFeature<TradeFeature>()->Claim<pellavo::TradeShopClearCooldownResponse>(
        request, InAnyCase([this, onComplete = std::move(onComplete)](const auto& answer, const auto&) {
            // After a failure the shop stays as it was, and no event is raised.
            if (answer.Success()) {
                _tradeShop.Parse(answer.Data().tradeshop());
                OnTradeShopUpdated.Raise();
            }
            // Called after success and failure alike, and without a check, so callers must pass a
            // callback.
            onComplete(answer);
        }));
}

}  // namespace Engine
