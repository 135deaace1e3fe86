#pragma once

#include "framework/core/base_engine_behaviour.h"

namespace Foundation {

// Fits its rectangle into the part of the screen that no notch or round corner covers. If it has an aspect ratio
// limiter, it also stays in the middle of very wide screens.
class ScreenSafeArea final : public BaseEngineBehaviour {
public:
    // Which margins to keep. Horizontal: left and right. Vertical: top and bottom. Lengthwise: those at the two ends of
    // a phone, where the notch is. Upright: top and bottom, but only in portrait format, for bars that reach from edge
    // to edge.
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
