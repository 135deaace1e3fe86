// A drawer that opens and closes, and shows what is in it. Both memory games use it.
#pragma once

#include <cstddef>
#include <memory>
#include <utility>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view.h"
#include "game/minigames/item_views.h"
#include "stage/core/stage.h"
#include "stage/motion/routine.h"
#include "stage/screen/image.h"
#include "stage/system/random.h"

namespace Engine {

class MinigameMemoryCell final : public BaseView<> {
public:
    stage::Event<MinigameMemoryCell&> OnClick;

    void Init();
    int Skin() const { return _skin; }
    void SetSkin(int skin, const std::shared_ptr<const stage::Sprite>& picture);
    bool IsOpen() const { return _isOpen; }
    // While clicks are enabled, the drawer can be pressed whenever it is closed.
    void EnableClicks(bool areEnabled);

    void Select();
    void Unselect();
    // Shows what was won with this drawer.
    void Match(const MinigameItemData& reward);
    // Shows a reward that the player could still have won. Called when time is up.
    void TimeLeft(const MinigameItemData& reward);
    // Moves this drawer from the place of `other` to its own place.
    void MoveFrom(const MinigameMemoryCell& other, float duration);

private:
    struct InternalEvents {
        stage::WiredEvent<> OnInit, OnSelect, OnUnselect;
        stage::WiredEvent<MinigameItemData> OnMatch, OnTimeLeft;
        STAGE_DESCRIBE(InternalEvents, (), OnInit, OnSelect, OnUnselect, OnMatch, OnTimeLeft)
    };

    void OnUpdate() override;
    void UpdateButton() { _button->SetInteractable(_allowClicks && !_isOpen && _animationTimer <= 0); }

    stage::Ref<stage::Button> _button;
    stage::Ref<stage::Image> _picture;
    // The part that moves when drawers change places.
    stage::Ref<stage::RectTransform> _body;
    InternalEvents _events;
    // The seconds that the drawer takes to close.
    float _unselectAnimationTime = 0.3f;

    int _skin = 0;
    bool _isOpen = false, _allowClicks = false;
    float _animationTimer = 0;
    stage::Subscription _clicks;

    STAGE_DESCRIBE(MinigameMemoryCell, (BaseView<>), _button, _picture, _body, _events, _unselectAnimationTime)
};

// Shows for a moment what the player has just won.
class MemoryRoundReward final : public BaseView<> {
public:
    void Show(const MinigameItemData& reward);

private:
    stage::Routine Stay();

    stage::Ref<MinigameItemView> _item;
    // Seconds.
    float _showTime = 1.5f;
    stage::RoutineHandle _stay;

    STAGE_DESCRIBE(MemoryRoundReward, (BaseView<>), _item, _showTime)
};

template <class T>
void Shuffle(std::vector<T>& all) {
    auto& random = stage::Get<stage::Random>();
    for (std::size_t left = all.size(); left > 1; --left)
        std::swap(all[left - 1], all[static_cast<std::size_t>(random.Range(0, static_cast<std::int32_t>(left)))]);
}

}  // namespace Engine
