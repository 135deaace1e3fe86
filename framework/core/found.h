// The results of searches for services, features and data. A result tests false if nothing was found. Using it then
// throws an exception, so test it only where the code can go on without the object.
//
//     GetFeature<InboxFeature>()->Fetch();
//     if (const auto analytics = GetAnalyticsService()) analytics->Emit(…);
#pragma once

#include <memory>
#include <typeinfo>

namespace Foundation {

[[noreturn]] void ThrowNotFound(const std::type_info& type);
[[noreturn]] void ThrowNoData(const std::type_info& type);

// A service or a feature, if there is one.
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

// The data of a controller or a view. Use it only during the current call. To keep the data for longer, use the
// controller's SharedData.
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
