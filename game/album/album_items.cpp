/*
 * Connects the album's kinds of items with the inventory. Deposits are passed on to
 * GlobalCollectionFeature, which holds the cards and seals, and icons are looked up by the item's
 * id. A wildcard's image is found in two steps, through the catalogue and then the loaded
 * configuration, with the base class's icon as the fallback.
 */
#include "game/album/album_items.h"

#include "content/gcMain.pb.h"
#include "framework/logs/debugger.h"
#include "game/album/global_collection_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

std::vector<pellavo::Item> WildcardFeature::GetItems(const pellavo::Items& items) const {
    // Wildcards granted as a currency carry just an amount, so the items built here have no id.
    std::vector<pellavo::Item> withoutId;
    for (const auto& amount : items.container().currencies().wildcards().data())
        withoutId.emplace_back().set_amount(amount.amount());
    // The base class is asked only if there are no wildcards among the currencies.
    return withoutId.empty() ? BaseItemMapFeature::GetItems(items) : withoutId;
}

void WildcardFeature::LoadConfigurations(ResultCallback onComplete) {
    _assets.Load(*GetAssetBundlesService(), [onComplete = std::move(onComplete)](const auto& assets) {
        if (onComplete)
            onComplete(
                assets ? Result<>()
                       : Result<>::Failure("WildcardAssetListConfig could not be loaded; wildcards have no images"));
    });
}

const WildcardAssetConfig* WildcardFeature::FindWildCardConfig(const pellavo::Item& item) const {
    const auto& rows = GetFeature<GameContentFeature>()->GameContent().wildcards();
    const auto row = std::ranges::find(rows, item.id(), &pellavo::Wildcard::hri);
    // The order of the tests matters: the row is read only after it is known to exist. Until the
    // configuration is loaded, Get() is null and nothing is found.
    const auto* const found =
        row == rows.end() || !_assets.Get() ? nullptr : _assets.Get()->TryGetAsset(row->asset().name());
    if (!found)
        Debugger::LogError(
            "[Feature][Wildcard] a wildcard has no image: it is missing in the catalogue or in WildcardAssetListConfig",
            item.id());
    return found;
}

void WildcardFeature::LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) {
    // The result is ignored, because a failed load still has to end with an icon from the base
    // class.
    LoadConfigurations(InAnyCase([this, item, style, onLoaded](const Result<>&) {
        // An item without an id skips the search, which would otherwise log an error for it.
        const WildcardAssetConfig* const config = item.id().empty() ? nullptr : FindWildCardConfig(item);
        if (config && config->Texture) return onLoaded(config->Texture);
        BaseItemMapFeature::LoadItemSprite(item, style, onLoaded);
    }));
}

void GlobalCollectibleFeature::Deposit(const pellavo::Item& item) {
    if (item.amount() <= 0) GetFeature<GlobalCollectionFeature>()->Deposit(item);
}

void GlobalCollectibleFeature::LoadItemSprite(const pellavo::Item& item, Style, SpriteCallback onLoaded) {
    const AlbumCollectiblePtr card = GetFeature<GlobalCollectionFeature>()->TryGetCollectible(item.id());
    // The rarity is only known from the card, so without a card there is no path to load. A card
    // of rarity 3 loads "album/rarity/3".
    if (!card) return onLoaded(Result<stage::Sprite>::Failure("no album has the card " + item.id()));
    GetAssetBundlesService()->LoadAsset<stage::Sprite>(
        "album/rarity/" + std::to_string(card->Rarity), std::move(onLoaded));
}

void UnlockedGlobalCollectibleFeature::Deposit(const pellavo::Package& package) {
    // The package's own hri is the card's id, and each package counts as one card.
    pellavo::Item item;
    item.set_id(package.hri());
    item.set_amount(1);
    GetFeature<GlobalCollectionFeature>()->Deposit(item);
}

void ActivatedWildcardFeature::Deposit(const pellavo::Items& items) {
    // Takes the whole grant, so that all its activated wildcards are handed over in a single call.
    const auto wildcards = GetItems(items);
    if (!wildcards.empty()) GetFeature<GlobalCollectionFeature>()->DepositActivatedWildcards(wildcards);
}

std::int64_t GlobalCollectionMegaRewardItemFeature::GetAmount() const {
    return GetFeature<GlobalCollectionFeature>()->MegaReward().CurrentTokenCount;
}

void GlobalCollectionMegaRewardItemFeature::Deposit(const pellavo::ItemCurrency& item) {
    GetFeature<GlobalCollectionFeature>()->DepositMegaRewardTokens(item.amount());
}

}  // namespace Engine
