// Lets squares blink whose number was called a while ago, so that nothing is missed. All of them blink together.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <utility>

#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace Engine {

class AnimationSync;
class BoardController;
class SquareAlertView;
class SquareController;

class SquareAlertController final : public BaseController<> {
public:
    // While the squares of a card change their places.
    void StopAlert(int cardPosition);
    void ResumeAlert(int cardPosition);

private:
    void OnInitialize(ResultCallback operationComplete) override;
    void Follow();
    // Everything blinks that should, and nothing else.
    void Update();
    bool IsAvailable() const;
    bool IsMissed(const SquareController& square) const;
    void SetBlinking(const SquareController& square, bool blinks);

    std::shared_ptr<BoardController> _board;
    std::shared_ptr<AnimationSync> _sync;
    // By card and position.
    std::map<std::pair<int, int>, stage::Ref<SquareAlertView>> _blinking;
    std::set<int> _stoppedCards;
};

}  // namespace Engine
