#include "stage/core/ref.h"

#include <string>

#include <boost/core/demangle.hpp>

namespace stage::detail {

void ThrowGone(const char* type) {
    throw std::logic_error(boost::core::demangle(type) + " is gone, or was never there");
}

}  // namespace stage::detail
