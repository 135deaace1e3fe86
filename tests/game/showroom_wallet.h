#pragma once

#include <memory>

namespace Engine {
class PendingReward;
}
namespace Foundation {
class ServiceResolver;
}

namespace Showroom {

// Shows the reward in a popup with a button to claim it.
void ShowReward(Foundation::ServiceResolver& services, std::shared_ptr<Engine::PendingReward> reward);

// Shows a popup with three prizes, each with its own button.
void ShowPrizes(Foundation::ServiceResolver& services);

}  // namespace Showroom
