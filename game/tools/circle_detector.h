// Hears when a finger, or the pressed mouse, draws circles on the screen.
#pragma once

#include <vector>

#include "framework/core/base_engine_behaviour.h"

namespace Engine {

class CircleDetector final : public BaseEngineBehaviour {
public:
    // All without lifting the finger.
    int numOfCircleToShow = 1;

    // Once in each frame: takes in where the finger is. True in the frame that completes the last circle.
    bool IsGestureDone();

private:
    void TakeInput();
    void StartAnew();

    std::vector<stage::Vector2> _gestureDetector;
    int _gestureCount = 0;

    STAGE_DESCRIBE(CircleDetector, (BaseEngineBehaviour), numOfCircleToShow)
};

}  // namespace Engine
