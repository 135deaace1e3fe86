// One row of a reward: an icon and how many.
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

// "×2" on coins and credits: the new amount is shown, and the old one beside it.
class ItemMultiplierEffect {
public:
    ItemMultiplierEffect() = default;
    ItemMultiplierEffect(int multiplier, std::initializer_list<ItemType> items) { Add(multiplier, items); }

    // On top of what a kind is multiplied by already.
    void Add(int multiplier, std::initializer_list<ItemType> items);
    // 0 for a kind that stays as it is.
    float Of(ItemType type) const;

private:
    std::map<ItemType, float> _multipliers;
};

using AmountFormat = std::function<std::string(const ItemLayoutConfig& layout, std::int64_t amount)>;

// What a row is made of.
struct ItemRow {
    ItemType Type = ItemType::Unrecognized;
    ItemStyle Style;
    // One of the two.
    std::shared_ptr<const stage::Sprite> Icon;
    stage::Ref<ViewBase> IconView;
    std::int64_t Amount = 0;
    AmountFormat Format;
    // Nothing for what does not fly.
    std::shared_ptr<CurrencyAnimationEffectController> Effect;
    // What flies, when that is not the same for all of its kind.
    std::shared_ptr<const stage::Sprite> EffectSprite;
    float Multiplier = 0;
    // Rows stand in this order, whichever is made first.
    int Place = 0;
};

// Room for all children as they stand in their parent's layout.
stage::Vector2 CurrencyChildrenSize(stage::RectTransform& parent);

class ItemPair final : public BaseEngineBehaviour {
public:
    void SetItemPair(const ItemRow& row, const ItemLayoutConfig& layout);

    Engine::ItemType ItemType() const { return _row.Type; }
    int Place() const { return _row.Place; }
    // What is shown. The row keeps its width, so that it stands still while somebody counts.
    std::int64_t Amount() const { return _amount; }
    void UpdateAmount(std::int64_t amount);
    std::string FormatAmount(std::int64_t amount) const;

    const stage::Ref<stage::Image>& Icon() const { return _icon; }
    const stage::Ref<stage::Text>& Text() const { return _text; }

    // Calls back once, also when nothing flies.
    void PlayCurrencyAnimation(EffectContext context);

private:
    void AddIcon();
    void PlaceIconView(stage::Object& icon);
    stage::Text& AddText(stage::Object& parent, const char* name);
    void Multiply();

    ItemRow _row;
    // The view's settings live as long as the view, and the row is its child.
    const ItemLayoutConfig* _layout = nullptr;
    std::int64_t _amount = 0;
    stage::Ref<stage::Image> _icon;
    stage::Ref<stage::Text> _text;

    STAGE_DESCRIBE(ItemPair, (BaseEngineBehaviour), _icon, _text)
};

}  // namespace Engine
