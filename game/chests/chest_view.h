// A chest on the screen, which moves a little while it is closed, and bursts open.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/chests/reveal_chest.h"
#include "stage/core/ref.h"
#include "stage/motion/animator.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace stage {
class CanvasGroup;
}

namespace Engine {

struct ChestAssetData;

class ChestView final : public BaseView<>, public IRevealChest {
public:
    const stage::Ref<stage::Button>& Button() const { return _button; }

    // Closes the chest. If `look` is null, it keeps its images.
    void Init(const ChestAssetData* look);
    // Closes the chest and loads its images, but keeps it invisible until Appear is called.
    void PreloadHidden(const ChestAssetData* look);
    void Appear();
    // Hides the chest without animation, because another one has taken its place.
    void Vanish();
    // The number is hidden if it is 0.
    void SetCount(std::int64_t count);

    void StartIdleAnimation() { _nextMoveIn = _idleDelay; }
    void StopIdleAnimation() { _nextMoveIn = 0; }

    // Opens the chest, and calls back at the moment when rewards should come out. Calls back immediately if there is no
    // animation. The chest bursts open the first time, and moves only briefly when it is opened again.
    void Open(std::function<void()> onComplete) override;
    void SetVisibility(bool isVisible) override;

private:
    // If the chest was deactivated while it opened, for example by a popup that covered it, the opening animation
    // doesn't continue. Show the rewards as soon as the chest is active again.
    void OnEnable() override { PopItems(); }
    void OnUpdate() override;
    void OnLateUpdate() override;

    // Called by the animations at the moment when rewards come out.
    void PopItems();

    stage::Ref<stage::Button> _button;
    stage::Ref<stage::Image> _closed, _base, _lid, _opened, _closedLight, _openedLight;
    // The base, the lid and the open chest, almost invisible, so that their images are loaded before the chest opens.
    std::vector<stage::Ref<stage::Image>> _preloadedImages;
    stage::Ref<stage::Object> _count;
    stage::Ref<stage::Text> _countText;
    stage::Ref<stage::CanvasGroup> _canvasGroup;
    stage::Ref<stage::Animator> _animator;

    // Seconds before the closed chest moves for the first time, and between its moves.
    float _idleDelay = 3, _idleInterval = 4;
    std::vector<std::string> _animatorIdleTriggers;
    // The chest's scale: `y` in the middle of the screen, `x` if the chest is `_distanceForMinScale` world units away
    // from there, or further. If `_distanceForMinScale` is 0, the scale never changes.
    stage::Vector2 _scaleMinMax{0.8f, 1};
    float _distanceForMinScale = 0;
    float _chestFadeTime = 0.2f;

    float _nextMoveIn = 0;
    int _openCount = 0;
    std::function<void()> _onItemsPopped;

    STAGE_DESCRIBE(ChestView, (BaseView<>), _button, _closed, _base, _lid, _opened, _closedLight, _openedLight,
        _preloadedImages, _count, _countText, _canvasGroup, _animator, _idleDelay, _idleInterval, _animatorIdleTriggers,
        _scaleMinMax, _distanceForMinScale, _chestFadeTime, PopItems)
};

}  // namespace Engine
