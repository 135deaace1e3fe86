/*
 * Fills a table of 55 numbers from the seed, then draws each sample by subtracting one element
 * from another and storing the result in place of the first. Range scales one or two samples to
 * the requested span. Each draw changes the table and both positions, so a result depends on all
 * earlier draws.
 */
#include "framework/core/system_random.h"

#include <cstdlib>
#include <limits>
#include <stdexcept>

#include "framework/logs/debugger.h"
#include "stage/system/numbers.h"

namespace Foundation {

namespace {

constexpr std::int32_t Most = std::numeric_limits<std::int32_t>::max();
constexpr std::int32_t Start = 161803398;

std::int32_t Difference(std::int32_t a, std::int32_t b) {
    const std::int32_t difference = stage::WrappingSubtract(a, b);
    return difference < 0 ? stage::WrappingAdd(difference, Most) : difference;
}

}  // namespace

SystemRandom::SystemRandom(std::int32_t seed) {
    // The absolute value of the lowest int doesn't fit into an int, so Most replaces it.
    std::int32_t last = Start - (seed == std::numeric_limits<std::int32_t>::min() ? Most : std::abs(seed));
    std::int32_t next = 1;
    _table[55] = last;
    for (std::size_t i = 1; i < 55; ++i) {
        // 21 and 55 have no common factor, so the steps reach each place from 1 to 54 once: 21,
        // 42, 8, 29 and so on.
        const std::size_t place = 21 * i % 55;
        _table[place] = next;
        next = Difference(last, next);
        last = _table[place];
    }
    for (int pass = 0; pass < 4; ++pass)
        for (std::size_t i = 1; i < 56; ++i) _table[i] = Difference(_table[i], _table[1 + (i + 30) % 55]);
}

std::int32_t SystemRandom::Sample() {
    if (++_first == 56) _first = 1;
    if (++_second == 56) _second = 1;
    std::int32_t result = stage::WrappingSubtract(_table[_first], _table[_second]);
    // Range needs samples below Most. Otherwise, its fraction could reach 1 and its result `max`.
    if (result == Most) --result;
    if (result < 0) result = stage::WrappingAdd(result, Most);
    return _table[_first] = result;
}

std::int32_t SystemRandom::Range(std::int32_t min, std::int32_t max) {
    if (min == max) return min;
    Debugger::Assert("", min < max);
    if (min > max)
        throw std::invalid_argument(
            "a random number can't be from " + std::to_string(min) + " to " + std::to_string(max));
    const std::int64_t range = static_cast<std::int64_t>(max) - min;
    double part = Sample();
    if (range <= Most) {
        part *= 1.0 / Most;
    } else {
        // A single sample has fewer values than a range this wide, so a second sample selects the sign.
        if (Sample() % 2 == 0) part = -part;
        // The sum is at most 2 * Most - 2, so this divisor keeps the fraction below 1.
        part = (part + Most - 1) / (2 * static_cast<double>(Most) - 1);
    }
    return static_cast<std::int32_t>(min + static_cast<std::int64_t>(part * static_cast<double>(range)));
}

}  // namespace Foundation
