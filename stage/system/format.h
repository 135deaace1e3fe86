// Puts values into the numbered places of a text. The result doesn't depend on the device's language:
//
//     Format("{0}:{1:00}", minutes, seconds)      1:05
//     Format("{0:#,#} coins", 12500)              12,500 coins
//     Format("{0:$0.00}", cents / 100.0f)         $4.99
#pragma once

#include <array>
#include <concepts>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <variant>

#include "stage/core/clock.h"
#include "stage/core/enum.h"

namespace stage {

// A value for a numbered place in a text.
class FormatValue {
public:
    FormatValue() = default;
    // This constructor is a template, because a plain bool parameter would accept any pointer.
    template <std::same_as<bool> T>
    FormatValue(T value) : _value(value) {}
    FormatValue(char value) : _value(std::string(1, value)) {}
    template <std::integral T>
        requires(!std::same_as<T, bool>)
    FormatValue(T value) : _value(Integer{static_cast<std::int64_t>(value), sizeof(T), std::is_signed_v<T>}) {}
    FormatValue(float value) : _value(value) {}
    FormatValue(double value) : _value(value) {}
    FormatValue(std::string value) : _value(std::move(value)) {}
    FormatValue(std::string_view value) : _value(std::string(value)) {}
    FormatValue(const char* value) : _value(std::string(value ? value : "")) {}
    template <DescribedEnum E>
    FormatValue(E value) : _value(EnumName(value)) {}
    template <class Rep, class Period>
    FormatValue(std::chrono::duration<Rep, Period> span) : _value(std::chrono::duration_cast<Ticks>(span)) {}
    template <class Duration>
    FormatValue(std::chrono::sys_time<Duration> time) : _value(std::chrono::time_point_cast<Ticks>(time)) {}

    // Writes the value. Without a pattern, a bool becomes "True" or "False", a number gets the fewest digits that
    // identify it, and a date looks like 01/31/2026 08:05:09. A pattern for numbers is a letter with digits, such as
    // D2, X8, F2 or N0, or shows what the number looks like, such as 00, #,# or $0.00. For dates and time spans, see
    // dates.h.
    std::string Text(std::string_view pattern = {}) const;

private:
    struct Integer {
        std::int64_t bits;
        std::size_t size;
        bool isSigned;
    };

    std::variant<std::monostate, bool, Integer, float, double, std::string, Ticks, UtcTime> _value;
};

// Puts the values into the numbered places of a text. A place without a value stays in the text, so that a wrong
// translation is visible, but doesn't stop the game.
std::string FormatValues(std::string_view pattern, std::span<const FormatValue> values);

template <class... Values>
std::string Format(std::string_view pattern, const Values&... values) {
    return FormatValues(pattern, std::array<FormatValue, sizeof...(Values)>{FormatValue(values)...});
}

}  // namespace stage
