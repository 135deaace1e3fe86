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
    // The object whose graphic is under the pointer. The event may be handled by a parent of this object.
    Ref<Object> target;
};

// Components implement the handlers that they need.
struct PointerDownHandler {
    virtual ~PointerDownHandler() = default;
    virtual void OnPointerDown(const PointerEvent& event) = 0;
};
struct PointerUpHandler {
    virtual ~PointerUpHandler() = default;
    virtual void OnPointerUp(const PointerEvent& event) = 0;
};
// Called when the pointer enters and leaves the object. The object's children count as part of it.
struct PointerHoverHandler {
    virtual ~PointerHoverHandler() = default;
    virtual void OnPointerEnter(const PointerEvent& event) = 0;
    virtual void OnPointerExit(const PointerEvent& event) = 0;
};
// A handler of clicks with the left mouse button or a finger.
struct PointerClickHandler {
    virtual ~PointerClickHandler() = default;
    virtual void OnPointerClick(const PointerEvent& event) = 0;
    // How many seconds the player has to pause before pressing this, if it appears where they have been tapping.
    // Set for buttons that cost money or can't be undone.
    virtual double PauseBeforePress() const { return 0; }
};
struct DragHandler {
    virtual ~DragHandler() = default;
    // Whether this handler wants the drag. Asked when a press begins; if false, the next drag handler among the parents
    // is asked.
    virtual bool WantsDrag(const PointerEvent&) const { return true; }
    // Whether the list is still moving after a drag. A press then only stops the list, and doesn't reach what is in it.
    virtual bool IsRolling() const { return false; }
    // Called when a press begins. It may or may not become a drag.
    virtual void OnPressBeforeDrag(const PointerEvent&) {}
    virtual void OnDragBegin(const PointerEvent&) {}
    virtual void OnDrag(const PointerEvent& event) = 0;
    virtual void OnDragEnd(const PointerEvent&) {}
    // Called when a press ends that didn't become a drag.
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
    // Called for keys and typed text while the object is selected. If it returns true for a key, nothing else sees that
    // key as pressed.
    virtual bool OnStroke(const Input::Stroke&) { return false; }
    // Called for Return while the object is selected, unless OnStroke has returned true for it.
    virtual void OnSubmit() {}
};

class Pointers {
public:
    explicit Pointers(Stage& stage);

    // Clicks an object from code, even if something covers it on the screen. Its handlers get a click, but no press or
    // release. False if nothing handles the click.
    bool Click(Object& object);

    // The selected object, such as the text field that has the focus. Null if there is none.
    Object* Selected() const { return _selected.Get(); }
    void Select(Object* object);

    // The object that the player would touch here. Null if there is no graphic that catches the pointer.
    Object* ObjectAt(Vector2 pixels) const;
    // The object that would handle a click here. Null if there is none.
    Object* ClickableAt(Vector2 pixels) const;

    // Finds the nearest object with an enabled handler, beginning with `from` and then going through its parents. Calls
    // all enabled handlers of that object, and returns it. Null if there is none.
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
