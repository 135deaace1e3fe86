/*
 * Plays named clips on one object, with a ClipState and its run for each. Play marks one state as
 * playing and stops the others. Step then advances what is playing, shows it and finally calls the
 * clips' functions. Adding or removing clips changes `_states`, which invalidates pointers to its
 * elements.
 */
#include "stage/motion/clip_player.h"

#include "stage/scene/object.h"

namespace stage {

STAGE_REGISTER(ClipPlayer);

namespace {

// Returns the last part of the asset's name: "alert" for "square/alert".
std::string ShortName(const AnimationClip& clip) { return clip.AssetName().substr(clip.AssetName().rfind('/') + 1); }

}  // namespace

void ClipPlayer::SetClip(std::shared_ptr<const AnimationClip> clip) { _clip = std::move(clip); }

// A clip that replaces another goes to the end of the list and isn't playing, even if the old one
// was. A null clip is ignored and replaces nothing.
void ClipPlayer::AddClip(std::shared_ptr<const AnimationClip> clip, std::string name) {
    if (!clip) return;
    if (name.empty()) name = ShortName(*clip);
    RemoveClip(name);
    _states.emplace_back(std::move(name), std::move(clip), GetObject());
}

void ClipPlayer::RemoveClip(std::string_view name) {
    std::erase_if(_states, [&](const ClipState& state) { return state.Name() == name; });
}

void ClipPlayer::RemoveAllClips() { _states.clear(); }

ClipState* ClipPlayer::State(std::string_view name) {
    const auto found =
        std::find_if(_states.begin(), _states.end(), [&](const ClipState& s) { return s.Name() == name; });
    return found == _states.end() ? nullptr : &*found;
}

// Compares the clip itself, not its name. If it isn't in the list yet, it is added under its short
// name, which may replace another clip and invalidates earlier state pointers.
ClipState* ClipPlayer::Chosen() {
    if (!_clip) return nullptr;
    const auto found =
        std::find_if(_states.begin(), _states.end(), [&](const ClipState& s) { return s.Clip() == _clip; });
    if (found != _states.end()) return &*found;
    AddClip(_clip);
    return &_states.back();
}

bool ClipPlayer::Play() { return Play(Chosen()); }
bool ClipPlayer::Play(std::string_view name) { return Play(State(name)); }

bool ClipPlayer::Play(ClipState* chosen) {
    if (!chosen) return false;
    for (ClipState& state : _states)
        if (&state != chosen) state.Stop();
    // Start is called only if the clip wasn't playing yet, so a repeated Play doesn't disturb its
    // progress.
    if (!std::exchange(chosen->_isPlaying, true)) chosen->_run.Start();
    return true;
}

void ClipPlayer::Stop() {
    for (ClipState& state : _states) state.Stop();
}

bool ClipPlayer::IsPlaying() const {
    return IsEnabledAndActive() &&
           std::any_of(_states.begin(), _states.end(), [](const ClipState& state) { return state.IsPlaying(); });
}

bool ClipPlayer::IsPlaying(std::string_view name) const {
    const ClipState* state = const_cast<ClipPlayer*>(this)->State(name);
    return state && state->IsPlaying() && IsEnabledAndActive();
}

void ClipPlayer::Sample() {
    for (const ClipState& state : _states)
        if (state.IsPlaying()) return state._run.Show();
    if (const ClipState* chosen = Chosen()) chosen->_run.Show();
}

void ClipPlayer::OnWake() {
    // Adds the list first, so that Play finds `_clip` there if it is included.
    for (const auto& clip : _clips) AddClip(clip);
    if (_playsAtStart) Play();
}

void ClipPlayer::Step(float seconds) {
    ClipRun::Calls calls;
    for (ClipState& state : _states) {
        if (!state.IsPlaying()) continue;
        const bool goesOn = state._run.Advance(seconds * state.Speed(), calls);
        // Show has to come before Stop, which sets the time to 0. Otherwise, a clip that has ended
        // would leave its beginning on the object instead of its end.
        state._run.Show();
        if (!goesOn) state.Stop();
    }
    // The functions may add or remove clips, so they are called only after the loop over
    // `_states`.
    calls.Raise();
}

STAGE_COMPILE(ClipPlayer);

}  // namespace stage
