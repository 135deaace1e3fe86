// The marker of a burst point on its square. The server counts; here it fills, bursts, and perhaps comes back empty.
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
    // Charges it to what the server reports, for a daub on that place. Calls back when it has done its part, and tells
    // whether it still plays what came later.
    void Trigger(const std::function<stage::Vector3()>& from, const pellavo::SharedBonus_BurstPoint& report,
        const std::function<void(bool isPlaying)>& onComplete);

    // How a square of the card looks because of this marker. Nothing when it stays as it is.
    const SquareTriggeringBpConfig* TryGetTriggeringSquareConfig(
        const CardData& card, int burstPointPosition, int squarePosition) const;

private:
    void OnViewLoaded() override;
    // Of the animation, from 0 to AnimationCounts.
    int StepOf(float value) const;

    // At the last step that was shown.
    float _value = 0;
    int _playing = 0;
};

}  // namespace Engine
