// The pieces of collections that the player holds, and how far that brings him.
#pragma once

#include <map>

#include "framework/engine.h"
#include "game/inventory/item_feature.h"
#include "game/inventory/joint_claims.h"

namespace Foundation {
class SpriteHolder;
}
namespace pellavo {
class CollectibleTradeAllResponse_Trade;
}

namespace Engine {

struct BuddyUser;
struct GameContentCollectible;
struct GameContentCollection;
struct GameContentModel;

// How many of each, by the collectible's id. Never below 0.
class CollectibleDictionary {
public:
    std::int64_t operator[](int collectibleId) const {
        const auto found = _collectibles.find(collectibleId);
        return found == _collectibles.end() ? 0 : found->second;
    }
    void Set(int collectibleId, std::int64_t count) { _collectibles[collectibleId] = std::max<std::int64_t>(count, 0); }
    void Add(int collectibleId, std::int64_t amount);
    std::int64_t Sum() const;
    const std::map<int, std::int64_t>& Counts() const { return _collectibles; }

private:
    std::map<int, std::int64_t> _collectibles;
};

// How far one tier of a collection is.
struct CollectionTier {
    int Tier = 1;
    int Achieved = 0;
    int Total = 0;
    bool Completed() const { return Achieved >= Total; }
};

struct CollectibleDescriptionData {
    std::string Description;
    std::string FbRequestUrl;
};

struct TradeUpResponseData {
    int CollectibleId = 0;
    int RewardedCollectibleId = 0;
    int TradeRatio = 0;
};

struct TradeAllResponseData {
    std::vector<pellavo::CollectibleTradeAllResponse_Trade> Trades;
};

class CollectibleItemFeature final : public BaseItemFeature<pellavo::Item> {
public:
    // After each deposit, also one that took some away.
    stage::Event<int> OnCollectibleAdded;

    CollectibleItemFeature() : BaseItemFeature(ItemType::Collectible) {}

    const CollectibleDictionary& UserCollectibles() const { return _userCollectibles; }
    std::int64_t GetAmount() const override { return _userCollectibles.Sum(); }

    // The collection that it belongs to, or nothing.
    const GameContentCollection* TryGetCollectibleCollection(int collectibleId) const;
    int GetCollectibleTier(const GameContentCollection& collection, int collectibleId) const;

    // The tier that the player works on: the first that is not complete, or the last that is open.
    CollectionTier GetCurrentTier(int collectionId) const;
    CollectionTier GetCurrentTier(const GameContentCollection& collection) const {
        return GetCurrentTier(collection, _userCollectibles);
    }
    CollectionTier GetCurrentTier(const GameContentCollection& collection, const CollectibleDictionary& owned) const;

    // Some rooms keep their last sets for later.
    bool IsTierOpen(const GameContentCollection& collection, int tier) const {
        const int limit = TierLimit(collection);
        return limit < 1 || tier <= limit;
    }
    bool IsCollectionTierComplete(const GameContentCollection& collection, int tier) const;
    bool IsCollectionComplete(const GameContentCollection& collection) const;
    // Its own collection and those of its rooms.
    bool IsContinentComplete(int continentId) const;
    // Collected, and all there are.
    stage::Vector2 CalculateContinentProgress(int continentId) const;

    // What is drawn for a collection. Without a sheet of its own it gets the one for all.
    void LoadCollectibleSprites(int collectionId, ResultCallbackOf<SpriteHolder> onComplete);
    // As its collection draws it: a ball, a piece of a jigsaw, a thing. What nobody has drawn comes as a parcel, by its
    // rank.
    void LoadCollectibleSprite(const GameContentCollectible& collectible, SpriteCallback onComplete);
    // The picture that a set's pieces are cut from; plain white when nobody has drawn it.
    void LoadPostcard(const GameContentCollection& collection, int tier, SpriteCallback onComplete);
    void LoadCollectionIcon(const GameContentCollection& collection, SpriteCallback onComplete);
    void LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) override;

    // Answers also when the server does not; then without words.
    void GetCollectibleDescriptions(
        const std::vector<int>& collectibleIds, ResultCallbackOf<std::map<int, CollectibleDescriptionData>> onComplete);
    // Gives doubles away for one of the next.
    void TradeUpCollectible(int collectibleId, ResultCallbackOf<TradeUpResponseData> onComplete);
    // Asked again before the answer has come, it is traded once, and both hear of it.
    void TradeAllCollectibles(int collectionId, int tier, ResultCallbackOf<TradeAllResponseData> onComplete);
    // The player chooses up to so many friends. Nobody is called back when he changes his mind.
    void SendCollectibleToFriend(int collectibleId, std::int64_t limit, ResultCallback onSent);
    // One copy to each. They leave at once, and come back when the mail does not go out.
    void SendCollectible(int collectibleId, const std::vector<BuddyUser>& friends, ResultCallback onSent);

    void SetData(const pellavo::Items& items) override;
    void Reset() override { _userCollectibles = {}; }
    using BaseItemFeature::Deposit;
    void Deposit(const pellavo::Item& item) override;

private:
    void Initialize() override;
    // They are ready when he claims them. A piece of a jigsaw would have to be cut first.
    void KeepWonPictures();
    // What a round has brought, before the player claims it: what is new, then the sets that it belongs to.
    void ShowAchievedCollectiblesPopup();
    void OnSent(const Result<>& sent, int collectibleId, const std::vector<BuddyUser>& friends);

    using BaseItemFeature::CanWithdraw;
    bool CanWithdraw(const pellavo::Item& item) const override;

    void Deposit(int collectibleId, std::int64_t amount);
    void CutPuzzlePiece(
        const GameContentCollection& collection, const GameContentCollectible& collectible, SpriteCallback onComplete);
    const GameContentModel& Content() const;
    // The highest tier that is open, or -1 when all are.
    int TierLimit(const GameContentCollection& collection) const;
    std::vector<const GameContentCollection*> GetContinentsAllCollections(int continentId) const;

    CollectibleDictionary _userCollectibles;
    JointClaims<Result<TradeUpResponseData>> _trades;
    JointClaims<Result<TradeAllResponseData>> _tradesOfSets;
    std::map<int, CollectibleDescriptionData> _collectibleDescriptions;
    // Pieces that somebody shows.
    std::map<int, std::weak_ptr<const stage::Sprite>> _puzzlePieces;
    // Of the last round.
    std::vector<std::shared_ptr<const stage::Sprite>> _wonPictures;
};

}  // namespace Engine
