// Arithmetic with a defined result for every input, unlike that of plain C++.
#pragma once

#include <charconv>
#include <cmath>
#include <concepts>
#include <limits>
#include <optional>
#include <string_view>
#include <type_traits>

namespace stage {

// Rounds to the nearest whole number. Halves are rounded to the even number: 2.5 becomes 2, 3.5 becomes 4.
inline double RoundHalfToEven(double value) { return std::nearbyint(value); }

// Drops the fraction. A number that doesn't fit becomes the nearest one that does, and "not a number" becomes 0.
template <std::integral T>
T ToInteger(double value) {
    // The first whole number that is too large for a T. It is a power of two, so a double can represent it exactly.
    constexpr double end = 2.0 * static_cast<double>(T{1} << (std::numeric_limits<T>::digits - 1));
    if (std::isnan(value)) return 0;
    if (value >= end) return std::numeric_limits<T>::max();
    if (value <= static_cast<double>(std::numeric_limits<T>::min())) return std::numeric_limits<T>::min();
    return static_cast<T>(value);
}

// Reads a number. Nullopt if the text contains anything else, or if the number doesn't fit.
template <class T = int>
std::optional<T> ReadNumber(std::string_view text) {
    T number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? std::optional(number) : std::nullopt;
}

// Add, subtract and multiply. If the result doesn't fit, it wraps around to the other end of the range, as in the
// server's calculations.
template <std::integral T>
T WrappingAdd(T a, std::type_identity_t<T> b) {
    T sum;
    __builtin_add_overflow(a, b, &sum);
    return sum;
}
template <std::integral T>
T WrappingSubtract(T a, std::type_identity_t<T> b) {
    T difference;
    __builtin_sub_overflow(a, b, &difference);
    return difference;
}
template <std::integral T>
T WrappingMultiply(T a, std::type_identity_t<T> b) {
    T product;
    __builtin_mul_overflow(a, b, &product);
    return product;
}

}  // namespace stage
