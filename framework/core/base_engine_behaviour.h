// The base of the client's own scene components: reaches the services without being handed a registry.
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

    // Nothing when no client lives.
    static std::shared_ptr<ServiceResolver> GetServiceResolver();

    // Another component of this object, looked up once; also when there is none.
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
