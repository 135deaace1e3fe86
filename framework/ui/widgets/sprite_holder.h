// A set of pictures handed out by name, with one for names that are missing.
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

    // Nothing for an empty name. A picture that is missing is logged, and the default one shown.
    Sprite GetSprite(std::string_view spriteName) const;
    // False when it is not the one that was asked for.
    bool TryGetSprite(std::string_view spriteName, Sprite& sprite) const;
    const std::vector<Sprite>& Sprites() const { return _sprites; }

private:
    std::vector<Sprite> _sprites;
    Sprite _defaultSprite;

    STAGE_DESCRIBE(SpriteHolder, (), _sprites, _defaultSprite)
};

}  // namespace Foundation
