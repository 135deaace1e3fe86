// Says when a turning wheel ticks: each time it has turned by the angle of a whole slice, in either direction.
#pragma once

namespace Engine {

class WheelRotor {
public:
    // The first tick comes one slice away from `angle`. To tick at the edges between slices, begin at an edge. Angles
    // are in degrees, times in seconds. Two ticks are at least `minDelay` apart, even if the wheel turns by several
    // slices in that time.
    void Start(float angle, float sliceAngle, float minDelay, double now);
    // Call this when the wheel has turned to this angle. Returns whether it ticks now.
    bool TurnTo(float angle, double now);

private:
    float _sliceAngle = 360;
    float _lastActedAngle = 0;
    float _minDelay = 0;
    double _lastTick = 0;
    bool _owesTick = false;
};

}  // namespace Engine
