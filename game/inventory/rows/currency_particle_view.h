// Views that something else moves or places: a picture that flies, and an icon in a row.
#pragma once

#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "stage/screen/image.h"

namespace Engine {

class CurrencyParticleView final : public BaseView<> {
public:
    // Shows all pictures in turn, so many times in each second of its life.
    void DisplaySpriteAnimation(std::vector<std::shared_ptr<const stage::Sprite>> sprites, int animLoops);

private:
    stage::Ref<stage::Image> Image;
    // Seconds.
    float _lifetime = 1;

    STAGE_DESCRIBE(CurrencyParticleView, (BaseView<>), Image, _lifetime)
};

// An icon that is more than a picture.
class CurrencyIconView final : public BaseView<> {
    STAGE_DESCRIBE(CurrencyIconView, (BaseView<>))
};

}  // namespace Engine
