// How a picture's colours reach the screen, with settings by name. The plain one knows "_Color", which everything is
// multiplied by, and "_MainTex", which images show in place of their sprite.
//
//     { "class": "Material", "_shader": "plain", "_settings": { "_Color": "gold", "_MainTex": "rooms/paris/map" } }
#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "stage/assets/asset.h"
#include "stage/core/describe.h"
#include "stage/core/geometry.h"

namespace stage {

class Texture;

struct MaterialSettings {
    template <class T>
    using ByName = std::map<std::string, T, std::less<>>;

    ByName<float> Floats;
    ByName<Color> Colors;
    ByName<Rect> Vectors;
    ByName<std::shared_ptr<const Texture>> Textures;
};

// In files a setting is what it looks like: a number, four numbers, a colour, or else the name of a picture.
template <>
struct ValueTraits<MaterialSettings> {
    static constexpr ValueKind Kind = ValueKind::Json;
    static void Read(const Json& json, MaterialSettings& settings, ReadContext& context);
    static void Write(Json& json, const MaterialSettings& settings);
};

class Material final : public Asset {
public:
    const std::string& Shader() const { return _shader; }

    // Unset ones read as 0, white, nothing.
    float Float(std::string_view name) const;
    Color GetColor(std::string_view name) const;
    // x, y, width and height, or whatever four numbers a shader takes.
    Rect Vector(std::string_view name) const;
    std::shared_ptr<const Texture> GetTexture(std::string_view name) const;

    // Of the main texture, in fractions of it.
    Vector2 TextureScale() const { return _textureScale; }
    Vector2 TextureOffset() const { return _textureOffset; }

private:
    std::string _shader = "plain";
    MaterialSettings _settings;
    Vector2 _textureScale{1, 1};
    Vector2 _textureOffset;

    STAGE_DESCRIBE(Material, (), _shader, _settings, _textureScale, _textureOffset)
};

}  // namespace stage
