// Amounts of coins and credits, short enough for a button: 9999, 12.3K, 1.05M.
#pragma once

#include <cstdint>
#include <string>

#include "framework/engine.h"
#include "stage/core/describe.h"

namespace Foundation::CurrencyUtils {

struct Format {
    enum class RoundMode { Ceil, Floor };

    // Chosen by the amount, whichever letter it gets.
    int MaxDigitsAfterDotKilo = 1;
    int MaxDigitsAfterDotMega = 2;
    int MaxDigitsAfterDotGiga = 2;
    int MaxDigitsAfterDotTera = 2;
    int MaxDigitsAfterDotPeta = 2;
    RoundMode roundMode = RoundMode::Floor;

    STAGE_DESCRIBE(Format, (), MaxDigitsAfterDotKilo, MaxDigitsAfterDotMega, MaxDigitsAfterDotGiga,
        MaxDigitsAfterDotTera, MaxDigitsAfterDotPeta, roundMode)
    BOOST_DESCRIBE_NESTED_ENUM(RoundMode, Ceil, Floor)
};

// 4200, and from 10,000 on 12,500: how numbers read wherever there is room.
std::string InFull(std::int64_t value);

// In full below the limit, and always below 1000. The multiplier chooses the letter: 0.001 for K, 0.000001 for M.
std::string FormatCurrency(
    std::int64_t value, std::int64_t limitToFormat, double multiplier, const Format& format = {});
// With the letter that suits the amount.
std::string FormatCurrencyDefault(std::int64_t value, std::int64_t limitToFormat, const Format& format = {});

}  // namespace Foundation::CurrencyUtils
