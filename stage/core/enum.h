// Converts enumerators to their names and back. Describe an enumeration with BOOST_DESCRIBE_ENUM, beside its
// definition.
#pragma once

#include <charconv>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include <boost/describe/enum.hpp>
#include <boost/describe/enumerators.hpp>
#include <boost/mp11/algorithm.hpp>

namespace stage {

bool EqualIgnoringCase(std::string_view a, std::string_view b);

template <class E>
concept DescribedEnum = std::is_enum_v<E> && boost::describe::has_describe_enumerators<E>::value;

template <DescribedEnum E, class Visitor>
void ForEachEnumerator(Visitor&& visit) {
    boost::mp11::mp_for_each<boost::describe::describe_enumerators<E>>(
        [&](auto d) { visit(d.value, std::string_view(d.name)); });
}

template <DescribedEnum E>
bool IsEnumerator(E value) {
    bool isKnown = false;
    ForEachEnumerator<E>([&](E known, std::string_view) { isKnown |= known == value; });
    return isKnown;
}

// Returns the name of an enumerator, or its number if it has no name.
template <DescribedEnum E>
std::string EnumName(E value) {
    std::string name = std::to_string(static_cast<std::int64_t>(value));
    ForEachEnumerator<E>([&](E known, std::string_view text) {
        if (known == value) name = text;
    });
    return name;
}

enum class EnumText { Exact, IgnoreCase };

// Reads the name of an enumerator, or a decimal number.
template <DescribedEnum E>
std::optional<E> ParseEnum(std::string_view text, EnumText mode = EnumText::Exact) {
    std::optional<E> result;
    ForEachEnumerator<E>([&](E value, std::string_view name) {
        if (!result && (mode == EnumText::Exact ? name == text : EqualIgnoringCase(name, text))) result = value;
    });
    if (result) return result;
    std::underlying_type_t<E> number{};
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error == std::errc() && end == text.data() + text.size() && !text.empty()) result = static_cast<E>(number);
    return result;
}

}  // namespace stage
