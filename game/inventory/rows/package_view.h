// Views that show the items of a bundle as rows. Any screen can have one as a field:
//
//     stage::Ref<PackageView> _rewards;
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/inventory/flights/effect_context.h"
#include "game/inventory/rows/item_layout_config.h"
#include "game/inventory/rows/item_pair.h"

namespace Engine {

// The base of all views that show a bundle's items as rows. The inventory adds the rows with these functions.
class PackageViewBase : public BaseView<> {
public:
    // Raised when the view removes its rows, and when it is destroyed.
    stage::Event<> OnCleared;

    // The layout of the rows that show this kind of item.
    virtual const ItemLayoutConfig& LayoutOf(ItemType type) const = 0;
    virtual void Clear();
    ItemPair& CreateItemPair(const ItemRow& row);
    // Called when all rows of a bundle have been added.
    virtual void DisplayFinished() {}

    // The rows, in the order in which they are shown.
    const std::vector<stage::Ref<ItemPair>>& Pairs() const { return _pairs; }

    // Lets every row fly to the counter of its kind. Calls back once, when the last one has landed.
    void StartCurrencyAnimation(const EffectContext& context);

protected:
    // The parent of new rows.
    virtual stage::Object& RowParent() = 0;
    // Kinds with a lower rank are shown first.
    virtual int RankOf(ItemType) const { return 0; }
    virtual void RowAdded(ItemPair&) {}
    void OnBaseMonoDestroy() override;

private:
    std::vector<stage::Ref<ItemPair>> _pairs;

    STAGE_DESCRIBE(PackageViewBase, (BaseView<>))
};

// Shows all rows in a single line, column or grid.
class PackageView final : public PackageViewBase {
public:
    struct DiscountData {
        ItemType CurrencyType = ItemType::Unrecognized;
        // A stamp that is visible while the view shows a copy of `DiscountContainer`.
        stage::Ref<stage::Object> DiscountStamp;
        // An object that is copied into the discounted row. Its text shows the discounted amount.
        stage::Ref<stage::Object> DiscountContainer;
        stage::Ref<stage::Text> DiscountText;
        stage::Vector2 DiscountPos;
        stage::Vector2 PairPivot{0.5f, 0.5f};
        std::int64_t DiscountPercent = 0;
        // Whether the row's own text shows the discounted amount, instead of `DiscountContainer`. The name is
        // misleading.
        bool ShowOnlyPriceBeforeDiscount = false;
        STAGE_DESCRIBE(DiscountData, (), CurrencyType, DiscountStamp, DiscountContainer, DiscountText, DiscountPos,
            PairPivot, DiscountPercent, ShowOnlyPriceBeforeDiscount)
    };

    const ItemLayoutConfig& LayoutOf(ItemType) const override { return _configuration; }
    void Clear() override;
    void DisplayFinished() override;

    stage::Alignment Alignment() const { return _alignment; }
    bool IsWebAppDiscounted() const { return _isWebAppDiscounted; }

private:
    stage::Object& RowParent() override;
    int RankOf(ItemType type) const override;
    void RowAdded(ItemPair& pair) override;
    void ShowDiscount(ItemPair& pair, const DiscountData& discount);
    void AddSeparators();
    void RecalculateSize();
    void ScaleToFit();

    ItemLayoutConfig _configuration;
    // The discounts on prices in the web app, where some things cost less than on other platforms.
    std::vector<DiscountData> _discountDatas;
    // The parent of the rows, with a layout of its own. If null, the view itself is their parent.
    stage::Ref<stage::RectTransform> _buffer;
    std::shared_ptr<const stage::Sprite> _separatorIcon;
    // Whether the rows are scaled to fit the view: a few rows are enlarged, many rows are shrunk.
    bool _scalesToFit = false;
    stage::Alignment _alignment = stage::Alignment::MiddleCenter;
    std::vector<stage::Ref<stage::Object>> _separators;
    bool _isWebAppDiscounted = false;

    STAGE_DESCRIBE(PackageView, (PackageViewBase), _configuration, _discountDatas, _buffer, _separatorIcon,
        _scalesToFit, _alignment)
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::PackageView);

}  // namespace stage
