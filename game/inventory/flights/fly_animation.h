// Makes an image fly from one place to another, such as from a button to a counter, then disposes of itself.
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

    // `flyFrom` is a position in the world. `flyTo` may move until the flight begins. Without a sprite, the template's
    // own image flies. `onComplete` isn't called if the controller is disposed before the image lands.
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

// Briefly enlarges something, such as a number that has just gone up.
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
