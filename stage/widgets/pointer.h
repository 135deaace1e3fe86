// Presses, clicks and drags on what the player sees. An event goes to the topmost graphic that catches the pointer, and
// from there up to the nearest object with a component that handles it.
#pragma once

#include <functional>
#include <map>
#include <vector>

#include "stage/core/ref.h"
#include "stage/scene/object.h"
#include "stage/widgets/input.h"

namespace stage {

struct PointerEvent {
    int pointer = Input::MousePointer;
    MouseButton button = MouseButton::Left;
    // Pixels from the lower left corner of the screen.
    Vector2 position;
    Vector2 delta;
    Vector2 pressPosition;
    Vector2 wheel;
    bool isDragging = false;
    // The graphic under the pointer, which may lie below the object that handles the event.
    Ref<Object> target;
};

// Components implement what they care for.
struct PointerDownHandler {
    virtual ~PointerDownHandler() = default;
    virtual void OnPointerDown(const PointerEvent& event) = 0;
};
struct PointerUpHandler {
    virtual ~PointerUpHandler() = default;
    virtual void OnPointerUp(const PointerEvent& event) = 0;
};
// The pointer may be over an object and its parents at once.
struct PointerHoverHandler {
    virtual ~PointerHoverHandler() = default;
    virtual void OnPointerEnter(const PointerEvent& event) = 0;
    virtual void OnPointerExit(const PointerEvent& event) = 0;
};
// Primary button or finger only.
struct PointerClickHandler {
    virtual ~PointerClickHandler() = default;
    virtual void OnPointerClick(const PointerEvent& event) = 0;
    // Seconds, for what costs money or can't be undone: where it comes to a place on which he has tapped, his finger
    // has to rest so long before it can press it.
    virtual double WantedRest() const { return 0; }
};
struct DragHandler {
    virtual ~DragHandler() = default;
    // Asked at the press; whoever is above gets what is not wanted.
    virtual bool WantsDrag(const PointerEvent&) const { return true; }
    // A press that stops a rolling list is no press of what rolls in it.
    virtual bool IsRolling() const { return false; }
    // At the press, when it is not yet known whether a drag will follow.
    virtual void OnPressBeforeDrag(const PointerEvent&) {}
    virtual void OnDragBegin(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent& event) = 0;
    virtual void OnDragEnd(const PointerEvent&) {}
    // The press has ended, and was no drag.
    virtual void OnReleaseWithoutDrag(const PointerEvent&) {}
};
struct WheelHandler {
    virtual ~WheelHandler() = default;
    virtual void OnWheel(const PointerEvent& event) = 0;
};
struct SelectHandler {
    virtual ~SelectHandler() = default;
    virtual void OnSelect() {}
    virtual void OnDeselect() {}
    // Keys and typed text, while selected. True keeps the key from everybody else.
    virtual bool OnStroke(const Input::Stroke&) { return false; }
    // Return, while selected.
    virtual void OnSubmit() {}
};

class Pointers {
public:
    explicit Pointers(Stage& stage);

    // Made by code, a click takes the same way as the player's. False when nobody handles it.
    bool Click(Object& object);

    // One object may be selected, such as the input field that is typed into.
    Object* Selected() const { return _selected.Get(); }
    void Select(Object* object);

    // What the player would touch here; nothing where no graphic catches the pointer.
    Object* ObjectAt(Vector2 pixels) const;
    // What his click here would reach; nothing where nobody handles it.
    Object* ClickableAt(Vector2 pixels) const;

    // Calls every enabled handler on the nearest object upwards that has one. Returns that object.
    template <class Handler>
    static Object* Send(Object* from, const std::function<void(Handler&)>& call) {
        Object* target = Nearest<Handler>(from);
        if (target) Call<Handler>(*target, call);
        return target;
    }

private:
    // One finger, or the mouse.
    struct Pointer {
        PointerEvent event;
        std::vector<Ref<Object>> hovered;
        Ref<Object> pressed, clickable, dragged;
        bool isDown = false;
    };

    template <class Handler>
    static bool Handles(Object& object) {
        for (Handler* handler : object.FindAll<Handler>())
            if (dynamic_cast<Component*>(handler)->IsEnabledAndActive()) return true;
        return false;
    }
    template <class Handler>
    static Object* Nearest(Object* from) {
        while (from && !Handles<Handler>(*from)) from = from->Parent();
        return from;
    }
    template <class Handler>
    static void Call(Object& object, const std::function<void(Handler&)>& call) {
        for (Handler* handler : object.FindAll<Handler>())
            if (dynamic_cast<Component*>(handler)->IsEnabledAndActive()) call(*handler);
    }

    static Object* DraggedBy(const PointerEvent& event);

    void Read();
    void ReadKeys();
    void Press(Pointer& pointer);
    void Move(Pointer& pointer);
    void Release(Pointer& pointer, bool isCancelled);
    void Hover(Pointer& pointer, Object* target);
    void Guarded(const std::function<void()>& work);

    Stage& _stage;
    std::map<int, Pointer> _pointers;
    Ref<Object> _selected;
    Subscription _reading;
};

}  // namespace stage
