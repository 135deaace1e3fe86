// The base of buttons, toggles, sliders and text fields. It also shows whether a widget is pressed, hovered or
// disabled.
#pragma once

#include <memory>

#include "stage/scene/component.h"
#include "stage/screen/graphic.h"
#include "stage/screen/texture.h"
#include "stage/widgets/pointer.h"

namespace stage {

enum class WidgetState { Normal, Hovered, Pressed, Disabled };
BOOST_DESCRIBE_ENUM(WidgetState, Normal, Hovered, Pressed, Disabled)

// How a widget shows its state. Tint shows the theme's image for the state, such as a pressed button. If the theme has
// none for this graphic, it tints the graphic. Sprites shows the widget's own images. Animation sets the trigger with
// the name of the state.
enum class WidgetLook { None, Tint, Sprites, Animation };
BOOST_DESCRIBE_ENUM(WidgetLook, None, Tint, Sprites, Animation)

struct WidgetTints {
    Color Normal{1, 1, 1, 1};
    Color Hovered{0.96f, 0.94f, 1, 1};
    Color Pressed{0.8f, 0.8f, 0.8f, 1};
    Color Disabled{0.9f, 0.9f, 0.95f, 0.55f};
    STAGE_DESCRIBE(WidgetTints, (), Normal, Hovered, Pressed, Disabled)
};

// Sprites for three of the four states. In the normal state, the graphic shows its own sprite.
struct WidgetSprites {
    std::shared_ptr<const Sprite> Hovered, Pressed, Disabled;
    STAGE_DESCRIBE(WidgetSprites, (), Hovered, Pressed, Disabled)
};

class Selectable : public Component,
                   public PointerDownHandler,
                   public PointerUpHandler,
                   public PointerHoverHandler,
                   public SelectHandler {
public:
    // Whether the widget itself is enabled. A CanvasGroup around the widget can disable it too.
    bool IsInteractable() const { return _isInteractable; }
    void SetInteractable(bool interactable);
    // Whether a press would have an effect now.
    bool CanBeUsed() const;

    const Ref<Graphic>& TargetGraphic() const { return _targetGraphic; }
    WidgetLook Look() const { return _look; }
    void SetLook(WidgetLook look) { _look = look; }

    WidgetState State() const { return _state; }

    void OnWake() override;
    void OnEnable() override;
    void OnUpdate() override { Refresh(); }
    void OnDisable() override;
    void OnPointerDown(const PointerEvent& event) override;
    void OnPointerUp(const PointerEvent& event) override;
    void OnPointerEnter(const PointerEvent& event) override;
    void OnPointerExit(const PointerEvent& event) override;

protected:
    // Called when the state changes, and when the widget is enabled or disabled. In the second case, `immediately` is
    // true: there should be no transition.
    virtual void ShowState(WidgetState state, bool immediately);
    // Whether the widget looks enabled. A button that was pressed too soon looks disabled until it takes presses.
    virtual bool LooksUsable() const { return CanBeUsed(); }
    bool IsPressed() const { return _isPressed; }

private:
    WidgetState StateNow() const;
    void Refresh(bool immediately = false);
    bool ShowThemed(WidgetState state);

    bool _isInteractable = true;
    Ref<Graphic> _targetGraphic;
    WidgetLook _look = WidgetLook::Tint;
    WidgetTints _tints;
    WidgetSprites _sprites;
    WidgetState _state = WidgetState::Normal;
    bool _isHovered = false;
    bool _isPressed = false;

    STAGE_DESCRIBE(Selectable, (Component), SetInteractable, _isInteractable, _targetGraphic, _look, _tints, _sprites)
};

STAGE_COMPILED_ONCE(Selectable);

}  // namespace stage
