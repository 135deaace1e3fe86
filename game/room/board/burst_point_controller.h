// The marker of a burst point. Daubs near a burst point charge it until it bursts and releases its bonuses. The marker
// shows the charge that the server reports.
#pragma once

#include <functional>

#include "framework/ui/view_controller.h"
#include "game/room/board/burst_point_view.h"

namespace pellavo {
class SharedBonus_BurstPoint;
}

namespace Engine {

class CardData;

class BurstPointController final
    : public BaseViewController<BurstPointView, const pellavo::PurchaseCardsResponse_Card_BurstPoint> {
public:
    // Shows the charge that the server reports after a daub. `from` is the place of the daubed square. Calls back when
    // this step has been played, or immediately if the marker looks the same as before. `isPlaying` is true if other
    // steps are still playing.
    void Trigger(const std::function<stage::Vector3()>& from, const pellavo::SharedBonus_BurstPoint& report,
        const std::function<void(bool isPlaying)>& onComplete);

    // Returns the look of a square that can charge this burst point. Null if the square keeps its usual look.
    const SquareTriggeringBpConfig* TryGetTriggeringSquareConfig(
        const CardData& card, int burstPointPosition, int squarePosition) const;

private:
    void OnViewLoaded() override;
    // The animation's step for this charge, from 0 to AnimationCounts.
    int StepOf(float value) const;

    // The charge at the last step that was shown.
    float _value = 0;
    int _playing = 0;
};

}  // namespace Engine
