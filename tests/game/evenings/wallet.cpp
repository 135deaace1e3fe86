// The test checks that game and server agree about the player's items, XP, level and tier.
#include "content/gcMain.pb.h"
#include "game/catalogue/game_content_feature.h"
#include "game/collections/collectible_item_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/island/treasure_island_feature.h"
#include "game/player/level_tier_feature.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/race/card_minigame_feature.h"
#include "game/round/room_feature.h"
#include "practice/levels.h"
#include "practice/wallet.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

// Leaves out the points and passes of the season, which season.cpp compares.
std::map<std::string, std::int64_t> WithoutSeason(std::map<std::string, std::int64_t> held) {
    std::erase_if(held, [](const auto& item) {
        return item.first.starts_with("highwayPass") || item.first.starts_with("premiumHighwayPass");
    });
    return held;
}

// Leaves out wildcards, which album.cpp compares.
std::map<std::string, std::int64_t> WithoutWildcards(std::map<std::string, std::int64_t> held) {
    std::erase_if(held, [](const auto& item) { return item.first.starts_with("wildcards/"); });
    return held;
}

// Leaves out items for the treasure island while there is none, since the game hides them then.
std::map<std::string, std::int64_t> WithoutLostIsland(std::map<std::string, std::int64_t> held) {
    if (!Game::GetFeature<TreasureIslandFeature>()->TryGetTreasureIslandConfig())
        std::erase_if(held, [](const auto& item) { return item.first.starts_with("treasureIsland"); });
    return held;
}

// Whether rewards are waiting for the end of the round. During a round, the game doesn't open popups with rewards, or
// show the rides home of earlier rounds.
bool IsAnythingWaiting() {
    if (!IsIn(StateId::Room) || Game::GetFeature<RoomFeature>()->CurrentRoomSubState() != RoomSubState::Game)
        return false;
    const auto inventory = Game::GetService<InventoryBingoService>();
    constexpr ItemType Currencies[] = {ItemType::Coins, ItemType::BingoCredits, ItemType::Gems};
    return std::ranges::any_of(Currencies, [&](ItemType type) { return inventory->PendingAmount(type) != 0; });
}

// Returns the amount or, while rewards are waiting for the end of the round, an unknown amount that isn't compared.
// Used for XP, and for everything that depends on it.
Amounts AfterRides(int amount) { return IsAnythingWaiting() ? Amounts() : Amounts(amount); }

// Returns the amounts in the game by name: "coins", or "powerups/3" if the item has an ID.
Amounts Inventory() {
    std::map<std::string, std::int64_t> held;
    if (IsAnythingWaiting()) return {};
    const auto inventory = Game::GetService<InventoryBingoService>();
    stage::ForEachEnumerator<ItemType>([&](ItemType type, std::string_view) {
        const ItemKind* const kind = FindItemKind(type);
        if (!kind) return;
        const std::string name = std::string(kind->List).substr(std::string_view(kind->List).rfind('.') + 1);
        const auto feature = inventory->GetItemFeature(type);
        if (const auto* const currency = dynamic_cast<BaseItemCurrencyFeature*>(feature.get()))
            held[name] = currency->Amount();
        if (const auto* const map = dynamic_cast<BaseItemMapFeature*>(feature.get()))
            for (const auto& [id, amount] : map->Inventory()) held[name + "/" + id] = amount;
    });
    // The server has already granted the lanterns that were won in this round. The game adds them to its inventory when
    // the round ends.
    held["minigameTokens/lantern"] += Game::GetFeature<CardMinigameFeature>()->TokensWonInRound();
    const auto& collectibles = Game::GetFeature<CollectibleItemFeature>()->UserCollectibles();
    for (const auto& row : Game::GetFeature<GameContentFeature>()->GameContent().c_collectible())
        held["collectibles/" + std::to_string(row.id())] = collectibles[row.id()];
    return WithoutLostIsland(WithoutSeason(WithoutWildcards(std::move(held))));
}

Amounts Wallet(practice::Player& player) {
    const auto& wallet = player.Recall<practice::Wallet>().held();
    std::map<std::string, std::int64_t> held(wallet.begin(), wallet.end());
    // Leave out album cards and the tokens for mega rewards: album.cpp compares them.
    std::erase_if(held, [](const auto& item) {
        return item.first.starts_with("globalCollectibles/") || item.first == "megaRewardTokens";
    });
    return WithoutLostIsland(WithoutSeason(WithoutWildcards(std::move(held))));
}

auto& Profile(practice::Player& player) { return player.Recall<pellavo::UserStateGetBeforeResponse>().base_info(); }

const Activities activities{{"counts all items", 0.4, StateId::Lobby, [](Evening& evening) { evening.Compare(); }}};

const Comparisons comparisons{
    {"items", Inventory, Wallet,
        {"ShopPurchaseConsume", "PowerupAddInGame", "CardMinigameProgress", "CollectionComplete", "GiftAccepted",
            "TreasureIslandGet", "UserStateGetAfter"}},
    {"xp", [] { return AfterRides(Game::GetFeature<UserLevelFeature>()->UserExp()); },
        [](practice::Player& player) { return Profile(player).xp(); }, {"PlayerStateChange"}},
    {"level", [] { return AfterRides(Game::GetFeature<UserLevelFeature>()->Userlevel()); },
        [](practice::Player& player) { return practice::LevelOf(Profile(player).xp()); }},
    {"tier", [] { return AfterRides(Game::GetFeature<LevelTierFeature>()->CurrentTierId()); },
        [](practice::Player& player) { return practice::TierOf(practice::LevelOf(Profile(player).xp())); }},
};

}  // namespace
}  // namespace Engine
