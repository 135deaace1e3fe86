#include "framework/ui/widgets/sprite_holder.h"

#include "framework/logs/debugger.h"

namespace Foundation {

STAGE_REGISTER(SpriteHolder);

SpriteHolder::Sprite SpriteHolder::GetSprite(std::string_view spriteName) const {
    Sprite sprite;
    TryGetSprite(spriteName, sprite);
    return sprite;
}

bool SpriteHolder::TryGetSprite(std::string_view spriteName, Sprite& sprite) const {
    sprite = nullptr;
    if (spriteName.empty()) return false;
    for (const Sprite& candidate : _sprites) {
        // Compare only the last part: the name may begin with folders, or with a sprite sheet and a colon.
        const std::string_view name = candidate ? std::string_view(candidate->AssetName()) : std::string_view();
        if (candidate && name.substr(name.find_last_of(":/") + 1) == spriteName) {
            sprite = candidate;
            return true;
        }
    }
    Debugger::Log("Failed to find " + std::string(spriteName), AssetName());
    sprite = _defaultSprite;
    return false;
}

}  // namespace Foundation
