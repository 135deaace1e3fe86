#pragma once

#include <memory>

namespace Engine {
class PendingReward;
}
namespace Foundation {
class ServiceResolver;
}

namespace Showroom {

// In a popup with a button to claim it.
void ShowReward(Foundation::ServiceResolver& services, std::shared_ptr<Engine::PendingReward> reward);

// Three prizes, each with a button of its own.
void ShowPrizes(Foundation::ServiceResolver& services);

}  // namespace Showroom
