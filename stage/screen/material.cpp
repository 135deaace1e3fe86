/*
 * Looks up a material's settings by name and converts them from and to JSON. Numbers, vectors,
 * colours and textures lie in separate maps, and Read chooses the map by the form of each value.
 * Write joins the maps into one object again.
 */
#include "stage/screen/material.h"

#include "stage/core/json.h"
#include "stage/screen/texture.h"

namespace stage {

STAGE_REGISTER(Material);

namespace {

template <class T>
T Find(const MaterialSettings::ByName<T>& settings, std::string_view name, T missing = {}) {
    // A missing name isn't an error. It gives the default of T, such as 0 for a number or null for
    // a texture.
    const auto found = settings.find(name);
    return found == settings.end() ? missing : found->second;
}

}  // namespace

float Material::Float(std::string_view name) const { return Find(_settings.Floats, name); }
Color Material::GetColor(std::string_view name) const { return Find(_settings.Colors, name); }
Rect Material::Vector(std::string_view name) const { return Find(_settings.Vectors, name); }
std::shared_ptr<const Texture> Material::GetTexture(std::string_view name) const {
    return Find(_settings.Textures, name);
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
            // Colours are tried before textures, so a string that ParseColor accepts is never
            // taken for a picture's name.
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
    // If a name is in several maps, the last one written wins: a texture replaces a number.
    write(settings.Floats);
    write(settings.Vectors);
    write(settings.Colors);
    write(settings.Textures);
}

}  // namespace stage
