// Makes squares blink that the player has missed: their number was called before the last ball, and they aren't daubed
// yet. All of them blink in time with each other.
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
    // Starts and stops alerts until exactly the missed squares blink.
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
