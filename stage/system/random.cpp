/*
 * Draws numbers and ids from two separate generators. With driven clocks, both are seeded from the
 * stage's options. Otherwise the numbers get a seed from the random device, and ids come directly
 * from the system instead of a generator.
 */
#include "stage/system/random.h"

#include <unistd.h>

#include <stdexcept>

#include "stage/core/stage.h"

namespace stage {

namespace {

std::uint64_t SeedFrom(std::random_device& device) { return (std::uint64_t{device()} << 32) | device(); }

bool IsHexDigit(char c) { return (c >= '0' && c <= '9') || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F'); }

constexpr std::string_view GuidPattern = "xxxxxxxx-xxxx-xxxx-xxxx-xxxxxxxxxxxx";

}  // namespace

Random::Random(Stage& stage) : _isSeeded(stage.Options().drivenClocks) {
    std::random_device device;
    _numbers.seed(_isSeeded ? stage.Options().seed : SeedFrom(device));
    // The inverted seed keeps the ids from repeating the sequence of the numbers.
    _guids.seed(~stage.Options().seed);
}

// All 24 bits of steps are ones, so it also serves as a mask. Its largest result is steps itself,
// which gives exactly 1.
float Random::Value() {
    // The number of steps from 0 to 1. Near 1, a float can't represent smaller steps.
    constexpr std::uint64_t steps = (1u << 24) - 1;
    return static_cast<float>(_numbers() & steps) / static_cast<float>(steps);
}

float Random::Range(float a, float b) {
    const float t = Value();
    return a * (1 - t) + b * t;
}

// The share is at least 0 and below 1, so the upper bound is never reached: from 2 to 5, a share
// of 0.9 gives 2 + 2 = 4. The difference needs 64 bits, because the full range of an int32 is
// 4294967295 wide.
std::int32_t Random::Range(std::int32_t a, std::int32_t b) {
    if (a == b) return a;
    const std::int64_t low = std::min(a, b), high = std::max(a, b);
    const double share = static_cast<double>(_numbers() >> 11) * 0x1p-53;
    return static_cast<std::int32_t>(low + static_cast<std::int64_t>(share * static_cast<double>(high - low)));
}

std::string Random::NewGuid() {
    std::array<unsigned char, 16> bytes;
    if (_isSeeded)
        std::generate(bytes.begin(), bytes.end(), [this] { return static_cast<unsigned char>(_guids() >> 56); });
    else if (::getentropy(bytes.data(), bytes.size()) != 0)
        throw std::runtime_error("the system provides no random numbers");
    // Marks the id as a random one, version 4 of the UUID standard: the third group begins with 4,
    // the fourth with 8, 9, a or b.
    bytes[6] = (bytes[6] & 0x0f) | 0x40;
    bytes[8] = (bytes[8] & 0x3f) | 0x80;

    std::string text(GuidPattern);
    std::size_t digit = 0;
    for (char& c : text) {
        if (c == '-') continue;
        const unsigned char byte = bytes[digit / 2];
        // Each byte gives two digits, the high half first: 0x4f becomes 4 and f.
        c = "0123456789abcdef"[digit % 2 == 0 ? byte >> 4 : byte & 15];
        ++digit;
    }
    return text;
}

bool IsGuid(std::string_view text) {
    const auto isWithin = [&](char open, char close) {
        return text.size() > 2 && text.front() == open && text.back() == close;
    };
    const bool isBracketed = isWithin('{', '}') || isWithin('(', ')');
    if (isBracketed) text = text.substr(1, text.size() - 2);
    // 32 digits in braces don't end here. They fail below, because the pattern has 36 characters.
    if (text.size() == 32 && !isBracketed) return std::all_of(text.begin(), text.end(), IsHexDigit);
    return std::equal(text.begin(), text.end(), GuidPattern.begin(), GuidPattern.end(),
        [](char c, char form) { return form == '-' ? c == '-' : IsHexDigit(c); });
}

}  // namespace stage
