// A dialog that never covers the whole screen: a rim stays free around it, to press beside, and no notch lies over it.
// What finds no room in it scrolls.
#pragma once

#include "stage/core/event.h"
#include "stage/scene/transform.h"

namespace stage {

class ContentFrame final : public Component {
public:
    void OnEnable() override;
    void OnDisable() override { _watch.End(); }

    void SetMinWidth(float width) { _minSize.x = width; }

private:
    void Fit();
    Vector2 Room() const;

    // As large as this, and what stands around it. Without one it has the size that its template gives it.
    Ref<RectTransform> _content;
    // Around the content: title, edges.
    Vector2 _border;
    // Not where there is an upright size.
    Vector2 _minSize;
    // On an upright screen, in place of the size that its template gives it.
    Vector2 _uprightSize;
    // Kept free at each side of the parent.
    float _margin = 0;
    // Kept free above it on an upright screen: it moves down as far as it must.
    float _uprightTop = 0;
    std::optional<Vector2> _ownSize;
    // While it has moved down.
    std::optional<float> _ownY;
    Subscription _watch;

    STAGE_DESCRIBE(ContentFrame, (Component), _content, _border, _minSize, _uprightSize, _margin, _uprightTop)
};

}  // namespace stage
