#pragma once

#include "game/room/empty_controller.h"

namespace Engine {

// What happens on the cards before the first ball.
class InitialAnimationController final : public EmptyController {
public:
    // For whoever came after it.
    stage::Event<> OnInitialDelayFinished;
};

}  // namespace Engine
