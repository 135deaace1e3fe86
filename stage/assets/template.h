// A tree of objects that stands ready to be copied into the scene: a screen, a part of one, or a whole scene.
#pragma once

#include <memory>

#include "stage/assets/asset.h"
#include "stage/scene/object.h"

namespace stage {

class Template final : public Asset {
public:
    explicit Template(std::unique_ptr<Object> root) : _root(std::move(root)) {}

    // Copies share nothing with it, but whoever changes it changes all later copies.
    Object& Root() const { return *_root; }

    Object& Instantiate(Object* parent = nullptr) const { return _root->Clone(parent); }
    // At a place in the world; degrees about z.
    Object& Instantiate(Object* parent, Vector3 position, float rotation = 0) const {
        return _root->Clone(parent, position, rotation);
    }

private:
    std::unique_ptr<Object> _root;
};

// What a caller who asks for a T wants of an asset: the asset itself; or, for objects and components, the one on a new
// copy of the template, or on the template when no copy is wanted. Nothing when the asset has none.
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

// The class of asset to load for it.
template <class T>
const TypeInfo& AssetClassFor() {
    if constexpr (std::is_base_of_v<Asset, T>) return TypeInfo::Of<T>();
    else return TypeInfo::Of<Template>();
}

// Reads a template from its text. `name` stands in the log, and names a root without a name of its own. Nothing when
// the text is no JSON; whatever else is wrong is logged and left out. docs/templates.md shows how to write one.
std::shared_ptr<Template> ParseTemplate(const std::string& text, const std::string& name);

STAGE_COMPILED_ONCE(Template);

}  // namespace stage
