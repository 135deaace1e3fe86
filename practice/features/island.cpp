// The treasure island. While the event runs, bingo cards have fragments of keys, and keys open the island's chests. The
// last chest of each level hides the idol.
#include "practice/features/island.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/features/calendar.h"
#include "practice/features/race.h"
#include "practice/features/seller.h"
#include "practice/handlers.h"
#include "practice/island.pb.h"
#include "practice/levels.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/rooms/hand.h"
#include "practice/rooms/room_rules.h"
#include "practice/rooms/rooms.h"
#include "practice/rooms/square_loot.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "protocol/cmdDataTreasureIslandClaimBonusChest.pb.h"
#include "protocol/cmdDataTreasureIslandGet.pb.h"
#include "protocol/cmdDataTreasureIslandUnlockChest.pb.h"

namespace practice {

namespace {

using Tier = pellavo::TreasureIsland_BonusChest_Tier;

const Option always{"--island", "always shows a treasure island, and gives players the keys to all its chests"};

// From the first of these levels on, players see the island with a padlock. From the second one on, they can play
// there.
constexpr int LevelToHear = 6, LevelToPlay = 7;
// The wallet holds these items, not the Island record, so Held, Grant and Charge work on them, and
// clearing an island doesn't touch them.
constexpr const char *Keys = "treasureIslandKeys", *Fragments = "treasureIslandKeyFragments",
                     *Boost = "treasureIslandBonusChestPaidRewardEntitlements";
// Deal puts fragments on at most one square of a card, so a key takes three such squares: 3 * 2 =
// 6.
constexpr int FragmentsForAKey = 6, FragmentsOnACard = 2;
constexpr const char *KeyPack = "island_keys", *BoostPack = "island_boost";
// The limit holds for one island, because the count is kept in the Island record and is cleared
// with it.
constexpr int KeyPurchases = 3;
// The price is in cents: coin packs for 4.99 or more come with two keys.
constexpr int KeysWithCoins = 2, LeastPriceWithKeys = 499;

struct Level {
    int chests;
    const char* item;
    int amount;
};
// The items are the reward for finishing a level, not what its chests contain. All levels together
// have 3 + 4 + 5 = 12 chests, so a full pass takes 12 keys.
constexpr Level Levels[] = {{3, "bingoCredits", 3}, {4, "bingoCredits", 5}, {5, "gems", 1}};
constexpr int IslandLevels = std::size(Levels);

struct Bonus {
    int usedKeys;
    const char* item;
    int amount;
};
// Keep the thresholds in ascending order: BonusTierOf counts those that are reached, and
// DescribeTier uses that count as an index. Used keys add up over all levels. Levels 1 and 2 take
// 3 + 4 = 7 keys, which gives tier 1, and the first chest of level 3 is the eighth key, which
// gives tier 2.
constexpr Bonus ChestBonuses[] = {{4, "bingoCredits", 3}, {8, "gems", 2}};
constexpr int PaidTimes = 5;
// An open bonus chest stays a little longer than the island.
constexpr std::int64_t ChestStaysMs = 60'000;

// The island's opening times

// Returns the start and end of the latest treasure island event.
Visit LatestTide(const Player& player) {
    return LatestVisit(Turn::Island, Now(player), always.Of(player.GetServer()).has_value());
}

// Also true if there is no island, because endsat is 0 then. Callers that need to tell the two
// cases apart must check endsat themselves.
bool IsOver(Player& player) { return player.Recall<Island>().endsat() <= Now(player); }

// Finds the player's island, which remains until its bonus is claimed, or starts one if the event is running. Returns
// false if there is none.
bool FindIsland(Player& player) {
    if (LevelOf(player) < LevelToHear) return false;
    const Visit tide = LatestTide(player);
    // Correct the end of the player's island if it was set while the clock was ahead.
    if (player.Recall<Island>().endsat() > tide.endsAt) player.Change<Island>().set_endsat(tide.endsAt);
    // An island that has ended counts as found, too. Its bonus can still be claimed, and no new
    // island replaces it before that.
    if (player.Recall<Island>().endsat() > 0) return true;
    const std::int64_t now = Now(player);
    // The latest event may have ended already. An island made from it would be over from the
    // start.
    if (tide.endsAt <= now) return false;
    // Start no island during a race: bingo cards have room for the tokens of only one of these events.
    if (!always.Of(player.GetServer()) && NextRaceWindow(player.GetServer(), now).IsOpenAt(now)) return false;
    Island& island = player.Change<Island>();
    island.set_endsat(tide.endsAt);
    island.set_level(1);
    // Grants 3 + 4 + 5 = 12 keys, enough to open each chest once. This is reached only when a new
    // island starts, so repeated calls of FindIsland don't grant them again.
    if (always.Of(player.GetServer())) {
        int chests = 0;
        for (const Level& level : Levels) chests += level.chests;
        Grant(player, {{Keys, chests}});
    }
    return true;
}

// Whether the player can play on the island. False until FindIsland has created it.
bool MayPlay(Player& player) { return LevelOf(player) >= LevelToPlay && !IsOver(player); }

// Describing the island for the client

const Level& LevelOn(const Island& island) { return Levels[island.level() - 1]; }

// Returns 0 for up to 3 used keys, 1 for 4 to 7, and 2 from 8 on.
int BonusTierOf(const Island& island) {
    return static_cast<int>(std::count_if(std::begin(ChestBonuses), std::end(ChestBonuses),
        [&](const Bonus& bonus) { return island.usedkeys() >= bonus.usedKeys; }));
}

// Describes a tier of the bonus chest. Tier 0 is the locked chest.
void DescribeTier(int number, Tier& tier) {
    tier.set_tier(number);
    if (number == 0) return;
    const Bonus& bonus = ChestBonuses[number - 1];
    tier.set_consumedkeycountrequired(bonus.usedKeys);
    *tier.mutable_freereward()->mutable_items() = MakeItems({{bonus.item, bonus.amount}});
    *tier.mutable_paidreward()->mutable_items() = MakeItems({{bonus.item, bonus.amount * PaidTimes}});
}

void DescribeBonusChest(Player& player, const Island& island, pellavo::TreasureIsland_BonusChest& chest) {
    const int tier = BonusTierOf(island);
    chest.set_shoppack(BoostPack);
    chest.set_isunlocked(tier > 0);
    // The chest unlocks while the island is open, but can be claimed only after the end, since
    // more keys may still raise the tier.
    chest.set_isclaimable(tier > 0 && IsOver(player));
    chest.set_ispaidrewardentitled(Held(player, Boost) > 0);
    chest.set_sparekeysbingocreditvalue(1);
    chest.set_expiresat(island.endsat() + ChestStaysMs);
    DescribeTier(tier, *chest.mutable_currenttier());
    // At the highest tier there is no next one, and DescribeTier would read past the end of
    // ChestBonuses.
    if (tier < static_cast<int>(std::size(ChestBonuses))) DescribeTier(tier + 1, *chest.mutable_nexttier());
}

// Each entry is the full price of one key, not reduced by the fragments that the player holds.
// With 4 fragments, the current count is 4 and the first entry is still 6.
void DescribeKeyProgress(std::int64_t fragments, pellavo::TreasureIslandKeyProgress& progress) {
    constexpr int KeysAhead = 20;
    progress.set_currentkeyfragmentcount(static_cast<int>(fragments));
    for (int i = 0; i < KeysAhead; ++i) progress.add_keyfragmentcounttonextkeys(FragmentsForAKey);
}

// Needs an island that has been started. An empty record has level 0, for which LevelOn would read
// before the start of the table.
void DescribeLevel(const Island& island, pellavo::TreasureIsland_Level& told) {
    const Level& level = LevelOn(island);
    told.set_level(island.level());
    *told.mutable_completionreward()->mutable_items() = MakeItems({{level.item, level.amount}});
    told.set_chestcount(level.chests);
    // Only opened chests are listed. The order of a protobuf map isn't defined, so each entry
    // carries its ID.
    for (const auto& [id, items] : island.chests()) {
        auto& chest = *told.add_unlockedchests();
        chest.set_id(id);
        *chest.mutable_items() = items;
    }
}

pellavo::Items IslandReward() { return MakeItems({{"chests/silver", 1}}); }

void DescribeIsland(Player& player, pellavo::TreasureIsland& told) {
    const Island& island = player.Recall<Island>();
    told.mutable_asset()->set_name("SandIsland");
    // Keep this in step with IslandReward, which grants the silver chest.
    auto& prize = *told.mutable_asset()->add_context();
    prize.set_key("finalChest");
    prize.set_value("silver");
    told.set_unlocklevel(LevelToPlay);
    told.set_keycount(static_cast<int>(Held(player, Keys)));
    DescribeKeyProgress(Held(player, Fragments), *told.mutable_keyprogress());
    *told.mutable_completionreward()->mutable_items() = IslandReward();
    told.set_levelcount(IslandLevels);
    auto& offer = *told.add_keyshopoffers();
    offer.set_shoppack(KeyPack);
    offer.set_purchaselimit(KeyPurchases);
    offer.set_purchasecount(island.purchases());
    DescribeLevel(island, *told.mutable_currentlevel());
    told.set_endsat(island.endsat());
    DescribeBonusChest(player, island, *told.mutable_bonuschest());
    // With an unlocked bonus chest, the island is reported as ended only when that chest expires,
    // 60 seconds after the real end. IsOver ignores this delay, so no more chests can be opened in
    // that time.
    const pellavo::TreasureIsland_BonusChest& chest = told.bonuschest();
    told.set_isended((chest.isunlocked() ? chest.expiresat() : told.endsat()) <= Now(player));
    told.set_consumedkeycount(island.usedkeys());
    for (const auto& room : Catalogue().c_continent_room())
        if (const auto rules = FindRoom(room.id()); rules && !rules->isTutorial) told.add_activeinroomids(room.id());
}

// Commands

void GetIsland(Player& player, const pellavo::TreasureIslandGetRequest&, pellavo::TreasureIslandGetResponse& answer) {
    if (FindIsland(player)) DescribeIsland(player, *answer.mutable_treasureisland());
}

// Returns UNSPECIFIED if the chest can be opened. FindIsland must come first: it starts the island
// if necessary, and the later checks rely on a valid level. Players at level 6 have an island, but
// get FEATURE_LOCKED.
pellavo::TreasureIslandError FindFault(Player& player, int chest) {
    if (!FindIsland(player)) return pellavo::TREASURE_ISLAND_ERROR_FEATURE_INACTIVE;
    if (LevelOf(player) < LevelToPlay) return pellavo::TREASURE_ISLAND_ERROR_FEATURE_LOCKED;
    if (IsOver(player)) return pellavo::TREASURE_ISLAND_ERROR_FEATURE_ENDED;
    const Island& island = player.Recall<Island>();
    if (chest < 1 || chest > LevelOn(island).chests) return pellavo::TREASURE_ISLAND_ERROR_NOT_CONFIGURED;
    if (island.chests().contains(chest)) return pellavo::TREASURE_ISLAND_ERROR_ALREADY_UNLOCKED;
    if (Held(player, Keys) < 1) return pellavo::TREASURE_ISLAND_ERROR_NOT_ENOUGH_KEYS;
    return pellavo::TREASURE_ISLAND_ERROR_UNSPECIFIED;
}

// Draws what is in a chest. Half of them are empty.
pellavo::Items DrawFind(Player& player) {
    // 0 gives credits, 1 gives coins, and both 2 and 3 give nothing.
    switch (player.GetServer().Random() % 4) {
        case 0: return MakeItems({{"bingoCredits", 5}});
        case 1: return AtTier(player, {{"coins", 200}});
        default: return {};
    }
}

// Rewards the player for a level whose idol was found, and begins the next level. After the last level, begins the
// first one again.
void CompleteLevel(Player& player, pellavo::TreasureIslandUnlockChestResponse& answer) {
    Island& island = player.Change<Island>();
    // This refers to the constant table, not to the island, so it still describes the finished
    // level after set_level below.
    const Level& level = LevelOn(island);
    const bool isLast = island.level() == IslandLevels;
    // Chest IDs start at 1 again on each level. Old entries would make the new chests count as
    // unlocked. The number of used keys stays, because the bonus depends on the whole island.
    island.mutable_chests()->clear();
    island.set_level(isLast ? 1 : island.level() + 1);
    answer.set_islevelcompleted(true);
    *answer.mutable_receivedlevelcompleteditems() = Grant(player, {{level.item, level.amount}});
    if (!isLast) return;
    answer.set_istreasureislandcompleted(true);
    *answer.mutable_receivedtreasureislandcompleteditems() = Grant(player, IslandReward());
}

void UnlockIslandChest(Player& player, const pellavo::TreasureIslandUnlockChestRequest& request,
    pellavo::TreasureIslandUnlockChestResponse& answer) {
    // All checks are done before the key is charged, so a refused request costs nothing.
    answer.set_error(FindFault(player, request.chestid()));
    if (answer.error() == pellavo::TREASURE_ISLAND_ERROR_UNSPECIFIED) {
        Charge(player, {{Keys, 1}});
        Island& island = player.Change<Island>();
        island.set_usedkeys(island.usedkeys() + 1);
        answer.set_ischestunlocked(true);
        // The idol isn't tied to a chest ID: it is in whichever chest is opened last. On level 1,
        // two stored chests plus this one make 3. This chest has no draw of its own; the level's
        // reward takes its place.
        if (island.chests_size() + 1 == LevelOn(island).chests) {
            CompleteLevel(player, answer);
        } else {
            // An empty find is stored as well. Otherwise, the chest would still count as locked,
            // and the level could never be completed.
            const pellavo::Items found = Grant(player, DrawFind(player));
            (*player.Change<Island>().mutable_chests())[request.chestid()] = found;
            *answer.mutable_receivedunlockchestitems() = found;
        }
    }
    // The island is described after an error, too, so that the client gets the current state.
    // After a completed level, this is already the next level.
    if (FindIsland(player)) DescribeIsland(player, *answer.mutable_treasureisland());
}

// Pays the bonus, and one credit for each unused key. Works only once. Keys that the player has bought after the end
// are kept for the next island.
void ClaimBonusChest(Player& player, const pellavo::TreasureIslandClaimBonusChestRequest&,
    pellavo::TreasureIslandClaimBonusChestResponse& answer) {
    const Island island = player.Recall<Island>();
    // This must come before the check of the end, because IsOver is also true without an island.
    if (island.endsat() == 0) return answer.set_error(pellavo::TREASURE_ISLAND_ERROR_ALREADY_CLAIMED);
    if (!IsOver(player)) return answer.set_error(pellavo::TREASURE_ISLAND_ERROR_FEATURE_NOT_ENDED);
    const bool isBoosted = Held(player, Boost) > 0;
    if (const int tier = BonusTierOf(island); tier > 0) {
        Tier reward;
        DescribeTier(tier, reward);
        // The boost is used up only if there is a bonus to multiply. The paid reward replaces the
        // free one, so at tier 2 the player gets 10 gems instead of 2, not 12.
        if (isBoosted) Charge(player, {{Boost, 1}});
        *answer.mutable_receivedbonuschestitems() =
            Grant(player, (isBoosted ? reward.paidreward() : reward.freereward()).items());
    }
    // With 5 keys, 2 of them bought after the end, 3 are exchanged for 3 credits and 2 stay in the
    // wallet.
    if (const std::int64_t spare = Held(player, Keys) - island.keysforthenext(); spare > 0) {
        Charge(player, {{Keys, spare}});
        *answer.mutable_receivedsparekeysitems() = Grant(player, {{"bingoCredits", spare}});
    }
    // Describe the island before it is cleared, since its level is needed, but after the payments,
    // so that the numbers of keys are current.
    DescribeIsland(player, *answer.mutable_treasureisland());
    // This resets the end to 0, which makes a second claim fail and lets FindIsland start a new
    // island. It also resets the purchases, the used keys and the count of keys for the next
    // island.
    player.Change<Island>().Clear();
    // FindIsland may start the next island right here, and MayPlay depends on that, so keep this
    // order.
    answer.set_isnewtreasureislandunlocked(FindIsland(player) && MayPlay(player));
}

// Fragments on bingo cards

void Deal(Player& player, const RoomRules&, Hand& hand, Chance& chance) {
    if (player.GetServer().Part<Rooms>().rigging.isPlain || !MayPlay(player)) return;
    // A card for which PlainSquare returns 0 gets no fragments.
    for (PlayedCard& card : hand.cards)
        if (const int square = card.PlainSquare(chance)) card.bonuses[square] = {Fragments, FragmentsOnACard};
}

// Doesn't check whether the island is still open, so fragments that were dealt before the end
// still count after it.
void PayFragments(Player&, const RoomRules&, const Hand& hand, pellavo::GameSummaryResponse& summary) {
    if (const int collected = hand.Collected(Fragments))
        summary.mutable_finalitems()->MergeFrom(MakeItems({{Fragments, collected}}));
}

// The same currency can have several entries, because MergeFrom appends lists instead of adding up
// amounts.
std::int64_t SumOf(const pellavo::CurrencyContainer& entries) {
    std::int64_t sum = 0;
    for (const auto& entry : entries.data()) sum += entry.amount();
    return sum;
}

// Makes keys as soon as there are enough fragments.
void ForgeKeys(Player& player, pellavo::Items& items) {
    const std::int64_t found = SumOf(items.container().currencies().treasureislandkeyfragments());
    // With 5 fragments held and 4 found, 9 / 6 gives 1 key. The fragments then change by 4 - 6 =
    // -2, which leaves 3 in the wallet. The amount can thus be negative.
    const std::int64_t keys = (Held(player, Fragments) + found) / FragmentsForAKey;
    if (keys == 0) return;
    // Remove the old entries first: MergeFrom would keep them beside the new one, and the found
    // fragments would count twice.
    items.mutable_container()->mutable_currencies()->clear_treasureislandkeyfragments();
    items.MergeFrom(MakeItems({{Keys, keys}, {Fragments, found - keys * FragmentsForAKey}}));
}

const SquareLoot fragments{.Deal = Deal, .Pay = PayFragments};
const Granting forging{Fragments, {.Before = ForgeKeys}};

// Sales in the shop

void ShowSale(Player& player, pellavo::ShopGetResponse& shop) {
    if (!MayPlay(player)) return;
    const Visit tide = LatestTide(player);
    for (auto& offer : *shop.mutable_coins()->mutable_segment()->mutable_items()) {
        if (RowOf(Catalogue().shoppacks(), offer.shoppack()).pricetag().priceincents() < LeastPriceWithKeys) continue;
        auto& sale = *offer.add_sales();
        sale.set_id("island-coins");
        sale.set_hri("island");
        sale.set_assetname("ShopSaleIsland");
        *sale.mutable_bonuspackage()->mutable_items() = MakeItems({{Keys, KeysWithCoins}});
        sale.mutable_timerange()->set_startsat(tide.startsAt);
        sale.mutable_timerange()->set_endsat(tide.endsAt);
        offer.mutable_signature()->append("-" + sale.hri());
    }
}

// Keys are on sale only while the player can play. The boost is also sold after the end, until the
// bonus is claimed, but only if a tier is reached and the player doesn't hold a boost yet.
bool SellsForIsland(Player& player, const std::string& pack) {
    const Island& island = player.Recall<Island>();
    if (pack == KeyPack) return MayPlay(player) && island.purchases() < KeyPurchases;
    return pack == BoostPack && island.endsat() > 0 && BonusTierOf(island) > 0 && Held(player, Boost) == 0;
}

void CountIslandPurchase(Player& player, pellavo::ShopPurchaseConsume& push) {
    if (player.Recall<Island>().endsat() == 0) return;
    Island& island = player.Change<Island>();
    if (push.shoppackid() == KeyPack) island.set_purchases(island.purchases() + 1);
    // Keys bought before the end belong to this island, and become credits if they stay unused.
    // Those bought later are counted here from any pack, so that ClaimBonusChest spares them.
    if (!IsOver(player)) return;
    for (const auto& keys : push.receiveditems().container().currencies().treasureislandkeys().data())
        island.set_keysforthenext(island.keysforthenext() + keys.amount());
}

const Seller islandSeller{.Shows = ShowSale, .Sells = SellsForIsland, .Sold = CountIslandPurchase};

const Handlers islandHandlers{
    Command("TreasureIslandGet", GetIsland),
    Command("TreasureIslandUnlockChest", UnlockIslandChest),
    Command("TreasureIslandClaimBonusChest", ClaimBonusChest),
};

}  // namespace

void TakeOverIsland(Player& from, Player& to) {
    // Pay the bonus of each island that is over. This also deletes the island.
    for (Player* const player : {&from, &to}) {
        // The answer is dropped; only the payment matters. ClaimBonusChest refuses islands that
        // are missing or still open, so those stay as they are. After paying, it may already have
        // started a new island for the account.
        pellavo::TreasureIslandClaimBonusChestResponse paid;
        ClaimBonusChest(*player, {}, paid);
    }
    // Both are copies, because the island of `to` may be overwritten below while its old number of
    // used keys is still needed.
    const Island had = from.Recall<Island>(), other = to.Recall<Island>();
    // The later end wins, then the higher number of used keys. If both end at the same time with 5
    // and 3 used keys, the level and chests come from the one with 5, and the sum below is 8.
    if (std::pair(other.endsat(), other.usedkeys()) < std::pair(had.endsat(), had.usedkeys()))
        to.Change<Island>() = had;
    // The bonus depends on the number of used keys, so add up those of both accounts.
    if (other.endsat() == had.endsat()) to.Change<Island>().set_usedkeys(other.usedkeys() + had.usedkeys());
}

// Only looks at the stored island and never starts one, unlike FindIsland.
bool IsIslandThere(Player& player) { return !IsOver(player); }

void DescribeFoundKeys(Player& player, pellavo::GameSummaryResponse& summary) {
    const auto& found = summary.finalitems().container().currencies();
    if (!found.has_treasureislandkeys() && !found.has_treasureislandkeyfragments()) return;
    auto& progress = *summary.mutable_treasureislandprogress();
    progress.set_receivedkeycount(static_cast<int>(SumOf(found.treasureislandkeys())));
    // This reads the wallet, so fragments that haven't been granted yet would be missing here.
    DescribeKeyProgress(Held(player, Fragments), *progress.mutable_nextkeyprogress());
}

}  // namespace practice
