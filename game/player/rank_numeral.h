#pragma once

#include <string>
#include <utility>

namespace Engine {

// "III". A plain number beside the level reads like a second one.
inline std::string RankNumeral(int number) {
    constexpr std::pair<int, const char*> Signs[] = {{10, "X"}, {9, "IX"}, {5, "V"}, {4, "IV"}, {1, "I"}};
    std::string numeral;
    for (const auto& [value, sign] : Signs)
        for (; number >= value; number -= value) numeral += sign;
    return numeral;
}

}  // namespace Engine
