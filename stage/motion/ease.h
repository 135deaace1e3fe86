// Eases and curves, which describe how a value changes over time.
#pragma once

#include <initializer_list>
#include <memory>
#include <vector>

#include "stage/core/describe.h"

namespace stage {

// Unset is the same as OutQuad.
// clang-format off
enum class Ease {
    Unset, Linear,
    InSine, OutSine, InOutSine,
    InQuad, OutQuad, InOutQuad,
    InCubic, OutCubic, InOutCubic,
    InQuart, OutQuart, InOutQuart,
    InQuint, OutQuint, InOutQuint,
    InExpo, OutExpo, InOutExpo,
    InCirc, OutCirc, InOutCirc,
    InBack, OutBack, InOutBack,
    InElastic, OutElastic, InOutElastic,
    InBounce, OutBounce, InOutBounce,
};
// clang-format on
BOOST_DESCRIBE_ENUM(Ease, Unset, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic,
    InOutCubic, InQuart, OutQuart, InOutQuart, InQuint, OutQuint, InOutQuint, InExpo, OutExpo, InOutExpo, InCirc,
    OutCirc, InOutCirc, InBack, OutBack, InOutBack, InElastic, OutElastic, InOutElastic, InBounce, OutBounce,
    InOutBounce)

// Returns how much of a change is complete when this fraction of its time has passed. Both numbers go from 0 to 1, but
// some eases go below 0 or above 1 in between.
float Evaluate(Ease ease, float time);

struct CurveKey {
    float time = 0;
    float value = 0;
    // How the value changes between the previous key and this one.
    Ease ease = Ease::Linear;
};

// A curve through a list of keys. Cheap to copy. Without keys, it is the straight line from (0, 0) to (1, 1).
// In files: [[0, 0], [0.7, 1.2, "OutSine"], [1, 1]]
class Curve {
public:
    Curve() = default;
    Curve(std::initializer_list<CurveKey> keys) : Curve(std::vector<CurveKey>(keys)) {}
    explicit Curve(std::vector<CurveKey> keys);

    // Returns the value at this time. Before the first key and after the last one, the value stays the same.
    float Evaluate(float time) const;
    bool IsEmpty() const { return !_keys; }
    // Sorted by time.
    const std::vector<CurveKey>& Keys() const;

private:
    std::shared_ptr<const std::vector<CurveKey>> _keys;
};

template <>
struct ValueTraits<Ease> {
    static constexpr ValueKind Kind = ValueKind::Ease;
    static void Read(const Json& json, Ease& value, ReadContext& context);
    static void Write(Json& json, Ease value) { detail::WriteText(json, EnumName(value)); }
};

template <>
struct ValueTraits<Curve> {
    static constexpr ValueKind Kind = ValueKind::Curve;
    static void Read(const Json& json, Curve& value, ReadContext& context);
    static void Write(Json& json, const Curve& value);
};

}  // namespace stage
