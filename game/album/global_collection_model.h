// The albums that the player fills. An album has collections, and these have cards, which the code calls collectibles.
// The data is what the server has sent. The game updates the counts until it fetches the albums again.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "protocol/sharedPackagesAndItems.pb.h"

namespace pellavo {
class GlobalCollectionsFetchResponse_GlobalCollectible;
class GlobalCollectionsFetchResponse_GlobalCollection;
class GlobalCollectionsFetchResponse_GlobalCollectionAlbum;
class MegaReward;
class TradeShop;
class TradeShopChest;
}  // namespace pellavo

namespace Engine {

class GameContentShopPack;
class GlobalCollectionAlbumModel;
class GlobalCollectionModel;

// Milliseconds since 1970, by the server's clock. 0 means that there is no start or no end.
struct DateRange {
    std::int64_t From = 0, To = 0;
};

class GlobalCollectionCollectibleModel final {
public:
    GlobalCollectionCollectibleModel(
        const pellavo::GlobalCollectionsFetchResponse_GlobalCollectible& record, GlobalCollectionModel& collection);

    std::string Hri, Name, Description;
    // The rarity, from 1 to 5. It is also the number of stars that a double is worth.
    int Rarity = 1;
    bool Sendable = false, IsTrophy = false;
    // The hours in which this card can be sent, although it usually can't. nullopt if there are none.
    std::optional<DateRange> TradableAt;
    // The room in which a trophy is won, or 0.
    int GotoRoom = 0;

    std::int64_t Count = 0;

    GlobalCollectionModel& Collection() const { return *_collection; }
    bool IsExclusive() const { return !Sendable || IsTrophy; }
    bool IsEvent() const;
    std::int64_t DuplicateStars() const { return Count > 1 ? Rarity * (Count - 1) : 0; }
    // Whether the player received the first copy of this card since the game started, and hasn't looked at its
    // collection after that.
    bool IsNew = false;

private:
    GlobalCollectionModel* _collection;
};

class GlobalCollectionModel final {
public:
    GlobalCollectionModel(const pellavo::GlobalCollectionsFetchResponse_GlobalCollection& record,
        GlobalCollectionAlbumModel& album, int index);

    std::string Hri, Name, Asset;
    pellavo::Items Reward;
    int UnlockLevel = 0;
    std::vector<GlobalCollectionCollectibleModel> Collectibles;

    bool IsCompleted = false;

    GlobalCollectionAlbumModel& Album() const { return *_album; }
    int Total() const { return static_cast<int>(Collectibles.size()); }
    // The number of different cards that the player has.
    int Count() const;
    int CountNew() const;
    // The last collection of an album is followed by the first one.
    GlobalCollectionModel& Next() const;
    GlobalCollectionModel& Previous() const;

private:
    GlobalCollectionAlbumModel* _album;
    int _index;
};

// An album. Each shared pointer to one of its collections or cards keeps the whole album in memory.
class GlobalCollectionAlbumModel final {
public:
    explicit GlobalCollectionAlbumModel(const pellavo::GlobalCollectionsFetchResponse_GlobalCollectionAlbum& record);
    GlobalCollectionAlbumModel(const GlobalCollectionAlbumModel&) = delete;
    GlobalCollectionAlbumModel& operator=(const GlobalCollectionAlbumModel&) = delete;

    std::string Hri, Name, Asset;
    std::int64_t StartsAt = 0, EndsAt = 0;
    // The prize for completing the whole album. Empty if only its collections win prizes.
    pellavo::Items CompletionReward;
    bool HasCompletionReward = false;
    // Whether this album is an event, which lasts only a few hours.
    bool IsEvent = false;
    // Whether the doubles of this album can't be traded for chests.
    bool ExcludeFromTradeShop = false;
    // The number of credits that the player gets for each star of their doubles when they restart the completed album.
    int StarModifier = 0;
    // The pack that the player buys to restart the completed album. Null if that isn't possible.
    const GameContentShopPack* ShopPack = nullptr;
    std::vector<GlobalCollectionModel> Collections;

    bool IsCompleted = false;

    GlobalCollectionModel& GetCollection(int index);
    std::int64_t DuplicateStars() const;
    // Empties the album. `IsNew` doesn't change.
    void Reset();
};

using AlbumPtr = std::shared_ptr<GlobalCollectionAlbumModel>;
using AlbumCollectionPtr = std::shared_ptr<GlobalCollectionModel>;
using AlbumCollectiblePtr = std::shared_ptr<GlobalCollectionCollectibleModel>;

// The grand prize. The player wins it by collecting seals, which are part of the prizes for full sets.
class GlobalCollectionMegaRewardModel final {
public:
    std::int64_t CurrentTokenCount = 0;

    // Reads the current tier of the grand prize. Pass null if there is no grand prize now. The number of the player's
    // seals doesn't change.
    void Parse(const pellavo::MegaReward* record);

    bool IsActive() const { return _isActive; }
    int CurrentTier() const { return _currentTier; }
    // The number of seals that the current tier needs, and the number that all tiers before it needed.
    int TotalProgress() const { return _ends - _begins; }
    int TokensBefore() const { return _begins; }
    const pellavo::Items& Reward() const { return _reward; }

private:
    bool _isActive = false;
    int _currentTier = 0, _begins = 0, _ends = 0;
    pellavo::Items _reward;
};

// A chest that the player can buy with doubles. After that, it is on cooldown for a while.
struct TradeShopChestModel final {
    std::string Hri;
    bool CanClaim = false, CanClearCooldown = false;
    std::int64_t CooldownExpiresAt = 0;
    int PriceInDuplicateRanks = 0;
    pellavo::Items ClearCooldownPrice;

    void Parse(const pellavo::TradeShopChest& record);
    // Returns a text for logs.
    std::string ToString() const;
};

class GlobalCollectionTradeShopModel final {
public:
    // The chests, in the order in which they first appeared. Screens may keep the pointers until the albums are fetched
    // again.
    std::vector<std::shared_ptr<TradeShopChestModel>> Chests;

    // Updates the chests in the record. All others stay as they are.
    void Parse(const pellavo::TradeShop& record);
};

}  // namespace Engine
