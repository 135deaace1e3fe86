// A picture that jumps from where something was bought to where the player keeps it. It ends by itself.
//
//     Create<FlyFromToAnimationController>()->InitAnimation(from, to, container, sprite, [this] { … });
#pragma once

#include <functional>
#include <memory>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "stage/motion/tween.h"

namespace stage {
class Sprite;
}

namespace Engine {

class FlyFromToAnimationView;

class FlyFromToAnimationController : public BaseViewController<FlyFromToAnimationView> {
public:
    std::string DefaultAssetName() const override { return "FlyFromToAnimationGraphic"; }

    // From a place in the world to an object, which may still move. Without a sprite its template has one. Nobody is
    // called back when the flight's owner ends before it lands.
    void InitAnimation(stage::Vector3 flyFrom, stage::Ref<stage::Transform> flyTo, stage::Object& container,
        std::shared_ptr<const stage::Sprite> sprite = {}, std::function<void()> onComplete = {}, float delay = 0);

private:
    void OnViewLoaded() override;
    void InitializeAutoInTransition() override {}
    void Launch();
    void Land();

    stage::Vector3 _flyFrom;
    stage::Ref<stage::Transform> _flyTo;
    stage::Ref<stage::Object> _container;
    std::shared_ptr<const stage::Sprite> _sprite;
    std::function<void()> _onComplete;
    float _delay = 0;
};

// Lets something swell up for a moment, such as a number that has grown.
class ScaleUpDownAnimationController final {
public:
    ScaleUpDownAnimationController() = default;
    ScaleUpDownAnimationController(stage::Ref<stage::Transform> target, float duration, float scaleFactor);

    void Animate(const std::function<void()>& onComplete = {});

private:
    stage::Ref<stage::Transform> _target;
    float _duration = 0;
    float _scaleFactor = 1;
    stage::Vector3 _originalTargetScale;
    stage::Tween _running;
};

}  // namespace Engine
