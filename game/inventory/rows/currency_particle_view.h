// Small views: an image that shows several sprites in turn, and the icon of a row.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "stage/screen/image.h"

namespace Engine {

class CurrencyParticleView final : public BaseView<> {
public:
    // Shows all sprites in turn, `animLoops` times a second, for `_lifetime` seconds.
    void DisplaySpriteAnimation(std::vector<std::shared_ptr<const stage::Sprite>> sprites, int animLoops);

private:
    stage::Ref<stage::Image> Image;
    // Seconds.
    float _lifetime = 1;

    STAGE_DESCRIBE(CurrencyParticleView, (BaseView<>), Image, _lifetime)
};

// An icon that is a template instead of a sprite.
class CurrencyIconView final : public BaseView<> {
    STAGE_DESCRIBE(CurrencyIconView, (BaseView<>))
};

}  // namespace Engine
