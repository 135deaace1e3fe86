/*
 * Computes eases and curves and converts them from and to JSON. Evaluate splits an Ease into one
 * of the basic shapes and its in, out or in-out form. A Curve finds the two keys around a time and
 * blends their values with the ease of the later key.
 */
#include "stage/motion/ease.h"

#include "stage/core/json.h"

#include <numbers>

namespace stage {

namespace {

// With this number, a "back" ease overshoots its end by 10%.
constexpr float Overshoot = 1.70158f;
constexpr float Pi = std::numbers::pi_v<float>;

using EaseFunction = float (*)(float);

// These are the "in" eases, which speed up. The "out" form of each is its mirror image, and the "in-out" form joins
// both.
float Sine(float t) { return 1 - std::cos(t * Pi / 2); }
float Quad(float t) { return t * t; }
float Cubic(float t) { return t * t * t; }
float Quart(float t) { return t * t * t * t; }
float Quint(float t) { return t * t * t * t * t; }
// Gives about 0.001 at 0 instead of 0. Evaluate returns the exact ends itself, so they don't
// depend on the shapes.
float Expo(float t) { return std::exp2(10 * (t - 1)); }
float Circ(float t) { return 1 - std::sqrt(1 - t * t); }
// Negative until t is about 0.63, which pulls the value back before it speeds up.
float Back(float t) { return t * t * ((Overshoot + 1) * t - Overshoot); }
// The wave has a period of 0.3. The shift of 1.075, a quarter period beyond 1, makes the result
// exactly 1 at the end in theory.
float Elastic(float t) { return -std::exp2(10 * (t - 1)) * std::sin((t - 1.075f) * 2 * Pi / 0.3f); }

// Flips the time and the result, because the hops are written in their "out" form. Each hop is a
// parabola around `middle`. Neighbours meet without a gap: at 1 / 2.75, both the first and the
// second give 0.
float Bounce(float t) {
    t = 1 - t;
    constexpr float height = 7.5625f;
    const auto hop = [&](float middle, float floor) { return 1 - (height * (t - middle) * (t - middle) + floor); };
    if (t < 1 / 2.75f) return hop(0, 0);
    if (t < 2 / 2.75f) return hop(1.5f / 2.75f, 0.75f);
    if (t < 2.5f / 2.75f) return hop(2.25f / 2.75f, 0.9375f);
    return hop(2.625f / 2.75f, 0.984375f);
}

// Must be in the order of the Ease enumerators, which come in threes from InSine on. Evaluate
// calculates the index from that order.
constexpr EaseFunction Shapes[] = {Sine, Quad, Cubic, Quart, Quint, Expo, Circ, Back, Elastic, Bounce};

}  // namespace

float Evaluate(Ease ease, float time) {
    // Written this way so that NaN also gives 0.
    if (!(time > 0)) return 0;
    if (time >= 1) return 1;
    if (ease == Ease::Linear) return time;
    if (ease == Ease::Unset) ease = Ease::OutQuad;
    // OutBack, for example, has place 22: 22 / 3 is 7, the index of Back, and the remainder 1
    // selects the "out" form.
    const int place = static_cast<int>(ease) - static_cast<int>(Ease::InSine);
    if (place < 0 || place >= 3 * static_cast<int>(std::size(Shapes))) return time;
    const EaseFunction shape = Shapes[place / 3];
    switch (place % 3) {
        case 0: return shape(time);
        case 1: return 1 - shape(1 - time);
        // Each half uses the shape at double speed and half height. Quad gives 0.125 at 0.25 and
        // 0.875 at 0.75.
        default: return time < 0.5f ? shape(2 * time) / 2 : 1 - shape(2 - 2 * time) / 2;
    }
}

// Leaves `_keys` null for an empty list, which is how the other methods recognize a curve without
// keys. Copies share the sorted list, which is const.
Curve::Curve(std::vector<CurveKey> keys) {
    if (keys.empty()) return;
    std::stable_sort(keys.begin(), keys.end(), [](const CurveKey& a, const CurveKey& b) { return a.time < b.time; });
    _keys = std::make_shared<const std::vector<CurveKey>>(std::move(keys));
}

float Curve::Evaluate(float time) const {
    if (!_keys) return std::clamp(time, 0.0f, 1.0f);
    const auto& keys = *_keys;
    // As the next key is later than `time` and the last one isn't, their times differ and the
    // division below is valid. Linear keys (0, 0) and (0.7, 1.2) give 0.6 at 0.35.
    const auto next =
        std::upper_bound(keys.begin(), keys.end(), time, [](float t, const CurveKey& k) { return t < k.time; });
    if (next == keys.begin()) return keys.front().value;
    const CurveKey& last = *(next - 1);
    if (next == keys.end()) return last.value;
    return Lerp(last.value, next->value, stage::Evaluate(next->ease, (time - last.time) / (next->time - last.time)));
}

const std::vector<CurveKey>& Curve::Keys() const {
    // Static, so that the returned reference stays valid.
    static const std::vector<CurveKey> none;
    return _keys ? *_keys : none;
}

void ValueTraits<Ease>::Read(const Json& json, Ease& value, ReadContext& context) {
    std::string name;
    if (!detail::ReadText(json, name, context)) return;
    if (const auto ease = ParseEnum<Ease>(name); ease && IsEnumerator(*ease)) value = *ease;
    else context.Report("\"" + name + "\" is not an ease; use one such as \"OutBack\"");
}

// Skips malformed keys and keeps the others. A key with a bad ease is reported but stays, with a
// linear ease. If no key is left, the curve is the straight line.
void ValueTraits<Curve>::Read(const Json& json, Curve& value, ReadContext& context) {
    if (!json.is_array()) return context.Report("expected a list of keys, such as [[0, 0], [1, 1]]");
    std::vector<CurveKey> keys;
    for (std::size_t i = 0; i < json.size(); ++i) {
        ReadContext::At at(context, std::to_string(i));
        const Json& key = json[i];
        if (!key.is_array() || key.size() < 2 || key.size() > 3 || !key[0].is_number() || !key[1].is_number()) {
            context.Report("expected [time, value] or [time, value, ease]");
            continue;
        }
        keys.push_back({key[0].get<float>(), key[1].get<float>()});
        if (key.size() == 3) ValueTraits<Ease>::Read(key[2], keys.back().ease, context);
    }
    value = Curve(std::move(keys));
}

void ValueTraits<Curve>::Write(Json& json, const Curve& value) {
    json = Json::array();
    for (const CurveKey& key : value.Keys()) {
        json.push_back({key.time, key.value});
        if (key.ease != Ease::Linear) json.back().push_back(EnumName(key.ease));
    }
}

}  // namespace stage
