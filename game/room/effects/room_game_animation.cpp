#include "game/room/effects/room_game_animation.h"

#include "framework/states/fsm_state.h"
#include "game/room/board/board_controller.h"
#include "game/room/board/board_view.h"
#include "game/room/play/daub_controllers.h"

namespace Engine {

void RoomGameAnimationBase::OnInitialize(ResultCallback operationComplete) {
    Instantiate = false;
    ViewControllerBase::OnInitialize(std::move(operationComplete));
}

void RoomGameAnimationBase::OnChildrenDisposed() {
    for (const auto& timer : std::exchange(_timers, {})) timer->StopTimer();
}

std::shared_ptr<BoardController> RoomGameAnimationBase::GetBoardController() const {
    return ParentState()->Container().GetChildInHierarchy<BoardController>();
}

std::shared_ptr<FreeDaubController> RoomGameAnimationBase::GetFreeDaubController() const {
    return ParentState()->Container().GetChildInHierarchy<FreeDaubController>();
}

std::shared_ptr<ICardController> RoomGameAnimationBase::GetCard(int cardPosition) const {
    return GetBoardController()->GetCard(cardPosition);
}

std::shared_ptr<SquareController> RoomGameAnimationBase::GetSquare(int cardPosition, int squarePosition) const {
    return GetBoardController()->GetSquare(cardPosition, squarePosition);
}

bool RoomGameAnimationBase::IsCardVisible(int cardPosition) const {
    if (GetFeature<BoardFeature>()->MongolModeAvailable()) return true;
    const auto card = GetCard(cardPosition);
    return !card || card->GetCardBaseView()->IsVisible;
}

void RoomGameAnimationBase::StartTimer(float delay, std::function<void()> onComplete) {
    std::erase_if(_timers, [](const auto& timer) { return !timer->IsActive(); });
    if (const auto timer = GetService<ITimerService>()->StartTimer(
            delay,
            [this, self = shared_from_this(), onComplete = std::move(onComplete)] {
                if (!IsDisposed() && onComplete) onComplete();
            },
            false, {}, TimeMode::RealTime))
        _timers.push_back(timer);
}

stage::Ref<stage::RectTransform> RoomGameAnimationBase::GetContainer() const {
    return GetBoardController()->View()->BonusesContainer();
}

stage::Object* RoomGameAnimationBase::CopyTemplate() const {
    const auto container = GetContainer();
    if (!GetView() || !container) return nullptr;
    stage::Object& copy = GetView()->GetObject().Clone(&container->GetObject());
    copy.GetTransform().SetLocalScale({1, 1, 1});
    return &copy;
}

}  // namespace Engine
