// A bubble that explains something on the screen and points at it.
#pragma once

#include <string>
#include <vector>

#include "framework/ui/view.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"

namespace Foundation {

// The side of the bubble that has the arrow.
enum class TooltipAnchor { Top, Bottom, Left, Right };
BOOST_DESCRIBE_ENUM(TooltipAnchor, Top, Bottom, Left, Right)

struct TooltipBackgroundData {
    TooltipAnchor anchor = TooltipAnchor::Top;
    std::shared_ptr<const stage::Sprite> backgroundImage;
    stage::Vector2 textOffset;
    STAGE_DESCRIBE(TooltipBackgroundData, (), anchor, backgroundImage, textOffset)
};

class TooltipView final : public BaseView<> {
public:
    void SetText(const std::string& text) { _tooltipText->SetText(text); }
    // Selects the background for this side. If there is none, the first one is used.
    void SetupTooltipAnchor(TooltipAnchor anchor);
    void SetPivot(stage::Vector2 pivot) { _tooltipRectTransform->SetPivot(pivot); }
    // Moves the bubble to `position`, but keeps it inside the view if it fits there.
    void SetPosition(stage::Vector2 position);
    // Makes the bubble follow `target` and keep its current distance from it.
    void SetFollowPosition(stage::Transform& target);
    void Show() { GetObject().Show(); }
    void Hide() { GetObject().Hide(); }

private:
    stage::Ref<stage::RectTransform> _tooltipRectTransform;
    stage::Ref<stage::Image> _tooltipBackgroundImage;
    stage::Ref<stage::Text> _tooltipText;
    std::vector<TooltipBackgroundData> _backgroundDatas;

    STAGE_DESCRIBE(TooltipView, (BaseView<>), SetText, Show, Hide, _tooltipRectTransform, _tooltipBackgroundImage,
        _tooltipText, _backgroundDatas)
};

}  // namespace Foundation
