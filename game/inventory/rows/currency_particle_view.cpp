/*
 * Plays sprites in turn by tweening a frame number that is reduced to an index.
 */
#include "game/inventory/rows/currency_particle_view.h"

#include "stage/motion/tween.h"

namespace Engine {

STAGE_REGISTER(CurrencyParticleView);
STAGE_REGISTER(CurrencyIconView);

void CurrencyParticleView::DisplaySpriteAnimation(
    std::vector<std::shared_ptr<const stage::Sprite>> sprites, int animLoops) {
    // An empty list would also make `frame % count` divide by zero.
    if (sprites.empty() || !Image) return;
    Image->SetKeepsAspect(true);
    const auto count = static_cast<std::int32_t>(sprites.size());
    // With a lifetime of 1.5 and 2 loops a second this is 3, so 4 sprites give frames 0 to 12.
    const auto loops = static_cast<std::int32_t>(std::nearbyint(_lifetime * static_cast<float>(animLoops)));
    Tweens().Register(stage::Tween::Value(
        0, count * loops, _lifetime, [image = Image, sprites = std::move(sprites), count](std::int32_t frame) {
            if (image) image->SetSprite(sprites[static_cast<std::size_t>(frame % count)]);
        }).SetEase(stage::Ease::Linear));
}

}  // namespace Engine
