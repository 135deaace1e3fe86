#include "stage/screen/material.h"

#include "stage/core/json.h"
#include "stage/screen/texture.h"

namespace stage {

STAGE_REGISTER(Material);

void Material::CopySettings(const Material& from) {
    _settings = from._settings;
    _textureScale = from._textureScale;
    _textureOffset = from._textureOffset;
    ++_version;
}

void ValueTraits<MaterialSettings>::Read(const Json& json, MaterialSettings& settings, ReadContext& context) {
    if (!json.is_object()) return context.Report("expected settings by name");
    for (const auto& [name, value] : json.items()) {
        ReadContext::At at(context, name);
        if (value.is_number()) {
            settings.Floats[name] = value.get<float>();
        } else if (value.is_array()) {
            FromJson(value, settings.Vectors[name], context);
        } else if (!value.is_string()) {
            context.Report("expected a number, four numbers, a colour or the name of a picture");
        } else if (const auto color = ParseColor(value.get<std::string>())) {
            settings.Colors[name] = *color;
        } else {
            FromJson(value, settings.Textures[name], context);
        }
    }
}

void ValueTraits<MaterialSettings>::Write(Json& json, const MaterialSettings& settings) {
    json = Json::object();
    const auto write = [&](const auto& byName) {
        for (const auto& [name, value] : byName) json[name] = ToJson(value);
    };
    write(settings.Floats);
    write(settings.Vectors);
    write(settings.Colors);
    write(settings.Textures);
}

}  // namespace stage
