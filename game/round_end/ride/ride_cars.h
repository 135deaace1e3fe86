// Other players during the ride: those whom the player overtakes, and the winners on the podium.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class OvertakenCarView;
class PolePositionView;

class OvertakenCarController final : public BaseViewController<OvertakenCarView> {
public:
    // Moves the other cars across the screen, as if the player's car overtook them.
    void PlayAnimation();

private:
    void OnViewLoaded() override;
};

// A place on the podium, with the player who holds it. Hidden if the place is free, or if the ride is for an earlier
// round.
class PolePositionController final : public BaseViewController<PolePositionView> {
    void OnViewLoaded() override;
};

}  // namespace Engine
