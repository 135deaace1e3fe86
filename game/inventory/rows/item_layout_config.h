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

// The layout is part of a view's template, or a file of its own that several views share.
class ItemLayoutConfig final : public stage::Asset {
public:
    // Which kinds are shown first and last. If null, inventory/TypeOrder decides.
    std::shared_ptr<const PackageViewTypeOrderConfig> typesOrderConfig;
    // Whether amounts are written in full, such as 1,234,567. Otherwise amounts of kValue and above are shortened, such
    // as 12.3K.
    bool displayComma = false;
    int kValue = 10000;
    double kMultiplier = 0.001;
    Style style = Style::NewStyle;
    IconPlacement iconPlacement = IconPlacement::top;
    // The space between icon and text. If it is negative, they overlap.
    float padding = -17;
    int maxParticleAmount = 20;
    float iconWidth = 67;
    float iconHeight = 67;
    bool displayAmountPrefix = false;
    std::string amountPrefix;
    // Whether `fontSize` replaces the size in the kind's style.
    bool overrideFontConfig = false;
    float fontSize = 35;
    // Whether the text shrinks from the largest size to the smallest until it fits.
    bool enableFontAutoSize = false;
    int fontMinAutoSize = 0;
    int fontMaxAutoSize = 0;
    // The maximum width of a text. There is no limit if this is 0 or less.
    float maxTextWidth = -1;
    bool displaySeparator = false;
    float srX = 0;
    float srY = 0;
    // The style of the old amount, which is shown beside the new one if a multiplier applies.
    std::shared_ptr<const stage::Font> secondaryTextFont;
    std::shared_ptr<const stage::Material> secondaryTextFontMaterial;
    stage::Color secondaryTextFontColor;
    bool displayPreviousLine = false;
    std::shared_ptr<const stage::Sprite> previousLine;
    stage::Vector3 previousLineLocalScale{0.7f, 0.7f, 0.7f};
    stage::Vector3 previousLinePosition;
    stage::Vector3 multiplierLocalScale{0.7f, 0.7f, 0.7f};
    stage::Vector2 multiplierDistanceFromCurrency{0, -40};

    // Whether icon and text are side by side.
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
