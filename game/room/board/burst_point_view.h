// A marker that fills with the daubs around it, and bursts.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "stage/motion/animator.h"

namespace pellavo {
class PurchaseCardsResponse_Card_BurstPoint;
}
namespace stage {
class AudioClip;
class Sprite;
}  // namespace stage

namespace Engine {

// One step on the way from empty to burst.
struct BurstPointState {
    std::shared_ptr<const stage::AudioClip> AudioClip;
    // Switches the marker's animation to this step.
    std::string InBool;
    // Shows up at the daubed square, and goes from there into the marker.
    stage::Ref<stage::Object> AppearedGO;
    // After this share of the step.
    float AppearDelay = 0.25f;
    // Seconds. 0 takes as long as the animation.
    float Duration = 0;
    STAGE_DESCRIBE(BurstPointState, (), AudioClip, InBool, AppearedGO, AppearDelay, Duration)
};

// How a square looks whose daub would add so much.
struct SquareTriggeringBpConfig {
    float MinValue = 0, MaxValue = 0;
    std::shared_ptr<const stage::Sprite> BgSprite;
    stage::Color BgColor{1, 1, 1, 1}, TextColor{1, 1, 1, 1};
    STAGE_DESCRIBE(SquareTriggeringBpConfig, (), MinValue, MaxValue, BgSprite, BgColor, TextColor)
};

class BurstPointView final : public BaseView<const pellavo::PurchaseCardsResponse_Card_BurstPoint> {
public:
    // Steps from empty to the value at which it bursts.
    int AnimationCounts() const { return _animationCounts; }
    // Its square shows nothing else.
    bool SquareEmpty() const { return _squareEmpty; }
    // Nothing where the square keeps its look.
    const SquareTriggeringBpConfig* GetTriggeringSquareConfig(float value) const;

    // Empty again.
    void Spawn();
    // As full as it is. What has burst stays away.
    void AppearAnew();
    // The next step, or the last one. Calls back when it has been played, at once when there is none.
    void Trigger(bool bursts, const std::function<stage::Vector3()>& from, std::function<void()> onComplete);

private:
    float LengthOf(const BurstPointState& state) const;
    void Absorb(const BurstPointState& state, stage::Vector3 from, float length);

    stage::Ref<stage::Animator> _animator;
    int _animationCounts = 1;
    std::string _spawnTrigger;
    std::vector<BurstPointState> _states;
    bool _squareEmpty = false;
    std::vector<SquareTriggeringBpConfig> _squareTriggeringBpConfigs;
    std::size_t _triggerIndex = 0;

    STAGE_DESCRIBE(BurstPointView, (BaseView<const pellavo::PurchaseCardsResponse_Card_BurstPoint>), _animator,
        _animationCounts, _spawnTrigger, _states, _squareEmpty, _squareTriggeringBpConfigs)
};

}  // namespace Engine
