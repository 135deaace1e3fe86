// What a player can press, and how it shows it.
#pragma once

#include <memory>

#include "stage/scene/component.h"
#include "stage/screen/graphic.h"
#include "stage/screen/texture.h"
#include "stage/widgets/pointer.h"

namespace stage {

enum class WidgetState { Normal, Hovered, Pressed, Disabled };
BOOST_DESCRIBE_ENUM(WidgetState, Normal, Hovered, Pressed, Disabled)

// Tint shows a shape of the theme in its own look for each state, and colours every other graphic. Animation fires a
// trigger named after the state.
enum class WidgetLook { None, Tint, Sprites, Animation };
BOOST_DESCRIBE_ENUM(WidgetLook, None, Tint, Sprites, Animation)

struct WidgetTints {
    Color Normal{1, 1, 1, 1};
    Color Hovered{0.96f, 0.94f, 1, 1};
    Color Pressed{0.8f, 0.8f, 0.8f, 1};
    Color Disabled{0.9f, 0.9f, 0.95f, 0.55f};
    STAGE_DESCRIBE(WidgetTints, (), Normal, Hovered, Pressed, Disabled)
};

// The normal one is the graphic's own.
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
    // The widget's own flag; groups above may switch it off as well.
    bool IsInteractable() const { return _isInteractable; }
    void SetInteractable(bool interactable);
    // A press would count now.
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
    // Called whenever the state changes. `immediately` when nobody has seen the old one.
    virtual void ShowState(WidgetState state, bool immediately);
    // Whoever presses it too soon sees that it takes no press yet.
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
