// Shows a series of sprites on an image, each for the same time.
#pragma once

#include <memory>
#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "stage/assets/wired_event.h"
#include "stage/screen/image.h"

namespace Foundation {

struct SpriteAnimatorParams {
    std::vector<std::shared_ptr<const stage::Sprite>> Sprites;
    // The number of seconds for which each sprite is shown.
    float ChangeSpriteTime = 0.1f;
    int NumberOfLoops = 1;
    bool InfiniteLoop = false;
    // Whether the last sprite stays visible at the end. If false, the first one does.
    bool StopOnLastSprite = false;
    STAGE_DESCRIBE(SpriteAnimatorParams, (), Sprites, ChangeSpriteTime, NumberOfLoops, InfiniteLoop, StopOnLastSprite)
};

class SpriteAnimator final : public BaseEngineBehaviour {
public:
    SpriteAnimatorParams AnimParams;

    // Starts from the beginning, even if the animation is already running.
    void StartAnimation();
    void StopAnimation();
    void PauseAnimation();
    void UnPauseAnimation();

    void OnEnable() override;
    void OnDisable() override;

protected:
    void OnBaseMonoDestroy() override { StopAnimation(); }

private:
    struct SpriteAnimatorEvents {
        stage::WiredEvent<> OnStartAnimation, OnStopAnimation, OnPauseAnimation, OnUnpauseAnimation, OnChangeSprite,
            OnSingleLoopOver, OnAllLoopsOver;
        STAGE_DESCRIBE(SpriteAnimatorEvents, (), OnStartAnimation, OnStopAnimation, OnPauseAnimation,
            OnUnpauseAnimation, OnChangeSprite, OnSingleLoopOver, OnAllLoopsOver)
    };

    void Listen();
    void Advance(double seconds);
    void AnimateSprite();
    void ShowSprite(int index);
    int LastIndex() const { return static_cast<int>(AnimParams.Sprites.size()) - 1; }

    stage::Ref<stage::Image> _image;
    bool _startOnEnable = false;
    bool _unpauseOnEnable = false;
    bool _stopOnDisable = false;
    bool _pauseOnDisable = false;
    bool _playReverse = false;
    SpriteAnimatorEvents _animatorEvents;

    int _currentSpriteIndex = 0;
    int _loopsDone = 0;
    // Seconds since the sprite last changed.
    double _seconds = 0;
    bool _hasStarted = false;
    bool _isRunning = false;
    stage::Subscription _time;

    STAGE_DESCRIBE(SpriteAnimator, (BaseEngineBehaviour), AnimParams, StartAnimation, StopAnimation, PauseAnimation,
        UnPauseAnimation, _image, _startOnEnable, _unpauseOnEnable, _stopOnDisable, _pauseOnDisable, _playReverse,
        _animatorEvents)
};

}  // namespace Foundation
