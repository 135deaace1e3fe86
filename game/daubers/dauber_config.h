// Images of daubers and their colours, by their names in the catalogue.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "stage/core/describe.h"
#include "stage/screen/texture.h"

namespace Engine {

struct NamedSprite {
    std::string Name;
    std::shared_ptr<const stage::Sprite> Sprite;
    STAGE_DESCRIBE(NamedSprite, (), Name, Sprite)
};

class DauberConfig : public stage::Asset {
public:
    // Null if the name is unknown.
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
