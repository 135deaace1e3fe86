/*
 * Holds the player's amounts and turns bundle entries into balance changes, payment checks and
 * rows. The methods that take a bundle read its entries through GetItems and hand each one to a
 * method for a single item, which the currency and map classes override where amounts matter. A
 * row is made in stages: load the configuration, choose the style, load a template or an icon,
 * then add the row. The view can disappear while these load, so it is looked up again after
 * waiting.
 */
#include "game/inventory/item_feature.h"

#include "framework/logs/debugger.h"
#include "framework/texts/currency_utils.h"
#include "framework/ui/view.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/rows/display_request.h"
#include "game/inventory/rows/package_view.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/system/format.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

constexpr const char* ViewHasGone = "the view has gone";

// Returns the amount of an entry, or 1 for messages that have no amount.
template <class TItem>
std::int64_t AmountOf(const TItem& item) {
    // Chosen at compile time, so that AddRow also compiles for messages without an amount.
    if constexpr (requires { item.amount(); }) return item.amount();
    else return 1;
}

// Some prices are negative amounts, so that depositing them charges the player.
bool IsEnough(std::int64_t held, std::int64_t price) {
    // With 50 held, a price of -30 leaves 20 and passes; with 20 held, it leaves -10 and fails.
    // Testing `held` first also rules out overflow, since the sum then has operands of opposite
    // sign or a zero.
    if (price < 0) return held >= 0 && held + price >= 0;
    return price == 0 || held >= price;
}

}  // namespace

// The type must be one that FindItemKind knows, since the result is dereferenced at once.
ItemFeature::ItemFeature(ItemType type) : _type(type), _config(FindItemKind(type)->Config) {}

void ItemFeature::Initialize() { LoadConfig({}); }

// Doesn't keep this feature alive: if it is gone by the time the configuration has loaded, `onLoaded` isn't called.
void ItemFeature::LoadConfig(SharedAsset<ItemConfig>::Callback onLoaded) {
    _config.Load(
        *GetAssetBundlesService(), [this, weak = weak_from_this(), onLoaded = std::move(onLoaded)](const auto& config) {
            // Held until `onLoaded` returns, because callbacks such as the one in DisplayItem
            // capture a bare `this`. A shared_ptr must own the feature before LoadConfig is
            // called, or the weak pointer is empty and nothing calls back.
            const auto self = weak.lock();
            if (!self) return;
            if (!config) Debugger::LogError("Failed to load item config", FindItemKind(_type)->Config);
            if (onLoaded) onLoaded(config);
        });
}

void ItemFeature::GetCurrencySprite(const std::string& spriteName, SpriteCallback onLoaded) {
    GetService<InventoryBingoService>()->GetCurrencySprite(spriteName, std::move(onLoaded));
}

std::string ItemFeature::TextFormat(const ItemLayoutConfig& layout, std::int64_t amount) const {
    if (layout.displayComma) return stage::Format("{0:N0}", amount);
    // Amounts up to 999,999, including negative ones, use the layout's settings. From 1,000,000
    // the scale is millions: 2,500,000 times 0.000001 is 2.5.
    return amount > 999'999 ? CurrencyUtils::FormatCurrency(amount, 1'000'000, 0.000001)
                            : CurrencyUtils::FormatCurrency(amount, layout.kValue, layout.kMultiplier);
}

template <class TItem>
std::vector<TItem> BaseItemFeature<TItem>::GetItems(const pellavo::Items& items) const {
    // Deposit, CanWithdraw and Display read their entries through this method, so an override
    // changes what all three see.
    return EntriesOf<TItem>(items, GetItemType());
}

template <class TItem>
void BaseItemFeature<TItem>::Deposit(const pellavo::Items& items) {
    const auto entries = GetItems(items);
    if (entries.empty()) return;
    for (const TItem& item : entries) Deposit(item);
    OnDepositComplete.Raise();
}

template <class TItem>
void BaseItemFeature<TItem>::Deposit(const TItem&) {
    OnItemUpdate.Raise(*this);
}

template <class TItem>
bool BaseItemFeature<TItem>::CanWithdraw(const pellavo::Items& items) const {
    const auto entries = GetItems(items);
    // Each entry is tested alone against the same holdings: with 50 held, prices of 80 and 30 pass
    // because of the 30.
    return entries.empty() || std::ranges::any_of(entries, [this](const TItem& item) { return CanWithdraw(item); });
}

template <class TItem>
void BaseItemFeature<TItem>::Display(const std::shared_ptr<DisplayRequest>& request, const pellavo::Items& items) {
    if (!ShowsRows()) return;
    for (TItem& item : GetItems(items))
        request->AddStep(InAnyCase([this, item = std::move(item)](const RowSlot& slot, ResultCallback done) {
            DisplayItem(item, slot, std::move(done));
        }));
}

template <class TItem>
void BaseItemFeature<TItem>::DisplayItem(const TItem& item, const RowSlot& slot, ResultCallback onComplete) {
    // Copies the entry and the slot, because the caller's own may be gone when the configuration
    // arrives.
    LoadConfig([this, item, slot, onComplete](const auto& config) {
        const PackageViewBase* const view = slot.Request->View();
        if (!view) return onComplete(Result<>::Failure(ViewHasGone));
        const Style wanted = view->LayoutOf(GetItemType()).style;
        const ItemStyle* const style = config ? config->GetStyle(wanted) : nullptr;
        if (!style)
            return onComplete(
                Result<>::Failure("Failed to load a style of item type " + stage::EnumName(GetItemType())));

        const auto showPicture = [this, self = shared_from_this(), item, slot, style = *style, wanted, onComplete] {
            LoadItemSprite(item, wanted, [=, this](const Result<stage::Sprite>& icon) {
                onComplete(icon.Success() ? AddRow(item, slot, style, icon.SharedData(), {}) : Result<>(icon));
            });
        };
        const std::string& iconView = style->IconStyle.PrefabAssetName;
        if (iconView.empty()) return showPicture();
        // A template that can't be loaded falls back to the picture, so the row can still be made.
        GetAssetBundlesService()->template LoadAsset<ViewBase>(
            iconView, InAnyCase([=, this, style = *style](const Result<stage::Ref<ViewBase>>& icon) {
                icon.Success() ? onComplete(AddRow(item, slot, style, {}, icon.Data())) : showPicture();
            }));
    });
}

template <class TItem>
Result<> BaseItemFeature<TItem>::AddRow(const TItem& item, const RowSlot& slot, const ItemStyle& style,
    std::shared_ptr<const stage::Sprite> icon, stage::Ref<ViewBase> iconView) {
    PackageViewBase* const view = slot.Request->View();
    if (!view) {
        // No view has taken over the loaded template, so it is destroyed here instead of being
        // left behind.
        if (iconView) iconView->DestroyView();
        return Result<>::Failure(ViewHasGone);
    }
    // Format shares ownership of the feature, so the row can still format amounts later.
    // EffectSprite is also null when a template replaces the icon, because `icon` is empty then.
    view->CreateItemPair({
        .Type = GetItemType(),
        .Style = style,
        .Icon = icon,
        .IconView = iconView,
        .Amount = AmountOf(item),
        .Format = [this, self = shared_from_this()](
                      const ItemLayoutConfig& layout, std::int64_t amount) { return TextFormat(layout, amount); },
        .Effect = MakeEffect(item),
        .EffectSprite = FliesOwnIcon() ? icon : nullptr,
        .Multiplier = slot.Request->MultiplierOf(GetItemType()),
        .Place = slot.Place,
    });
    return {};
}

template <class TItem>
void BaseItemFeature<TItem>::LoadItemSprite(const TItem&, Style style, SpriteCallback onLoaded) {
    // Ignores the item, so the icon depends only on kind and style. Override this for kinds whose
    // items have their own icons.
    LoadConfig([this, style, onLoaded = std::move(onLoaded)](const auto& config) {
        const ItemStyle* const found = config ? config->GetStyle(style) : nullptr;
        if (!found)
            return onLoaded(Result<stage::Sprite>::Failure(
                std::string("cant load ") + FindItemKind(GetItemType())->Config + " Config"));
        GetCurrencySprite(found->IconStyle.IconAssetName, onLoaded);
    });
}

template <class TItem>
bool BaseItemFeature<TItem>::FliesOwnIcon() const {
    const char* const effect = FindItemKind(GetItemType())->Effect;
    // Null is ruled out first, because a string_view can't be made from a null pointer.
    return effect && std::string_view(effect) == CustomSpriteEffect;
}

template <class TItem>
std::shared_ptr<CurrencyAnimationEffectController> BaseItemFeature<TItem>::MakeEffect(const TItem&) {
    return GetFeature<CurrencyAnimationEffectFeature>()->MakeEffect(GetItemType());
}

// The template bodies are in this .cpp, so a feature based on another message type needs its own
// line here to link.
template class BaseItemFeature<pellavo::Item>;
template class BaseItemFeature<pellavo::ItemActivatedWildcard>;
template class BaseItemFeature<pellavo::ItemCurrency>;
template class BaseItemFeature<pellavo::ItemTimedBooster>;
template class BaseItemFeature<pellavo::Package>;

void BaseItemCurrencyFeature::SetData(const pellavo::Items& items) {
    // Adds to the current amount, so Reset must run first or the old balance is counted too.
    for (const auto& item : GetItems(items)) _amount = stage::WrappingAdd(_amount, item.amount());
}

void BaseItemCurrencyFeature::Deposit(const pellavo::ItemCurrency& item) {
    _amount = stage::WrappingAdd(_amount, item.amount());
    OnItemUpdate.Raise(*this);
}

bool BaseItemCurrencyFeature::CanWithdraw(const pellavo::ItemCurrency& item) const {
    return IsEnough(_amount, item.amount());
}

std::int64_t BaseItemMapFeature::GetAmount(const std::string& itemId) const {
    const std::int64_t* const held = _inventory.Find(itemId);
    return held ? *held : 0;
}

std::int64_t BaseItemMapFeature::GetAmount() const {
    std::int64_t sum = 0;
    for (const auto& [id, amount] : _inventory) sum = stage::WrappingAdd(sum, amount);
    return sum;
}

void BaseItemMapFeature::SetData(const pellavo::Items& items) {
    for (const auto& item : GetItems(items)) {
        // A negative entry counts only against an id that is already present: +5 then -2 gives 3,
        // but -2 then +5 gives 5.
        if (item.amount() < 0 && !_inventory.Contains(item.id())) continue;
        std::int64_t& amount = _inventory[item.id()];
        amount = stage::WrappingAdd(amount, item.amount());
    }
}

void BaseItemMapFeature::Deposit(const pellavo::Item& item) {
    std::int64_t& amount = _inventory[item.id()];
    amount = stage::WrappingAdd(amount, item.amount());
    // No debt is kept: with 2 held, a deposit of -3 gives -1 and the id is removed. `amount`
    // refers into the map, so it must not be used after Remove.
    if (amount <= 0) _inventory.Remove(item.id());
    else OnItemAdded.Raise(item);
    OnItemUpdate.Raise(*this);
}

bool BaseItemMapFeature::CanWithdraw(const pellavo::Item& item) const {
    const std::int64_t* const held = _inventory.Find(item.id());
    return held && IsEnough(*held, item.amount());
}

}  // namespace Engine
