// Random numbers. With StageOptions::drivenClocks, which tests use, they all depend on the stage's seed, so that a run
// can be repeated exactly.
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

    // Returns a number from 0 to 1, both included.
    float Value();
    // Returns a number between the bounds, both included. They may be in either order.
    float Range(float a, float b);
    // Returns a whole number between the bounds. The lower bound is a possible result, the upper one isn't. The bounds
    // may be in either order. If they are equal, returns that number.
    std::int32_t Range(std::int32_t a, std::int32_t b);

    // Returns an id of 36 characters in lower case. It can't be guessed, except with StageOptions::drivenClocks, where
    // it depends on the seed.
    std::string NewGuid();

private:
    const bool _isSeeded;
    std::mt19937_64 _numbers;
    // The source of ids with StageOptions::drivenClocks. It is separate from the other random numbers, so that one more
    // request to the server doesn't change all animations in a test.
    std::mt19937_64 _guids;
};

// Whether the text is an id in one of the usual forms: with or without hyphens. With hyphens, it may also be in braces
// or parentheses.
bool IsGuid(std::string_view text);

}  // namespace stage
