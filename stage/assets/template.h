// A tree of objects that can be copied into the scene: a screen, a part of one, or a whole scene.
#pragma once

#include <memory>

#include "stage/assets/asset.h"
#include "stage/scene/object.h"

namespace stage {

class Template final : public Asset {
public:
    explicit Template(std::unique_ptr<Object> root) : _root(std::move(root)) {}

    // The original object. Changing it changes all copies that are made later.
    Object& Root() const { return *_root; }

    Object& Instantiate(Object* parent = nullptr) const { return _root->Clone(parent); }
    // Copies the template to a place in the world. `rotation` is in degrees about z.
    Object& Instantiate(Object* parent, Vector3 position, float rotation = 0) const {
        return _root->Clone(parent, position, rotation);
    }

private:
    std::unique_ptr<Object> _root;
};

// Returns an asset as a T. If T is Object or a component, the asset must be a template. The result is then a copy of
// the template's root, or the T on that copy. With `instantiate` false, returns the original instead of a copy. Null if
// there is no T.
template <class T>
auto AssetAs(const std::shared_ptr<const Asset>& asset, bool instantiate = true, Object* parent = nullptr) {
    if constexpr (std::is_base_of_v<Asset, T>) {
        return std::dynamic_pointer_cast<const T>(asset);
    } else {
        const auto* original = dynamic_cast<const Template*>(asset.get());
        const auto find = [](Object& object) {
            if constexpr (std::is_same_v<T, Object>) return &object;
            else return object.Find<T>();
        };
        if (!original || !find(original->Root())) return Ref<T>();
        return Ref<T>(find(instantiate ? original->Instantiate(parent) : original->Root()));
    }
}

// The class of asset that has to be loaded for a T.
template <class T>
const TypeInfo& AssetClassFor() {
    if constexpr (std::is_base_of_v<Asset, T>) return TypeInfo::Of<T>();
    else return TypeInfo::Of<Template>();
}

// Reads a template from its text. `name` is used in the log, and for a root without a name. Null if the text isn't a
// template, or if nothing but its root can be read. Other mistakes are logged, and what they affect is left out.
// docs/templates.md shows how to write a template.
std::shared_ptr<Template> ParseTemplate(const std::string& text, const std::string& name);

STAGE_COMPILED_ONCE(Template);

}  // namespace stage
