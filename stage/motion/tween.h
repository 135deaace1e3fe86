// Tweens change a value over time.
//
//     Tween::Scale(_button, 1.1f, 0.2f).SetEase(Ease::OutBack).OnComplete([this] { Glow(); });
//     Tween::Fade(_canvasGroup, 0, 0.3f).SetDelay(1);
//     Tween::Value(_shownCoins, _coins, 1.5f, [this](std::int64_t coins) { ShowCoins(coins); }).SetTarget(this);
//     Tween::Sequence().Append(Tween::MoveX(_car, 300, 1)).Wait(0.5f).Call([this] { Honk(); }).SetTarget(this);
#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

#include "stage/core/geometry.h"
#include "stage/core/ref.h"
#include "stage/motion/ease.h"

namespace stage {

class Component;
class Object;
class RectTransform;
class Transform;
class TweenSequence;

namespace detail {

class TweenNode;

template <class V>
concept Tweenable = std::same_as<V, float> || std::same_as<V, std::int32_t> || std::same_as<V, std::int64_t> ||
                    std::same_as<V, Vector2> || std::same_as<V, Vector3> || std::same_as<V, Color>;

template <class F>
struct SetterShape;
template <class V>
struct SetterShape<std::function<void(V)>> {
    using Argument = std::remove_cvref_t<V>;
};
// The type of a setter's argument.
template <class Set>
using ArgumentOf = typename SetterShape<decltype(std::function(std::declval<Set>()))>::Argument;

// Returns a pointer to the target of a tween. Callers may pass a handle, a pointer or the component itself.
template <class T>
T* PointerTo(const Ref<T>& handle) {
    return handle.Get();
}
template <class T>
T* PointerTo(T* target) {
    return target;
}
template <std::derived_from<Entity> T>
T* PointerTo(T& target) {
    return &target;
}

}  // namespace detail

enum class LoopType {
    Restart,
    Yoyo,         // back and forth
    Incremental,  // each loop begins where the previous one ended
};
BOOST_DESCRIBE_ENUM(LoopType, Restart, Yoyo, Incremental)

enum class Turn { Shortest, WholeTurns };

enum class TweenEnd {
    Stop,      // leaves the value as it is, and calls no callbacks
    Complete,  // moves to the end, and calls the callbacks immediately
};

// What a tween moves: an object, a component, or a handle to one.
class TweenTarget {
public:
    TweenTarget(Object* object);
    TweenTarget(Component* component);
    TweenTarget(Object& object) : TweenTarget(&object) {}
    TweenTarget(Component& component) : TweenTarget(&component) {}
    template <class T>
    TweenTarget(const Ref<T>& handle) : TweenTarget(handle.Get()) {}

    const Ref<Entity>& GivenEntity() const { return _entity; }
    stage::Transform* Transform() const { return _transform; }
    RectTransform* Rect() const;

private:
    Ref<Entity> _entity;
    stage::Transform* _transform = nullptr;
};

// A handle to a tween, cheap to copy. The tween runs even if no handle is kept, and on inactive objects too. It reads
// its start value after the delay. If its target is destroyed, it ends without callbacks. If the target is null from
// the beginning, nothing moves, but the callbacks are still called: other code may be waiting for them.
class Tween {
public:
    using Callback = std::function<void()>;
    static constexpr int Endless = -1;

    Tween() = default;

    // Moves to a position in the world.
    static Tween Move(const TweenTarget& target, Vector3 to, float duration);
    static Tween MoveX(const TweenTarget& target, float to, float duration);
    static Tween MoveY(const TweenTarget& target, float to, float duration);
    // Moves to a position in the space of the parent.
    static Tween MoveLocal(const TweenTarget& target, Vector3 to, float duration);
    // Moves to a position that is measured from the anchors.
    static Tween MoveAnchored(const TweenTarget& target, Vector2 to, float duration);
    static Tween MoveAnchoredX(const TweenTarget& target, float to, float duration);
    static Tween MoveAnchoredY(const TweenTarget& target, float to, float duration);
    // Moves to a position in the world in several hops of this height.
    static Tween Jump(const TweenTarget& target, Vector3 to, float height, int hops, float duration);

    static Tween Scale(const TweenTarget& target, Vector3 to, float duration);
    static Tween Scale(const TweenTarget& target, float to, float duration) {
        return Scale(target, {to, to, to}, duration);
    }
    // Rotates to an angle in degrees, in the space of the parent. Pass Turn::WholeTurns to turn by more than 180
    // degrees. With LoopType::Incremental, the object goes round and round.
    static Tween Rotate(const TweenTarget& target, Vector3 to, float duration, Turn turn = Turn::Shortest);
    static Tween Rotate(const TweenTarget& target, float to, float duration, Turn turn = Turn::Shortest) {
        return Rotate(target, {0, 0, to}, duration, turn);
    }

    static Tween SizeDelta(const TweenTarget& target, Vector2 to, float duration);
    static Tween AnchorMin(const TweenTarget& target, Vector2 to, float duration);
    static Tween AnchorMax(const TweenTarget& target, Vector2 to, float duration);

    // Changes the alpha of a canvas group or of a graphic.
    template <class T>
    static Tween Fade(T&& target, float to, float duration);
    // Changes the colour of a graphic.
    template <class T>
    static Tween Tint(T&& target, Color to, float duration);
    // Changes any property of a component: Tween::Property<&Slider::Value, &Slider::SetValue>(_slider, 1, 0.5f).
    template <auto Get, auto Set, class T, class V>
    static Tween Property(T&& target, const V& to, float duration);

    // Changes a value from `from` to `to`, and passes it to `set` in each frame. The value may be a float, int32,
    // int64, Vector2, Vector3 or Color.
    template <class Set, class V = detail::ArgumentOf<Set>>
    static Tween Value(std::type_identity_t<V> from, std::type_identity_t<V> to, float duration, Set set) {
        return Make<V>(
            {}, [from] { return from; }, std::move(set), to, duration);
    }
    // Changes a value like Tween::Value, but begins at the value that `get` returns when the tween starts.
    template <class Get, class Set, class V = detail::ArgumentOf<Set>>
    static Tween To(Get get, Set set, std::type_identity_t<V> to, float duration) {
        return Make<V>({}, std::move(get), std::move(set), to, duration);
    }

    // Makes a value swing around its current value, first by about `by`, then less and less. `vibrations` is the number
    // of swings per second. With an elasticity of 0, the value never swings to the opposite side.
    static Tween Punch(std::function<Vector3()> get, std::function<void(Vector3)> set, Vector3 by, float duration,
        int vibrations = 10, float elasticity = 1);
    static Tween PunchScale(
        const TweenTarget& target, Vector3 by, float duration, int vibrations = 10, float elasticity = 1);

    // Combines several tweens, one after the other or at the same time.
    static TweenSequence Sequence();

    const Tween& SetDelay(float seconds) const;
    const Tween& SetEase(Ease ease) const;
    const Tween& SetEase(const Curve& curve) const;
    // Sets how many times the tween runs. `count` may be Endless.
    const Tween& SetLoops(int count, LoopType type = LoopType::Restart) const;
    const Tween& SetTimeScale(float scale) const;
    // Reverses the tween: the target jumps to the given value immediately, then moves back to the value that it had
    // before.
    const Tween& From() const;
    // Ends the tween when this object or component is destroyed. Call this for sequences and for tweens of plain
    // values, which have no target of their own.
    const Tween& SetTarget(const Ref<Entity>& target) const;
    const Tween& Pause() const;
    const Tween& Play() const;

    // Called when the tween starts to move, after the delay.
    const Tween& OnStart(Callback callback) const;
    // Called each time the tween has changed its value.
    const Tween& OnUpdate(Callback callback) const;
    // Called after every loop, including the last one.
    const Tween& OnLoop(Callback callback) const;
    // Sets the callback for the end of the tween, and replaces an earlier one. It isn't called if the tween is stopped
    // before its end. Does nothing if the tween has already ended.
    const Tween& OnComplete(Callback callback) const;
    const Callback& OnComplete() const;

    bool IsActive() const;
    bool IsEndless() const;
    explicit operator bool() const { return IsActive(); }
    // The object or component that the tween belongs to. Null if there is none.
    Ref<Entity> Target() const;

    // Ends the tween. May be called at any time, even from the tween's own callbacks. An endless tween can't be
    // completed, only stopped.
    void Kill(TweenEnd end = TweenEnd::Stop) const;
    void Complete() const { Kill(TweenEnd::Complete); }
    // Ends all tweens of a component, or of an object and its components, except those inside a sequence.
    static void KillAll(const Ref<Entity>& target, TweenEnd end = TweenEnd::Stop);

    bool operator==(const Tween&) const = default;

protected:
    explicit Tween(std::shared_ptr<detail::TweenNode> node) : _node(std::move(node)) {}
    static const std::shared_ptr<detail::TweenNode>& Node(const Tween& tween) { return tween._node; }

    std::shared_ptr<detail::TweenNode> _node;

private:
    template <detail::Tweenable V>
    static Tween Make(Ref<Entity> target, std::function<V()> get, std::function<void(V)> set, V to, float duration);
    template <class T, class Get, class Set, class V>
    static Tween MakeFor(T* target, Get get, Set set, const V& to, float duration);
};

// Tweens that run one after the other or at the same time. Add all tweens before you set options of the sequence. Set
// eases on the individual tweens: an ease of the sequence has no effect.
class TweenSequence final : public Tween {
public:
    // Adds a tween that starts when all tweens so far have ended.
    const TweenSequence& Append(const Tween& tween) const;
    // Adds a tween that starts together with the one that was added last.
    const TweenSequence& Join(const Tween& tween) const;
    const TweenSequence& Insert(float seconds, const Tween& tween) const;
    const TweenSequence& Wait(float seconds) const;
    const TweenSequence& Call(Callback callback) const;

private:
    friend class Tween;
    using Tween::Tween;
};

template <class T, class Get, class Set, class V>
Tween Tween::MakeFor(T* target, Get get, Set set, const V& to, float duration) {
    using Value = std::remove_cvref_t<decltype(get(*target))>;
    if (!target) return Make<Value>({}, {}, {}, static_cast<Value>(to), duration);
    return Make<Value>(
        dynamic_cast<Entity*>(target), [target, get] { return get(*target); },
        [target, set](Value value) { set(*target, value); }, static_cast<Value>(to), duration);
}

template <class T>
Tween Tween::Fade(T&& target, float to, float duration) {
    const auto alpha = [](auto& faded) {
        if constexpr (requires { faded.Alpha(); }) return faded.Alpha();
        else return faded.GetColor().a;
    };
    return MakeFor(
        detail::PointerTo(target), alpha, [](auto& faded, float a) { faded.SetAlpha(a); }, to, duration);
}

template <class T>
Tween Tween::Tint(T&& target, Color to, float duration) {
    return MakeFor(
        detail::PointerTo(target), [](auto& tinted) { return tinted.GetColor(); },
        [](auto& tinted, Color color) { tinted.SetColor(color); }, to, duration);
}

template <auto Get, auto Set, class T, class V>
Tween Tween::Property(T&& target, const V& to, float duration) {
    return MakeFor(
        detail::PointerTo(target), [](auto& owner) { return std::invoke(Get, owner); },
        [](auto& owner, const auto& value) { std::invoke(Set, owner, value); }, to, duration);
}

}  // namespace stage
