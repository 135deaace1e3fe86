// The definition of Json. Include it only where Json values are used: it adds nearly a second to the compile time.
#pragma once

#include <nlohmann/json.hpp>

#include "stage/core/describe.h"

namespace stage {

// Returns `value` as JSON. It must be plain data, without references to scene objects or assets.
template <class T>
Json ToJson(const T& value) {
    return ValueTypeOf<T>().Write(&value);
}

}  // namespace stage
