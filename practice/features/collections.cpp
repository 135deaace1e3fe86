// Collectibles. Players trade duplicates for the next collectible of the same tier, and aces for a missing one.
// Complete tiers are rewarded.
#include "practice/features/collections.h"

#include <nlohmann/json.hpp>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/deeds.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rooms/rehearsal.h"
#include "practice/rooms/rooms.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "practice/stories_text.h"
#include "practice/wallet.h"
#include "practice/wallet.pb.h"
#include "protocol/cmdDataAceClaim.pb.h"
#include "protocol/cmdDataCollectibleInfo.pb.h"
#include "protocol/cmdDataCollectibleTradeAll.pb.h"
#include "protocol/cmdDataCollectibleTradeUp.pb.h"
#include "protocol/cmdDataCollectionComplete.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

constexpr int TooFew = 3;

const pellavo::Collection* CollectionOfRoom(int roomId) {
    return FindRow(Catalogue().c_collection(), CollectionOf(roomId));
}

std::string ItemOf(int collectible) { return "collectibles/" + std::to_string(collectible); }

struct PlaceInCollection {
    int ratio = 0;
    std::vector<int> tier;
    std::size_t index = 0;
};

// Finds the collectible in its collection. Refuses the command if it belongs to none.
PlaceInCollection PlaceOf(int collectible) {
    for (const auto& collection : Catalogue().c_collection())
        for (const auto& [number, tier] : TiersOf(collection.id()))
            if (const auto found = std::find(tier.begin(), tier.end(), collectible); found != tier.end())
                return {collection.collectibles_tradeup_ratio(), tier, static_cast<std::size_t>(found - tier.begin())};
    throw Refusal{TooFew};
}

void TradeUp(
    Player& player, const pellavo::CollectibleTradeUpRequest& request, pellavo::CollectibleTradeUpResponse& answer) {
    const int id = request.collectible_id();
    const PlaceInCollection place = PlaceOf(id);
    if (place.index + 1 >= place.tier.size() || place.ratio < 1 || Held(player, ItemOf(id)) <= place.ratio)
        throw Refusal{TooFew};
    const int next = place.tier[place.index + 1];
    Charge(player, {{ItemOf(id), place.ratio}});
    Grant(player, {{ItemOf(next), 1}});
    answer.set_traderatio(place.ratio);
    answer.set_collectibleid(id);
    answer.set_rewardedcollectibleid(next);
}

// Trades all duplicates of a tier. Begins with the first collectible, because each trade yields the next one, which may
// then be a duplicate, too.
void TradeAll(
    Player& player, const pellavo::CollectibleTradeAllRequest& request, pellavo::CollectibleTradeAllResponse& answer) {
    const auto* const collection = FindRow(Catalogue().c_collection(), request.collection_id());
    const auto tiers = TiersOf(request.collection_id());
    const auto tier = tiers.find(request.rolling_group_id());
    if (!collection || tier == tiers.end() || collection->collectibles_tradeup_ratio() < 1) throw Refusal{TooFew};
    const std::int64_t ratio = collection->collectibles_tradeup_ratio();
    std::int64_t fromPrevious = 0;
    for (const int id : tier->second) {
        const std::int64_t held = Held(player, ItemOf(id)), all = held + fromPrevious;
        const bool isLast = id == tier->second.back();
        // The player always keeps one collectible of each kind.
        const std::int64_t trades = isLast || all <= ratio ? 0 : (all - 1) / ratio;
        auto& trade = *answer.add_trades();
        trade.set_collectible_id(id);
        trade.set_orig_count(static_cast<int>(held));
        trade.set_from_previous(static_cast<int>(fromPrevious));
        trade.set_final_count(static_cast<int>(all - trades * ratio));
        trade.set_was_traded(trades > 0);
        Grant(player, {{ItemOf(id), fromPrevious - trades * ratio}});
        fromPrevious = trades;
    }
}

// The number of the tier to which this collectible belongs. 0 if it isn't in this collection.
int SetOf(int collectionId, int collectible) {
    for (const auto& [number, tier] : TiersOf(collectionId))
        if (std::find(tier.begin(), tier.end(), collectible) != tier.end()) return number;
    return 0;
}

// The paragraph of a saga's story that this piece unlocks, from stories.json. Empty for other collectibles.
std::string ParagraphOf(const pellavo::Collectible& piece) {
    static const auto stories = nlohmann::json::parse(StoriesText);
    for (const auto& collection : Catalogue().c_collection())
        if (const auto story = stories.find(collection.name());
            story != stories.end() && SetOf(collection.id(), piece.id()))
            return story->value(piece.name(), "");
    return {};
}

// Says where the collectible is found, as a text for the player.
std::string OriginOf(const pellavo::Collectible& collectible) {
    for (const auto& room : Catalogue().c_continent_room())
        if (SetOf(room.collection_id(), collectible.id())) return "From " + room.name();
    for (const auto& continent : Catalogue().c_continent())
        if (SetOf(continent.collection_id(), collectible.id())) return "From the rooms of " + continent.name();
    return collectible.name();
}

// Describes collectibles. Only players who have a piece of a story can read its paragraph.
void FetchInfo(
    Player& player, const pellavo::CollectibleInfoRequest& request, pellavo::CollectibleInfoResponse& answer) {
    for (const int id : request.ids())
        if (const auto* const collectible = FindRow(Catalogue().c_collectible(), id)) {
            const std::string paragraph = ParagraphOf(*collectible);
            auto& info = *answer.add_info();
            info.set_id(id);
            info.set_fb_story_request_url("/stories/collectible/" + std::to_string(id));
            if (paragraph.empty()) info.set_description(OriginOf(*collectible));
            else if (Held(player, ItemOf(id)) > 0) info.set_description(paragraph);
            else info.set_description("This page of the story is still on its way.");
        }
}

// Whether the player gets the reward for this collection at the end of the tutorial, instead of when a tier is
// complete. Always false for players without a tutorial.
bool IsPaidByTutorial(Player& player, int collectionId) {
    const auto& rooms = Catalogue().c_continent_room();
    return player.Recall<pellavo::UserStateGetBeforeResponse>().has_tutorialv2() &&
           std::any_of(rooms.begin(), rooms.end(), [collectionId](const auto& room) {
               return room.collection_id() == collectionId && IsTutorialRoom(room.id());
           });
}

// Doubles coins, credits and golden spin tokens. The rest of the bundle stays as it is.
void DoubleMoney(pellavo::Items& items) {
    auto& currencies = *items.mutable_container()->mutable_currencies();
    for (auto* const kind :
        {currencies.mutable_coins(), currencies.mutable_bingocredits(), currencies.mutable_goldenspintokens()})
        for (auto& entry : *kind->mutable_data()) entry.set_amount(2 * entry.amount());
}

// Uses one charge of the booster that doubles the reward for this achievement. Returns false if the player has none.
bool TakeDouble(Player& player, const std::string& achievement) {
    const auto now = Now(player);
    for (auto& booster : *player.Change<Wallet>().mutable_boosters()) {
        if (booster.variant() != achievement || booster.charges() < 1 || booster.expiresat() <= now) continue;
        booster.set_charges(booster.charges() - 1);
        return true;
    }
    return false;
}

bool HasAll(Player& player, const std::vector<int>& tier) {
    return std::all_of(tier.begin(), tier.end(), [&](int id) { return Held(player, ItemOf(id)) > 0; });
}

// Whether the player may trade an ace for this collectible. If its tier is incomplete, the tier before it must be
// complete. If its tier is complete, it must be the last tier of the collection.
bool MayTakeAnAce(Player& player, int collectible) {
    for (const auto& collection : Catalogue().c_collection()) {
        const int set = SetOf(collection.id(), collectible);
        if (set == 0) continue;
        const auto tiers = TiersOf(collection.id());
        if (HasAll(player, tiers.at(set))) return set == tiers.rbegin()->first;
        const auto before = tiers.find(set - 1);
        return before == tiers.end() || HasAll(player, before->second);
    }
    return false;
}

void ClaimAce(Player& player, const pellavo::AceClaimRequest& request, pellavo::AceClaimResponse& answer) {
    if (!MayTakeAnAce(player, request.collectibleid())) throw Refusal{TooFew};
    *answer.mutable_removeditems() = Charge(player, {{"aces", 1}});
    *answer.mutable_receiveditems() = Grant(player, {{ItemOf(request.collectibleid()), 1}});
}

// The achievement for completing this tier of the collection. Empty if there is none.
std::string AchievementOf(const pellavo::Collection& collection, int tier) {
    const auto& achievements = collection.rolling_groups_completion_achievement_ids();
    const auto found = achievements.find(std::to_string(tier));
    return found == achievements.end() ? std::string() : found->second;
}

// Records an achievement. Returns false if the player has it already.
bool Achieve(Player& player, int achievement) {
    const auto& known = player.Recall<pellavo::UserStateGetAfterResponse>().achievements_progress();
    if (std::any_of(known.begin(), known.end(), [&](const auto& one) { return one.achievement_id() == achievement; }))
        return false;
    auto& progress = *player.Change<pellavo::UserStateGetAfterResponse>().add_achievements_progress();
    progress.set_achievement_id(achievement);
    progress.set_completed(true);
    return true;
}

void RewardTier(Player& player, int collectionId, int tier, const std::string& achievement) {
    pellavo::CollectionComplete push;
    push.set_achievementid(std::stoi(achievement));
    push.set_collectionid(collectionId);
    push.set_rollinggroupid(tier);
    pellavo::Items prize = PayoutOf(push.achievementid(), LevelTierOf(player));
    if (TakeDouble(player, achievement)) DoubleMoney(prize);
    *push.mutable_items() = Grant(player, std::move(prize));
    Grant(player, {{"achievements/" + achievement, 1}});
    Count(player, "sets");
    player.PushAfterAnswer(push);
}

// The last tier that is open in the room with this collection: some rooms open more tiers later. 0 if all are open.
int LastOpenTier(int collectionId) {
    const auto& places = Catalogue().c_continent_room();
    const auto place = std::ranges::find(places, collectionId, [](const auto& row) { return row.collection_id(); });
    const auto* const room = place == places.end() ? nullptr : FindRow(Catalogue().rooms(), place->id());
    return room ? room->rollinggrouplimit() : 0;
}

const Granting sets{"collectibles", {.After = RewardCompletedTiers}};

const Handlers collectionHandlers{
    Command("AceClaim", ClaimAce),
    Command("CollectibleTradeUp", TradeUp),
    Command("CollectibleTradeAll", TradeAll),
    Command("CollectibleInfo", FetchInfo),
};

}  // namespace

int CollectionOf(int roomId) {
    const auto* const room = FindRow(Catalogue().c_continent_room(), roomId);
    return room ? room->collection_id() : 0;
}

std::map<int, std::vector<int>> TiersOf(int collectionId) {
    std::map<int, std::vector<int>> tiers;
    if (const auto* const collection = FindRow(Catalogue().c_collection(), collectionId))
        for (const int id : collection->collectible_ids())
            if (const auto* const collectible = FindRow(Catalogue().c_collectible(), id))
                tiers[collectible->rolling_group_id()].push_back(id);
    if (const int last = LastOpenTier(collectionId)) tiers.erase(tiers.upper_bound(last), tiers.end());
    return tiers;
}

std::string AchievementInReach(Player& player, int roomId) {
    const auto* const collection = CollectionOfRoom(roomId);
    if (!collection) return {};
    for (const auto& [number, tier] : TiersOf(collection->id())) {
        if (!HasAll(player, tier)) return AchievementOf(*collection, number);
    }
    return {};
}

std::string MuseumPieceOf(Player& player, int roomId) {
    for (const auto& [number, tier] : TiersOf(CollectionOf(roomId))) {
        if (HasAll(player, tier)) continue;
        for (const int id : tier)
            if (RowOf(Catalogue().c_collectible(), id).obtainable_in_museum()) return ItemOf(id);
        break;
    }
    return {};
}

void RewardCompletedTiers(Player& player) {
    if (player.GetServer().Part<Rooms>().rigging.isPlain) return;
    for (const auto& collection : Catalogue().c_collection()) {
        if (IsPaidByTutorial(player, collection.id())) continue;
        for (const auto& [number, tier] : TiersOf(collection.id())) {
            const std::string achievement = AchievementOf(collection, number);
            if (!achievement.empty() && HasAll(player, tier) && Achieve(player, std::stoi(achievement)))
                RewardTier(player, collection.id(), number, achievement);
        }
    }
}

}  // namespace practice
