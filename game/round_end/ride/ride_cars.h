// Other players on the street: those whom the player has left behind, and the winners on their podium.
#pragma once

#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class OvertakenCarView;
class PolePositionView;

class OvertakenCarController final : public BaseViewController<OvertakenCarView> {
public:
    // The other cars fall behind.
    void PlayAnimation();

private:
    void OnViewLoaded() override;
};

// A place on the podium, with whoever holds it. Hidden while nobody does.
class PolePositionController final : public BaseViewController<PolePositionView> {
    void OnViewLoaded() override;
};

}  // namespace Engine
