/*
 * Counts the slices that a wheel has passed, and holds back a tick that comes too early.
 */
#include "game/wheel/wheel_rotor.h"

#include <cmath>

namespace Engine {

void WheelRotor::Start(float angle, float sliceAngle, float minDelay, double now) {
    _lastActedAngle = angle;
    _sliceAngle = sliceAngle;
    _minDelay = minDelay;
    _lastTick = now;
    _owesTick = false;
}

bool WheelRotor::TurnTo(float angle, double now) {
    // With slices of 45 degrees, turning from 0 to 100 passes 2; the other 10 degrees count
    // towards the next.
    const float passed = std::trunc((angle - _lastActedAngle) / _sliceAngle);
    _lastActedAngle += passed * _sliceAngle;
    _owesTick = _owesTick || passed != 0;
    if (!_owesTick || now - _lastTick < _minDelay) return false;
    _lastTick = now;
    _owesTick = false;
    return true;
}

}  // namespace Engine
