/*
 * Routes operations on the player's items to features keyed by item type. Deposits, prices and
 * loaded state are passed whole to each feature, which picks out its own entries. Rewards not yet
 * deposited sit in a list that SetBalance subtracts from its change and Reset drops. Running
 * displays are tracked by the id of the view's object, so a new display of the same view cancels
 * the old one.
 */
#include "game/inventory/inventory_bingo_service.h"

#include "framework/core/feature_resolver.h"
#include "framework/logs/debugger.h"
#include "framework/ui/widgets/sprite_holder.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/display_request.h"
#include "game/inventory/rows/package_view.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/log.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

// Visits the bundle, then the contents of each opened chest and package inside it.
void Visit(const pellavo::Items& items, const std::function<void(const pellavo::Items& items)>& visit) {
    visit(items);
    // Only opened containers count, at any depth. A bundle with an opened chest that holds an
    // opened package leads to three calls: bundle, chest, package.
    for (const ItemType packages : {ItemType::UnlockedChest, ItemType::UnlockedRandomPackage})
        for (const auto& package : EntriesOf<pellavo::Package>(items, packages)) Visit(package.items(), visit);
}

}  // namespace

void InventoryBingoService::Add(std::shared_ptr<ItemFeature> feature) {
    const ItemType type = feature->GetItemType();
    if (!_features.Add(type, std::move(feature)))
        Debugger::LogError("Feature type " + stage::EnumName(type) + " was already added!");
}

std::shared_ptr<PendingReward> InventoryBingoService::Grant(const pellavo::Items& items) {
    return std::make_shared<PendingReward>(std::static_pointer_cast<InventoryBingoService>(shared_from_this()), items);
}

void InventoryBingoService::Deposit(const pellavo::Items& items) {
    for (const auto& [type, feature] : _features) {
        try {
            feature->Deposit(items);
        } catch (...) {
            // Only log the error: the other kinds must still be deposited.
            Debugger::LogError("Failed to deposit " + stage::EnumName(type), stage::DescribeCurrentException());
        }
    }
}

void InventoryBingoService::SetBalance(ItemType type, std::int64_t amount) {
    // A type with no feature gives null, which the cast keeps, so both cases end in the error
    // below.
    const auto held = std::dynamic_pointer_cast<BaseItemCurrencyFeature>(GetItemFeature(type));
    if (!held)
        return Debugger::LogError(
            "[Service][Inventory] The balance of " + stage::EnumName(type) + " can't be set: it is not a currency");
    // If the server says 100, the player holds 70 and an open reward has 20, the change is 100 -
    // 70 - 20 = 10. The balance becomes 80 now, and 100 once the reward is deposited. The change
    // can be negative.
    const std::int64_t missing =
        stage::WrappingSubtract(stage::WrappingSubtract(amount, held->GetAmount()), PendingAmount(type));
    if (missing == 0) return;
    pellavo::Items change;
    AddEntry(change, type, missing);
    // Uses the ordinary deposit so that subscribers are notified; SetAmount would raise no event.
    Deposit(change);
}

std::int64_t InventoryBingoService::PendingAmount(ItemType type) const {
    std::int64_t sum = 0;
    VisitPendingRewards([&](const pellavo::Items& items) { sum = stage::WrappingAdd(sum, TotalOf(items, type)); });
    return sum;
}

void InventoryBingoService::VisitPendingRewards(const std::function<void(const pellavo::Items& items)>& visit) const {
    // The list holds plain pointers, so a reward must leave it before being destroyed, and `visit`
    // must not change the list while the loop runs.
    for (const PendingReward* const reward : _openRewards) Visit(reward->Items(), visit);
}

bool InventoryBingoService::CanWithdraw(const pellavo::Items& items) const {
    for (const auto& [type, feature] : _features) {
        try {
            // A feature with no entry in the bundle answers true, so an empty price passes and a
            // single refusal decides.
            if (!feature->CanWithdraw(items)) return false;
        } catch (...) {
            Debugger::LogError("[Service][Inventory] Can't tell whether the player can pay in " +
                                   stage::EnumName(type) + "; they can't buy this",
                stage::DescribeCurrentException());
            return false;
        }
    }
    return true;
}

std::shared_ptr<ItemFeature> InventoryBingoService::GetItemFeature(ItemType type) const {
    const auto* const feature = _features.Find(type);
    return feature ? *feature : nullptr;
}

const IItemAmountFeature* InventoryBingoService::GetAmount(ItemType type) const {
    if (const auto* const feature = _features.Find(type)) return feature->get();
    Debugger::LogError("InventoryService.GetItemData " + stage::EnumName(type) + " is not present");
    return nullptr;
}

stage::Subscription InventoryBingoService::Subscribe(
    ItemType type, std::function<void(const IItemAmountFeature&)> onUpdate) {
    const auto feature = GetItemFeature(type);
    return feature ? feature->OnItemUpdate.Subscribe(std::move(onUpdate)) : stage::Subscription();
}

void InventoryBingoService::Reset() {
    for (const auto& [type, feature] : _features) feature->Reset();
    // Empties the list first, so nothing is pending any more. Each reward is then marked as
    // deposited although its items were not added.
    for (PendingReward* const reward : std::exchange(_openRewards, {})) reward->_isDeposited = true;
}

void InventoryBingoService::SetData(const pellavo::Items& items) {
    for (const auto& [type, feature] : _features) feature->SetData(items);
}

void InventoryBingoService::Display(const pellavo::Items& items, PackageViewBase& view, ResultCallback onComplete) {
    Display(items, view, std::move(onComplete), {});
}

void InventoryBingoService::Display(const pellavo::Items& items, PackageViewBase& view, ResultCallback onComplete,
    const ItemMultiplierEffect& multiplier) {
    CancelDisplay(view);
    const auto request = std::make_shared<DisplayRequest>(view, multiplier);
    // Taken now because the view may be gone when the callback needs the key.
    const std::int32_t id = view.GetObject().Id();
    // Stored before Run, because the callback erases this entry and would miss it if it came
    // before Run returned.
    _displays[id] = request;
    for (const auto& [type, feature] : _features) feature->Display(request, items);
    view.Clear();
    request->Run(InAnyCase([this, request, id, onComplete = std::move(onComplete)](const Result<>& result) {
        if (result.Failed()) Debugger::Log("Failed to display inventory item " + result.ToString());
        // A cancelled request doesn't call back, so this can't erase the entry of a newer display
        // of the same view.
        _displays.erase(id);
        if (PackageViewBase* const view = request->View()) view->DisplayFinished();
        if (onComplete) onComplete(result);
    }));
}

void InventoryBingoService::CancelDisplay(const PackageViewBase& view) {
    if (const auto running = _displays.extract(view.GetObject().Id())) running.mapped()->Cancel();
}

void InventoryBingoService::GetCurrencySprite(const std::string& spriteName, SpriteCallback onLoaded) {
    _currencySprites.Load(*GetAssetBundlesService(), [spriteName, onLoaded](const auto& sprites) {
        if (!sprites) return onLoaded(Result<stage::Sprite>::Failure("Could not load currency sprite holders"));
        onLoaded(sprites->GetSprite(spriteName));
    });
}

void InventoryBingoService::OnDispose() {
    // Swaps the map out first, so that the loop isn't disturbed if cancelling changes `_displays`.
    for (const auto& [id, request] : std::exchange(_displays, {})) request->Cancel();
}

ItemType InventoryBingoService::ItemTypeFromString(std::string_view currency) {
    if (currency == "coin") return ItemType::Coins;
    if (currency == "bingoCredit") return ItemType::BingoCredits;
    return ItemType::Unrecognized;
}

std::string InventoryBingoService::GetGiftName(ItemType type, bool plural) {
    static const std::map<ItemType, std::string> Names{
        {ItemType::Coins, "Coin"},
        {ItemType::BingoCredits, "Bingo Credit"},
        {ItemType::PowerUpRank, "Power Up"},
        {ItemType::MinigameToken, "Wheel-Of-Fortune spin"},
    };
    const auto found = Names.find(type);
    // Coins with `plural` set gives "Coin" + "s" = "Coins". A type without an entry uses its enum
    // name.
    return (found == Names.end() ? stage::EnumName(type) : found->second) + (plural ? "s" : "");
}

}  // namespace Engine
