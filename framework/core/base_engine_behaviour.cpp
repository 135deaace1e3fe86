/*
 * Finds services through the current client and ends a component's life in a fixed order.
 */
#include "framework/core/base_engine_behaviour.h"

#include "framework/core/client.h"

namespace Foundation {

std::shared_ptr<ServiceResolver> BaseEngineBehaviour::GetServiceResolver() {
    const Client* client = Client::BaseInstance();
    return client ? client->GetServiceResolver() : nullptr;
}

void BaseEngineBehaviour::OnDestroy() {
    // Runs first, while GetCachedComponent still works; afterwards it returns null.
    OnBaseMonoDestroy();
    _cachedComponents.clear();
    _isDestroyed = true;
}

}  // namespace Foundation

namespace stage {
STAGE_COMPILE(Foundation::BaseEngineBehaviour);
}
