/*
 * Reduces pointer events, the widget's own flag and the state of its groups to one WidgetState,
 * and shows that on a graphic. The handlers only set the hover and press flags and call Refresh,
 * which works out the state and calls ShowState if it changed or if the caller forces it. OnUpdate
 * refreshes too, so a change in a group shows without an event.
 */
#include "stage/widgets/selectable.h"

#include "stage/motion/animator.h"
#include "stage/screen/canvas.h"
#include "stage/screen/effects.h"
#include "stage/screen/image.h"
#include "stage/screen/theme.h"

namespace stage {

STAGE_REGISTER(Selectable);

void Selectable::SetInteractable(bool interactable) {
    _isInteractable = interactable;
    Refresh();
}

bool Selectable::CanBeUsed() const {
    return _isInteractable && IsEnabledAndActive() && GroupStateOf(GetObject()).isInteractable;
}

void Selectable::OnWake() {
    if (!_targetGraphic) _targetGraphic = Find<Graphic>();
    // The widget's own graphic has to catch the pointer even if another graphic shows the state.
    if (auto* const own = Find<Graphic>()) own->SetCatchesPointer(true);
}

void Selectable::OnEnable() { Refresh(true); }

void Selectable::OnDisable() {
    // Clear both flags before the refresh, or the widget would come back still looking pressed or
    // hovered.
    _isHovered = _isPressed = false;
    Refresh(true);
}

void Selectable::OnPointerDown(const PointerEvent& event) {
    if (event.button != MouseButton::Left) return;
    _isPressed = true;
    Refresh();
}

void Selectable::OnPointerUp(const PointerEvent& event) {
    if (event.button != MouseButton::Left) return;
    _isPressed = false;
    Refresh();
}

void Selectable::OnPointerEnter(const PointerEvent&) {
    _isHovered = true;
    Refresh();
}

void Selectable::OnPointerExit(const PointerEvent&) {
    _isHovered = false;
    Refresh();
}

WidgetState Selectable::StateNow() const {
    // While a screen fades in or out, its widgets can't be pressed. Don't change their colours because of that.
    const auto keepsColours = [this] {
        // With a group at alpha 0.5, a normal widget stays normal, but one that was already
        // disabled stays disabled.
        return _isInteractable && _state != WidgetState::Disabled && GroupStateOf(GetObject()).alpha < 1;
    };
    // An inactive widget never counts as disabled here. Otherwise disabled wins over pressed, and
    // pressed over hovered.
    if (IsEnabledAndActive() && !LooksUsable() && !keepsColours()) return WidgetState::Disabled;
    if (_isPressed) return WidgetState::Pressed;
    return _isHovered ? WidgetState::Hovered : WidgetState::Normal;
}

void Selectable::Refresh(bool immediately) {
    const WidgetState state = StateNow();
    if (state == _state && !immediately) return;
    _state = state;
    ShowState(state, immediately);
}

void Selectable::ShowState(WidgetState state, bool) {
    if (_look == WidgetLook::Animation) {
        if (Animator* animator = Find<Animator>()) animator->SetTrigger(EnumName(state));
        return;
    }
    if (!_targetGraphic) return;
    if (_look == WidgetLook::Tint) {
        if (ShowThemed(state)) return;
        // The state is the index, so the order has to match WidgetState.
        const Color tints[] = {_tints.Normal, _tints.Hovered, _tints.Pressed, _tints.Disabled};
        _targetGraphic->SetTint(tints[static_cast<std::size_t>(state)]);
    } else if (_look == WidgetLook::Sprites) {
        const std::shared_ptr<const Sprite> sprites[] = {
            nullptr, _sprites.Hovered, _sprites.Pressed, _sprites.Disabled};
        if (const Ref<Image> image = _targetGraphic.As<Image>())
            image->SetOverrideSprite(sprites[static_cast<std::size_t>(state)]);
    }
}

namespace {

// Changes the colour of text on a disabled widget. Light text gets darker and loses its shadow, and dark text gets
// paler. Light text with a background of its own stays light, because that background stays dark.
void FadeText(Graphic& word, bool isFaded, bool isOnPlate) {
    const Color color = word.GetColor();
    // Grey text of 0.7 adds up to 2.1 and is light; 0.5 adds up to 1.5 and is dark.
    const bool isLight = color.r + color.g + color.b > 1.8f, darkens = isFaded && isLight && !isOnPlate;
    word.SetTint(darkens               ? Color{0.36f, 0.31f, 0.44f, 1}
                 : isFaded && !isLight ? Color{1, 1, 1, 0.7f}
                                       : Color{1, 1, 1, 1});
    // Leave the shadow of dark text alone: the code that makes the text dark also turns its shadow off.
    if (Shadow* const shadow = word.Find<Shadow>(); shadow && isLight) shadow->SetEnabled(!darkens);
}

void FadeBelow(const Object& object, bool isFaded, bool isOnPlate = false) {
    for (std::size_t i = 0; i < object.ChildCount(); ++i) {
        const Object& child = *object.Child(i);
        // A nested widget shows its own state, so its whole branch is left out.
        if (child.Find<Selectable>()) continue;
        Graphic* const graphic = child.Find<Graphic>();
        const bool isPicture = graphic && graphic->GetType().Is(typeid(Image));
        // A plate is a visible image with children. It fades less than a plain picture, and
        // everything below it counts as on a plate, however deep.
        const bool isPlate = isPicture && child.ChildCount() > 0 && graphic->GetColor().a > 0;
        if (isPicture) graphic->SetTint({1, 1, 1, !isFaded ? 1 : isPlate ? 0.8f : 0.5f});
        else if (graphic) FadeText(*graphic, isFaded, isOnPlate);
        FadeBelow(child, isFaded, isOnPlate || isPlate);
    }
}

}  // namespace

bool Selectable::ShowThemed(WidgetState state) {
    const Ref<Image> image = _targetGraphic.As<Image>();
    if (!image || !image->GetSprite()) return false;
    const Theme& theme = Theme::Current();
    const std::shared_ptr<const Sprite> looks[] = {nullptr, theme.ShapeIn("hovered", *image->GetSprite()),
        theme.ShapeIn("pressed", *image->GetSprite()), theme.ShapeIn("disabled", *image->GetSprite())};
    // The pressed shape decides whether the theme covers this sprite. Without it, ShowState falls
    // back to tints.
    if (!looks[static_cast<std::size_t>(WidgetState::Pressed)]) return false;
    image->SetOverrideSprite(looks[static_cast<std::size_t>(state)]);
    // Runs for the other states too, which undoes the fading when the widget is usable again.
    FadeBelow(image->GetObject(), state == WidgetState::Disabled);
    return true;
}

STAGE_COMPILE(Selectable);

}  // namespace stage
