// How each kind looks: its icon and its amount, in every style that a screen may ask for.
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
    // In the sheet of all icons.
    std::string IconAssetName;
    // A view in place of the picture.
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
    // The first one where this style was not drawn. Nothing when there is none at all.
    const ItemStyle* GetStyle(Style style) const;

private:
    std::vector<ItemStyle> _itemStyles;

    STAGE_DESCRIBE(ItemConfig, (BaseConfig), _itemStyles)
};

}  // namespace Engine
