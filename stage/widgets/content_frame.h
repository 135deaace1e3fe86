// A dialog as large as what it shows, and never larger than its parent: what finds no room scrolls.
#pragma once

#include "stage/core/event.h"
#include "stage/scene/transform.h"

namespace stage {

class ContentFrame final : public Component {
public:
    void OnEnable() override;
    void OnDisable() override { _watch.End(); }

private:
    void Fit();

    Ref<RectTransform> _content;
    // Around the content: title, edges.
    Vector2 _border;
    Vector2 _minSize;
    // Kept free at each side of the parent.
    float _margin = 0;
    Subscription _watch;

    BOOST_DESCRIBE_CLASS(ContentFrame, (Component), (), (), (_content, _border, _minSize, _margin))
};

}  // namespace stage
