// Chance. A run on driven clocks draws everything from its seed, so it repeats exactly.
#pragma once

#include <cstdint>
#include <random>
#include <string>
#include <string_view>

namespace stage {

class Stage;

class Random {
public:
    explicit Random(Stage& stage);

    // From 0 to 1, both included.
    float Value();
    // Both bounds included, in either order.
    float Range(float a, float b);
    // The upper bound excluded, in either order; equal bounds give that number.
    std::int32_t Range(std::int32_t a, std::int32_t b);

    // 36 characters in lower case. Nobody can guess the next one, except from the seed.
    std::string NewGuid();

private:
    const bool _isSeeded;
    std::mt19937_64 _numbers;
    // Apart from the numbers, so that one more request to the server does not change every animation.
    std::mt19937_64 _guids;
};

// Takes the usual forms: with hyphens or without, also in braces or parentheses.
bool IsGuid(std::string_view text);

}  // namespace stage
