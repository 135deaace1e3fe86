/*
 * Turns the server's answer into a tree of albums, collections and cards. An album builds its
 * collections in place, these build their cards, and every child keeps a plain pointer to its
 * parent, so nothing in the tree may move. After that, the code here changes only counts and
 * completion flags in it. The grand prize and the trade shop are separate: their Parse functions
 * overwrite existing objects and can run again for a new answer.
 */
#include "game/album/global_collection_model.h"

#include <algorithm>

#include "protocol/cmdDataGlobalCollectionsFetch.pb.h"

namespace Engine {

// A rank below 1, such as the 0 of an unset field, becomes 1, so that doubles are worth something:
// three copies then give 1 * (3 - 1) = 2 stars.
GlobalCollectionCollectibleModel::GlobalCollectionCollectibleModel(
    const pellavo::GlobalCollectionsFetchResponse_GlobalCollectible& record, GlobalCollectionModel& collection)
    : Hri(record.hri()),
      Name(record.name()),
      Description(record.description()),
      Rarity(std::max(1, record.rank())),
      Sendable(record.tradable()),
      IsTrophy(record.istrophy()),
      TradableAt(record.has_tradableat()
                     ? std::optional(DateRange{record.tradableat().from(), record.tradableat().to()})
                     : std::nullopt),
      GotoRoom(record.trophyaction().roomid()),
      Count(record.count()),
      _collection(&collection) {}

bool GlobalCollectionCollectibleModel::IsEvent() const { return _collection->Album().IsEvent; }

GlobalCollectionModel::GlobalCollectionModel(const pellavo::GlobalCollectionsFetchResponse_GlobalCollection& record,
    GlobalCollectionAlbumModel& album, int index)
    : Hri(record.hri()),
      Name(record.name()),
      Asset(record.asset().name()),
      Reward(record.completionreward().items()),
      UnlockLevel(record.unlocklevel()),
      IsCompleted(record.iscompleted()),
      _album(&album),
      _index(index) {
    // The cards store the address of this collection, so it must be built in its final place. The
    // album sees to that by reserving its own vector first.
    Collectibles.reserve(record.globalcollectibles().size());
    for (const auto& collectible : record.globalcollectibles()) Collectibles.emplace_back(collectible, *this);
}

int GlobalCollectionModel::Count() const {
    return static_cast<int>(std::ranges::count_if(Collectibles, [](const auto& card) { return card.Count > 0; }));
}

int GlobalCollectionModel::CountNew() const {
    return static_cast<int>(std::ranges::count_if(Collectibles, [](const auto& card) { return card.IsNew; }));
}

// Both may ask for an index outside the album. With four collections, Next of the last asks for 4
// and gets the first, and Previous of the first asks for -1 and gets the last.
GlobalCollectionModel& GlobalCollectionModel::Next() const { return _album->GetCollection(_index + 1); }
GlobalCollectionModel& GlobalCollectionModel::Previous() const { return _album->GetCollection(_index - 1); }

GlobalCollectionAlbumModel::GlobalCollectionAlbumModel(
    const pellavo::GlobalCollectionsFetchResponse_GlobalCollectionAlbum& record)
    : Hri(record.hri()),
      Name(record.name()),
      Asset(record.asset().name()),
      StartsAt(record.startsat()),
      EndsAt(record.endsat()),
      CompletionReward(record.completionreward().items()),
      HasCompletionReward(record.has_completionreward()),
      // An album with this name is an event, whatever its type.
      IsEvent(record.type() == "event" || record.name() == "03_Event_001"),
      ExcludeFromTradeShop(record.excludefromtradeshop()),
      StarModifier(record.starconversionmodifier()),
      IsCompleted(record.iscompleted()) {
    // Reserve the space, because albums, collections and cards point at each other and must not move.
    Collections.reserve(record.globalcollections().size());
    for (int i = 0; i < record.globalcollections_size(); ++i)
        Collections.emplace_back(record.globalcollections(i), *this, i);
}

// Doesn't wrap by remainder: with four collections, 5 gives the first one, not the second.
// Negative values come first, because the cast would turn -1 into a huge number and give the first
// collection. The album must have at least one collection.
GlobalCollectionModel& GlobalCollectionAlbumModel::GetCollection(int index) {
    if (index < 0) return Collections.back();
    return static_cast<std::size_t>(index) < Collections.size() ? Collections[static_cast<std::size_t>(index)]
                                                                : Collections.front();
}

// Counts the stars even if ExcludeFromTradeShop is set. A card of rarity 3 with four copies adds 3
// * 3 = 9.
std::int64_t GlobalCollectionAlbumModel::DuplicateStars() const {
    std::int64_t stars = 0;
    for (const auto& collection : Collections)
        for (const auto& collectible : collection.Collectibles) stars += collectible.DuplicateStars();
    return stars;
}

void GlobalCollectionAlbumModel::Reset() {
    IsCompleted = false;
    for (auto& collection : Collections) {
        collection.IsCompleted = false;
        for (auto& collectible : collection.Collectibles) collectible.Count = 0;
    }
}

// Null only clears the active flag. The tier, limits and prize of the last record remain, so check
// IsActive before using them.
void GlobalCollectionMegaRewardModel::Parse(const pellavo::MegaReward* record) {
    _isActive = record != nullptr;
    if (!record) return;
    _currentTier = record->currenttier();
    // Both numbers include the seals of earlier tiers. If they are 10 and 25, this tier needs 15.
    _begins = record->currenttiertokensrequired();
    _ends = record->nexttiertokensrequired();
    _reward = record->completionreward().items();
}

void TradeShopChestModel::Parse(const pellavo::TradeShopChest& record) {
    Hri = record.chest();
    CanClaim = record.canclaim();
    CanClearCooldown = record.canclearcooldown();
    CooldownExpiresAt = record.cooldownexpiresat();
    PriceInDuplicateRanks = record.priceinduplicateranks();
    ClearCooldownPrice = record.clearcooldownprice().items();
}

std::string TradeShopChestModel::ToString() const {
    return "HRI = " + Hri + ", CanClaim = " + (CanClaim ? "true" : "false") +
           ", CanClear = " + (CanClearCooldown ? "true" : "false") +
           ", CooldownExpiresAt = " + std::to_string(CooldownExpiresAt) +
           ", PriceInDuplicateRanks = " + std::to_string(PriceInDuplicateRanks);
}

void GlobalCollectionTradeShopModel::Parse(const pellavo::TradeShop& record) {
    for (const auto& chest : record.chests()) {
        // A new chest goes to the end, and insert returns its position, so the next line fills new
        // and known chests alike. Known ones change in place, so existing pointers see the new
        // values.
        auto known = std::ranges::find(Chests, chest.chest(), [](const auto& model) { return model->Hri; });
        if (known == Chests.end()) known = Chests.insert(known, std::make_shared<TradeShopChestModel>());
        (*known)->Parse(chest);
    }
}

}  // namespace Engine
