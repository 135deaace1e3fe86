// The albums as the player fills them: albums have collections, and those have cards, the collectibles. All are as the
// server sent them; the game counts on from there until it asks again.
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

// Milliseconds since 1970, by the server's clock. 0 stands for no start or no end.
struct DateRange {
    std::int64_t From = 0, To = 0;
};

class GlobalCollectionCollectibleModel final {
public:
    GlobalCollectionCollectibleModel(
        const pellavo::GlobalCollectionsFetchResponse_GlobalCollectible& record, GlobalCollectionModel& collection);

    std::string Hri, Name, Description;
    // From 1 to 5: as many stars is a double worth.
    int Rarity = 1;
    bool Sendable = false, IsTrophy = false;
    // When it can be sent though others of its rank can't. Nothing for never.
    std::optional<DateRange> TradableAt;
    // Where a trophy is won. 0 when nobody says.
    int GotoRoom = 0;

    std::int64_t Count = 0;

    GlobalCollectionModel& Collection() const { return *_collection; }
    bool IsExclusive() const { return !Sendable || IsTrophy; }
    bool IsEvent() const;
    std::int64_t DuplicateStars() const { return Count > 1 ? Rarity * (Count - 1) : 0; }
    // It came first since the player last looked.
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
    // Of how many he has at least one.
    int Count() const;
    int CountNew() const;
    // The album begins again behind its last one.
    GlobalCollectionModel& Next() const;
    GlobalCollectionModel& Previous() const;

private:
    GlobalCollectionAlbumModel* _album;
    int _index;
};

// Shared: whoever keeps one of its collections or cards keeps the album.
class GlobalCollectionAlbumModel final {
public:
    explicit GlobalCollectionAlbumModel(const pellavo::GlobalCollectionsFetchResponse_GlobalCollectionAlbum& record);
    GlobalCollectionAlbumModel(const GlobalCollectionAlbumModel&) = delete;
    GlobalCollectionAlbumModel& operator=(const GlobalCollectionAlbumModel&) = delete;

    std::string Hri, Name, Asset;
    std::int64_t StartsAt = 0, EndsAt = 0;
    // Nothing where only its collections pay.
    pellavo::Items CompletionReward;
    bool HasCompletionReward = false;
    // Runs for some hours, beside all others.
    bool IsEvent = false;
    // Its doubles are worth nothing.
    bool ExcludeFromTradeShop = false;
    // For one who fills it once more, each star of its doubles is worth so many credits.
    int StarModifier = 0;
    // What that costs. Nothing when it can't be filled again.
    const GameContentShopPack* ShopPack = nullptr;
    std::vector<GlobalCollectionModel> Collections;

    bool IsCompleted = false;

    GlobalCollectionModel& GetCollection(int index);
    std::int64_t DuplicateStars() const;
    // Empty again. What is new stays so.
    void Reset();
};

using AlbumPtr = std::shared_ptr<GlobalCollectionAlbumModel>;
using AlbumCollectionPtr = std::shared_ptr<GlobalCollectionModel>;
using AlbumCollectiblePtr = std::shared_ptr<GlobalCollectionCollectibleModel>;

// What all full sets lead to together.
class GlobalCollectionMegaRewardModel final {
public:
    std::int64_t CurrentTokenCount = 0;

    // Without a record there is no such reward. The count stays then.
    void Parse(const pellavo::MegaReward* record);

    bool IsActive() const { return _isActive; }
    int CurrentTier() const { return _currentTier; }
    // What the present tier asks for, and what was needed for those before it.
    int TotalProgress() const { return _ends - _begins; }
    int TokensBefore() const { return _begins; }
    const pellavo::Items& Reward() const { return _reward; }

private:
    bool _isActive = false;
    int _currentTier = 0, _begins = 0, _ends = 0;
    pellavo::Items _reward;
};

// A chest that doubles buy. Then it rests for a while.
struct TradeShopChestModel final {
    std::string Hri;
    bool CanClaim = false, CanClearCooldown = false;
    std::int64_t CooldownExpiresAt = 0;
    int PriceInDuplicateRanks = 0;
    pellavo::Items ClearCooldownPrice;

    void Parse(const pellavo::TradeShopChest& record);
    // For logs.
    std::string ToString() const;
};

class GlobalCollectionTradeShopModel final {
public:
    // In the order in which they first came. Screens may keep them.
    std::vector<std::shared_ptr<TradeShopChestModel>> Chests;

    // Those that the record does not name stay as they are.
    void Parse(const pellavo::TradeShop& record);
};

}  // namespace Engine
