/*
 * Turns values into text by way of decimal digits. FormatValues finds the numbered places and asks
 * each FormatValue for its text, which picks a writer by the type it holds. Numbers become a
 * Decimal, the pattern becomes a Layout, and Write joins the two; hexadecimal patterns for
 * integers work on the bits instead. Rounding is done on the decimal digits, not in binary, so the
 * result matches the digits that a reader would see.
 */
#include "stage/system/format.h"

#include <charconv>

#include "stage/system/dates.h"

namespace stage {

namespace {

// A number in decimal digits. If `digits` is "12345" and `point` is 2, the number is 12.345.
struct Decimal {
    bool isNegative = false;
    std::string digits;
    // May be negative or larger than the number of digits: 0.00123 has the digits "123" and the
    // point -2, and 12500 has "125" and 5.
    int point = 0;

    // Holds because DropZeros leaves no digits of a zero. Call it after each change of the digits.
    bool IsZero() const { return digits.empty(); }
    // Places outside the digits are zeros, so Write can pad on both sides without special cases.
    char At(int place) const {
        return place >= 0 && place < static_cast<int>(digits.size()) ? digits[static_cast<std::size_t>(place)] : '0';
    }

    // Rounds halves away from zero, as a person would do with these digits: 2.675 becomes 2.68.
    void RoundTo(int decimals) {
        // The number of digits to keep. It is negative if even the first dropped place lies before
        // all digits, and the result is then zero.
        const int kept = point + decimals;
        if (kept >= static_cast<int>(digits.size())) return;
        const bool isUp = kept >= 0 && digits[static_cast<std::size_t>(kept)] >= '5';
        digits.resize(static_cast<std::size_t>(std::max(kept, 0)));
        if (isUp) {
            while (!digits.empty() && digits.back() == '9') digits.pop_back();
            if (!digits.empty()) {
                ++digits.back();
            } else {
                // Only nines were left, so the number gains a place: 9.99 with one decimal keeps
                // "99", which becomes "1" with the point moved from 1 to 2, that is 10.
                digits = "1";
                ++point;
            }
        }
        DropZeros();
    }

    void DropZeros() {
        while (!digits.empty() && digits.back() == '0') digits.pop_back();
        if (digits.empty()) point = 0;
    }
};

// How to write a number. Read from a pattern that shows what the number looks like, such as #,##0.00.
struct Layout {
    int wholeDigits = 1;
    int fewestDecimals = 0;
    int mostDecimals = 0;
    bool hasGroups = false;
    std::string before;
    std::string after;
};

template <class T>
Decimal ToDecimal(T value) {
    // Without a precision, to_chars writes the fewest digits that give the same value when read
    // back as a T. That is why a float isn't turned into a double first: 4.99f would then bring
    // digits such as 4.98999977.
    char buffer[64];
    const char* end = nullptr;
    if constexpr (std::is_floating_point_v<T>)
        end = std::to_chars(buffer, std::end(buffer), value, std::chars_format::scientific).ptr;
    else end = std::to_chars(buffer, std::end(buffer), value).ptr;

    std::string_view text(buffer, static_cast<std::size_t>(end - buffer));
    Decimal number;
    number.isNegative = text.starts_with('-');
    if (number.isNegative) text.remove_prefix(1);
    if (const std::size_t e = text.find('e'); e != std::string_view::npos) {
        // from_chars doesn't accept a plus sign, so skip it.
        const std::string_view exponent = text.substr(text[e + 1] == '+' ? e + 2 : e + 1);
        std::from_chars(exponent.data(), exponent.data() + exponent.size(), number.point);
        // Scientific notation has one digit before the point, but a Decimal counts from before the
        // first digit: 1.25e+04 gets the point 5.
        ++number.point;
        text = text.substr(0, e);
    } else {
        number.point = static_cast<int>(text.size());
    }
    for (const char c : text)
        if (c != '.') number.digits += c;
    number.DropZeros();
    return number;
}

std::string Write(Decimal number, const Layout& layout) {
    // Round before choosing the sign, so that -0.001 with two decimals becomes 0.00 without a
    // minus.
    number.RoundTo(layout.mostDecimals);
    std::string text = number.isNegative && !number.IsZero() ? "-" : "";
    text += layout.before;
    const int whole = std::max(number.point, layout.wholeDigits);
    // `left` counts the whole digits still to write, including this one. For 12500, a comma
    // follows the digit at which 4 are left: 12,500. For 5 with two whole digits, the first place
    // is -1, which gives 05.
    for (int left = whole; left > 0; --left) {
        text += number.At(number.point - left);
        if (layout.hasGroups && left > 1 && left % 3 == 1) text += ',';
    }
    const int decimals = std::max(static_cast<int>(number.digits.size()) - number.point, layout.fewestDecimals);
    if (decimals > 0) text += '.';
    for (int i = 0; i < decimals; ++i) text += number.At(number.point + i);
    return text + layout.after;
}

// Writes the fewest digits that identify the number. Very large and very small numbers get a power of ten.
std::string WriteShortest(const Decimal& number) {
    constexpr int largest = 15, smallest = -4;
    // No number here has 1000 decimals, so nothing is rounded. 0.0001 has the point -3 and is
    // written in full; 0.00001 has -4 and becomes 1E-05.
    if (number.point <= largest && number.point > smallest) return Write(number, {.mostDecimals = 1000});
    Decimal mantissa = number;
    mantissa.point = 1;
    const int exponent = number.point - 1;
    const std::string power = std::to_string(std::abs(exponent));
    return Write(mantissa, {.mostDecimals = 1000}) + (exponent < 0 ? "E-" : "E+") + (power.size() < 2 ? "0" : "") +
           power;
}

// Characters other than places are copied before or after the number, and a backslash makes the
// next character such a literal. #,##0.00 gives groups, one whole digit and exactly two decimals;
// 0.0# gives one or two decimals.
Layout ReadPicture(std::string_view picture) {
    constexpr std::string_view places = "0#.,";
    Layout layout{.wholeDigits = 0};
    bool hasPlaces = false, isFraction = false;
    for (std::size_t i = 0; i < picture.size(); ++i) {
        const char c = picture[i];
        if (places.find(c) == std::string_view::npos) {
            const bool isEscape = c == '\\' && i + 1 < picture.size();
            (hasPlaces ? layout.after : layout.before) += isEscape ? picture[++i] : c;
            continue;
        }
        hasPlaces = true;
        if (c == '.') isFraction = true;
        else if (c == ',') layout.hasGroups = true;
        else if (!isFraction) layout.wholeDigits += c == '0' || layout.wholeDigits > 0;
        else if (++layout.mostDecimals; c == '0') layout.fewestDecimals = layout.mostDecimals;
    }
    return layout;
}

// The pattern mustn't be empty.
std::string WriteNumber(const Decimal& number, std::string_view pattern) {
    // A letter with at most two digits, such as F2, is one of the common formats. Any other pattern shows what the
    // number looks like.
    int digits = -1;
    const char* end = pattern.data() + pattern.size();
    // This is also true for 00, whose first character isn't a letter. The switch finds no case for
    // it, and it is read as a picture after all.
    const bool isLetter = pattern.size() == 1 || std::from_chars(pattern.data() + 1, end, digits).ptr == end;
    if (isLetter && pattern.size() <= 3) {
        const int decimals = digits < 0 ? 2 : digits;
        switch (pattern.front()) {
            case 'D':
            case 'd': return Write(number, {.wholeDigits = std::max(digits, 1)});
            case 'F':
            case 'f': return Write(number, {.fewestDecimals = decimals, .mostDecimals = decimals});
            case 'N':
            case 'n': return Write(number, {.fewestDecimals = decimals, .mostDecimals = decimals, .hasGroups = true});
            default: break;
        }
    }
    return Write(number, ReadPicture(pattern));
}

template <std::floating_point T>
std::string WriteFloat(T value, std::string_view pattern) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value < 0 ? "-Infinity" : "Infinity";
    return pattern.empty() ? WriteShortest(ToDecimal(value)) : WriteNumber(ToDecimal(value), pattern);
}

std::string WriteHex(std::uint64_t bits, std::size_t size, std::string_view pattern) {
    // A negative value was extended to 64 bits, so cut it back to its own size: -1 in one byte
    // gives FF. Eight bytes need no mask, and shifting by 64 would be undefined.
    if (size < sizeof bits) bits &= (std::uint64_t{1} << (8 * size)) - 1;
    std::size_t digits = 1;
    std::from_chars(pattern.data() + 1, pattern.data() + pattern.size(), digits);
    const char* symbols = pattern.front() == 'X' ? "0123456789ABCDEF" : "0123456789abcdef";
    std::string text;
    // Collects the lowest digit first and reverses the text at the end. X8 turns 255 into
    // 000000FF.
    for (; bits != 0 || text.size() < std::min<std::size_t>(digits, 99); bits >>= 4) text += symbols[bits & 15];
    return {text.rbegin(), text.rend()};
}

bool IsHexPattern(std::string_view pattern) {
    return !pattern.empty() && (pattern.front() == 'X' || pattern.front() == 'x') &&
           pattern.find_first_not_of("0123456789", 1) == std::string_view::npos;
}

}  // namespace

std::string FormatValue::Text(std::string_view pattern) const {
    struct Writer {
        std::string_view pattern;

        std::string operator()(std::monostate) const { return {}; }
        std::string operator()(bool value) const { return value ? "True" : "False"; }
        std::string operator()(const Integer& value) const {
            // An unsigned value above the signed range is stored as a negative one. This brings it
            // back, and isSigned tells which of the two to write.
            const auto bits = static_cast<std::uint64_t>(value.bits);
            if (pattern.empty()) return value.isSigned ? std::to_string(value.bits) : std::to_string(bits);
            if (IsHexPattern(pattern)) return WriteHex(bits, value.size, pattern);
            return WriteNumber(value.isSigned ? ToDecimal(value.bits) : ToDecimal(bits), pattern);
        }
        std::string operator()(float value) const { return WriteFloat(value, pattern); }
        std::string operator()(double value) const { return WriteFloat(value, pattern); }
        std::string operator()(const std::string& value) const { return value; }
        std::string operator()(Ticks value) const { return TimeSpanText(value, pattern); }
        std::string operator()(UtcTime value) const {
            if (pattern == "o" || pattern == "O") return IsoText(value);
            return DateText(value, pattern.empty() ? "MM/dd/yyyy HH:mm:ss" : pattern);
        }
    };
    return std::visit(Writer{pattern}, _value);
}

std::string FormatValues(std::string_view pattern, std::span<const FormatValue> values) {
    std::string text;
    while (!pattern.empty()) {
        const std::size_t brace = pattern.find_first_of("{}");
        text += pattern.substr(0, brace);
        if (brace == std::string_view::npos) break;
        pattern.remove_prefix(brace);
        // A doubled brace stands for a single one.
        if (pattern.size() > 1 && pattern[1] == pattern[0]) {
            text += pattern[0];
            pattern.remove_prefix(2);
            continue;
        }
        std::size_t index = 0;
        const std::size_t close = pattern.find('}');
        // Without a closing brace, only the opening one is copied, and the search goes on right
        // after it.
        const std::string_view place = pattern.substr(0, close == std::string_view::npos ? 1 : close + 1);
        const char* end = place.data() + place.size();
        const auto [rest, error] = std::from_chars(place.data() + 1, end, index);
        // If a number was read, `rest` points at the closing brace or before it, so it may be
        // dereferenced. In {1:00}, it points at the colon, and the pattern is 00.
        const bool isFilled =
            place.size() > 2 && error == std::errc() && index < values.size() && (*rest == ':' || *rest == '}');
        if (isFilled)
            text += values[index].Text(*rest == ':' ? std::string_view(rest + 1, end - 1) : std::string_view());
        else text += place;
        pattern.remove_prefix(place.size());
    }
    return text;
}

}  // namespace stage
