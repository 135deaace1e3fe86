// A base class for scene components that need services or features.
#pragma once

#include <concepts>
#include <memory>
#include <typeindex>
#include <vector>

#include "framework/core/service_access.h"
#include "stage/scene/component.h"
#include "stage/scene/object.h"

namespace Foundation {

class BaseEngineBehaviour : public stage::Component, public ServiceAccess<BaseEngineBehaviour> {
public:
    bool IsDestroyed() const { return _isDestroyed; }

    // Returns the current client's registry of services. Null if no client is running.
    static std::shared_ptr<ServiceResolver> GetServiceResolver();

    // Returns another component of this object, or null. Keeps the result of the first call, even if it is null: a
    // component that is added later is never found.
    template <std::derived_from<stage::Component> T>
    T* GetCachedComponent() {
        if (_isDestroyed) return nullptr;
        for (const auto& [type, component] : _cachedComponents)
            if (type == typeid(T)) return static_cast<T*>(component.Get());
        T* found = Find<T>();
        _cachedComponents.emplace_back(typeid(T), found);
        return found;
    }

protected:
    virtual void OnBaseMonoDestroy() {}

private:
    void OnDestroy() final;

    std::vector<std::pair<std::type_index, stage::Ref<stage::Component>>> _cachedComponents;
    bool _isDestroyed = false;

    STAGE_DESCRIBE(BaseEngineBehaviour, (stage::Component))
};

}  // namespace Foundation

namespace stage {
STAGE_COMPILED_ONCE(Foundation::BaseEngineBehaviour);
}
