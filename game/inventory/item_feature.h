// Base classes of the features that hold what the player owns, one feature for each kind of item. Most kinds need only
// a few lines that name the base class and the kind: see currency_features.h and items_by_id.h. Kinds that belong to a
// larger feature are in its folder, such as cars/car_items.h.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/inventory/item_config.h"
#include "game/inventory/item_type.h"
#include "game/inventory/shared_asset.h"
#include "stage/core/ordered_map.h"
#include "stage/screen/texture.h"

namespace Foundation {
class ViewBase;
}
namespace pellavo {
class Item;
class ItemActivatedWildcard;
class ItemCurrency;
class ItemTimedBooster;
class Items;
class Package;
}  // namespace pellavo

namespace Engine {

class CurrencyAnimationEffectController;
class DisplayRequest;
class ItemLayoutConfig;
struct RowSlot;

// How much the player has of one kind, for counters and texts.
class IItemAmountFeature {
public:
    virtual ~IItemAmountFeature() = default;
    virtual std::int64_t GetAmount() const = 0;
    // The amount that a TextCurrencyView shows. For daily coins and credits, that is what the next claim gives.
    virtual std::int64_t AmountToRead() const { return GetAmount(); }
};

using SpriteCallback = ResultCallbackOf<stage::Sprite>;

// What the inventory needs from each kind. Derive from one of the classes below.
class ItemFeature : public BaseFeature, public IItemAmountFeature {
public:
    explicit ItemFeature(ItemType type);

    ItemType GetItemType() const { return _type; }

    // OnItemUpdate is raised after each change to the player's items of this kind. OnDepositComplete is raised once for
    // each deposit that contains this kind, after all its entries have been added.
    stage::Event<const IItemAmountFeature&> OnItemUpdate;
    stage::Event<> OnDepositComplete;

    // Called when the player's whole state is loaded: Reset removes everything, then SetData adds the items of the new
    // state. They raise no events, except SetData for chests.
    virtual void SetData(const pellavo::Items&) {}
    virtual void Reset() {}

    virtual void Deposit(const pellavo::Items& items) = 0;
    // Whether the player can pay at least one of the bundle's entries of this kind. True if the bundle has no such
    // entry.
    virtual bool CanWithdraw(const pellavo::Items& items) const = 0;
    // Adds a step to the request for each entry. The step adds a row to the view, or fails.
    virtual void Display(const std::shared_ptr<DisplayRequest>& request, const pellavo::Items& items) = 0;

    // The text that a row shows beside its icon.
    virtual std::string TextFormat(const ItemLayoutConfig& layout, std::int64_t amount) const;

    // Null until it has been loaded.
    const std::shared_ptr<const ItemConfig>& GetItemConfig() const { return _config.Get(); }
    // Calls back with null if the configuration can't be loaded.
    void LoadConfig(SharedAsset<ItemConfig>::Callback onLoaded);
    // Loads an icon from the CurrencySpritesHolder by its name.
    void GetCurrencySprite(const std::string& spriteName, SpriteCallback onLoaded);

protected:
    void Initialize() override;

private:
    const ItemType _type;
    SharedAsset<ItemConfig> _config;
};

// The base of a feature for one kind of item. TItem is the protocol message in which bundles list items of this kind,
// such as ItemCurrency for coins.
template <class TItem>
class BaseItemFeature : public ItemFeature {
public:
    using ItemFeature::ItemFeature;

    using ItemFeature::Deposit;
    virtual void Deposit(const TItem& item);
    void Deposit(const pellavo::Items& items) override;
    bool CanWithdraw(const pellavo::Items& items) const final;
    void Display(const std::shared_ptr<DisplayRequest>& request, const pellavo::Items& items) override;

    virtual void LoadItemSprite(const TItem& item, Style style, SpriteCallback onLoaded);

protected:
    virtual std::vector<TItem> GetItems(const pellavo::Items& items) const;
    virtual bool CanWithdraw(const TItem& item) const = 0;

    // Whether rewards show this kind as rows.
    virtual bool ShowsRows() const { return true; }
    // Whether the row's own icon flies to the counter, instead of an icon that all items of this kind share.
    virtual bool FliesOwnIcon() const;
    // Null for a kind that doesn't fly.
    virtual std::shared_ptr<CurrencyAnimationEffectController> MakeEffect(const TItem& item);

private:
    // Makes the row of one entry: finds its style, loads its icon, and adds it to the view.
    void DisplayItem(const TItem& item, const RowSlot& slot, ResultCallback onComplete);
    // Adds the row with either `icon` or `iconView`.
    Result<> AddRow(const TItem& item, const RowSlot& slot, const ItemStyle& style,
        std::shared_ptr<const stage::Sprite> icon, stage::Ref<ViewBase> iconView);
};

// A kind that has one amount. Deposits can make it negative: there is no lower limit.
class BaseItemCurrencyFeature : public BaseItemFeature<pellavo::ItemCurrency> {
public:
    using BaseItemFeature::BaseItemFeature;

    std::int64_t Amount() const { return _amount; }
    // Sets the amount without raising an event.
    void SetAmount(std::int64_t amount) { _amount = amount; }

    std::int64_t GetAmount() const override { return _amount; }
    void SetData(const pellavo::Items& items) override;
    void Reset() override { _amount = 0; }
    using BaseItemFeature::Deposit;
    void Deposit(const pellavo::ItemCurrency& item) override;

protected:
    using BaseItemFeature::CanWithdraw;
    bool CanWithdraw(const pellavo::ItemCurrency& item) const override;

private:
    std::int64_t _amount = 0;
};

// A kind that has an amount for each id.
class BaseItemMapFeature : public BaseItemFeature<pellavo::Item> {
public:
    using BaseItemFeature::BaseItemFeature;

    // Raised after each deposit, even of a negative amount, unless the player has none of this item left.
    stage::Event<const pellavo::Item&> OnItemAdded;

    // The amount of each id, in the order in which the ids were added.
    const stage::OrderedMap<std::string, std::int64_t>& Inventory() const { return _inventory; }
    // The amount of one id, or 0.
    std::int64_t GetAmount(const std::string& itemId) const;
    // The sum of the amounts of all ids.
    std::int64_t GetAmount() const override;

    void SetData(const pellavo::Items& items) override;
    void Reset() override { _inventory.Clear(); }
    using BaseItemFeature::Deposit;
    void Deposit(const pellavo::Item& item) override;

protected:
    using BaseItemFeature::CanWithdraw;
    bool CanWithdraw(const pellavo::Item& item) const override;

private:
    stage::OrderedMap<std::string, std::int64_t> _inventory;
};

}  // namespace Engine
