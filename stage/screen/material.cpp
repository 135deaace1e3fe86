#include "stage/screen/material.h"

#include "stage/core/json.h"
#include "stage/screen/texture.h"

namespace stage {

STAGE_REGISTER(Material);

namespace {

template <class T>
T Find(const MaterialSettings::ByName<T>& settings, std::string_view name, T missing = {}) {
    const auto found = settings.find(name);
    return found == settings.end() ? missing : found->second;
}

}  // namespace

Material::Material(std::string shader) : _shader(std::move(shader)) {}
Material::~Material() = default;

template <class T>
void Material::Set(MaterialSettings::ByName<T>& settings, std::string_view name, T value) {
    settings.insert_or_assign(std::string(name), std::move(value));
    ++_version;
}

float Material::Float(std::string_view name) const { return Find(_settings.Floats, name); }
void Material::SetFloat(std::string_view name, float value) { Set(_settings.Floats, name, value); }
Color Material::GetColor(std::string_view name) const { return Find(_settings.Colors, name); }
void Material::SetColor(std::string_view name, Color value) { Set(_settings.Colors, name, value); }
Rect Material::Vector(std::string_view name) const { return Find(_settings.Vectors, name); }
void Material::SetVector(std::string_view name, Rect value) { Set(_settings.Vectors, name, value); }
std::shared_ptr<const Texture> Material::GetTexture(std::string_view name) const {
    return Find(_settings.Textures, name);
}
void Material::SetTexture(std::string_view name, std::shared_ptr<const Texture> value) {
    Set(_settings.Textures, name, std::move(value));
}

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
