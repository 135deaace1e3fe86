/*
 * Turns each reading of the input into calls on the handlers of scene objects. Pointer changes
 * come first, then a fresh look under the resting mouse, then the wheel, and finally the keys,
 * which go to the selected object. A press picks the objects that may get the release, the click
 * and the drag; they stay in the pointer's state, and later moves and the release work from them
 * instead of searching again. Handlers can change the scene at any step, so these references are
 * tested before use.
 */
#include "stage/widgets/pointer.h"

#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/screen/graphic.h"
#include "stage/screen/surface.h"
#include "stage/widgets/double_tap.h"
#include "stage/widgets/last_taps.h"

namespace stage {

namespace {

// A finger is never quite still. A press becomes a drag only after this many pixels, on a screen 1,000 pixels high.
constexpr float DragThreshold = 18;

// The handler interfaces don't derive from Component, so the cast goes sideways through the
// complete object to ask whether it is enabled. Disabled handlers have no say.
template <class Handler, class Question>
bool AnyAnswers(const Object& object, Question question) {
    const auto handlers = object.FindAll<Handler>();
    return std::any_of(handlers.begin(), handlers.end(), [&](const Handler* handler) {
        return dynamic_cast<const Component*>(handler)->IsEnabledAndActive() && question(*handler);
    });
}

}  // namespace

Pointers::Pointers(Stage& stage) : _stage(stage), _reading(stage.Get<Input>().OnRead.Subscribe([this] { Read(); })) {}

Object* Pointers::ObjectAt(Vector2 pixels) const {
    const auto graphics = GraphicsAt(pixels);
    return graphics.empty() ? nullptr : &graphics.front()->GetObject();
}

Object* Pointers::ClickableAt(Vector2 pixels) const { return Nearest<PointerClickHandler>(ObjectAt(pixels)); }

bool Pointers::Click(Object& object) {
    // Only the target is filled in. The button keeps its default, the left one, and the positions
    // say nothing about where the object is.
    PointerEvent event;
    event.target = &object;
    return Send<PointerClickHandler>(&object, [&](auto& handler) { handler.OnPointerClick(event); }) != nullptr;
}

void Pointers::Select(Object* object) {
    if (_selected == object) return;
    // Replace the selection before calling anyone, so that a handler which asks for the selected
    // object during OnDeselect already gets the new one.
    const Ref<Object> last = std::exchange(_selected, Ref<Object>(object));
    if (last) Call<SelectHandler>(*last, [](auto& handler) { handler.OnDeselect(); });
    if (_selected) Call<SelectHandler>(*_selected, [](auto& handler) { handler.OnSelect(); });
}

void Pointers::Read() {
    const Input& input = _stage.Get<Input>();
    _stage.Get<LastTaps>().Watch();
    // Loop over a copy, which stays intact whatever the handlers do to the input's own list.
    for (const Input::PointerChange& change : std::vector(input.PointerChanges())) {
        Pointer& pointer = _pointers[change.pointer];
        PointerEvent& event = pointer.event;
        // While one mouse button is held, ignore the other buttons: they must not end its drag.
        if (pointer.isDown && change.phase != TouchPhase::Moved && change.button != event.button) continue;
        event.pointer = change.pointer;
        // Take the difference before the old position is overwritten in the next line.
        event.delta = change.position - event.position;
        event.position = change.position;
        event.target = ObjectAt(change.position);
        // A movement has no button of its own, so keep the button that is already pressed.
        if (change.phase != TouchPhase::Moved) event.button = change.button;
        // An exception from a handler ends only this change. The finger is still erased below, and
        // the remaining changes are still read.
        Guarded([&] {
            switch (change.phase) {
                case TouchPhase::Began: Press(pointer); break;
                case TouchPhase::Moved: Move(pointer); break;
                case TouchPhase::Ended: Release(pointer, false); break;
                case TouchPhase::Cancelled: Release(pointer, true); break;
                case TouchPhase::Stationary: break;
            }
        });
        const bool isLifted = change.phase == TouchPhase::Ended || change.phase == TouchPhase::Cancelled;
        // The mouse keeps its entry after a release, since it goes on hovering, and its position
        // is needed for the check below.
        if (isLifted && change.pointer != Input::MousePointer) _pointers.erase(change.pointer);
    }
    // Check what is under the mouse even if it hasn't moved: a screen may have appeared or disappeared.
    if (const auto mouse = _pointers.find(Input::MousePointer); mouse != _pointers.end() && !mouse->second.isDown) {
        Object* target = ObjectAt(mouse->second.event.position);
        if (mouse->second.event.target != target) {
            mouse->second.event.target = target;
            Guarded([&] { Hover(mouse->second, target); });
        }
    }
    if (input.Wheel() != Vector2{}) {
        PointerEvent event;
        event.position = input.MousePosition();
        event.wheel = input.Wheel();
        event.target = ObjectAt(event.position);
        Guarded([&] { Send<WheelHandler>(event.target.Get(), [&](auto& handler) { handler.OnWheel(event); }); });
    }
    ReadKeys();
}

void Pointers::ReadKeys() {
    Input& input = _stage.Get<Input>();
    for (const Input::Stroke& stroke : std::vector(input.Strokes())) {
        // Check again for each key: the previous key may have selected another object, or none.
        if (!_selected) return;
        bool isTaken = false;
        Guarded([&] { Call<SelectHandler>(*_selected, [&](auto& handler) { isTaken |= handler.OnStroke(stroke); }); });
        // Strokes without a key can't be taken from the input, even if a handler returns true for
        // them.
        if (isTaken && stroke.key) input.Take(*stroke.key);
        const bool isSubmit = stroke.key == Key::Return || stroke.key == Key::KeypadEnter;
        // Test the selection again, because OnStroke may have cleared it.
        if (isSubmit && !isTaken && _selected)
            Guarded([&] { Call<SelectHandler>(*_selected, [](auto& handler) { handler.OnSubmit(); }); });
    }
}

// Climbs from the target to the first object where at least one enabled drag handler wants this
// press. An object whose handlers all decline is skipped, and the result is null if nobody wants
// it.
Object* Pointers::DraggedBy(const PointerEvent& event) {
    const auto wants = [&](auto& handler) { return handler.WantsDrag(event); };
    Object* object = Nearest<DragHandler>(event.target.Get());
    while (object && !AnyAnswers<DragHandler>(*object, wants)) object = Nearest<DragHandler>(object->Parent());
    return object;
}

void Pointers::Press(Pointer& pointer) {
    // A refused press leaves `isDown` false, so the release that follows does nothing and no drag
    // can start from it.
    if (!_stage.Get<DoubleTap>().AcceptPress()) return;
    PointerEvent& event = pointer.event;
    Object* target = event.target.Get();
    event.pressPosition = event.position;
    event.isDragging = false;
    pointer.isDown = true;
    Hover(pointer, target);

    Object* selectable = Nearest<SelectHandler>(target);
    // Pressing elsewhere clears the selection, but pressing inside the selected object keeps it.
    // Nothing is selected here: a handler has to call Select itself.
    if (_selected && _selected != selectable) Select(nullptr);

    pointer.dragged = DraggedBy(event);
    const bool isStop =
        pointer.dragged && AnyAnswers<DragHandler>(*pointer.dragged, [](auto& handler) { return handler.IsRolling(); });
    // If the press only stops a rolling list, `pressed` and `clickable` are not set, so its
    // release can't click anything. The drag handler is still told below, and can drag on from
    // here.
    if (!isStop && _stage.Get<LastTaps>().AcceptPress(event.position)) {
        pointer.clickable = event.button == MouseButton::Left ? Nearest<PointerClickHandler>(target) : nullptr;
        pointer.pressed = Send<PointerDownHandler>(target, [&](auto& handler) { handler.OnPointerDown(event); });
    }
    if (pointer.dragged) Call<DragHandler>(*pointer.dragged, [&](auto& handler) { handler.OnPressBeforeDrag(event); });
}

void Pointers::Move(Pointer& pointer) {
    PointerEvent& event = pointer.event;
    // If a finger's press was ignored, the finger must not highlight anything either.
    if (!pointer.isDown && event.pointer != Input::MousePointer) return;
    Hover(pointer, event.target.Get());
    if (!pointer.isDown || !pointer.dragged) return;
    if (!event.isDragging) {
        // Begin the drag immediately if the press can't become a click, as on a slider.
        const bool mayBeClick = pointer.clickable || pointer.pressed != pointer.dragged;
        // The threshold grows with the screen: on a surface 1500 pixels high it is 18 * 1500 /
        // 1000 = 27 pixels, and on one 500 high it is 9.
        const float threshold = DragThreshold * static_cast<float>(_stage.Get<Surface>().Height()) / 1000;
        if (mayBeClick && (event.position - event.pressPosition).Length() < threshold) return;
        event.isDragging = true;
        _stage.Get<LastTaps>().Forget();
        // Tell the pressed object that it won't be clicked, because another one is being dragged.
        if (pointer.pressed && pointer.pressed != pointer.dragged)
            Call<PointerUpHandler>(*pointer.pressed, [&](auto& handler) { handler.OnPointerUp(event); });
        // An object that is both pressed and dragged stays in place here, and gets its OnPointerUp
        // at the real release.
        if (pointer.pressed != pointer.dragged) pointer.pressed = nullptr;
        if (pointer.clickable != pointer.dragged) pointer.clickable = nullptr;
        Call<DragHandler>(*pointer.dragged, [&](auto& handler) { handler.OnDragBegin(event); });
    }
    // The move that begins a drag also delivers its first OnDrag. Test `dragged` again, because
    // OnDragBegin has run in between.
    if (pointer.dragged) Call<DragHandler>(*pointer.dragged, [&](auto& handler) { handler.OnDrag(event); });
}

// Calls go out in a fixed order: pointer up, click, end of the drag. Each reference is emptied
// before its handler runs, so that handler can't be called a second time for the same press.
void Pointers::Release(Pointer& pointer, bool isCancelled) {
    PointerEvent& event = pointer.event;
    if (!pointer.isDown) return;
    pointer.isDown = false;
    if (const Ref<Object> pressed = std::exchange(pointer.pressed, nullptr))
        Call<PointerUpHandler>(*pressed, [&](auto& handler) { handler.OnPointerUp(event); });
    const Ref<Object> clickable = std::exchange(pointer.clickable, nullptr);
    // A click needs the release to lead to the same click handler as the press. Sliding off a
    // button and letting go elsewhere is no click, but coming back to it first is, unless a drag
    // has taken over.
    const bool isClick = clickable && !isCancelled && clickable == Nearest<PointerClickHandler>(event.target.Get());
    if (isClick) Call<PointerClickHandler>(*clickable, [&](auto& handler) { handler.OnPointerClick(event); });
    const Ref<Object> dragged = std::exchange(pointer.dragged, nullptr);
    if (dragged) {
        Call<DragHandler>(*dragged, [&](auto& handler) {
            if (event.isDragging) handler.OnDragEnd(event);
            else handler.OnReleaseWithoutDrag(event);
        });
    }
    event.isDragging = false;
    // A lifted finger is no longer over anything, so everything that it hovered gets its exit now.
    // The mouse stays where it is.
    if (event.pointer != Input::MousePointer) Hover(pointer, nullptr);
}

// Compares the old and new chains from the target up to the root, and calls only the objects that
// are in one of them. Moving between two buttons on the same panel exits the first and enters the
// second, while the panel hears nothing. A null target exits everything.
void Pointers::Hover(Pointer& pointer, Object* target) {
    std::vector<Ref<Object>> now;
    for (Object* object = target; object; object = object->Parent()) now.emplace_back(object);
    // Store the new chain before the calls, so that an exception in a handler doesn't make the
    // next Hover repeat them.
    const std::vector<Ref<Object>> before = std::exchange(pointer.hovered, now);
    const auto contains = [](const std::vector<Ref<Object>>& list, const Ref<Object>& object) {
        return std::find(list.begin(), list.end(), object) != list.end();
    };
    for (const Ref<Object>& left : before)
        if (left && !contains(now, left))
            Call<PointerHoverHandler>(*left, [&](auto& handler) { handler.OnPointerExit(pointer.event); });
    for (const Ref<Object>& entered : now)
        if (entered && !contains(before, entered))
            Call<PointerHoverHandler>(*entered, [&](auto& handler) { handler.OnPointerEnter(pointer.event); });
}

// Logs whatever the work throws and returns normally. The rest of that piece of work is skipped,
// so callers put into it only what may be abandoned together.
void Pointers::Guarded(const std::function<void()>& work) {
    try {
        work();
    } catch (...) {
        LogCurrentException("pointer event");
    }
}

}  // namespace stage
