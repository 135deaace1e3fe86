#pragma once

#include <span>
#include <string_view>

namespace Foundation {

// Which features start first, by name. The others follow in the order of their registration.
struct FeatureOrder {
    static inline std::span<const std::string_view> First;
};

}  // namespace Foundation
