/*
 * Counts the player's chests by look, opens them through a request to the server, and starts the
 * popup that shows them. Questions about held chests go through one visitor that reads the
 * inventory and the catalogue together, so a chest missing from the catalogue isn't counted. Only
 * a good answer to the request takes the chest out of the inventory and grants its loot, which the
 * caller gets as a pending reward. Looks come from a configuration that has to be loaded before
 * FindLook can return one.
 */
#include "game/chests/chest_feature.h"

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "game/catalogue/chest.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/chests/chest_assets.h"
#include "game/chests/chests_popup.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataChestUnlock.pb.h"
#include "stage/core/describe_impl.h"

namespace Engine {

STAGE_REGISTER(ChestAssetConfig);
STAGE_REGISTER(ChestConfig);

const ChestAssetData* ChestAssetConfig::GetAsset(const std::string& assetName) const {
    const auto found = std::ranges::find(_assets, assetName, &ChestAssetData::AssetName);
    if (found != _assets.end()) return &*found;
    return _assets.empty() ? nullptr : &_assets.front();
}

void ChestFeature::Initialize() {
    BaseItemMapFeature::Initialize();
    if (const auto actions = GetService<IActionService>())
        actions->BindAction(BingoActions::ShowMyChests, [this](ResultCallback done) { ShowMyChests(std::move(done)); });
}

// Entries with an amount of zero or less are passed over, so a chest that the player no longer has
// isn't offered for opening. The visitor can't end the walk early.
template <class TVisitor>
void ChestFeature::VisitHeld(const TVisitor& visit) const {
    const auto content = GetFeature<GameContentFeature>();
    for (const auto& [hri, amount] : Inventory())
        if (const GameContentChest* const chest = content->TryGetChestByHri(hri); chest && amount > 0)
            visit(*chest, amount);
}

// If the inventory holds three ids whose looks are gold, silver and gold, the result is gold,
// silver: a look is added only when it is met for the first time.
std::vector<std::string> ChestFeature::GetChestsAssetGrouping() const {
    std::vector<std::string> assets;
    VisitHeld([&](const GameContentChest& chest, std::int64_t) {
        if (std::ranges::find(assets, chest.Asset) == assets.end()) assets.push_back(chest.Asset);
    });
    return assets;
}

// Adds up all ids with this look: 2 chests of one id and 3 of another give 5.
std::int64_t ChestFeature::GetChestsCountByAsset(const std::string& asset) const {
    std::int64_t count = 0;
    VisitHeld([&](const GameContentChest& chest, std::int64_t amount) {
        if (chest.Asset == asset) count += amount;
    });
    return count;
}

std::string ChestFeature::GetNextChestHriForAsset(const std::string& asset) const {
    std::string hri;
    VisitHeld([&](const GameContentChest& chest, std::int64_t) {
        // The walk goes on after a match, so the check for an empty id keeps the first match
        // instead of the last.
        if (hri.empty() && chest.Asset == asset) hri = chest.Hri;
    });
    return hri;
}

void ChestFeature::LoadConfigurations(ResultCallback onComplete) {
    _config.Load(*GetAssetBundlesService(), [onComplete = std::move(onComplete)](const auto& config) {
        onComplete(
            config ? Result<>() : Result<>::Failure("ChestAssetsConfig could not be loaded; chests have no images"));
    });
}

const ChestAssetData* ChestFeature::FindLook(const std::string& asset) const {
    return _config.Get() ? _config.Get()->GetAsset(asset) : nullptr;
}

// onComplete is called without a check, so it must not be empty. In ShowMyChests it may be.
void ChestFeature::UnlockChest(const std::string& chestHri, ResultCallbackOf<UnlockedChest> onComplete) {
    if (chestHri.empty())
        return onComplete(Result<UnlockedChest>::Failure("ChestFeature.UnlockChest got null chestHri"));
    pellavo::ChestUnlockRequest request;
    request.set_chest(chestHri);
    GetFeature<TradeFeature>()->Emit<pellavo::ChestUnlockResponse>(
        request, InAnyCase([this, chestHri, onComplete = std::move(onComplete)](const auto& answer) {
            const auto& chests = answer.Data().receiveditems().container().unlockedchests().data();
            // An answer without an unlocked chest counts as a failure too, because there would be
            // no contents to read. The inventory is left as it was.
            if (answer.Failed() || chests.empty()) {
                Debugger::LogError("[Feature][Chest] Failed to unlock chest",
                    "chestHri " + chestHri + ", response " + answer.ToString());
                return onComplete(Result<UnlockedChest>::Failure("Failed to unlock chest", answer.ErrorCode()));
            }
            // The negative amount takes one opened chest out of the inventory. This happens before
            // onComplete, so a caller that counts the chests there no longer finds this one.
            pellavo::Item opened;
            opened.set_id(chestHri);
            opened.set_amount(-1);
            Deposit(opened);
            const pellavo::Items loot =
                GetFeature<UnlockedRandomPackageFeature>()->AggregateUnlockedRandomPackagesItems(chests[0].items());
            onComplete(UnlockedChest{chests[0].hri(), GetService<InventoryBingoService>()->Grant(loot)});
        }));
}

void ChestFeature::ShowMyChests(ResultCallback onComplete) {
    if (!GetService<ClientFSM>()->CurrentState()->Is(StateId::Lobby)) {
        if (onComplete) onComplete(Result<>::Failure("chests can only be opened in the lobby"));
        return;
    }
    ShowPopup(ChestPopupDisplayMode::Inventory, {}, {}, std::move(onComplete));
}

// Only MysteryUnlock sets a look here. A caller with a look of its own needs the other overload,
// which passes no chest id and hands its callback over as OnComplete instead of OnLoaded.
void ChestFeature::ShowPopup(ChestPopupDisplayMode displayMode, const std::string& unlockChestHri,
    std::shared_ptr<PendingReward> loot, ResultCallback onPopupLoaded) {
    const auto popup = Create<ChestsPopupController>();
    popup->Init({.Mode = displayMode,
        .ChestHri = unlockChestHri,
        .Asset = displayMode == ChestPopupDisplayMode::MysteryUnlock ? MysteryAsset : "",
        .Loot = std::move(loot),
        .OnLoaded = std::move(onPopupLoaded)});
}

void ChestFeature::ShowPopup(
    const std::string& chestAssetName, std::shared_ptr<PendingReward> loot, std::function<void()> onComplete) {
    const auto popup = Create<ChestsPopupController>();
    popup->Init({.Mode = ChestPopupDisplayMode::ChestUnlockCustomAsset,
        .Asset = chestAssetName,
        .Loot = std::move(loot),
        .OnComplete = std::move(onComplete)});
}

void ChestFeature::SetData(const pellavo::Items& items) {
    for (const pellavo::Item& chest : GetItems(items))
        if (GetFeature<GameContentFeature>()->TryGetChestByHri(chest.id())) Deposit(chest);
}

// An id that isn't a chest in the catalogue gets whatever image the base class finds.
void ChestFeature::LoadItemSprite(const pellavo::Item& item, Style style, SpriteCallback onLoaded) {
    if (const GameContentChest* const chest = GetFeature<GameContentFeature>()->TryGetChestByHri(item.id()))
        LoadChestIcon(*chest, std::move(onLoaded));
    else BaseItemMapFeature::LoadItemSprite(item, style, std::move(onLoaded));
}

// Copies the name of the look, because the chest is only a reference and the loading may end
// later. If there is no look or no closed image, the callback still runs, with a null sprite and
// the outcome of the loading.
void ChestFeature::LoadChestIcon(const GameContentChest& chest, SpriteCallback onLoaded) {
    LoadConfigurations(InAnyCase([this, asset = chest.Asset, onLoaded = std::move(onLoaded)](const Result<>& loaded) {
        const ChestAssetData* const look = FindLook(asset);
        onLoaded(look && look->Closed ? Result<stage::Sprite>(look->Closed) : Result<stage::Sprite>(loaded, nullptr));
    }));
}

std::string ChestFeature::TextFormat(const ItemLayoutConfig& layout, std::int64_t amount) const {
    return amount == 1 ? "" : "x" + BaseItemMapFeature::TextFormat(layout, amount);
}

}  // namespace Engine
