// Views that show what is in a bundle, one row for each kind. Any screen has one as a field:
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

// What the inventory needs of such a view.
class PackageViewBase : public BaseView<> {
public:
    // The rows are gone: others take their place, or the view itself has ended.
    stage::Event<> OnCleared;

    // How the rows of this kind look.
    virtual const ItemLayoutConfig& LayoutOf(ItemType type) const = 0;
    virtual void Clear();
    ItemPair& CreateItemPair(const ItemRow& row);
    // All rows of a bundle are there.
    virtual void DisplayFinished() {}

    // In the order in which they stand.
    const std::vector<stage::Ref<ItemPair>>& Pairs() const { return _pairs; }

    // Every row flies to the counter of its kind. Calls back once, when the last one has landed.
    void StartCurrencyAnimation(const EffectContext& context);

protected:
    // What the rows are children of.
    virtual stage::Object& RowParent() = 0;
    // Kinds of a lower rank stand before others.
    virtual int RankOf(ItemType) const { return 0; }
    virtual void RowAdded(ItemPair&) {}
    void OnBaseMonoDestroy() override;

private:
    std::vector<stage::Ref<ItemPair>> _pairs;

    STAGE_DESCRIBE(PackageViewBase, (BaseView<>))
};

// All rows in one place that grows with them: a row, a column, or a grid.
class PackageView final : public PackageViewBase {
public:
    struct DiscountData {
        ItemType CurrencyType = ItemType::Unrecognized;
        // Shown while the discount applies.
        stage::Ref<stage::Object> DiscountStamp;
        // Copied into the row, with the changed amount in its text.
        stage::Ref<stage::Object> DiscountContainer;
        stage::Ref<stage::Text> DiscountText;
        stage::Vector2 DiscountPos;
        stage::Vector2 PairPivot{0.5f, 0.5f};
        std::int64_t DiscountPercent = 0;
        // The row's own text shows the changed amount instead.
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
    void FitRoom();

    ItemLayoutConfig _configuration;
    // For the web only, where the same goods cost less.
    std::vector<DiscountData> _discountDatas;
    // Holds the rows, and lays them out with a layout group of its own.
    stage::Ref<stage::RectTransform> _buffer;
    std::shared_ptr<const stage::Sprite> _separatorIcon;
    // Few rows stand larger than they are drawn, many smaller.
    bool _fitsRoom = false;
    stage::Alignment _alignment = stage::Alignment::MiddleCenter;
    std::vector<stage::Ref<stage::Object>> _separators;
    bool _isWebAppDiscounted = false;

    STAGE_DESCRIBE(
        PackageView, (PackageViewBase), _configuration, _discountDatas, _buffer, _separatorIcon, _fitsRoom, _alignment)
};

}  // namespace Engine

namespace stage {

STAGE_COMPILED_ONCE(Engine::PackageView);

}  // namespace stage
