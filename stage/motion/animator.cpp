/*
 * Runs a state machine for each layer of a controller. Triggers and bools mark a layer's next
 * state, which Step enters in the next animation update; Play and Reset enter states at once.
 * Layers point into the controller's states, so they must be cleared when the controller changes.
 * Step raises events and clip calls after it has gone through the layers, because handlers may
 * change the animator.
 */
#include "stage/motion/animator.h"

#include "stage/core/log.h"
#include "stage/scene/object.h"

namespace stage {

STAGE_REGISTER(AnimatorController);
STAGE_REGISTER(Animator);

namespace {

AnimatorStateInfo InfoOf(const AnimatorState* state, int layer, float normalizedTime) {
    if (!state) return {.Layer = layer};
    return {state->Name, layer, state->Length(), normalizedTime, state->Clip && state->Clip->Loop};
}

}  // namespace

bool AnimatorState::ReactsTo(AnimatorKey trigger) const {
    // Once On has entries, the state's own name no longer counts: "Open" with On ["Show"] ignores
    // the trigger "Open".
    if (On.empty()) return AnimatorKey(Name) == trigger;
    return std::any_of(On.begin(), On.end(), [&](const std::string& name) { return AnimatorKey(name) == trigger; });
}

bool AnimatorState::ReactsTo(AnimatorKey name, bool value) const {
    // Setting a bool to true works like a trigger. Setting "Closed" to false matches the entry
    // "!Closed", and never a state whose On is empty.
    if (value) return ReactsTo(name);
    return std::any_of(On.begin(), On.end(),
        [&](std::string_view text) { return text.starts_with('!') && AnimatorKey(text.substr(1)) == name; });
}

bool AnimatorController::HasEvent(std::string_view call) const {
    for (const AnimatorLayer& layer : Layers)
        for (const AnimatorState& state : layer.States)
            if (state.Clip && state.Clip->HasEvent(call)) return true;
    return false;
}

void Animator::SetController(std::shared_ptr<const AnimatorController> controller) {
    _controller = std::move(controller);
    // A disabled animator stays empty here and starts in OnEnable.
    _layers.clear();
    if (IsEnabledAndActive()) Reset();
}

template <class ReactsTo>
void Animator::ChooseNext(bool mayRestart, ReactsTo reactsTo) {
    // Start the animator if it hasn't started yet: another component of this object may have been enabled earlier, and
    // may set a trigger immediately.
    if (_layers.empty() && IsEnabled() && GetObject().IsActiveInHierarchy()) Reset();
    for (std::size_t i = 0; i < _layers.size(); ++i) {
        Layer& layer = _layers[i];
        const AnimatorState* found = nullptr;
        for (const AnimatorState& state : _controller->Layers[i].States) {
            // The first matching state wins, but the current one gives way to any other match. If
            // the current state and a later one both match a trigger, the later one is chosen. If
            // only the current one matches, a trigger restarts it and a bool leaves it alone.
            if (!reactsTo(state) || (&state == layer.state && (!mayRestart || found))) continue;
            if (!found || found == layer.state) found = &state;
        }
        // Without a match, an earlier choice stays. With one, the latest call before Step wins.
        if (found) layer.next = found;
    }
}

void Animator::SetTrigger(AnimatorKey name) {
    ChooseNext(true, [&](const AnimatorState& state) { return state.ReactsTo(name); });
}

void Animator::SetBool(AnimatorKey name, bool value) {
    ChooseNext(false, [&](const AnimatorState& state) { return state.ReactsTo(name, value); });
}

void Animator::Play(AnimatorKey state, float normalizedTime, int layer) {
    if (layer < 0 || layer >= LayerCount()) return;
    // Gives the other layers their first states too.
    if (_layers.empty()) Reset();
    for (const AnimatorState& candidate : _controller->Layers[static_cast<std::size_t>(layer)].States) {
        if (AnimatorKey(candidate.Name) != state) continue;
        // Also drops a transition that was still pending in this layer.
        Enter(_layers[static_cast<std::size_t>(layer)], candidate, normalizedTime);
        return Report(layer);
    }
    LogWarning("[Stage][Animation] " + GetObject().Path() + " can't play a state that layer " + std::to_string(layer) +
               " does not have");
}

int Animator::LayerCount() const { return _controller ? static_cast<int>(_controller->Layers.size()) : 0; }

AnimatorStateInfo Animator::CurrentState(int layer) const {
    if (layer < 0 || layer >= static_cast<int>(_layers.size())) return InfoOf(nullptr, layer, 1);
    const Layer& current = _layers[static_cast<std::size_t>(layer)];
    return InfoOf(current.state, layer, current.run.NormalizedTime());
}

bool Animator::IsInTransition(int layer) const {
    return layer >= 0 && layer < static_cast<int>(_layers.size()) && _layers[static_cast<std::size_t>(layer)].next;
}

void Animator::OnEnable() {
    AnimatedComponent::OnEnable();
    // Start again if the object was inactive while this component was disabled.
    if (_layers.empty() || _activity != GetObject().ActivityChanges()) Reset();
}

void Animator::OnDisable() {
    AnimatedComponent::OnDisable();
    // Disabling just the component keeps the layers, so it can resume where it was.
    if (!GetObject().IsActiveInHierarchy()) _layers.clear();
}

void Animator::Reset() {
    _activity = GetObject().ActivityChanges();
    _layers.clear();
    _layers.resize(static_cast<std::size_t>(LayerCount()));
    // All layers enter before any is reported, so a handler sees each of them started.
    for (std::size_t i = 0; i < _layers.size(); ++i)
        if (const auto& states = _controller->Layers[i].States; !states.empty()) Enter(_layers[i], states.front(), 0);
    for (int i = 0; i < static_cast<int>(_layers.size()); ++i) Report(i);
}

void Animator::Enter(Layer& layer, const AnimatorState& state, float normalizedTime) {
    layer.next = nullptr;
    layer.state = &state;
    layer.run = ClipRun(state.Clip, GetObject());
    // Turns the fraction into clip time: 0.5 of a length of 2 is 1.
    layer.run.SetTime(normalizedTime * layer.run.Length());
    layer.run.Start();
}

void Animator::Report(int layer) {
    if (_layers[static_cast<std::size_t>(layer)].state) OnStateEntered.Raise(CurrentState(layer));
}

void Animator::Step(float seconds) {
    ClipRun::Calls calls;
    std::vector<int> entered;
    for (std::size_t i = 0; i < _layers.size(); ++i) {
        Layer& layer = _layers[i];
        if (layer.next) {
            // A new state starts at 0 and isn't advanced until the next Step.
            Enter(layer, *layer.next, 0);
            entered.push_back(static_cast<int>(i));
        } else if (layer.state) {
            // The speeds multiply: 0.02 seconds at 2 and 0.5 advance the clip by 0.02.
            layer.run.Advance(seconds * _speed * layer.state->Speed, calls);
            layer.run.Show();
        }
    }
    // Check each layer: a handler may have changed the animator.
    for (const int layer : entered)
        if (layer < static_cast<int>(_layers.size())) Report(layer);
    calls.Raise();
}

STAGE_COMPILE(Animator);

}  // namespace stage
