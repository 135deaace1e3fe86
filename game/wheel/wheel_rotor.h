// Ticks whenever an edge between two slices passes the pointer, to either side.
#pragma once

namespace Engine {

class WheelRotor {
public:
    // Degrees, seconds. Edges that pass faster than the delay are heard as one.
    void Start(float angle, float sliceAngle, float minDelay, double now);
    // Whether a tick is due now.
    bool TurnTo(float angle, double now);

private:
    float _sliceAngle = 360;
    float _lastActedAngle = 0;
    float _minDelay = 0;
    double _lastTick = 0;
    bool _owesTick = false;
};

}  // namespace Engine
