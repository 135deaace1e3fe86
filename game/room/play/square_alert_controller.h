// Makes squares blink if the player has missed them: their number was called before the newest ball, and they aren't
// daubed yet. All of them blink at the same time.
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
    // Call these when a shuffle begins to move the card's squares, and when it has ended.
    void StopAlert(int cardPosition);
    void ResumeAlert(int cardPosition);

private:
    void OnInitialize(ResultCallback operationComplete) override;
    void SubscribeToChanges();
    // Starts and stops alerts, so that only missed squares blink.
    void Update();
    bool IsAvailable() const;
    bool IsMissed(const SquareController& square) const;
    void SetBlinking(const SquareController& square, bool blinks);

    std::shared_ptr<BoardController> _board;
    std::shared_ptr<AnimationSync> _sync;
    // The blinking alerts, by card and position.
    std::map<std::pair<int, int>, stage::Ref<SquareAlertView>> _blinking;
    std::set<int> _stoppedCards;
};

}  // namespace Engine
