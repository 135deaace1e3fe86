#pragma once

#include "framework/core/base_engine_behaviour.h"

namespace Foundation {

// Keeps its rectangle where no notch or round corner covers it, and on very wide screens in the middle.
class ScreenSafeArea final : public BaseEngineBehaviour {
public:
    // Lengthwise is where phones have their notch: left and right, or top and bottom of an upright screen. Upright is
    // for bars that reach from edge to edge: it minds only the latter.
    enum class Modes { All, Horizontal, Vertical, Lengthwise, Upright };

    void OnEnable() override;
    void OnRectResized() override { Fit(); }

private:
    void Fit();

    Modes _mode = Modes::All;
    // The wider margin on both sides, so that the middle stays in the middle.
    bool _symmetricSafezoneMargins = true;
    bool _aspectRatioLimiter = false;
    // The widest shape allowed.
    stage::Vector2 _aspectRatio{2.16f, 1};
    stage::Subscription _resized;

    STAGE_DESCRIBE(
        ScreenSafeArea, (BaseEngineBehaviour), _mode, _symmetricSafezoneMargins, _aspectRatioLimiter, _aspectRatio)
    BOOST_DESCRIBE_NESTED_ENUM(Modes, All, Horizontal, Vertical, Lengthwise, Upright)
};

}  // namespace Foundation
