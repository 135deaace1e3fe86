/*
 * Covers how packages with random contents are shown and paid out. Depositing an opened package
 * passes its items to the InventoryBingoService, except for a mystery chest, which goes to the
 * chest popup with its contents already flattened. What marks a mystery chest is the asset in the
 * game content, so a package that the content doesn't know counts as an ordinary one.
 */
#include "game/chests/random_packages.h"

#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/package.h"
#include "game/chests/chest_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

std::string RandomPackageFeature::TextFormat(const ItemLayoutConfig& layout, std::int64_t amount) const {
    return "x" + BaseItemFeature::TextFormat(layout, amount);
}

void RandomPackageFeature::LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) {
    const GameContentRandomPackage* const known = GetFeature<GameContentFeature>()->TryGetRandomPackage(item.id());
    // Mystery chests use the icon in RandomPackageConfig.
    if (!known || known->Asset == ChestFeature::MysteryAsset)
        return BaseItemFeature::LoadItemSprite(item, style, std::move(onLoaded));
    GetCurrencySprite(known->Asset, std::move(onLoaded));
}

void UnlockedPackageFeature::Deposit(const pellavo::Package& package) {
    GetService<InventoryBingoService>()->Deposit(package.items());
}

bool UnlockedRandomPackageFeature::IsMysteryChest(const pellavo::Package& package) const {
    const GameContentRandomPackage* const known = GetFeature<GameContentFeature>()->TryGetRandomPackage(package.hri());
    return known && known->Asset == ChestFeature::MysteryAsset;
}

// Works recursively, so a mystery chest inside an ordinary package survives: the inner call keeps
// it, and MergeFrom appends it to the outer list.
pellavo::Items UnlockedRandomPackageFeature::AggregateUnlockedRandomPackagesItems(const pellavo::Items& items) const {
    pellavo::Items merged = items;
    if (!items.has_container()) return merged;
    auto& container = *merged.mutable_container();
    // Check first, because mutable_artifacts() would create an empty message where there was none.
    if (container.has_artifacts()) container.mutable_artifacts()->clear_randompackages();
    container.clear_unlockedrandompackages();
    // Read from `items`, because the list in `merged` has just been cleared.
    for (const auto& package : items.container().unlockedrandompackages().data())
        if (IsMysteryChest(package)) *container.mutable_unlockedrandompackages()->add_data() = package;
        else merged.MergeFrom(AggregateUnlockedRandomPackagesItems(package.items()));
    return merged;
}

void UnlockedRandomPackageFeature::Deposit(const pellavo::Package& package) {
    if (!IsMysteryChest(package)) return UnlockedPackageFeature::Deposit(package);
    // The empty id is enough here, since the popup gets its loot from the result of Grant.
    GetFeature<ChestFeature>()->ShowPopup(ChestPopupDisplayMode::MysteryUnlock, {},
        GetService<InventoryBingoService>()->Grant(AggregateUnlockedRandomPackagesItems(package.items())));
}

}  // namespace Engine
