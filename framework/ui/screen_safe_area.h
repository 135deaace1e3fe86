#pragma once

#include "framework/core/base_engine_behaviour.h"

namespace Foundation {

// Keeps its rectangle away from the notches and round corners of the screen. With the aspect ratio limiter, it also
// leaves the sides of very wide screens empty.
class ScreenSafeArea final : public BaseEngineBehaviour {
public:
    // Which margins to keep free. Horizontal: left and right. Vertical: top and bottom. Lengthwise: those at the two
    // ends of a phone, where the notch is. Upright: top and bottom, but only in portrait format, for bars that reach
    // from edge to edge.
    enum class Modes { All, Horizontal, Vertical, Lengthwise, Upright };

    void OnEnable() override;
    void OnRectResized() override { Fit(); }

private:
    void Fit();

    Modes _mode = Modes::All;
    // Uses the wider of the left and right margins on both sides, so that the content stays in the middle of the
    // screen.
    bool _symmetricSafezoneMargins = true;
    bool _aspectRatioLimiter = false;
    // The widest aspect ratio that the limiter allows.
    stage::Vector2 _aspectRatio{2.16f, 1};
    stage::Subscription _resized;

    STAGE_DESCRIBE(
        ScreenSafeArea, (BaseEngineBehaviour), _mode, _symmetricSafezoneMargins, _aspectRatioLimiter, _aspectRatio)
    BOOST_DESCRIBE_NESTED_ENUM(Modes, All, Horizontal, Vertical, Lengthwise, Upright)
};

}  // namespace Foundation
