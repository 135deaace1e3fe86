// The base of the client's own scene components: reaches the services without being handed a registry.
#pragma once

#include <concepts>
#include <memory>
#include <typeindex>
#include <vector>

#include "framework/core/service_resolver.h"
#include "stage/scene/component.h"
#include "stage/scene/object.h"

namespace Foundation {

class ITimerService;
class MonoService;
class SoundService;

class BaseEngineBehaviour : public stage::Component {
public:
    bool IsDestroyed() const { return _isDestroyed; }

    // Nothing when no client lives.
    static std::shared_ptr<ServiceResolver> GetServiceResolver();
    template <class T>
    static std::shared_ptr<T> GetService() {
        const auto resolver = GetServiceResolver();
        return resolver ? resolver->Resolve<T>() : nullptr;
    }
    // Templates, so that only their callers include what they return.
    template <class T = MonoService>
    static std::shared_ptr<T> GetMonoService() { return GetService<T>(); }
    template <class T = ITimerService>
    static std::shared_ptr<T> GetTimerService() { return GetService<T>(); }
    template <class T = SoundService>
    static std::shared_ptr<T> GetSoundService() { return GetService<T>(); }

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

    BOOST_DESCRIBE_CLASS(BaseEngineBehaviour, (stage::Component), (), (), ())
};

}  // namespace Foundation
