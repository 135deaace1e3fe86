// One row of a reward: an icon and an amount.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "game/inventory/item_config.h"
#include "game/inventory/item_type.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/layout.h"

namespace Foundation {
class ViewBase;
}

namespace Engine {

class CurrencyAnimationEffectController;
class ItemLayoutConfig;
struct EffectContext;

// A multiplier for some kinds, such as "×2" for coins and credits. A row shows the new amount, with the old one beside
// it.
class ItemMultiplierEffect {
public:
    ItemMultiplierEffect() = default;
    ItemMultiplierEffect(int multiplier, std::initializer_list<ItemType> items) { Add(multiplier, items); }

    // Multiplies these kinds of items. If a kind is already doubled, another "×2" makes it "×4".
    void Add(int multiplier, std::initializer_list<ItemType> items);
    // Returns the multiplier of this kind, or 0 if the kind isn't multiplied.
    float Of(ItemType type) const;

private:
    std::map<ItemType, float> _multipliers;
};

using AmountFormat = std::function<std::string(const ItemLayoutConfig& layout, std::int64_t amount)>;

struct ItemRow {
    ItemType Type = ItemType::Unrecognized;
    ItemStyle Style;
    // The row's icon is either a sprite or a view. The other one is null.
    std::shared_ptr<const stage::Sprite> Icon;
    stage::Ref<ViewBase> IconView;
    std::int64_t Amount = 0;
    AmountFormat Format;
    // The animation in which the row flies to its counter. Null if the row doesn't fly.
    std::shared_ptr<CurrencyAnimationEffectController> Effect;
    // The sprite that flies. Null if the effect has its own.
    std::shared_ptr<const stage::Sprite> EffectSprite;
    float Multiplier = 0;
    // The row's position in its bundle. Rows of the same rank are shown in this order, even if their icons load in a
    // different order.
    int Place = 0;
};

// The size that the parent needs to hold all its children in its layout.
stage::Vector2 CurrencyChildrenSize(stage::RectTransform& parent);

class ItemPair final : public BaseEngineBehaviour {
public:
    void SetItemPair(const ItemRow& row, const ItemLayoutConfig& layout);

    Engine::ItemType ItemType() const { return _row.Type; }
    int Place() const { return _row.Place; }
    // The amount shown. Updating it doesn't change the row's width, so that the row doesn't move while an amount counts
    // up.
    std::int64_t Amount() const { return _amount; }
    void UpdateAmount(std::int64_t amount);
    std::string FormatAmount(std::int64_t amount) const;

    const stage::Ref<stage::Image>& Icon() const { return _icon; }
    const stage::Ref<stage::Text>& Text() const { return _text; }

    // Calls back once, even if nothing flies.
    void PlayCurrencyAnimation(EffectContext context);

private:
    void AddIcon();
    void PlaceIconView(stage::Object& icon);
    stage::Text& AddText(stage::Object& parent, const char* name);
    void Multiply();

    ItemRow _row;
    // Valid as long as this row exists: the layout belongs to the view that contains the row.
    const ItemLayoutConfig* _layout = nullptr;
    std::int64_t _amount = 0;
    stage::Ref<stage::Image> _icon;
    stage::Ref<stage::Text> _text;

    STAGE_DESCRIBE(ItemPair, (BaseEngineBehaviour), _icon, _text)
};

}  // namespace Engine
