/*
 * Adds sound, analytics, scaling and guarded requests to the plain button. OnWake prepares the
 * scale governor, and presses count only once OnStart has run. Pointer down reports the press and
 * plays the sound, while a left click makes the button shrink for a moment. Hovering and leaving
 * pass through OnPointerFocused and OnPointerUnfocused, which share a flag so that growth is
 * undone once. Disabling the object puts the size back at once.
 */
#include "framework/ui/widgets/extended_button.h"

#include "framework/core/analytics_service.h"
#include "framework/core/client.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/sound_service.h"
#include "stage/screen/text.h"

namespace Foundation {

STAGE_REGISTER(ExtendedButton);

namespace {

// Differs from the default parameters only in growing by 10% instead of 5%.
const GraphicScaleGovernor::Params Shared{.HoverScale = {1.1f, 1.1f, 1.1f}};

}  // namespace

std::shared_ptr<ServiceResolver> ExtendedButton::GetServiceResolver() {
    const Client* client = Client::BaseInstance();
    return client ? client->GetServiceResolver() : nullptr;
}

void ExtendedButton::SetButtonText(const std::string& text) {
    if (ButtonText) ButtonText->SetText(text);
}

stage::Subscription ExtendedButton::WhenPressed(std::function<void(ResultCallback onAnswer)> ask) {
    return OnClick.Subscribe([this, ask = std::move(ask)] {
        // The flag rejects a second press until the answer arrives, even if other code makes the
        // button interactable in the meantime.
        if (_isAwaitingAnswer || !CanSendRequest()) return;
        // The flag and the disabled state are set before `ask` runs, because it may answer
        // immediately. Setting them afterwards would leave the button waiting forever.
        _isAwaitingAnswer = true;
        SetInteractable(false);
        // The answer can arrive after the button is gone, so the callback holds a reference that
        // it checks, not `this`. The alert comes before that check and uses the static resolver,
        // so a failure is still shown when the screen has closed.
        ask([button = stage::Ref<ExtendedButton>(this)](const Result<>& answer) {
            const auto services = GetServiceResolver();
            if (answer.Failed() && services) services->Resolve<ISystemAlertsService>()->ShowSmartAlertMessage();
            if (!button) return;
            button->_isAwaitingAnswer = false;
            if (answer.Failed()) button->SetInteractable(true);
        });
    });
}

void ExtendedButton::OnWake() {
    Button::OnWake();
    const stage::Ref<stage::Transform> root = _viewTarget ? stage::Ref<stage::Transform>(_viewTarget) : &GetTransform();
    const GraphicScaleGovernor::Params own{HoverScale, HoverEase, HoverEffectDuration, PunchScale, PunchEffectDuration};
    _graphicScaleGovernor.Init(root, UseCustomSettings ? own : Shared);
    // With the shared settings, growth under the pointer is turned on even if it was saved as off.
    // This has to follow Init, which provides the root and its size.
    if (!UseCustomSettings) EnableHoverScale(true, true);
}

void ExtendedButton::OnEnable() {
    Button::OnEnable();
    _isDisabled = false;
}

// An override has to call this, or the button ignores clicks and hovering and makes no click
// sound.
void ExtendedButton::OnStart() { _hasStarted = true; }

void ExtendedButton::OnDisable() {
    Button::OnDisable();
    _isDisabled = true;
    // The focus is dropped without OnPointerUnfocused, which would start an animation on an object
    // that is being disabled.
    _hasPointerFocused = false;
    _graphicScaleGovernor.SetInitialScale();
}

void ExtendedButton::OnDestroy() {
    // A running animation calls back into the governor, which is destroyed together with the
    // button.
    _graphicScaleGovernor.CompleteTween();
    OnClick.Clear();
}

void ExtendedButton::OnPointerDown(const stage::PointerEvent& event) {
    const bool counts = _hasStarted && CanBeUsed();
    Button::OnPointerDown(event);
    if (!counts) return;
    if (_emitAnalytics) Report();
    OnPointerDownEvent.Raise(event);
    if (_enableSound) PlayClickSound();
}

void ExtendedButton::Report() {
    if (const auto analytics = GetAnalyticsService())
        analytics->Emit(EventName::btn_pressed, EventCategory::completed,
            {{"name", GetObject().Name()}, {"root", GetObject().Root().Name()}});
}

void ExtendedButton::PlayClickSound() {
    const auto sounds = GetSoundService();
    if (sounds) sounds->PlaySoundClip(_clickSound ? _clickSound : sounds->DefaultButtonClickSound());
}

void ExtendedButton::OnPointerClick(const stage::PointerEvent& event) {
    if (!_hasStarted || event.button != stage::MouseButton::Left) return;
    // Read before the base class handles the click, because a subscriber such as the one in
    // WhenPressed may disable the button. That click still gets its animation.
    const bool counts = CanBeUsed();
    Button::OnPointerClick(event);
    if (!counts) return;
    // The click may have disabled the whole object, whose size OnDisable has already reset.
    if (!_isDisabled) _graphicScaleGovernor.StartPunchScale();
    if (_deactivateOnClick) OnClick.Clear();
}

void ExtendedButton::OnPointerEnter(const stage::PointerEvent& event) {
    Button::OnPointerEnter(event);
    OnPointerFocused();
}

void ExtendedButton::OnPointerExit(const stage::PointerEvent& event) {
    Button::OnPointerExit(event);
    OnPointerUnfocused();
}

void ExtendedButton::OnPointerFocused() {
    if (!_hasStarted || !CanBeUsed()) return;
    _hasPointerFocused = true;
    if (Look() != stage::WidgetLook::Animation && _graphicScaleGovernor.IsHoverScaleEnabled())
        _graphicScaleGovernor.StartHoverScale(true);
}

void ExtendedButton::OnPointerUnfocused() {
    if (!_hasPointerFocused) return;
    _hasPointerFocused = false;
    if (Look() != stage::WidgetLook::Animation) _graphicScaleGovernor.StartHoverScale(false);
}

void ExtendedButton::EnableHoverScale(bool value, bool immediately) {
    _graphicScaleGovernor.EnableHoverScale(value, _isDisabled, _hasPointerFocused, immediately);
}

void ExtendedButton::ShowState(stage::WidgetState state, bool immediately) {
    Button::ShowState(state, immediately);
    // A button that becomes unusable under the pointer shrinks back without waiting for the
    // pointer to leave.
    if (_hasPointerFocused && state == stage::WidgetState::Disabled) OnPointerUnfocused();
}

void ExtendedButton::Validate(Result<>& result) {
    if (!ButtonText) ButtonText = GetObject().FindInChildren<stage::Text>();
    result.ValidateExpression(HoverScale.x >= 0 && HoverScale.y >= 0 && HoverScale.z >= 0);
    _graphicScaleGovernor.Validate(result);
}

}  // namespace Foundation

namespace stage {
STAGE_COMPILE(Foundation::ExtendedButton);
}
