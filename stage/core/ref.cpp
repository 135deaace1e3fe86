/*
 * Turns the compiler's type name into a readable one for the exception that empty references
 * throw.
 */
#include "stage/core/ref.h"

#include <string>

#include <boost/core/demangle.hpp>

namespace stage::detail {

void ThrowGone(const char* type) {
    throw std::logic_error(
        "this reference to " + boost::core::demangle(type) + " is empty: the object was destroyed, or was never set");
}

}  // namespace stage::detail
