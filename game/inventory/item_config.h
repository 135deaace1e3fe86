// How a kind of item looks in rows: its icon and the text of its amount, in each style that a screen may request.
//
//     { "class": "ItemConfig", "_itemStyles": [{ "IconStyle": { "IconAssetName": "coins" }, "Font": "theme:text" }] }
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_config.h"
#include "framework/engine.h"
#include "stage/screen/font.h"
#include "stage/screen/material.h"

namespace Engine {

enum class Style { Front, Big, Triple, NewStyle, Brown, White, Gold, Blue, WhiteBold, Default };
BOOST_DESCRIBE_ENUM(Style, Front, Big, Triple, NewStyle, Brown, White, Gold, Blue, WhiteBold, Default)

struct ItemIconStyle {
    // The icon's name in the CurrencySpritesHolder.
    std::string IconAssetName;
    // A template that is shown instead of the icon. Empty if there is none.
    std::string PrefabAssetName;
    float IconScale = 1;
    STAGE_DESCRIBE(ItemIconStyle, (), IconAssetName, PrefabAssetName, IconScale)
};

struct ItemStyle {
    Engine::Style Style = Engine::Style::Default;
    ItemIconStyle IconStyle;
    float TextScale = 1;
    int FontSize = 38;
    stage::FontStyle FontStyle = stage::FontStyle::Normal;
    std::shared_ptr<const stage::Font> Font;
    std::shared_ptr<const stage::Material> FontMaterial;
    STAGE_DESCRIBE(ItemStyle, (), Style, IconStyle, TextScale, FontSize, FontStyle, Font, FontMaterial)
};

class ItemConfig : public BaseConfig {
public:
    // Returns the settings of this style or, if it isn't configured, those of the first style. Null if there are no
    // styles at all.
    const ItemStyle* GetStyle(Style style) const;

private:
    std::vector<ItemStyle> _itemStyles;

    STAGE_DESCRIBE(ItemConfig, (BaseConfig), _itemStyles)
};

}  // namespace Engine
