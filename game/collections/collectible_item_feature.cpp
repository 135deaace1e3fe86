/*
 * Keeps the counts of the player's collectibles, works out progress from them, and fetches
 * descriptions and trades copies through the server. Progress isn't stored: the methods walk the
 * tiers of the content model and compare them with the current counts, so there is nothing to
 * refresh after a change. Gains and losses go through Deposit(), which updates the count and then
 * raises the events; SetData() fills the counts without events. Descriptions are cached by id
 * until a first copy arrives. Trades deposit their outcome before they call back, so callers see
 * the new counts.
 */
#include "game/collections/collectible_item_feature.h"

#include <numeric>

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/room.h"
#include "game/guide/tutorial_feature.h"
#include "game/inventory/trade_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/session/login_feature.h"
#include "protocol/cmdDataCollectibleInfo.pb.h"
#include "protocol/cmdDataCollectibleTradeAll.pb.h"
#include "protocol/cmdDataCollectibleTradeUp.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

using Pieces = std::vector<const GameContentCollectible*>;

// Returns nullopt, with an error in the log, if the id isn't a number.
std::optional<int> ParseId(const pellavo::Item& item, const char* operation) {
    const auto id = stage::ReadNumber(item.id());
    if (!id)
        Debugger::LogError(
            std::string("[Feature][Collectible] ") + operation + ": Failed to parse collectible id", item.id());
    return id;
}

// Counts different collectibles, not copies: with 3, 0 and 1 copies of three collectibles the
// result is 2.
int CountOwned(const Pieces& collectibles, const CollectibleDictionary& owned) {
    return static_cast<int>(
        std::ranges::count_if(collectibles, [&](const auto* collectible) { return owned[collectible->Id] > 0; }));
}

bool Contains(const Pieces& collectibles, int id) {
    return std::ranges::any_of(collectibles, [id](const auto* collectible) { return collectible->Id == id; });
}

}  // namespace

// A negative amount takes copies away. Set() stops at 0, so taking 5 from 2 leaves 0, and the
// entry stays in the map.
void CollectibleDictionary::Add(int collectibleId, std::int64_t amount) {
    Set(collectibleId, stage::WrappingAdd((*this)[collectibleId], amount));
}

// Counts copies, so 3, 0 and 1 give 4. The start value has to be a 64-bit zero, because
// std::accumulate() keeps its running sum in the type of that value, and a plain 0 would cut it to
// int.
std::int64_t CollectibleDictionary::Sum() const {
    return std::accumulate(_collectibles.begin(), _collectibles.end(), std::int64_t{0},
        [](std::int64_t sum, const auto& entry) { return stage::WrappingAdd(sum, entry.second); });
}

void CollectibleItemFeature::Initialize() {
    BaseItemFeature::Initialize();
    const auto summary = GetFeature<EndGameSummaryFeature>();
    // Without this feature none of the callbacks below are set up, the tutorial's included.
    if (!summary) return;
    GetFeature<TutorialFeature>()->HasAllSouvenirs = [this](int collectionId) {
        // The current tier is the first incomplete one or, failing that, the last open one. So if
        // it is complete, all open tiers are.
        return GetCurrentTier(collectionId).Completed();
    };
    Keep(summary->OnRideBegins.Subscribe([this] { KeepWonPictures(); }));
    Keep(summary->OnRideFinished.Subscribe([this] { ShowAchievedCollectiblesPopup(); }));
}

const GameContentModel& CollectibleItemFeature::Content() const {
    return GetFeature<GameContentFeature>()->GetGameContentModel();
}

int CollectibleItemFeature::TierLimit(const GameContentCollection& collection) const {
    // A collection without a room has no limit: IsTierOpen() treats values below 1 as open, and
    // the loop in GetCurrentTier() meets no tier with this number to stop at.
    if (!collection.Room) return -1;
    return GetFeature<LoginFeature>()->IsSystemUser() ? collection.Room->RollingGroupLimitSystem
                                                      : collection.Room->RollingGroupLimit;
}

// Searches the tiers of one collection after another and stops at the first match, so an id that
// isn't there costs a walk through the whole content.
const GameContentCollection* CollectibleItemFeature::TryGetCollectibleCollection(int collectibleId) const {
    for (const GameContentCollection* collection : Content().Collections)
        for (const auto& [tier, collectibles] : collection->Collectibles)
            if (Contains(collectibles, collectibleId)) return collection;
    Debugger::Log("Failed to find collection that has collectible with id: " + std::to_string(collectibleId));
    return nullptr;
}

int CollectibleItemFeature::GetCollectibleTier(const GameContentCollection& collection, int collectibleId) const {
    for (const auto& [tier, collectibles] : collection.Collectibles)
        if (Contains(collectibles, collectibleId)) return tier;
    // Callers can't tell this from a collectible that really is in tier 1.
    return 1;
}

CollectionTier CollectibleItemFeature::GetCurrentTier(int collectionId) const {
    const GameContentCollection* const collection = Content().CollectionsById.Find(collectionId);
    // An unknown id gives an empty tier, 0 of 0, for which Completed() is true.
    return collection ? GetCurrentTier(*collection) : CollectionTier{};
}

// Goes up through the tiers and stops at the first incomplete one or at the limit, whichever comes
// first. Suppose there are 3 tiers of 5 collectibles and the limit is 2. With 5 and 3 owned, the
// result is tier 2 with 3 of 5. With 5 and 5, it is tier 2 with 5 of 5, and tier 3 isn't looked
// at. This relies on the tiers being listed in ascending order.
CollectionTier CollectibleItemFeature::GetCurrentTier(
    const GameContentCollection& collection, const CollectibleDictionary& owned) const {
    const int limit = TierLimit(collection);
    CollectionTier current;
    for (const auto& [tier, collectibles] : collection.Collectibles) {
        current = {tier, CountOwned(collectibles, owned), static_cast<int>(collectibles.size())};
        if (tier == limit || !current.Completed()) break;
    }
    return current;
}

bool CollectibleItemFeature::IsCollectionTierComplete(const GameContentCollection& collection, int tier) const {
    const Pieces* const collectibles = collection.Collectibles.Find(tier);
    // False for a tier that the collection doesn't have. A tier without collectibles counts as
    // complete, since 0 equals 0.
    return collectibles && CountOwned(*collectibles, _userCollectibles) == static_cast<int>(collectibles->size());
}

bool CollectibleItemFeature::IsCollectionComplete(const GameContentCollection& collection) const {
    return std::ranges::all_of(collection.Collectibles, [&](const auto& entry) {
        // Tiers that aren't open yet don't count against the player: with a limit of 2, a
        // collection is complete without tier 3. If the limit rises, it is incomplete again until
        // that tier is collected too.
        return !IsTierOpen(collection, entry.first) || IsCollectionTierComplete(collection, entry.first);
    });
}

// Lists the continent's own collection first, then those of its rooms. Ids without a collection in
// the content are left out, so the list has no null pointers. An unknown continent gives an empty
// list.
std::vector<const GameContentCollection*> CollectibleItemFeature::GetContinentsAllCollections(int continentId) const {
    std::vector<const GameContentCollection*> collections;
    const auto add = [&](int collectionId) {
        if (const auto* const collection = Content().CollectionsById.Find(collectionId))
            collections.push_back(collection);
    };
    if (const GameContentContinent* const continent = Content().Continents.Find(continentId)) {
        add(continent->CollectionId);
        for (const GameContentRoom* room : continent->Rooms) add(room->CollectionId);
    }
    return collections;
}

bool CollectibleItemFeature::IsContinentComplete(int continentId) const {
    return std::ranges::all_of(GetContinentsAllCollections(continentId),
        [this](const auto* collection) { return IsCollectionComplete(*collection); });
}

stage::Vector2 CollectibleItemFeature::CalculateContinentProgress(int continentId) const {
    stage::Vector2 progress;
    for (const GameContentCollection* collection : GetContinentsAllCollections(continentId))
        for (const auto& [tier, collectibles] : collection->Collectibles) {
            // Closed tiers are left out of both numbers, so that the player can reach the full
            // total. For example, 5 of 5 in one open tier and 2 of 6 in another add up to (7, 11).
            if (!IsTierOpen(*collection, tier)) continue;
            progress += stage::Vector2(static_cast<float>(CountOwned(collectibles, _userCollectibles)),
                static_cast<float>(collectibles.size()));
        }
    return progress;
}

// Adds to the counts that are already there and doesn't replace them, so Reset() has to come first
// if the items are the full state. Several items with the same id add up. Items whose id can't be
// read are logged and skipped.
void CollectibleItemFeature::SetData(const pellavo::Items& items) {
    for (const pellavo::Item& item : GetItems(items))
        if (const auto id = ParseId(item, "SetData")) _userCollectibles.Add(*id, item.amount());
}

void CollectibleItemFeature::Deposit(const pellavo::Item& item) {
    if (const auto id = ParseId(item, "Deposit")) Deposit(*id, item.amount());
}

void CollectibleItemFeature::Deposit(int collectibleId, std::int64_t amount) {
    // Forget the description of a new collectible, so that it is requested again: the server reveals more of the story
    // once the player has the collectible.
    if (_userCollectibles[collectibleId] == 0) _collectibleDescriptions.erase(collectibleId);
    // The count changes before the events, because listeners read it and may ask for the
    // description again at once: the info popup does both.
    _userCollectibles.Add(collectibleId, amount);
    OnItemUpdate.Raise(*this);
    OnCollectibleAdded.Raise(collectibleId);
}

// Players must keep at least one copy of each collectible. `item` must have a negative amount.
bool CollectibleItemFeature::CanWithdraw(const pellavo::Item& item) const {
    const auto id = ParseId(item, "CanWithdraw");
    // With 3 copies, an amount of -2 leaves 1 and is allowed, while -3 leaves 0 and isn't. An item
    // whose id can't be read is refused.
    return id && stage::WrappingAdd(_userCollectibles[*id], item.amount()) > 0;
}

void CollectibleItemFeature::GetCollectibleDescriptions(
    const std::vector<int>& collectibleIds, ResultCallbackOf<std::map<int, CollectibleDescriptionData>> onComplete) {
    // Runs either at once or when the response arrives. By then the caller's vector may be gone,
    // so the ids are copied, and self keeps the feature alive until the callback has run.
    const auto answer = [this, self = shared_from_this(), collectibleIds, onComplete = std::move(onComplete)] {
        std::map<int, CollectibleDescriptionData> descriptions;
        for (const int id : collectibleIds) {
            const auto known = _collectibleDescriptions.find(id);
            if (known == _collectibleDescriptions.end())
                Debugger::LogError(
                    "[Feature][Collectible] A description for the collectible isn't set!", std::to_string(id));
            // An unknown description is returned empty but isn't put in the cache, so the next
            // call asks the server for it again.
            descriptions[id] = known == _collectibleDescriptions.end() ? CollectibleDescriptionData{} : known->second;
        }
        onComplete(std::move(descriptions));
    };

    pellavo::CollectibleInfoRequest request;
    for (const int id : collectibleIds)
        if (!_collectibleDescriptions.contains(id)) request.add_ids(id);
    // If all descriptions are known, onComplete runs before this method returns, so callers have
    // to be ready for it when they call.
    if (request.ids().empty()) return answer();
    GetSocketService()->Emit<pellavo::CollectibleInfoResponse>(request, InAnyCase([this, answer](const auto& response) {
        if (response.Failed()) Debugger::LogError("[Feature][Collectible] Failed to get collectible descriptions!");
        for (const auto& collectible : response.Data().info()) {
            std::string description = collectible.description();
            std::erase(description, '\r');
            _collectibleDescriptions[collectible.id()] = {std::move(description), collectible.fb_story_request_url()};
        }
        answer();
    }));
}

void CollectibleItemFeature::TradeUpCollectible(int collectibleId, ResultCallbackOf<TradeUpResponseData> onComplete) {
    pellavo::CollectibleTradeUpRequest request;
    request.set_collectible_id(collectibleId);
    // False means that a trade of this collectible is still waiting for its answer. No second
    // request is sent then, so a double press doesn't trade twice.
    if (!_trades.Begin(std::to_string(collectibleId), std::move(onComplete))) return;
    GetFeature<TradeFeature>()->Emit<pellavo::CollectibleTradeUpResponse>(
        request, InAnyCase([this, collectibleId](const auto& response) {
            // Stays a failure unless the response succeeded. Either way End() is reached below
            // with the key that was given to Begin(), so the trade doesn't stay pending.
            Result<TradeUpResponseData> result = Result<TradeUpResponseData>::Failure(
                "Failed to trade up " + std::to_string(collectibleId) + "!", response.ErrorCode());
            if (response.Success()) {
                const auto& trade = response.Data();
                // With a ratio of 3, the player loses 3 copies and gains 1 of the rewarded
                // collectible. The ratio becomes a 64-bit number before the minus sign, so that
                // negating it can't overflow a narrower type.
                Deposit(trade.collectibleid(), -std::int64_t{trade.traderatio()});
                Deposit(trade.rewardedcollectibleid(), 1);
                result = TradeUpResponseData{trade.collectibleid(), trade.rewardedcollectibleid(), trade.traderatio()};
            }
            _trades.End(std::to_string(collectibleId), result);
        }));
}

void CollectibleItemFeature::TradeAllCollectibles(
    int collectionId, int tier, ResultCallbackOf<TradeAllResponseData> onComplete) {
    // The space keeps the keys apart: without it, collection 1 with tier 12 and collection 11 with
    // tier 2 would both be 112.
    const std::string set = std::to_string(collectionId) + " " + std::to_string(tier);
    if (!_tradesOfSets.Begin(set, std::move(onComplete))) return;
    pellavo::CollectibleTradeAllRequest request;
    request.set_collection_id(collectionId);
    request.set_rolling_group_id(tier);
    GetFeature<TradeFeature>()->Emit<pellavo::CollectibleTradeAllResponse>(
        request, InAnyCase([this, collectionId, set](const auto& response) {
            Result<TradeAllResponseData> result = Result<TradeAllResponseData>::Failure(
                "Failed to trade all collectibles of the collection with id: " + std::to_string(collectionId) + "!",
                response.ErrorCode());
            if (response.Success()) {
                const auto& trades = response.Data().trades();
                // Deposit how much each count has changed, not the final count: the server's counts include the prizes
                // of the last round, which may not have been deposited here yet. A collectible that was traded several
                // times has several entries: compare the first with the last.
                std::map<int, std::int64_t> before, after;
                for (const auto& trade : trades) {
                    // try_emplace() keeps the first original count, while the assignment below
                    // keeps the last final count. Entries of 10 to 4 and then 4 to 1 for the same
                    // id give 10 and 1. This needs the entries to be in the order of the trades.
                    before.try_emplace(trade.collectible_id(), trade.orig_count());
                    after[trade.collectible_id()] = trade.final_count();
                }
                // Suppose the server counts 12 copies, 2 of them prizes that aren't deposited here
                // yet, and trades them down to 3. The change of -9 turns the 10 copies here into
                // 1, and the prizes later make it 3, as on the server. Setting the count to 3 now
                // would end at 5.
                for (const auto& [id, count] : after) Deposit(id, count - before[id]);
                // Callers get the entries as they came, not the net changes, so a collectible can
                // appear several times.
                result = TradeAllResponseData{{trades.begin(), trades.end()}};
            }
            _tradesOfSets.End(set, result);
        }));
}

}  // namespace Engine
