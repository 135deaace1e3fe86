/*
 * Collects the path of a single finger and decides in each call whether it has closed a circle.
 * IsGestureDone first lets TakeInput add the current position, then measures the path: it must be
 * long, yet end near its start. A completed circle clears the path but not the count, so several
 * circles can follow each other in one touch.
 */
#include "game/tools/circle_detector.h"

#include "stage/core/stage.h"
#include "stage/screen/surface.h"
#include "stage/widgets/input.h"

namespace Engine {

STAGE_REGISTER(CircleDetector);

namespace {

// The shortest distance between two points of the path, in pixels.
constexpr float LeastDistance = 10;
// Ten points have nine gaps of more than 10 pixels each, so a path is over 90 pixels long before
// it is examined.
constexpr std::size_t LeastPoints = 10;

// Negative if the two directions differ by more than 90 degrees.
float Dot(stage::Vector2 a, stage::Vector2 b) { return a.x * b.x + a.y * b.y; }

}  // namespace

void CircleDetector::Reset() {
    _gestureDetector.clear();
    _gestureCount = 0;
}

void CircleDetector::TakeInput() {
    const auto& touches = stage::Get<stage::Input>().Touches();
    if (touches.size() != 1) return Reset();
    const stage::Touch& touch = touches.front();
    // Only the path goes here. The count is cleared by the next call that doesn't find exactly one
    // touch.
    if (touch.phase == stage::TouchPhase::Ended || touch.phase == stage::TouchPhase::Cancelled)
        return _gestureDetector.clear();
    if (touch.phase != stage::TouchPhase::Moved) return;
    if (_gestureDetector.empty() || (touch.position - _gestureDetector.back()).Length() > LeastDistance)
        _gestureDetector.push_back(touch.position);
}

bool CircleDetector::IsGestureDone() {
    TakeInput();
    if (_gestureDetector.size() < LeastPoints) return false;

    stage::Vector2 sum, previous;
    float length = 0;
    for (std::size_t i = 0; i + 2 < _gestureDetector.size(); ++i) {
        const stage::Vector2 segment = _gestureDetector[i + 1] - _gestureDetector[i];
        sum = sum + segment;
        length += segment.Length();
        // A finger that turns back isn't drawing a circle, but scrolling a list.
        if (Dot(previous, segment) < 0) {
            Reset();
            return false;
        }
        previous = segment;
    }
    const auto& surface = stage::Get<stage::Surface>();
    const int screen = surface.Width() + surface.Height();
    // On a screen of 1080 by 1920 the sides add up to 3000, so the path must be longer than 750
    // pixels and its ends less than 375 apart.
    const bool isCircle = length > static_cast<float>(screen / 4) && sum.Length() < static_cast<float>(screen / 8);
    if (!isCircle) return false;
    _gestureDetector.clear();
    // The count goes on after the goal is reached, so each further circle in the same touch
    // returns true again.
    return ++_gestureCount >= numOfCircleToShow;
}

}  // namespace Engine
