// A chest on the screen: it waits, moves a little, and bursts open.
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

    // Closed. Without a look it keeps its own.
    void Init(const ChestAssetData* look);
    // The same, and nobody sees it until it appears, with all its pictures.
    void GetReady(const ChestAssetData* look);
    void Appear();
    // At once: another one has taken its place.
    void Vanish();
    // Hidden for 0.
    void SetCount(std::int64_t count);

    void StartIdleAnimation() { _nextMoveIn = _idleDelay; }
    void StopIdleAnimation() { _nextMoveIn = 0; }

    // Calls back when the first time its lid bursts open, and later when more comes out. At once when nobody has
    // animated that.
    void Open(std::function<void()> onComplete) override;
    void SetVisibility(bool isVisible) override;

private:
    // Something lay over it while it opened, and its animation does not go on: what is in it comes now.
    void OnEnable() override { PopItems(); }
    void OnUpdate() override;
    void OnLateUpdate() override;

    // Called by the animations, at the moment when things come out.
    void PopItems();

    stage::Ref<stage::Button> _button;
    stage::Ref<stage::Image> _closed, _base, _lid, _opened, _closedLight, _openedLight;
    // Base, lid and the open chest, as good as invisible: so they are there as soon as it moves.
    std::vector<stage::Ref<stage::Image>> _soonNeeded;
    stage::Ref<stage::Object> _count;
    stage::Ref<stage::Text> _countText;
    stage::Ref<stage::CanvasGroup> _canvasGroup;
    stage::Ref<stage::Animator> _animator;

    // Seconds before it moves for the first time, and between its moves.
    float _idleDelay = 3, _idleInterval = 4;
    std::vector<std::string> _animatorIdleTriggers;
    // The further from the middle, the smaller, down to the first at this distance in the world. 0: always the same.
    stage::Vector2 _scaleMinMax{0.8f, 1};
    float _distanceForMinScale = 0;
    float _chestFadeTime = 0.2f;

    float _nextMoveIn = 0;
    int _openCount = 0;
    std::function<void()> _onItemsPopped;

    STAGE_DESCRIBE(ChestView, (BaseView<>), _button, _closed, _base, _lid, _opened, _closedLight, _openedLight,
        _soonNeeded, _count, _countText, _canvasGroup, _animator, _idleDelay, _idleInterval, _animatorIdleTriggers,
        _scaleMinMax, _distanceForMinScale, _chestFadeTime, PopItems)
};

}  // namespace Engine
