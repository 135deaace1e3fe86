// Checked handles to scene objects and components.
#pragma once

#include <stdexcept>
#include <type_traits>
#include <utility>

#include "stage/core/main_thread.h"

namespace stage {

class Entity;

namespace detail {

// Stores whether an entity is alive. Exists until the last handle to the entity is gone. Only the main thread may use
// it, so the count isn't atomic.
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
        if (_life) ExpectMainThread("Ref::~Ref");
        if (_life && --_life->handles == 0) delete _life;
    }

    Life* operator->() const { return _life; }
    explicit operator bool() const { return IsAlive("Ref::operator bool"); }
    // Whether the entity still exists. `caller` is the name of the calling function, for the error message if it isn't
    // called on the main thread.
    bool IsAlive(const char* caller) const {
        if (_life) ExpectMainThread(caller);
        return _life && _life->alive;
    }

private:
    void Hold() {
        if (_life) ExpectMainThread("Ref::Ref");
        if (_life) ++_life->handles;
    }

    Life* _life = nullptr;
};

[[noreturn]] void ThrowGone(const char* type);

}  // namespace detail

// The base of objects and components: everything in the scene that a Ref can point at.
class Entity {
public:
    Entity() : _life(new detail::Life) {}
    Entity(const Entity&) = delete;
    Entity& operator=(const Entity&) = delete;
    virtual ~Entity() { _life->alive = false; }

    const detail::LifePtr& Lifetime() const { return _life; }

protected:
    // Makes every handle to this entity test false.
    void EndLife() { _life->alive = false; }

private:
    detail::LifePtr _life;
};

// A handle to an object or component. Tests false once its target has been destroyed. Accessing the target then throws
// an exception, which is logged and doesn't end the game. T may also be an interface that a component implements.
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

    T* Get() const { return _life.IsAlive("Ref::Get") ? _target : nullptr; }
    explicit operator bool() const { return static_cast<bool>(_life); }
    T* operator->() const {
        if (!_life.IsAlive("Ref::operator->")) detail::ThrowGone(typeid(T).name());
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
