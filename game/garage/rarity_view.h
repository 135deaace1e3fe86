// Shows the rarity of a car: its badge, its name and its colour. The template is "garage/screens/Rarity".
#pragma once

#include <memory>
#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "game/catalogue/car.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Engine {

class CarRarityView final : public BaseEngineBehaviour {
public:
    void Show(CarRarity rarity);

private:
    // The badge, the frame and the name may be null. The frame is shown in the colour of the rarity.
    stage::Ref<stage::Image> _badge, _frame;
    stage::Ref<stage::Text> _name;
    std::vector<stage::Ref<stage::Text>> _onFrame;
    // Each list has one element for each rarity, beginning with common.
    std::vector<std::shared_ptr<const stage::Sprite>> _badges;
    std::vector<stage::Color> _colors, _colorsOnFrame;

    STAGE_DESCRIBE(
        CarRarityView, (BaseEngineBehaviour), _badge, _frame, _name, _onFrame, _badges, _colors, _colorsOnFrame)
};

}  // namespace Engine
