// What the player sees of a guide: words, and something that points at what they are about.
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
    // The player has pressed something that the guide points at.
    stage::Event<> OnElementPressed;

    void SetText(const std::string& text);
    // Follows the first element. Without an offset from its middle, it finds room beside it by itself.
    void PointAt(const std::vector<stage::Ref<stage::RectTransform>>& elements, stage::Vector2 offset);
    void SetCovered(bool isCovered);
    // It is on its way out, and in nobody's way.
    void LetGo();

    // Where its own canvas lies among the others.
    CanvasSettings GetCanvasSettings() const;

    void OnUpdate() override;
    void OnLateUpdate() override;

protected:
    // Of a press at what it points at: the moment that counts.
    stage::TouchPhase _pressCounts = stage::TouchPhase::Began;

private:
    void Place(const stage::Rect& element, const stage::Rect& area);
    void PlaceBeside(const stage::Rect& element, const stage::Rect& area);
    // A bubble with a place of its own has its arrow as a tail, which ends where the element begins.
    void PlaceTail(const stage::Rect& element, stage::Vector2 middle);
    void MakeRoom(const stage::Rect& element, const stage::RectTransform& area);

    // Moves beside the element. Without one, the words stay where they are.
    stage::Ref<stage::RectTransform> _tooltipBody;
    // Drawn pointing to the right.
    stage::Ref<stage::RectTransform> _arrowRect;
    // Stays where it is, unless the element lies there: then it stands to the left of it.
    stage::Ref<stage::RectTransform> _note;
    stage::Ref<stage::Text> _text;

    std::vector<stage::Ref<stage::RectTransform>> _elements;
    // The first of them.
    stage::Ref<stage::RectTransform> _element;
    stage::Subscriptions _clicks;
    stage::Vector2 _offset;
    stage::Vector2 _noteShift, _notePlace;

    STAGE_DESCRIBE(GuideView, (BaseView<>), _tooltipBody, _arrowRect, _note, _text)
};

// A message that waits for the player.
class BubbleView : public GuideView {
public:
    // What is lit stays above all else until the finger is up, or the press would be for something else.
    BubbleView() { _pressCounts = stage::TouchPhase::Ended; }

    // Covers the screen: a press anywhere will do.
    stage::Ref<stage::Button> _confirmButton;
    // Says so.
    stage::Ref<stage::Object> _hint;

    STAGE_DESCRIBE(BubbleView, (GuideView), _confirmButton, _hint)
};

class CurrencyTooltipView final : public BubbleView {
public:
    stage::Ref<PackageView> _currency;

    STAGE_DESCRIBE(CurrencyTooltipView, (BubbleView), _currency)
};

}  // namespace Engine
