// Sizes a dialog so that it never reaches under a notch, and leaves a margin of the screen free: players can close many
// popups by pressing there. Content that is too large for the dialog scrolls.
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

    // The content of the dialog. The size of the dialog is that of the content and the border together. If null, the
    // dialog has the size given in its template.
    Ref<RectTransform> _content;
    // The size of what surrounds the content, such as a title.
    Vector2 _border;
    // The dialog's smallest size. Ignored while `_uprightSize` applies.
    Vector2 _minSize;
    // The dialog's size on an upright screen, in place of the template's. Ignored if `_content` is set.
    Vector2 _uprightSize;
    // The distance that is kept free at each side of the parent.
    float _margin = 0;
    // The height that is kept free at the top of an upright screen. The dialog moves down if necessary.
    float _uprightTop = 0;
    std::optional<Vector2> _ownSize;
    // The dialog's original y position. Only set while the dialog has moved down.
    std::optional<float> _ownY;
    Subscription _watch;

    STAGE_DESCRIBE(ContentFrame, (Component), _content, _border, _minSize, _uprightSize, _margin, _uprightTop)
};

}  // namespace stage
