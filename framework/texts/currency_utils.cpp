/*
 * Turns an amount into text with integer arithmetic, so large numbers lose no precision.
 * FormatCurrency finds the unit for the caller's multiplier, FormatCurrencyDefault picks one by
 * size, and both leave digits, rounding and sign to Shorten.
 */
#include "framework/texts/currency_utils.h"

#include <algorithm>
#include <cmath>

#include "framework/logs/debugger.h"
#include "stage/system/format.h"

namespace Foundation::CurrencyUtils {

namespace {

struct Unit {
    std::uint64_t size;
    char letter;
    int Format::*digits;
};

constexpr Unit Units[] = {{1'000, 'K', &Format::MaxDigitsAfterDotKilo},
    {1'000'000, 'M', &Format::MaxDigitsAfterDotMega}, {1'000'000'000, 'B', &Format::MaxDigitsAfterDotGiga},
    {1'000'000'000'000, 'T', &Format::MaxDigitsAfterDotTera},
    {1'000'000'000'000'000, 'Q', &Format::MaxDigitsAfterDotPeta}};

// Negates after the cast, because the lowest int64 has no positive counterpart and negating it as
// a signed value would overflow.
std::uint64_t AmountOf(std::int64_t value) {
    return value < 0 ? -static_cast<std::uint64_t>(value) : static_cast<std::uint64_t>(value);
}

// Goes down from the largest unit to the first that fits. Below 1000 the result is still K, but
// Shorten then writes the number in full.
const Unit& UnitFor(std::int64_t value) {
    const Unit* unit = std::end(Units) - 1;
    while (unit != Units && unit->size > AmountOf(value)) --unit;
    return *unit;
}

std::string Shorten(std::int64_t value, std::int64_t limit, const Unit& unit, const Format& format) {
    const std::uint64_t amount = AmountOf(value);
    std::string inFull = std::to_string(value);
    if (amount < static_cast<std::uint64_t>(std::max<std::int64_t>(limit, 1000)) || amount < unit.size) return inFull;

    std::uint64_t whole = amount / unit.size;
    std::string fraction;
    if (const std::uint64_t rest = amount % unit.size) {
        std::uint64_t parts = 1;
        for (int i = std::clamp(format.*UnitFor(value).digits, 0, 15); i > 0; --i) parts *= 10;
        // The value of the first digit that is left out. For 12,345 in K with one decimal place,
        // parts and step are both 10 and rest is 345, so kept is 3 and dropped is 4: 12.3K, or
        // 12.4K with Ceil.
        const std::uint64_t step = unit.size / parts / 10;
        // The unit has too few digits for this many places: K with three gives 1000 / 1000 / 10 =
        // 0, and the next line would divide by zero.
        if (step == 0) return inFull;
        // Rounding up depends only on the first digit that is left out.
        const std::uint64_t kept = rest / step / 10, dropped = rest / step % 10;
        const std::uint64_t shown = kept + (dropped != 0 && format.roundMode == Format::RoundMode::Ceil);
        // Rounding up can carry: with Ceil and one place, 1999 gives shown = 10, so whole becomes
        // 2 and the text is 2K.
        whole += shown / parts;
        // Add `parts` to keep leading zeros: 5 of 100 becomes 105, which is written as .05.
        fraction = std::to_string(parts + shown % parts);
        fraction[0] = '.';
        fraction.erase(fraction.find_last_not_of(".0") + 1);
    }
    return (value < 0 ? "-" : "") + std::to_string(whole) + fraction + unit.letter;
}

}  // namespace

std::string InFull(std::int64_t value) {
    constexpr std::uint64_t FirstWithComma = 10'000;
    return AmountOf(value) < FirstWithComma ? std::to_string(value) : stage::Format("{0:N0}", value);
}

std::string FormatCurrency(std::int64_t value, std::int64_t limitToFormat, double multiplier, const Format& format) {
    // Compare with a tolerance, since a multiplier such as 0.001 has no exact binary form. Zero
    // and negative multipliers match no unit.
    const auto unit = std::ranges::find_if(Units,
        [&](const Unit& u) { return std::abs(std::log10(multiplier * static_cast<double>(u.size))) <= 0.00001; });
    if (unit != std::end(Units)) return Shorten(value, limitToFormat, *unit, format);
    Debugger::LogError("incorrect multiplier:", stage::Format("{0}", multiplier));
    return FormatCurrencyDefault(value, limitToFormat, format);
}

std::string FormatCurrencyDefault(std::int64_t value, std::int64_t limitToFormat, const Format& format) {
    return Shorten(value, limitToFormat, UnitFor(value), format);
}

}  // namespace Foundation::CurrencyUtils
