/*
 * Reduces a bundle of items to the one type and amount that a minigame cell shows. ToMinigameItem
 * merges the bundle, then checks it for one kind of item after another. Currencies and power-ups
 * have a fixed type, while boosters, chests, wheels and tokens are classified by their id, tokens
 * through the roles of the current step. A kind that classifies as None leaves the result as it
 * was, so an unknown item doesn't displace a known one.
 */
#include "game/minigames/minigame_items.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "framework/core/feature_resolver.h"
#include "framework/logs/debugger.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/catalogue/chest.h"
#include "game/catalogue/game_content_feature.h"
#include "game/chests/chest_feature.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/items_aggregator.h"
#include "game/wheel/room_wheel_feature.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

namespace {

MinigameItemType TypeOfBooster(const std::string& id, const FeatureResolver& features) {
    const auto* const booster = features.Require<GameContentFeature>()->GetGameContentModel().TimedBoosters.Find(id);
    // The cast gives null if the config is missing or of another type; the booster then counts as
    // None without a log entry.
    const auto config =
        std::dynamic_pointer_cast<const TimedBoosterConfig>(features.Require<TimedBoosterFeature>()->GetItemConfig());
    if (!booster || !config) return MinigameItemType::None;
    const std::pair<const std::string&, MinigameItemType> kinds[] = {
        {config->DaubAlertHriPrefix, MinigameItemType::TbDaubAlert},
        {config->DoubleChestHriPrefix, MinigameItemType::TbDoubleChests},
        {config->DoubleXpHriPrefix, MinigameItemType::TbDoubleXp}};
    // Every string starts with an empty prefix, so a prefix that isn't configured has to be
    // skipped or it would claim all boosters.
    for (const auto& [prefix, type] : kinds)
        if (!prefix.empty() && booster->hri().starts_with(prefix)) return type;
    Debugger::LogError("can't work with time booster hri: " + booster->hri());
    return MinigameItemType::None;
}

MinigameItemType TypeOfChest(const std::string& hri, const FeatureResolver& features) {
    using enum MinigameItemType;
    constexpr MinigameItemType Regular[] = {Chest1, Chest2, Chest3, Chest4, Chest5},
                               Seasonal[] = {
                                   ChestSeasonal1, ChestSeasonal2, ChestSeasonal3, ChestSeasonal4, ChestSeasonal5};
    const GameContentChest* const chest = features.Require<GameContentFeature>()->TryGetChestByHri(hri);
    const auto config = std::dynamic_pointer_cast<const ChestConfig>(features.Require<ChestFeature>()->GetItemConfig());
    // Sub types count from 1, so 1 gives rank 0 and 5 gives rank 4. A missing chest gets rank 5,
    // and sub type 0 wraps round to a huge unsigned number. Both fail the range check and end in
    // the logged fallback, Chest1.
    const auto rank = chest ? static_cast<std::size_t>(chest->SubType) - 1 : std::size(Regular);
    // Without a config, each chest counts as regular. With one, rank 2 becomes Chest3 if the id
    // has the regular prefix, and ChestSeasonal3 if not.
    if (rank < std::size(Regular))
        return !config || hri.starts_with(config->RegularChestPrefix) ? Regular[rank] : Seasonal[rank];
    Debugger::LogError("can't work with chestSubType: " + hri);
    return Chest1;
}

}  // namespace

MinigameItemType MinigameTokenRoles::Of(const std::string& tokenId) const {
    // Roles that a step doesn't use are empty strings, and an empty id would match the first of
    // them.
    if (tokenId.empty()) return MinigameItemType::None;
    // The order of these checks is the precedence: a token that is both Bonus and among the Fails
    // counts as Bonus.
    if (tokenId == Roll) return MinigameItemType::RollToken;
    if (tokenId == Bonus) return MinigameItemType::Bonus;
    if (tokenId == Mega) return MinigameItemType::Megatoken;
    if (std::ranges::find(Jackpots, tokenId) != Jackpots.end()) return MinigameItemType::Jackpot;
    if (std::ranges::find(Fails, tokenId) != Fails.end()) return MinigameItemType::Fail;
    return MinigameItemType::None;
}

MinigameItemData ToMinigameItem(
    const pellavo::Items& items, const MinigameTokenRoles& roles, const FeatureResolver& features) {
    const auto all = std::make_shared<const pellavo::Items>(ItemsAggregator::Aggregate(items));
    MinigameItemData item;
    // Takes over the first entry of a kind. A later kind replaces an earlier one, so a bundle with
    // coins and a chest logs an error and shows the chest.
    const auto show = [&item](const auto& entries, const auto& typeOf) {
        if (entries.empty()) return;
        const MinigameItemType type = typeOf(entries.front());
        if (type == MinigameItemType::None) return;
        if (entries.size() > 1) Debugger::LogError("items count > 1 - not supported to display");
        if (item.Type != MinigameItemType::None) Debugger::LogError("already contains item");
        item.Type = type;
        item.Amount = entries.front().amount();
    };
    const auto always = [](MinigameItemType type) { return [type](const auto&) { return type; }; };
    const auto byId = [&](ItemType kind, const auto& typeOf) {
        show(EntriesOf<pellavo::Item>(*all, kind), [&](const pellavo::Item& entry) { return typeOf(entry.id()); });
    };
    show(EntriesOf<pellavo::ItemCurrency>(*all, ItemType::BingoCredits), always(MinigameItemType::Credits));
    show(EntriesOf<pellavo::ItemCurrency>(*all, ItemType::Coins), always(MinigameItemType::Coins));
    show(EntriesOf<pellavo::Item>(*all, ItemType::PowerUp), always(MinigameItemType::PowerUp));
    show(EntriesOf<pellavo::Item>(*all, ItemType::PowerUpRank), always(MinigameItemType::PowerUp));
    show(EntriesOf<pellavo::ItemTimedBooster>(*all, ItemType::TimeBoost),
        [&](const pellavo::ItemTimedBooster& booster) { return TypeOfBooster(booster.id(), features); });
    byId(ItemType::Chest, [&](const std::string& hri) { return TypeOfChest(hri, features); });
    // Any wheel other than the high one is shown as a low spin.
    byId(ItemType::Wheel, [&](const std::string& wheel) {
        return wheel == features.Require<RoomWheelFeature>()->WheelTypeHigh() ? MinigameItemType::HighSpin
                                                                              : MinigameItemType::LowSpin;
    });
    byId(ItemType::MinigameToken, [&](const std::string& token) { return roles.Of(token); });
    // The merged bundle is attached even if the type is None, so callers can still reach items
    // that have no display type.
    item.Items = all;
    return item;
}

}  // namespace Engine
