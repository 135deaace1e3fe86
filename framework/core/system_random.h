// Repeatable random numbers: the same seed gives the same sequence, on every device and in every version.
#pragma once

#include <array>
#include <cstdint>

#include "framework/engine.h"

namespace Foundation {

// A subtractive generator. It chooses the scenery beside a saga's road, so its sequence must never change.
class SystemRandom {
public:
    explicit SystemRandom(std::int32_t seed);

    // Returns a number from `min` to `max` - 1. If both are the same, returns `min` without advancing the sequence.
    std::int32_t Range(std::int32_t min, std::int32_t max);

private:
    std::int32_t Sample();

    // The first element isn't used.
    std::array<std::int32_t, 56> _table{};
    std::size_t _first = 0;
    std::size_t _second = 21;
};

}  // namespace Foundation
