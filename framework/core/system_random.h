// Chance that repeats: the same seed gives the same choices, on every device and in every version.
#pragma once

#include <array>
#include <cstdint>

#include "framework/engine.h"

namespace Foundation {

// A subtractive generator. It chooses the scenery beside a saga's road, so its sequence must never change.
class SystemRandom {
public:
    explicit SystemRandom(std::int32_t seed);

    // The upper bound is excluded. Equal bounds give that number and use nothing up.
    std::int32_t Range(std::int32_t min, std::int32_t max);

private:
    std::int32_t Sample();

    // The first place stays empty.
    std::array<std::int32_t, 56> _table{};
    std::size_t _first = 0;
    std::size_t _second = 21;
};

}  // namespace Foundation
