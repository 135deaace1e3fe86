// Small helpers that the standard library lacks.
#pragma once

#include <cstdint>
#include <limits>
#include <map>
#include <string>
#include <string_view>

#include "framework/logs/debugger.h"
#include "stage/core/enum.h"
#include "stage/core/geometry.h"
#include "stage/core/stage.h"
#include "stage/system/numbers.h"
#include "stage/system/random.h"

namespace Foundation {

// Returns the index of a random element. For an empty list, returns 0 and logs an error.
template <class List>
std::size_t GetRandomId(const List& list) {
    Debugger::Assert("empty list in GetRandomId", !list.empty());
    if (list.empty()) return 0;
    return static_cast<std::size_t>(stage::Get<stage::Random>().Range(0, static_cast<std::int32_t>(list.size())));
}
template <class List>
const auto& GetRandom(const List& list) {
    return list.at(GetRandomId(list));
}

// Inserts an item into an ascending list, and returns its index. Fast if items arrive in ascending order.
template <class List, class T>
std::size_t AddSorted(List& list, T item) {
    std::size_t low = 0, high = list.size();
    if (list.empty() || !(item < list.back())) low = high;
    else if (!(list.front() < item)) high = low;
    while (low < high) {
        const std::size_t middle = low + (high - 1 - low) / 2;
        if (list[middle] < item) low = middle + 1;
        else if (item < list[middle]) high = middle;
        else low = high = middle;
    }
    list.insert(list.begin() + static_cast<std::ptrdiff_t>(low), std::move(item));
    return low;
}

template <stage::DescribedEnum TEnum>
int ToInt(TEnum value) {
    return static_cast<int>(value);
}
template <stage::DescribedEnum TEnum>
std::map<std::string, TEnum> ToDictionary() {
    std::map<std::string, TEnum> values;
    stage::ForEachEnumerator<TEnum>([&](TEnum value, std::string_view name) { values.emplace(name, value); });
    return values;
}

inline std::string Repeat(std::string_view text, int count) {
    std::string result;
    for (int i = 0; i < count; ++i) result += text;
    return result;
}

// Returns "1st", "12th", "23rd" and so on.
inline std::string DisplayWithSuffix(int number) {
    const std::string text = std::to_string(number);
    if (text.ends_with("11") || text.ends_with("12") || text.ends_with("13")) return text + "th";
    if (text.ends_with('1')) return text + "st";
    if (text.ends_with('2')) return text + "nd";
    return text + (text.ends_with('3') ? "rd" : "th");
}

// Returns -1, 0 or 1, for comparisons whose result is an int.
constexpr int LongToSortingInt(std::int64_t value) { return (value > 0) - (value < 0); }

// Returns `value` to the power of `power`. A `value` below 2 is returned unchanged. Overflow wraps around.
inline std::int64_t PositivePow(std::int64_t value, int power) {
    if (value < 2 || power == 1) return value;
    std::int64_t result = 1;
    for (int i = 0; i < power; ++i) result = stage::WrappingMultiply(result, value);
    return result;
}

inline stage::Vector3 Abs(stage::Vector3 v) { return {std::abs(v.x), std::abs(v.y), std::abs(v.z)}; }
// Returns 1 / x for each component. A component of 0 becomes infinite.
inline stage::Vector3 Inversed(stage::Vector3 v) {
    const auto inverse = [](float x) {
        return x == 0 ? std::copysign(std::numeric_limits<float>::infinity(), x) : 1 / x;
    };
    return {inverse(v.x), inverse(v.y), inverse(v.z)};
}

}  // namespace Foundation
