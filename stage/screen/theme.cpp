/*
 * Turns the colours, fonts and shapes listed in a theme file into objects that are looked up by
 * name. OnAfterDeserialize fills the colour table first, then makes the fonts, and makes the
 * shapes last, because parsing a shape's picture needs the colours. Fonts and shapes share one
 * list of parts, which is searched by name and type. The code also registers a global lookup for
 * colour names, which asks the theme under construction if there is one, and otherwise the current
 * theme.
 */
#include "stage/screen/theme.h"

#include "stage/assets/assets.h"
#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/screen/vector_picture.h"
#include "stage/system/files.h"

namespace stage {

STAGE_REGISTER(Theme);

namespace {

// Debian, Ubuntu and related systems keep fonts here.
const std::string FontFolder = "/usr/share/fonts/truetype/";

// Set only while OnAfterDeserialize makes the shapes, so that the colour lookup below doesn't call
// Theme::Current() for a theme that is still loading.
const Theme* beingMade = nullptr;

struct CurrentTheme {
    explicit CurrentTheme(Stage& stage) : theme(stage.Get<Assets>().Load<Theme>("theme")) {
        if (theme) return;
        LogError("[Stage][Theme] assets/theme.json can't be loaded; screens have no colours, fonts and shapes");
        // Nothing deserializes this replacement, so OnAfterDeserialize is called by hand. Its
        // lists are empty, so it gets only the default font, and `theme` is never null when
        // Current() dereferences it.
        auto bare = std::make_shared<Theme>();
        bare->OnAfterDeserialize();
        theme = bare;
    }
    std::shared_ptr<const Theme> theme;
};

// Needed only for its side effect, which happens during static initialisation. Without a stage,
// the lookup finds no name.
[[maybe_unused]] const bool namesColors = [] {
    SetColorNames([](std::string_view name) -> std::optional<Color> {
        if (beingMade) return beingMade->FindColor(name);
        return Stage::Exists() ? Theme::Current().FindColor(name) : std::nullopt;
    });
    return true;
}();

// A part with the right name but another type is passed over, so a font and a shape may share a
// name.
template <class T>
std::shared_ptr<const T> Find(const std::vector<std::shared_ptr<const Asset>>& parts, std::string_view name) {
    for (const auto& part : parts)
        if (part->AssetName() == name)
            if (auto found = std::dynamic_pointer_cast<const T>(part)) return found;
    return nullptr;
}

}  // namespace

const Theme& Theme::Current() { return *Get<CurrentTheme>().theme; }

std::optional<Color> Theme::FindColor(std::string_view name) const {
    const auto found = _colorNames.find(name);
    return found == _colorNames.end() ? std::nullopt : std::optional(found->second);
}

Color Theme::ColorOf(std::string_view name) const {
    const auto color = FindColor(name);
    if (!color) LogError("[Stage][Theme] there is no colour \"" + std::string(name) + "\"; magenta replaces it");
    return color.value_or(Color{1, 0, 1, 1});
}

std::shared_ptr<const Sprite> Theme::Shape(std::string_view name) const { return Find<Sprite>(_parts, name); }
std::shared_ptr<const Sprite> Theme::ShapeIn(std::string_view state, const Sprite& shape) const {
    // Compares addresses, not just names: a sprite from elsewhere that is also called "panel" gets
    // no look from the theme. For the theme's own "panel", the state "hovered" finds
    // "panel-hovered".
    if (Shape(shape.AssetName()).get() != &shape) return nullptr;
    return Shape(shape.AssetName() + "-" + std::string(state));
}

void Theme::OnAfterDeserialize() {
    for (const auto& [name, code] : _colors.items()) {
        const auto color = code.is_string() ? ParseColor(code.get<std::string>()) : std::nullopt;
        if (color) _colorNames.emplace(name, *color);
        else
            LogError(
                "[Stage][Theme] the colour " + name + " must be \"#RRGGBB\", not " + code.dump() + "; it is left out");
    }
    MakeFonts();
    // The shapes need this theme's colours, but it isn't the current theme yet.
    beingMade = this;
    MakeShapes();
    beingMade = nullptr;
}

void Theme::MakeFonts() {
    const auto open = [](const Json& face) {
        return Font::StyledFace{Face::Open(FontFolder + face.value("file", "")), {face.value("weight", 0.0f), 0}};
    };
    const auto make = [&](const Json& styles) {
        auto font = std::make_shared<Font>();
        ForEachEnumerator<FontStyle>([&](FontStyle style, std::string_view name) {
            const auto face = styles.find(name);
            if (face != styles.end() && face->is_object()) font->Set(style, open(*face));
        });
        // A fallback is either an object like a style, or just the name of a file. One that can't
        // be opened is skipped.
        for (const Json& fallback : _fallbackFonts)
            if (auto face = open(fallback.is_object() ? fallback : Json{{"file", fallback}}); face.face)
                font->AddFallback(std::move(face));
        font->Complete();
        return font;
    };
    for (const auto& [name, styles] : _fonts.items()) {
        auto font = make(styles);
        font->SetAssetName(name);
        // The first font listed becomes the default. It must be copied here, before the pointer is
        // moved into _parts.
        if (!_defaultFont) _defaultFont = font;
        _parts.push_back(std::move(font));
    }
    if (!_defaultFont) _defaultFont = make(Json{{"Normal", {{"file", "lato/Lato-Medium.ttf"}}}});
}

void Theme::MakeShapes() {
    for (const auto& [name, shape] : _shapes.items()) {
        VectorPicture::Colors colors;
        std::string file = shape.is_string() ? shape.get<std::string>() : std::string();
        // In an object, "file" names the picture and every other string sets a colour for it: {
        // "file": "panel", "fill": "gold" } draws panel.svg with "gold" for $fill.
        if (shape.is_object())
            for (const auto& [key, value] : shape.items())
                if (value.is_string()) (key == "file" ? file : colors[key]) = value.get<std::string>();
        if (!MakeShape(name, file, colors))
            LogError("[Stage][Theme] the shape " + name + " has no file " + file + ".svg");
        // These looks are optional, so a missing file isn't logged. They use the same colours as
        // the shape itself.
        for (const char* state : {"-hovered", "-pressed", "-disabled"}) MakeShape(name + state, file + state, colors);
    }
}

// Returns false only if the file can't be read. A picture that Parse rejects still gives true, but
// adds no part.
bool Theme::MakeShape(
    const std::string& name, const std::string& file, const std::map<std::string, std::string, std::less<>>& colors) {
    const auto svg = ReadFile(Stage::Current().Options().assets / (file + ".svg"));
    if (!svg) return false;
    if (const auto picture = VectorPicture::Parse(*svg, colors, file))
        _parts.push_back(std::make_shared<Sprite>(name, picture));
    return true;
}

}  // namespace stage
