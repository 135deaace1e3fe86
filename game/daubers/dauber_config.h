// What daubers and their colours look like, by the names that the catalogue gives them.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "stage/core/describe.h"
#include "stage/screen/texture.h"

namespace Engine {

// A picture under a name.
struct NamedSprite {
    std::string Name;
    std::shared_ptr<const stage::Sprite> Sprite;
    STAGE_DESCRIBE(NamedSprite, (), Name, Sprite)
};

class DauberConfig : public stage::Asset {
public:
    // Nothing for an unknown name.
    std::shared_ptr<const stage::Sprite> TryGetAsset(const std::string& name) const {
        for (const NamedSprite& sprite : _sprites)
            if (sprite.Name == name) return sprite.Sprite;
        return nullptr;
    }

private:
    std::vector<NamedSprite> _sprites;

    STAGE_DESCRIBE(DauberConfig, (), _sprites)
};

class DauberColorConfig final : public DauberConfig {
    STAGE_DESCRIBE(DauberColorConfig, (DauberConfig))
};

}  // namespace Engine
