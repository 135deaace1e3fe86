/*
 * Turns the screen's safe area into anchors for the rectangle. The area is first made symmetric,
 * then widened again on the sides that the mode ignores, and finally narrowed to the widest
 * allowed format. It is computed anew when the component is enabled and when the surface or the
 * rectangle changes its size.
 */
#include "framework/ui/screen_safe_area.h"

#include "stage/core/stage.h"
#include "stage/scene/transform.h"
#include "stage/screen/surface.h"

namespace Foundation {

STAGE_REGISTER(ScreenSafeArea);

void ScreenSafeArea::OnEnable() {
    _resized = stage::Get<stage::Surface>().OnResized.Subscribe([this] { Fit(); });
    Fit();
}

void ScreenSafeArea::Fit() {
    const auto& surface = stage::Get<stage::Surface>();
    const stage::Vector2 screen = surface.Size();
    // The anchors are divided by the screen's size, so it must not be zero.
    if (!GetRect() || screen.x <= 0 || screen.y <= 0) return;
    stage::Rect area = surface.SafeArea();
    if (_symmetricSafezoneMargins) {
        // On a screen 2000 wide with margins of 100 and 40, both become 100 and the width 1800.
        const float margin = std::max(area.x, screen.x - area.x - area.width);
        area.x = margin;
        area.width = screen.x - 2 * margin;
    }
    const bool isUpright = surface.IsUpright();
    const bool mindsSides =
        _mode == Modes::All || _mode == Modes::Horizontal || (_mode == Modes::Lengthwise && !isUpright);
    const bool mindsEnds = _mode == Modes::All || _mode == Modes::Vertical || (_mode != Modes::Horizontal && isUpright);
    if (!mindsSides) area.x = 0, area.width = screen.x;
    if (!mindsEnds) area.y = 0, area.height = screen.y;
    const bool isLimited = _aspectRatioLimiter && _aspectRatio.x > 0 && _aspectRatio.y > 0;
    // With a height of 1000 and a ratio of 2.16 to 1, at most 2160 remain. An area of 2400 then
    // loses 120 on each side.
    const float widest = isLimited ? area.height * _aspectRatio.x / _aspectRatio.y : area.width;
    if (area.width > widest) {
        area.x += (area.width - widest) / 2;
        area.width = widest;
    }
    const auto fraction = [&](stage::Vector2 p) { return stage::Vector2{p.x / screen.x, p.y / screen.y}; };
    GetRect()->SetAnchors(fraction(area.Min()), fraction(area.Max()));
}

}  // namespace Foundation
