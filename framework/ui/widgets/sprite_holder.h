// A set of sprites that are found by their names, with a default one for names that are missing.
#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/engine.h"
#include "stage/core/describe.h"
#include "stage/screen/texture.h"

namespace Foundation {

class SpriteHolder final : public stage::Asset {
public:
    using Sprite = std::shared_ptr<const stage::Sprite>;

    // Returns a sprite, or null for an empty name. If the sprite is missing, that is logged and the default one is
    // returned.
    Sprite GetSprite(std::string_view spriteName) const;
    // Sets `sprite` to the sprite with this name, and returns whether there is one. If not, `sprite` becomes the
    // default one, or null for an empty name.
    bool TryGetSprite(std::string_view spriteName, Sprite& sprite) const;
    const std::vector<Sprite>& Sprites() const { return _sprites; }

private:
    std::vector<Sprite> _sprites;
    Sprite _defaultSprite;

    STAGE_DESCRIBE(SpriteHolder, (), _sprites, _defaultSprite)
};

}  // namespace Foundation
