// The views of guides: text, and an arrow that points at what the text is about.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/canvas_settings.h"
#include "framework/ui/view.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"
#include "stage/widgets/input.h"

namespace Engine {

class PackageView;

class GuideView : public BaseView<> {
public:
    // Raised when the player presses something that the guide points at.
    stage::Event<> OnElementPressed;

    void SetText(const std::string& text);
    // Points at the first element and follows it. `offset` is the position of the text, measured from the middle of the
    // element. If it is (0, 0), the text finds a free place near the element.
    void PointAt(const std::vector<stage::Ref<stage::RectTransform>>& elements, stage::Vector2 offset);
    void SetCovered(bool isCovered);
    // Stops pointing and catching presses, while the guide fades out.
    void StopPointing();

    CanvasSettings GetCanvasSettings() const;

    void OnUpdate() override;
    void OnLateUpdate() override;

protected:
    // The phase of a press that raises OnElementPressed.
    stage::TouchPhase _pressCounts = stage::TouchPhase::Began;

private:
    void Place(const stage::Rect& element, const stage::Rect& area);
    void PlaceBeside(const stage::Rect& element, const stage::Rect& area);
    // Uses the arrow as the tail of a bubble that has an offset. The tail ends where the element begins.
    void PlaceTail(const stage::Rect& element, stage::Vector2 middle);
    void MoveNoteAside(const stage::Rect& element, const stage::RectTransform& area);

    // The part with the text, which moves beside the element. If null, the text stays where it is.
    stage::Ref<stage::RectTransform> _tooltipBody;
    // The arrow. Its image must point to the right.
    stage::Ref<stage::RectTransform> _arrowRect;
    // Points at a corner of the element, so that the arrow doesn't cover what is above or below it.
    bool _pointsAtCorner = false;
    // Whether the guide is beside the element if the screen is in portrait format. Used for elements in the top bar: a
    // guide below them would cover other parts of the room.
    bool _isBesideIfUpright = false;
    // Surrounds the element.
    stage::Ref<stage::RectTransform> _frame;
    // Text that stays in its place, unless it would cover the element or the arrow.
    stage::Ref<stage::RectTransform> _note;
    stage::Ref<stage::Text> _text;

    std::vector<stage::Ref<stage::RectTransform>> _elements;
    // The element that the guide points at. It is the first of `_elements`.
    stage::Ref<stage::RectTransform> _element;
    stage::Subscriptions _clicks;
    stage::Vector2 _offset;
    stage::Vector2 _noteShift, _notePlace;

    STAGE_DESCRIBE(
        GuideView, (BaseView<>), _tooltipBody, _arrowRect, _pointsAtCorner, _isBesideIfUpright, _frame, _note, _text)
};

// A message that stays until the player has pressed something.
class BubbleView : public GuideView {
public:
    // React when the press ends, not when it begins. Otherwise the bubble would close during the press, the highlighted
    // element would move back behind others, and one of those would receive the press.
    BubbleView() { _pressCounts = stage::TouchPhase::Ended; }

    // Covers the screen, so that a press anywhere closes the bubble. Hidden if only a press on the target closes it.
    stage::Ref<stage::Button> _confirmButton;
    // Tells the player that a press anywhere closes the bubble.
    stage::Ref<stage::Object> _hint;

    STAGE_DESCRIBE(BubbleView, (GuideView), _confirmButton, _hint)
};

class CurrencyTooltipView final : public BubbleView {
public:
    stage::Ref<PackageView> _currency;

    STAGE_DESCRIBE(CurrencyTooltipView, (BubbleView), _currency)
};

}  // namespace Engine
