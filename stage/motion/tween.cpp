/*
 * Turns requests such as "move this transform there" into nodes that change a value over time, and
 * gives out light handles to them. A factory wraps a getter and a setter in a node, Start
 * registers the node with Tweens, and the setters of the handle then write options straight into
 * that shared node. A node reads its start value in Begin, and Show turns a position in time into
 * eased progress, blends the two ends and passes the result to the setter. A sequence is itself a
 * node: it drives its parts by telling them how far to run. A null target gives a node without
 * getter and setter, which still takes its time and calls its callbacks.
 */
#include "stage/motion/tween.h"

#include <limits>
#include <numbers>

#include "stage/core/clock.h"
#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/motion/tween_node.h"
#include "stage/motion/tweens.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"

namespace stage {

namespace {

using detail::TweenNode;

template <class V>
V Blend(const V& from, const V& to, float way) {
    // Return the ends themselves: the formulas below can round, and a finished tween must land
    // exactly on `to`.
    if (way == 0) return from;
    if (way == 1) return to;
    if constexpr (std::integral<V>) {
        // Use a wider type: the difference between two integers may not fit into their own type.
        const long double value = from + (static_cast<long double>(to) - from) * way;
        using Limits = std::numeric_limits<V>;
        // `way` may leave the range from 0 to 1, and casting a value that doesn't fit is
        // undefined. An int32 going from 0 to 2000000000 with `way` 2 gives 4000000000, which
        // becomes 2147483647 here.
        if (value >= static_cast<long double>(Limits::max())) return Limits::max();
        if (value <= static_cast<long double>(Limits::min())) return Limits::min();
        // Rounds to the nearest integer, and halves away from zero: from 0 to 3, `way` 0.5 gives
        // 1.5, which becomes 2. A plain cast would show 3 only at the very end.
        return static_cast<V>(std::llround(value));
    } else if constexpr (std::same_as<V, Color>) {
        return {Lerp(from.r, to.r, way), Lerp(from.g, to.g, way), Lerp(from.b, to.b, way), Lerp(from.a, to.a, way)};
    } else {
        return from + (to - from) * way;
    }
}

// A tween of one value. Subclasses change the path by overriding At, or the ends by overriding
// Begin and SwapEnds. Both functions may be empty: then the node keeps time but reads and writes
// nothing.
template <class V>
class ValueNode : public TweenNode {
public:
    ValueNode(std::function<V()> get, std::function<void(V)> set, V to, float duration)
        : TweenNode(duration), _to(to), _get(std::move(get)), _set(std::move(set)) {}

protected:
    // With LoopType::Incremental, `way` is more than 1 in later loops.
    virtual V At(float way) const { return Blend(_from, _to, way); }

    // Reads the start value here and not in the constructor, so that the tween continues from
    // whatever the value is by then.
    void Begin() override {
        if (_get) _from = _get();
    }
    void SwapEnds() override { std::swap(_from, _to); }
    // Incremental loops add the loop number to the progress. From 10 to 14, in loop 2 with eased
    // progress 0.25, `way` is 2.25 and the value is 10 + 4 * 2.25 = 19.
    void Show(double position, int loop) override {
        const float added = TheLoopType == LoopType::Incremental ? static_cast<float>(loop) : 0;
        if (_set) _set(At(EasedProgress(position, loop) + added));
    }
    // Also drops what the two functions have captured, even if somebody still keeps a handle. A
    // later Show then does nothing.
    void Release() override {
        TweenNode::Release();
        _get = nullptr;
        _set = nullptr;
    }

    V _from{};
    V _to;

private:
    std::function<V()> _get;
    std::function<void(V)> _set;
};

// A rotation that takes the shortest way: it starts from the equivalent angle that is nearest to the end.
class TurnNode final : public ValueNode<Vector3> {
    using ValueNode::ValueNode;

    // Approach needs the start value that the base class has just read, so the order matters.
    void Begin() override {
        ValueNode::Begin();
        Approach();
    }
    // The ends have changed roles, so the new start must again lie within half a turn of the new
    // end.
    void SwapEnds() override {
        ValueNode::SwapEnds();
        Approach();
    }
    // Changes `_from` and leaves `_to` alone, so the tween ends on exactly the angle that was
    // asked for. From 350 to 10, the remainder of -340 is 20, so the start becomes -10 and the
    // object turns by 20 degrees instead of 340.
    void Approach() {
        const auto shortest = [](float from, float to) { return to - std::remainder(to - from, 360.0f); };
        _from = {shortest(_from.x, _to.x), shortest(_from.y, _to.y), shortest(_from.z, _to.z)};
    }
};

class JumpNode final : public ValueNode<Vector3> {
public:
    // At least one hop: with 0 hops, At would get no arc at all.
    JumpNode(std::function<Vector3()> get, std::function<void(Vector3)> set, Vector3 to, float height, int hops,
        float duration)
        : ValueNode(std::move(get), std::move(set), to, duration), _height(height), _hops(std::max(hops, 1)) {}

private:
    // The fraction of `hop` is the place within the current hop. The parabola 4 * part * (1 -
    // part) is 0 at both ends and 1 in the middle. With 3 hops and `way` 0.5, `hop` is 1.5 and
    // `part` is 0.5, so the full height is added. At `way` 1 `part` is 0, and the jump lands on
    // `_to`.
    Vector3 At(float way) const override {
        const float hop = way * static_cast<float>(_hops);
        const float part = hop - std::floor(hop);
        return Blend(_from, _to, way) + Vector3{0, _height * 4 * part * (1 - part)};
    }

    float _height;
    int _hops;
};

// A swing that fades out and returns to the start value. Here `_to` holds the offset of the swing,
// not an end value.
class PunchNode final : public ValueNode<Vector3> {
public:
    // `vibrations` counts per second, so the total depends on the duration: 10 per second for 0.25
    // seconds is 2.5, rounded to 3. There are at least two swings, one to each side.
    PunchNode(std::function<Vector3()> get, std::function<void(Vector3)> set, Vector3 by, float duration,
        int vibrations, float elasticity)
        : ValueNode(std::move(get), std::move(set), by, duration),
          _swings(std::max(2.0f, std::round(static_cast<float>(vibrations) * duration))),
          _elasticity(elasticity) {
        TheEase = Ease::Linear;
    }

private:
    // One swing is half a sine wave, and (1 - way) makes it fade. With 4 swings, `way` 0.125 gives
    // 0.875 of the offset. `way` 0.375 gives -0.625, and an elasticity of 0.5 halves that to
    // -0.3125. From 1 on the start value is returned, because (1 - way) would turn negative and
    // the swing would grow again.
    Vector3 At(float way) const override {
        if (way >= 1) return _from;
        const float swing = std::sin(way * _swings * std::numbers::pi_v<float>) * (1 - way);
        return _from + _to * (swing < 0 ? swing * _elasticity : swing);
    }

    float _swings;
    float _elasticity;
};

// A sequence of tweens, sorted by the time at which they begin.
class SequenceNode final : public TweenNode {
public:
    SequenceNode() : TweenNode(0) { TheEase = Ease::Linear; }

    // Adds a part that begins `at` seconds into the sequence. An endless part has no end from
    // which a duration could be computed, so it's cut to one loop before its length is read.
    void Add(double at, std::shared_ptr<TweenNode> part) {
        if (part->IsEndless()) {
            LogWarning("[Stage][Tween] a sequence can't contain an endless tween; this one runs only once");
            part->Loops = 1;
        }
        part->IsNested = true;
        _lastBegin = at;
        const double end = at + part->Length();
        // A short part that is joined to a long one must not shorten the sequence: after a part
        // from 0 to 2, one from 0 to 0.5 leaves the duration at 2.
        Duration = std::max(Duration, end);
        // upper_bound puts a part behind those that begin at the same time, so they run in the
        // order in which they were added. Run relies on this sorting to stop early.
        const auto place =
            std::upper_bound(_parts.begin(), _parts.end(), at, [](double t, const Part& p) { return t < p.begin; });
        _parts.insert(place, {at, end, std::move(part)});
    }
    double LastBegin() const { return _lastBegin; }

    void Release() override {
        TweenNode::Release();
        for (const Part& part : _parts) part.node->Release();
    }

private:
    struct Part {
        double begin, end;
        std::shared_ptr<TweenNode> node;
    };

    // Loops count from 0, so with Yoyo the loops 1, 3 and so on go back.
    bool GoesBack(int loop) const { return TheLoopType == LoopType::Yoyo && loop % 2 == 1; }

    // Moves to a moment in this loop. Calls the callbacks of parts only on the way forward.
    void Run(double position, int loop) override {
        if (GoesBack(loop)) return Show(position, loop);
        // A new loop, or the first run after OnRewind: put the parts back, the last one first. The
        // position goes below 0 so that moments at 0 still count as ahead.
        if (loop != _loop) {
            _loop = loop;
            for (auto part = _parts.rbegin(); part != _parts.rend(); ++part) part->node->Rewind();
            _position = -1;
        }
        // Several parts may begin and end within a long frame. Go from one such moment to the next, so that callbacks
        // keep their order.
        while (_position < position) {
            // Finds the nearest begin or end after the current position. With parts from 0 to 1
            // and from 1 to 1.5, a frame from 0.9 to 1.9 takes the steps 1, 1.5 and 1.9.
            double next = position;
            for (const Part& part : _parts)
                for (const double moment : {part.begin, part.end})
                    if (moment > _position && moment < next) next = moment;
            _position = next;
            // Parts that have ended are also told to run, to a time past their end. The tolerance
            // keeps a rounding error from delaying a part by a frame. An index stays usable if a
            // callback adds a part and the vector moves its memory.
            for (std::size_t i = 0; i < _parts.size() && _parts[i].begin <= next + FrameTolerance; ++i) {
                _parts[i].node->RunTo(next - _parts[i].begin);
                // A callback of the part may have killed this sequence. The remaining parts must
                // then stay as they are.
                if (!IsActive()) return;
            }
        }
    }

    // Moves the parts without running through the moments in between. On the way back the position
    // is mirrored: in a sequence of 3 seconds, position 1 means moment 2.
    void Show(double position, int loop) override {
        const double to = GoesBack(loop) ? Duration - position : position;
        const double from = std::exchange(_position, to);
        // Visits just the parts that touch the span between the old and the new moment. If two of
        // them move the same value, the later part writes last on the way forward, and the earlier
        // one on the way back.
        if (to >= from) {
            for (const Part& part : _parts)
                if (part.begin <= to + FrameTolerance && part.end >= from) part.node->SkipTo(to - part.begin);
        } else {
            // A part that begins after the new moment is moved to its own start: going from 2.5 to
            // 1, a part that begins at 2 would get -1, so it gets 0.
            for (auto part = _parts.rbegin(); part != _parts.rend(); ++part)
                if (part->begin <= from && part->end >= to) part->node->SkipTo(std::max(to - part->begin, 0.0));
        }
    }

    // No loop has this number, so the next Run forward rewinds the parts and starts from the
    // beginning.
    void OnRewind() override { _loop = -1; }

    std::vector<Part> _parts;
    double _lastBegin = 0;
    double _position = -1;
    int _loop = -1;
};

// Builds a tween from a getter and a setter of the owner. The lambdas hold a plain pointer, so
// SetTarget matters: it ties the tween to the entity, whose destruction ends it.
template <auto Get, auto Set, class Owner, class V>
Tween MoveAll(const TweenTarget& target, Owner* owner, V to, float duration) {
    std::function<V()> get;
    std::function<void(V)> set;
    if (owner) {
        get = [owner] { return (owner->*Get)(); };
        set = [owner](V value) { (owner->*Set)(value); };
    }
    return Tween::To(std::move(get), std::move(set), to, duration).SetTarget(target.GivenEntity());
}

// Moves only one coordinate, so that other tweens may move the others at the same time.
template <auto Get, auto Set, auto Axis, class Owner>
Tween MoveOne(const TweenTarget& target, Owner* owner, float to, float duration) {
    std::function<float()> get;
    std::function<void(float)> set;
    if (owner) {
        get = [owner] { return (owner->*Get)().*Axis; };
        set = [owner](float value) {
            // Read the whole value anew in each call. A copy from the start of the tween would
            // overwrite what others have done to the other coordinates since.
            auto all = (owner->*Get)();
            all.*Axis = value;
            (owner->*Set)(all);
        };
    }
    return Tween::To(std::move(get), std::move(set), to, duration).SetTarget(target.GivenEntity());
}

// Tweens shares ownership of the node, which is why a tween runs on when the caller drops the
// handle.
std::shared_ptr<TweenNode> Start(std::shared_ptr<TweenNode> node) {
    Get<Tweens>().Add(node);
    return node;
}

}  // namespace

TweenTarget::TweenTarget(Object* object) : _entity(object), _transform(object ? &object->GetTransform() : nullptr) {}
TweenTarget::TweenTarget(Component* component)
    : _entity(component), _transform(component ? &component->GetTransform() : nullptr) {}
RectTransform* TweenTarget::Rect() const { return _transform ? _transform->GetRect() : nullptr; }

Tween Tween::Move(const TweenTarget& target, Vector3 to, float duration) {
    return MoveAll<&Transform::Position, &Transform::SetPosition>(target, target.Transform(), to, duration);
}
Tween Tween::MoveX(const TweenTarget& target, float to, float duration) {
    return MoveOne<&Transform::Position, &Transform::SetPosition, &Vector3::x>(
        target, target.Transform(), to, duration);
}
Tween Tween::MoveY(const TweenTarget& target, float to, float duration) {
    return MoveOne<&Transform::Position, &Transform::SetPosition, &Vector3::y>(
        target, target.Transform(), to, duration);
}

Tween Tween::MoveLocal(const TweenTarget& target, Vector3 to, float duration) {
    return MoveAll<&Transform::LocalPosition, &Transform::SetLocalPosition>(target, target.Transform(), to, duration);
}

Tween Tween::MoveAnchored(const TweenTarget& target, Vector2 to, float duration) {
    return MoveAll<&RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition>(
        target, target.Rect(), to, duration);
}
Tween Tween::MoveAnchoredX(const TweenTarget& target, float to, float duration) {
    return MoveOne<&RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition, &Vector2::x>(
        target, target.Rect(), to, duration);
}
Tween Tween::MoveAnchoredY(const TweenTarget& target, float to, float duration) {
    return MoveOne<&RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition, &Vector2::y>(
        target, target.Rect(), to, duration);
}

Tween Tween::Jump(const TweenTarget& target, Vector3 to, float height, int hops, float duration) {
    Transform* const transform = target.Transform();
    // Without a transform, Move gives a tween that moves nothing but still lasts `duration` and
    // completes.
    if (!transform) return Move(target, to, duration);
    return Tween(Start(std::make_shared<JumpNode>([transform] { return transform->Position(); },
                     [transform](Vector3 place) { transform->SetPosition(place); }, to, height, hops, duration)))
        .SetTarget(target.GivenEntity());
}

Tween Tween::Scale(const TweenTarget& target, Vector3 to, float duration) {
    return MoveAll<&Transform::LocalScale, &Transform::SetLocalScale>(target, target.Transform(), to, duration);
}

Tween Tween::Rotate(const TweenTarget& target, Vector3 to, float duration, Turn turn) {
    Transform* const transform = target.Transform();
    // WholeTurns blends the plain angles: from 0 to 720 makes two turns. TurnNode would move the
    // start to 720 and not turn at all.
    if (!transform || turn == Turn::WholeTurns)
        return MoveAll<&Transform::LocalRotation, &Transform::SetLocalRotation>(target, transform, to, duration);
    return Tween(Start(std::make_shared<TurnNode>([transform] { return transform->LocalRotation(); },
                     [transform](Vector3 degrees) { transform->SetLocalRotation(degrees); }, to, duration)))
        .SetTarget(target.GivenEntity());
}

Tween Tween::SizeDelta(const TweenTarget& target, Vector2 to, float duration) {
    return MoveAll<&RectTransform::SizeDelta, &RectTransform::SetSizeDelta>(target, target.Rect(), to, duration);
}
Tween Tween::AnchorMin(const TweenTarget& target, Vector2 to, float duration) {
    return MoveAll<&RectTransform::AnchorMin, &RectTransform::SetAnchorMin>(target, target.Rect(), to, duration);
}
Tween Tween::AnchorMax(const TweenTarget& target, Vector2 to, float duration) {
    return MoveAll<&RectTransform::AnchorMax, &RectTransform::SetAnchorMax>(target, target.Rect(), to, duration);
}

Tween Tween::Punch(std::function<Vector3()> get, std::function<void(Vector3)> set, Vector3 by, float duration,
    int vibrations, float elasticity) {
    return Tween(
        Start(std::make_shared<PunchNode>(std::move(get), std::move(set), by, duration, vibrations, elasticity)));
}

Tween Tween::PunchScale(const TweenTarget& target, Vector3 by, float duration, int vibrations, float elasticity) {
    Transform* const transform = target.Transform();
    // The null target leaves Scale without a setter, so it doesn't matter that `by` is an offset
    // and not a scale.
    if (!transform) return Scale(target, by, duration);
    return Punch([transform] { return transform->LocalScale(); },
        [transform](Vector3 scale) { transform->SetLocalScale(scale); }, by, duration, vibrations, elasticity)
        .SetTarget(target.GivenEntity());
}

template <detail::Tweenable V>
Tween Tween::Make(Ref<Entity> target, std::function<V()> get, std::function<void(V)> set, V to, float duration) {
    return Tween(Start(std::make_shared<ValueNode<V>>(std::move(get), std::move(set), to, duration))).SetTarget(target);
}
// The body of Make is visible only in this source file, so each type that Tweenable allows needs
// an instantiation here. A new type without one would compile in its callers but fail to link.
template Tween Tween::Make(Ref<Entity>, std::function<float()>, std::function<void(float)>, float, float);
template Tween Tween::Make(
    Ref<Entity>, std::function<std::int32_t()>, std::function<void(std::int32_t)>, std::int32_t, float);
template Tween Tween::Make(
    Ref<Entity>, std::function<std::int64_t()>, std::function<void(std::int64_t)>, std::int64_t, float);
template Tween Tween::Make(Ref<Entity>, std::function<Vector2()>, std::function<void(Vector2)>, Vector2, float);
template Tween Tween::Make(Ref<Entity>, std::function<Vector3()>, std::function<void(Vector3)>, Vector3, float);
template Tween Tween::Make(Ref<Entity>, std::function<Color()>, std::function<void(Color)>, Color, float);

const Tween& Tween::SetDelay(float seconds) const {
    if (_node) _node->Delay = std::max(seconds, 0.0f);
    return *this;
}
const Tween& Tween::SetEase(Ease ease) const {
    if (_node) _node->TheEase = ease;
    return *this;
}
const Tween& Tween::SetEase(const Curve& curve) const {
    if (_node) _node->TheCurve = curve, _node->FollowsCurve = true;
    return *this;
}
const Tween& Tween::SetLoops(int count, LoopType type) const {
    // Endless is kept, and other counts below 1 become 1: both 0 and -5 give a single run.
    if (_node) _node->Loops = count == Endless ? Endless : std::max(count, 1), _node->TheLoopType = type;
    return *this;
}
const Tween& Tween::SetTimeScale(float scale) const {
    if (_node) _node->TimeScale = std::max(scale, 0.0f);
    return *this;
}
const Tween& Tween::From() const {
    if (_node) _node->StartFromGiven();
    return *this;
}
const Tween& Tween::SetTarget(const Ref<Entity>& target) const {
    // HasTarget remembers that there was a target at all. It tells a tween whose target has been
    // destroyed, which must end, from one that never had any, which goes on.
    if (_node) _node->Target = target, _node->HasTarget = static_cast<bool>(target);
    return *this;
}
const Tween& Tween::Pause() const {
    if (_node) _node->IsPaused = true;
    return *this;
}
const Tween& Tween::Play() const {
    // Only a tween that was really paused gets a new BornFrame. Calling Play on a running one
    // changes nothing.
    if (_node && std::exchange(_node->IsPaused, false)) _node->BornFrame = Get<Clock>().FrameCount();
    return *this;
}

const Tween& Tween::OnStart(Callback callback) const {
    // An ended tween takes no new callbacks: it would never call them, but would keep their
    // captures in memory as long as a handle exists.
    if (IsActive()) _node->OnStart = std::move(callback);
    return *this;
}
const Tween& Tween::OnUpdate(Callback callback) const {
    if (IsActive()) _node->OnUpdate = std::move(callback);
    return *this;
}
const Tween& Tween::OnLoop(Callback callback) const {
    if (IsActive()) _node->OnLoop = std::move(callback);
    return *this;
}
const Tween& Tween::OnComplete(Callback callback) const {
    if (IsActive()) _node->OnComplete = std::move(callback);
    return *this;
}
// Returns a reference into the node, or to a shared empty callback if the handle is empty. Copy it
// before you replace the callback, for example to call the old one from the new one.
const Tween::Callback& Tween::OnComplete() const {
    static const Callback none;
    return _node ? _node->OnComplete : none;
}

bool Tween::IsEndless() const { return _node && _node->IsEndless(); }
bool Tween::IsActive() const { return _node && _node->IsActive(); }
Ref<Entity> Tween::Target() const { return _node ? _node->Target : nullptr; }

void Tween::Kill(TweenEnd end) const {
    // Keep the tween in memory: its callbacks may drop the last handle.
    if (const auto node = _node) node->Kill(end);
}

void Tween::KillAll(const Ref<Entity>& target, TweenEnd end) {
    // Check the pointer before it's dereferenced, and the stage before Tweens is fetched from it.
    if (target && Stage::Exists()) Get<Tweens>().KillAll(*target, end);
}

TweenSequence Tween::Sequence() { return TweenSequence(Start(std::make_shared<SequenceNode>())); }

namespace {

const TweenSequence& AddPart(const TweenSequence& sequence, const std::shared_ptr<TweenNode>& whole, double at,
    std::shared_ptr<TweenNode> part) {
    // The cast holds because the node of a TweenSequence comes from Tween::Sequence. Empty handles
    // are ignored. A sequence can't be added to itself: it would own itself and run itself without
    // end.
    if (whole && part && part != whole) static_cast<SequenceNode&>(*whole).Add(at, std::move(part));
    return sequence;
}

double End(const std::shared_ptr<TweenNode>& sequence) { return sequence ? sequence->Duration : 0; }

}  // namespace

const TweenSequence& TweenSequence::Append(const Tween& tween) const {
    return AddPart(*this, _node, End(_node), Node(tween));
}
// Begins with the part that was added last, not with the one that begins last. After Insert(5, a)
// and Insert(2, b), a joined tween begins at 2.
const TweenSequence& TweenSequence::Join(const Tween& tween) const {
    return AddPart(*this, _node, _node ? static_cast<SequenceNode&>(*_node).LastBegin() : 0, Node(tween));
}
const TweenSequence& TweenSequence::Insert(float seconds, const Tween& tween) const {
    return AddPart(*this, _node, std::max(seconds, 0.0f), Node(tween));
}
// A bare node moves nothing. Its length alone pushes back the end of the sequence, where the next
// Append begins.
const TweenSequence& TweenSequence::Wait(float seconds) const {
    return AddPart(*this, _node, End(_node), std::make_shared<TweenNode>(seconds));
}
// A node of length 0 whose completion is the callback. Several calls in a row begin at the same
// moment and keep their order, thanks to the sorting in Add.
const TweenSequence& TweenSequence::Call(Callback callback) const {
    auto call = std::make_shared<TweenNode>(0);
    call->OnComplete = std::move(callback);
    return AddPart(*this, _node, End(_node), std::move(call));
}

}  // namespace stage
