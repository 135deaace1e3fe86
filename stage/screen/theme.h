// The look of the game: assets/theme.json lists its colours, fonts and shapes. Templates use the colours by name
// ("gold"), and the shapes and fonts as assets ("theme:panel", "theme:heading").
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "stage/core/json.h"
#include "stage/screen/font.h"
#include "stage/screen/texture.h"

namespace stage {

class Theme final : public Asset {
public:
    static const Theme& Current();

    std::optional<Color> FindColor(std::string_view name) const;
    // Returns a colour by its name. If there is none, logs an error and returns magenta.
    Color ColorOf(std::string_view name) const;
    std::shared_ptr<const Sprite> Shape(std::string_view name) const;
    // Returns the look of a shape while it is "hovered", "pressed" or "disabled". Null if there is no such look, or if
    // the shape doesn't belong to the theme.
    std::shared_ptr<const Sprite> ShapeIn(std::string_view state, const Sprite& shape) const;
    const std::shared_ptr<const Font>& DefaultFont() const { return _defaultFont; }

    std::vector<std::shared_ptr<const Asset>> SubAssets() const override { return _parts; }
    void OnAfterDeserialize();

private:
    void MakeFonts();
    void MakeShapes();
    bool MakeShape(const std::string& name, const std::string& file,
        const std::map<std::string, std::string, std::less<>>& colors);

    Json _colors = Json::object();
    Json _fonts = Json::object();
    // Fonts for letters that another font doesn't have. They are tried in this order, but fonts with colours come first
    // for emojis, and last for all other letters.
    Json _fallbackFonts = Json::array();
    Json _shapes = Json::object();

    std::map<std::string, Color, std::less<>> _colorNames;
    std::vector<std::shared_ptr<const Asset>> _parts;
    std::shared_ptr<const Font> _defaultFont;

    STAGE_DESCRIBE(Theme, (), _colors, _fonts, _fallbackFonts, _shapes)
};

}  // namespace stage
