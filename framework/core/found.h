// What a look-up gives. It tests false when there is nothing, and throws when it is used all the same: nobody guards it
// who cannot do without.
//
//     GetFeature<InboxFeature>()->Fetch();
//     if (const auto analytics = GetAnalyticsService()) analytics->Emit(…);
#pragma once

#include <memory>
#include <typeinfo>

namespace Foundation {

[[noreturn]] void ThrowNotFound(const std::type_info& type);
[[noreturn]] void ThrowNoData(const std::type_info& type);

// A service or a feature.
template <class T>
class Found final : public std::shared_ptr<T> {
public:
    using std::shared_ptr<T>::shared_ptr;
    Found(std::shared_ptr<T> found) : std::shared_ptr<T>(std::move(found)) {}

    T& operator*() const {
        if (!this->get()) ThrowNotFound(typeid(T));
        return *this->get();
    }
    T* operator->() const { return &**this; }
};

// What a controller or a view is about. Whoever keeps it longer than the call asks for SharedData.
template <class T>
class FoundData final {
public:
    explicit FoundData(const void* data) : _data(static_cast<T*>(const_cast<void*>(data))) {}

    operator T*() const { return _data; }
    T& operator*() const {
        if (!_data) ThrowNoData(typeid(T));
        return *_data;
    }
    T* operator->() const { return &**this; }

private:
    T* const _data;
};

}  // namespace Foundation
