// A marker that fills up as the squares around it are daubed, and finally bursts.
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
    // The animator's parameter that starts this step.
    std::string InBool;
    // A spark that appears on the daubed square and flies into the marker.
    stage::Ref<stage::Object> AppearedGO;
    // When the spark starts to fly, as a fraction of the step's duration.
    float AppearDelay = 0.25f;
    // Seconds. If this is 0, the step takes as long as its animation.
    float Duration = 0;
    STAGE_DESCRIBE(BurstPointState, (), AudioClip, InBool, AppearedGO, AppearDelay, Duration)
};

// The look of a square whose daub would add a charge between MinValue and MaxValue.
struct SquareTriggeringBpConfig {
    float MinValue = 0, MaxValue = 0;
    std::shared_ptr<const stage::Sprite> BgSprite;
    stage::Color BgColor{1, 1, 1, 1}, TextColor{1, 1, 1, 1};
    STAGE_DESCRIBE(SquareTriggeringBpConfig, (), MinValue, MaxValue, BgSprite, BgColor, TextColor)
};

class BurstPointView final : public BaseView<const pellavo::PurchaseCardsResponse_Card_BurstPoint> {
public:
    // The number of steps from empty to the burst.
    int AnimationCounts() const { return _animationCounts; }
    // Whether the square shows nothing but the marker.
    bool SquareEmpty() const { return _squareEmpty; }
    // Null if the square keeps its usual look.
    const SquareTriggeringBpConfig* GetTriggeringSquareConfig(float value) const;

    // Makes the marker empty again.
    void Spawn();
    // Plays the marker's last animation again: its entrance or, if it has been charged, the last step. Does nothing
    // after a burst, until Spawn is called.
    void Reappear();
    // Plays the next step or, for a burst, the last one. Calls back afterwards, or immediately if there is no step
    // left.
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
