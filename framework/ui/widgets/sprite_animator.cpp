/*
 * Steps an image through a list of sprites, driven by a real-time tick. StartAnimation shows the
 * sprite at the starting end and subscribes to the tick, Advance adds up the seconds until a
 * change is due, and AnimateSprite moves the index and counts the loops. _hasStarted stays set
 * after the first start, while _isRunning tells a paused animation from a stopped one.
 */
#include "framework/ui/widgets/sprite_animator.h"

#include "framework/core/timer_service.h"
#include "stage/core/clock.h"

namespace Foundation {

STAGE_REGISTER(SpriteAnimator);

void SpriteAnimator::OnEnable() {
    if (_startOnEnable) StartAnimation();
    if (_unpauseOnEnable) UnPauseAnimation();
}

void SpriteAnimator::OnDisable() {
    if (_stopOnDisable) StopAnimation();
    if (_pauseOnDisable) PauseAnimation();
}

void SpriteAnimator::StartAnimation() {
    if (_hasStarted) StopAnimation();
    if (IsDestroyed() || !_image || AnimParams.Sprites.empty()) return;
    _animatorEvents.OnStartAnimation.Raise();
    _loopsDone = 0;
    _seconds = 0;
    _hasStarted = _isRunning = true;
    ShowSprite(_playReverse ? LastIndex() : 0);
    Listen();
}

void SpriteAnimator::StopAnimation() {
    if (!_hasStarted) return;
    _isRunning = false;
    _time.End();
    _animatorEvents.OnStopAnimation.Raise();
}

void SpriteAnimator::PauseAnimation() {
    if (!_hasStarted) return;
    _time.End();
    _animatorEvents.OnPauseAnimation.Raise();
}

void SpriteAnimator::UnPauseAnimation() {
    if (!_hasStarted) return;
    // Pausing leaves _isRunning set and stopping clears it, so a stopped animation isn't resumed
    // here.
    if (_isRunning) Listen();
    _animatorEvents.OnUnpauseAnimation.Raise();
}

// Runs the animation in real time. It continues while the object is hidden, unless `_stopOnDisable` or
// `_pauseOnDisable` is set.
void SpriteAnimator::Listen() {
    if (const auto timers = GetTimerService())
        _time = timers->OnUpdateRealtime.Subscribe([this](double seconds) { Advance(seconds); });
}

void SpriteAnimator::Advance(double seconds) {
    _seconds += seconds;
    const double period = AnimParams.ChangeSpriteTime;
    // With a period of 0.1, a total of 0.13 carries 0.03 over, while 0.25 changes the sprite once
    // and restarts from 0.
    if (_seconds + stage::FrameTolerance < period) return;
    // After a long pause, continue at the usual speed. Don't show the missed sprites quickly one after another.
    _seconds = _seconds < 2 * period ? _seconds - period : 0;
    AnimateSprite();
}

void SpriteAnimator::AnimateSprite() {
    if (!_image || AnimParams.Sprites.empty()) return StopAnimation();
    _animatorEvents.OnChangeSprite.Raise();
    const int next = _currentSpriteIndex + (_playReverse ? -1 : 1);
    // With three sprites and one loop, the third change takes next to 3, so the last sprite gets
    // its full time before the loop counts as over.
    const bool isLoopOver = next < 0 || next > LastIndex();
    if (isLoopOver) {
        if (!AnimParams.InfiniteLoop) ++_loopsDone;
        _animatorEvents.OnSingleLoopOver.Raise();
    }
    ShowSprite(!isLoopOver ? next : _playReverse ? LastIndex() : 0);
    if (AnimParams.InfiniteLoop || _loopsDone < AnimParams.NumberOfLoops) return;
    // LastIndex is the end of the list, even when playing in reverse.
    ShowSprite(AnimParams.StopOnLastSprite ? LastIndex() : 0);
    StopAnimation();
    _animatorEvents.OnAllLoopsOver.Raise();
}

void SpriteAnimator::ShowSprite(int index) {
    _currentSpriteIndex = index;
    _image->SetSprite(AnimParams.Sprites[static_cast<std::size_t>(index)]);
}

}  // namespace Foundation
