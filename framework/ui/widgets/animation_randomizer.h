// Makes copies of the same animated decoration look different: each can get a random speed, starting point and clip.
#pragma once

#include <string>
#include <vector>

#include "stage/motion/animator.h"
#include "stage/motion/clip_player.h"

namespace Foundation {

class BaseRandomizer : public stage::Component {
public:
    void Randomize();
    void OnWake() override {
        if (_randomizeOnAwake) Randomize();
    }

protected:
    // Returns false if there is nothing to animate.
    virtual bool FindTarget() = 0;
    virtual void SetSpeed(float speed) = 0;
    virtual void SetStartPoint(float normalizedTime) = 0;
    virtual void Choose() = 0;
    static std::string OneOf(const std::vector<std::string>& names);

private:
    // Whether the clip has to be chosen before its speed and starting point.
    virtual bool ChoosesFirst() const { return false; }

    bool _randomizeSpeed = true;
    float _minSpeed = 0.75f;
    float _maxSpeed = 1.35f;
    bool _randomizeStartPoint = false;
    float _minNormalizedTime = 0;
    float _maxNormalizedTime = 1;
    bool _randomizeOnAwake = true;
    STAGE_DESCRIBE(BaseRandomizer, (stage::Component), Randomize, _randomizeSpeed, _minSpeed, _maxSpeed,
        _randomizeStartPoint, _minNormalizedTime, _maxNormalizedTime, _randomizeOnAwake)
};

class AnimationRandomizer final : public BaseRandomizer {
    bool FindTarget() override;
    void SetSpeed(float speed) override;
    void SetStartPoint(float normalizedTime) override;
    void Choose() override;
    bool ChoosesFirst() const override { return true; }
    stage::ClipState* GetActiveState() const;

    stage::Ref<stage::ClipPlayer> _animation;
    bool _randomizeClip = false;
    // An empty name leaves the clip as it is.
    std::vector<std::string> _clipNames;
    STAGE_DESCRIBE(AnimationRandomizer, (BaseRandomizer), _animation, _randomizeClip, _clipNames)
};

class AnimatorRandomizer final : public BaseRandomizer {
    bool FindTarget() override;
    void SetSpeed(float speed) override { _animator->SetSpeed(speed); }
    void SetStartPoint(float normalizedTime) override;
    void Choose() override;

    stage::Ref<stage::Animator> _animator;
    int _startPointLayer = 0;
    bool _randomizeTrigger = false;
    std::vector<std::string> _triggers;
    STAGE_DESCRIBE(AnimatorRandomizer, (BaseRandomizer), _animator, _startPointLayer, _randomizeTrigger, _triggers)
};

}  // namespace Foundation
