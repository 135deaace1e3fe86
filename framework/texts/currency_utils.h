// Formats amounts of coins and credits, short enough for a button: 9999, 12.3K, 1.05M.
#pragma once

#include <cstdint>
#include <string>

#include "framework/engine.h"
#include "stage/core/describe.h"

namespace Foundation::CurrencyUtils {

struct Format {
    enum class RoundMode { Ceil, Floor };

    // The highest number of decimal places for amounts in the thousands (`Kilo`), in the millions (`Mega`) and so on.
    // The letter in the text doesn't matter: 1234.56K is in the millions.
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

// Writes a number in full. Numbers of 10,000 and above have commas: 4200, 12,500.
std::string InFull(std::int64_t value);

// Shortens an amount. Below `limitToFormat`, and always below 1000, it is written in full. The multiplier selects the
// letter: 0.001 for K, 0.000001 for M.
std::string FormatCurrency(
    std::int64_t value, std::int64_t limitToFormat, double multiplier, const Format& format = {});
// Shortens an amount, with the letter that suits it. Below `limitToFormat`, and always below 1000, it is written in
// full.
std::string FormatCurrencyDefault(std::int64_t value, std::int64_t limitToFormat, const Format& format = {});

}  // namespace Foundation::CurrencyUtils
