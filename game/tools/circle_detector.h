// Detects circles that are drawn on the screen with a finger or the pressed mouse.
#pragma once

#include <vector>

#include "framework/core/base_engine_behaviour.h"

namespace Engine {

class CircleDetector final : public BaseEngineBehaviour {
public:
    // The number of circles to draw without lifting the finger.
    int numOfCircleToShow = 1;

    // Call this once in each frame: it reads where the finger is. Returns true in the frame that completes the last
    // circle.
    bool IsGestureDone();

private:
    void TakeInput();
    void Reset();

    std::vector<stage::Vector2> _gestureDetector;
    int _gestureCount = 0;

    STAGE_DESCRIBE(CircleDetector, (BaseEngineBehaviour), numOfCircleToShow)
};

}  // namespace Engine
