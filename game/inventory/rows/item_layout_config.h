// How a view lays out its rows and writes their amounts.
#pragma once

#include <memory>
#include <string>

#include "game/inventory/item_config.h"
#include "game/inventory/rows/type_order.h"
#include "stage/screen/texture.h"

namespace Engine {

enum class IconPlacement { left = 1, right = 2, top = 3, bottom = 4, hidden = 5 };
BOOST_DESCRIBE_ENUM(IconPlacement, left, right, top, bottom, hidden)

// Part of a view's template, or a file of its own that several views share.
class ItemLayoutConfig final : public stage::Asset {
public:
    // Which kinds stand first and last, where it is not as everywhere.
    std::shared_ptr<const PackageViewTypeOrderConfig> typesOrderConfig;
    // In full, as 1,234,567. Otherwise shortened from kValue on: 12.3K.
    bool displayComma = false;
    int kValue = 10000;
    double kMultiplier = 0.001;
    Style style = Style::NewStyle;
    IconPlacement iconPlacement = IconPlacement::top;
    // Between icon and text. Negative lets them overlap.
    float padding = -17;
    int maxParticleAmount = 20;
    float iconWidth = 67;
    float iconHeight = 67;
    bool displayAmountPrefix = false;
    std::string amountPrefix;
    // In place of the size that the kind's style has.
    bool overrideFontConfig = false;
    float fontSize = 35;
    // Between these two, whichever finds room.
    bool enableFontAutoSize = false;
    int fontMinAutoSize = 0;
    int fontMaxAutoSize = 0;
    // Above 0: no text is wider.
    float maxTextWidth = -1;
    bool displaySeparator = false;
    float srX = 0;
    float srY = 0;
    // How an amount looks that was multiplied: it stands beside the new one.
    std::shared_ptr<const stage::Font> secondaryTextFont;
    std::shared_ptr<const stage::Material> secondaryTextFontMaterial;
    stage::Color secondaryTextFontColor;
    bool displayPreviousLine = false;
    std::shared_ptr<const stage::Sprite> previousLine;
    stage::Vector3 previousLineLocalScale{0.7f, 0.7f, 0.7f};
    stage::Vector3 previousLinePosition;
    stage::Vector3 multiplierLocalScale{0.7f, 0.7f, 0.7f};
    stage::Vector2 multiplierDistanceFromCurrency{0, -40};

    // Icon and text side by side.
    bool IsHorizontalPairs() const {
        return iconPlacement != IconPlacement::top && iconPlacement != IconPlacement::bottom;
    }

    STAGE_DESCRIBE(ItemLayoutConfig, (), typesOrderConfig, displayComma, kValue, kMultiplier, style, iconPlacement,
        padding, maxParticleAmount, iconWidth, iconHeight, displayAmountPrefix, amountPrefix, overrideFontConfig,
        fontSize, enableFontAutoSize, fontMinAutoSize, fontMaxAutoSize, maxTextWidth, displaySeparator, srX, srY,
        secondaryTextFont, secondaryTextFontMaterial, secondaryTextFontColor, displayPreviousLine, previousLine,
        previousLineLocalScale, previousLinePosition, multiplierLocalScale, multiplierDistanceFromCurrency)
};

}  // namespace Engine
