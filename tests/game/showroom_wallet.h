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

}  // namespace Showroom
