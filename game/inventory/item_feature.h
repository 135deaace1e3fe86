// The owners of what a player has: one feature for each kind of item. Most kinds need no more than a class of three
// lines that names its base and its kind; see currency_features.h and counted_features.h. A kind that
// belongs to a feature stands in its folder, like garage/car_items.h.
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

// How much there is of a kind, as counters see it.
class IItemAmountFeature {
public:
    virtual ~IItemAmountFeature() = default;
    virtual std::int64_t GetAmount() const = 0;
    // In a text that names it.
    virtual std::int64_t AmountToRead() const { return GetAmount(); }
};

using SpriteCallback = ResultCallbackOf<stage::Sprite>;

// What the inventory asks of each kind. Derive from one of the classes below.
class ItemFeature : public BaseFeature, public IItemAmountFeature {
public:
    explicit ItemFeature(ItemType type);

    ItemType GetItemType() const { return _type; }

    // After each change of this kind. The second one once for each bundle, after all its entries.
    stage::Event<const IItemAmountFeature&> OnItemUpdate;
    stage::Event<> OnDepositComplete;

    // These two tell nobody. A full load adds to what is there.
    virtual void SetData(const pellavo::Items&) {}
    virtual void Reset() {}

    virtual void Deposit(const pellavo::Items& items) = 0;
    // Whether any entry of this kind can be paid; true when there is none.
    virtual bool CanWithdraw(const pellavo::Items& items) const = 0;
    // Adds a step for each entry. Each makes a row, or fails.
    virtual void Display(const std::shared_ptr<DisplayRequest>& request, const pellavo::Items& items) = 0;

    // What a row writes beside the icon.
    virtual std::string TextFormat(const ItemLayoutConfig& layout, std::int64_t amount) const;

    // Nothing before it has been loaded.
    const std::shared_ptr<const ItemConfig>& GetItemConfig() const { return _config.Get(); }
    // Answers nothing when there is none.
    void LoadConfig(SharedAsset<ItemConfig>::Callback onLoaded);
    // From the sheet of all icons.
    void GetCurrencySprite(const std::string& spriteName, SpriteCallback onLoaded);

protected:
    void Initialize() override;

private:
    const ItemType _type;
    SharedAsset<ItemConfig> _config;
};

// TItem is the message that an entry of this kind travels in.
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

    // Some kinds are won without being shown.
    virtual bool ShowsRows() const { return true; }
    // What flies is the icon of the row, not the picture of the kind.
    virtual bool FliesOwnIcon() const;
    // Nothing for a kind that stays where it is.
    virtual std::shared_ptr<CurrencyAnimationEffectController> MakeEffect(const TItem& item);

private:
    // One row, from its style to its place in the view.
    void DisplayItem(const TItem& item, const RowSlot& slot, ResultCallback onComplete);
    // With a picture, or with a view in its place.
    Result<> AddRow(const TItem& item, const RowSlot& slot, const ItemStyle& style,
        std::shared_ptr<const stage::Sprite> icon, stage::Ref<ViewBase> iconView);
};

// One amount for the whole kind. It may become negative: the server has the last word.
class BaseItemCurrencyFeature : public BaseItemFeature<pellavo::ItemCurrency> {
public:
    using BaseItemFeature::BaseItemFeature;

    std::int64_t Amount() const { return _amount; }
    // Tells nobody.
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

// An amount for each id.
class BaseItemMapFeature : public BaseItemFeature<pellavo::Item> {
public:
    using BaseItemFeature::BaseItemFeature;

    // Each time that some are left after a deposit.
    stage::Event<const pellavo::Item&> OnItemAdded;

    // In the order in which the player got the first of each.
    const stage::OrderedMap<std::string, std::int64_t>& Inventory() const { return _inventory; }
    // Of one id; 0 when there is none.
    std::int64_t GetAmount(const std::string& itemId) const;
    // Of all ids together.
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
