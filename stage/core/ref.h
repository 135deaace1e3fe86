// Checked handles to scene objects and components.
#pragma once

#include <stdexcept>
#include <type_traits>
#include <utility>

namespace stage {

class Entity;

namespace detail {

// Outlives its entity for as long as handles ask for it. Main thread only, so it counts without atomics.
struct Life {
    int handles = 0;
    bool alive = true;
};

class LifePtr {
public:
    LifePtr() = default;
    explicit LifePtr(Life* life) : _life(life) { Hold(); }
    LifePtr(const LifePtr& other) : _life(other._life) { Hold(); }
    LifePtr(LifePtr&& other) noexcept : _life(std::exchange(other._life, nullptr)) {}
    LifePtr& operator=(LifePtr other) noexcept {
        std::swap(_life, other._life);
        return *this;
    }
    ~LifePtr() {
        if (_life && --_life->handles == 0) delete _life;
    }

    Life* operator->() const { return _life; }
    explicit operator bool() const { return _life && _life->alive; }

private:
    void Hold() {
        if (_life) ++_life->handles;
    }

    Life* _life = nullptr;
};

[[noreturn]] void ThrowGone(const char* type);

}  // namespace detail

// What lives in the scene and can be pointed at: objects and components.
class Entity {
public:
    Entity() : _life(new detail::Life) {}
    Entity(const Entity&) = delete;
    Entity& operator=(const Entity&) = delete;
    virtual ~Entity() { _life->alive = false; }

    const detail::LifePtr& Lifetime() const { return _life; }

protected:
    // From here on every handle reads "gone".
    void EndLife() { _life->alive = false; }

private:
    detail::LifePtr _life;
};

// Tests false once its target is destroyed. Using a dead handle throws, which the frame loop logs and survives.
// T may also be an interface that a component implements.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Ref(U* target) {
        if (!target) return;
        if constexpr (std::is_base_of_v<Entity, U>) _life = target->Lifetime();
        else _life = dynamic_cast<const Entity&>(*target).Lifetime();
        _target = target;
    }
    template <class U>
        requires std::is_convertible_v<U*, T*>
    Ref(const Ref<U>& other) : _target(other.Get()), _life(_target ? other.Lifetime() : detail::LifePtr()) {}

    T* Get() const { return _life ? _target : nullptr; }
    explicit operator bool() const { return static_cast<bool>(_life); }
    T* operator->() const {
        if (!_life) detail::ThrowGone(typeid(T).name());
        return _target;
    }
    T& operator*() const { return *operator->(); }

    template <class U>
    Ref<U> As() const {
        return Ref<U>(dynamic_cast<U*>(Get()));
    }

    const detail::LifePtr& Lifetime() const { return _life; }

    friend bool operator==(const Ref& a, const Ref& b) { return a.Get() == b.Get(); }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }

private:
    T* _target = nullptr;
    detail::LifePtr _life;
};

}  // namespace stage
