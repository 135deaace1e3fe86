// The base of everything that plays on the board for a moment: a bonus that lands, coins that fly off, "+50" that
// rises. One controller has one template; each play drives a copy of its own, and several may play at once.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class BoardController;
class FreeDaubController;
class ICardController;
class SquareController;

class RoomGameAnimationBase : public ViewControllerBase {
public:
    // Also true where all cards are on the screen.
    bool IsCardVisible(int cardPosition) const;

protected:
    void OnInitialize(ResultCallback operationComplete) override;
    void OnViewLoaded() override {}
    void OnChildrenDisposed() override;

    std::shared_ptr<BoardController> GetBoardController() const;
    std::shared_ptr<FreeDaubController> GetFreeDaubController() const;
    std::shared_ptr<ICardController> GetCard(int cardPosition) const;
    std::shared_ptr<SquareController> GetSquare(int cardPosition, int squarePosition) const;

    // Steps of a play; none follows once the controller has ended. Seconds.
    void StartTimer(float delay, std::function<void()> onComplete);

    // The layer of the board on which it plays.
    virtual stage::Ref<stage::RectTransform> GetContainer() const;
    // Nothing when the template is missing: then there is nothing to see, and the play goes on.
    stage::Object* CopyTemplate() const;

private:
    std::vector<std::shared_ptr<Timer>> _timers;
};

template <class TView>
class RoomGameAnimationController : public BaseViewController<TView, NoModel, NoModel, RoomGameAnimationBase> {
protected:
    // Belongs to the caller, who destroys it at the end of the play.
    stage::Ref<TView> GetView() const {
        stage::Object* const copy = this->CopyTemplate();
        return copy ? copy->template Find<TView>() : nullptr;
    }
};

}  // namespace Engine
