#include "framework/logs/type_name.h"

#include <boost/core/demangle.hpp>

namespace Foundation {

std::string FullName(std::type_index type) { return boost::core::demangle(type.name()); }

std::string SimpleName(std::type_index type) {
    std::string name = FullName(type);
    // Look only before the angle brackets: the types inside them have their own namespaces.
    const std::size_t separator = name.rfind("::", name.find('<'));
    if (separator != std::string::npos) name.erase(0, separator + 2);
    return name;
}

}  // namespace Foundation
