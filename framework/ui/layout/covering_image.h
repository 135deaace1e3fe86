#pragma once

#include <algorithm>

#include "framework/core/base_engine_behaviour.h"
#include "stage/screen/image.h"

namespace Foundation {

// Returns the size at which an image covers `room` and keeps its proportions.
inline stage::Vector2 CoveringSize(stage::Vector2 picture, stage::Vector2 room) {
    return picture * std::max(room.x / picture.x, room.y / picture.y);
}

// Makes an image cover this rectangle, whatever the shape of the screen.
class CoveringImage final : public BaseEngineBehaviour {
public:
    void OnEnable() override { Cover(); }
    void OnRectResized() override { Cover(); }

private:
    void Cover();

    stage::Ref<stage::Image> _picture;

    STAGE_DESCRIBE(CoveringImage, (BaseEngineBehaviour), _picture)
};

}  // namespace Foundation
