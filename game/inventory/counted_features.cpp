#include "game/inventory/counted_features.h"

#include "content/gcMain.pb.h"
#include "framework/logs/debugger.h"
#include "game/album/global_collection_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/race/card_minigame_feature.h"
#include "game/season/highway_pass_feature.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

// Each wheel has a picture of its own.
void WheelFeature::LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) {
    LoadConfig([this, self = shared_from_this(), id = item.id(), style, onLoaded](const auto& config) {
        const ItemStyle* const found = config ? config->GetStyle(style) : nullptr;
        if (!found) return onLoaded(Result<stage::Sprite>::Failure("cant load WheelConfig Config"));
        GetCurrencySprite(found->IconStyle.IconAssetName + id, onLoaded);
    });
}

std::shared_ptr<CurrencyAnimationEffectController> WheelFeature::MakeEffect(const pellavo::Item& item) {
    auto effect = BaseItemMapFeature::MakeEffect(item);
    if (auto* const spins = dynamic_cast<SpinAnimationEffectController*>(effect.get())) spins->SpinId = item.id();
    return effect;
}

std::vector<pellavo::Item> WildcardFeature::GetItems(const pellavo::Items& items) const {
    std::vector<pellavo::Item> withoutId;
    for (const auto& amount : items.container().currencies().wildcards().data())
        withoutId.emplace_back().set_amount(amount.amount());
    return withoutId.empty() ? BaseItemMapFeature::GetItems(items) : withoutId;
}

void WildcardFeature::LoadConfigurations(ResultCallback onComplete) {
    _assets.Load(*GetAssetBundlesService(), [onComplete = std::move(onComplete)](const auto& assets) {
        if (onComplete) onComplete(assets ? Result<>() : Result<>::Failure("there is no WildcardAssetListConfig"));
    });
}

const WildcardAssetConfig* WildcardFeature::FindWildCardConfig(const pellavo::Item& item) const {
    const auto& rows = GetFeature<GameContentFeature>()->GameContent().wildcards();
    const auto row = std::ranges::find(rows, item.id(), &pellavo::Wildcard::hri);
    const auto* const found =
        row == rows.end() || !_assets.Get() ? nullptr : _assets.Get()->TryGetAsset(row->asset().name());
    if (!found) Debugger::LogError("[Feature][Wildcard] nobody knows how it looks", item.id());
    return found;
}

void WildcardFeature::LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) {
    LoadConfigurations([this, self = shared_from_this(), item, style, onLoaded](const Result<>&) {
        const WildcardAssetConfig* const config = item.id().empty() ? nullptr : FindWildCardConfig(item);
        if (config && config->Texture) return onLoaded(config->Texture);
        BaseItemMapFeature::LoadItemSprite(item, style, onLoaded);
    });
}

void MinigameTokenFeature::LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) {
    const auto cards = GetFeature<CardMinigameFeature>();
    const auto squares = GetFeature<SquareMinigameFeature>();
    const std::string id = item.id();
    // A token that none of them knows still shows that something was won.
    const auto inGeneral = [this, self = shared_from_this(), item, style, onLoaded](const Result<stage::Sprite>& icon) {
        icon.Success() ? onLoaded(icon) : BaseItemMapFeature::LoadItemSprite(item, style, onLoaded);
    };
    const auto fromSquares = WhileAlive([squares, id, inGeneral, onLoaded](const Result<stage::Sprite>& icon) {
        icon.Success() ? onLoaded(icon) : squares->GetTokenNormalSprite(id, inGeneral);
    });
    const auto fromCards = WhileAlive([cards, id, fromSquares, onLoaded](const Result<stage::Sprite>& icon) {
        icon.Success() ? onLoaded(icon) : cards->TryLoadCmgTokenSpriteFromAssets(id, fromSquares);
    });
    cards->TryLoadCmgTokenSpriteFromGC(id, fromCards);
}

std::shared_ptr<CurrencyAnimationEffectController> MinigameTokenFeature::MakeEffect(const pellavo::Item&) {
    return nullptr;
}

void HighwayPassTokenFeature::Deposit(const pellavo::Item& item) {
    BaseItemMapFeature::Deposit(item);
    GetFeature<HighwayPassFeature>()->OnDepositedPass(HWPDLRewardLayer::Golden, item);
}

void HighwayPassDiamondFeature::Deposit(const pellavo::Item& item) {
    BaseItemMapFeature::Deposit(item);
    GetFeature<HighwayPassFeature>()->OnDepositedPass(HWPDLRewardLayer::Diamond, item);
}

void GlobalCollectibleFeature::Deposit(const pellavo::Item& item) {
    if (item.amount() <= 0) GetFeature<GlobalCollectionFeature>()->Deposit(item);
}

void GlobalCollectibleFeature::LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) {
    if (!GetFeature<GlobalCollectionFeature>()->TryGetCollectible(item.id()))
        return BaseItemFeature::LoadItemSprite(item, style, std::move(onLoaded));
    GetAssetBundlesService()->LoadAsset<stage::Sprite>("collectibles/" + item.id(), std::move(onLoaded));
}

void UnlockedGlobalCollectibleFeature::Deposit(const pellavo::Package& package) {
    pellavo::Item item;
    item.set_id(package.hri());
    item.set_amount(1);
    GetFeature<GlobalCollectionFeature>()->Deposit(item);
}

void ActivatedWildcardFeature::Deposit(const pellavo::Items& items) {
    const auto wildcards = GetItems(items);
    if (!wildcards.empty()) GetFeature<GlobalCollectionFeature>()->DepositActivatedWildcards(wildcards);
}

}  // namespace Engine
