// For sources that look into JSON. Costs every one of them nearly a second to compile.
#pragma once

#include <nlohmann/json.hpp>

#include "stage/core/describe.h"

namespace stage {

// Plain data, without references to scene objects or assets.
template <class T>
Json ToJson(const T& value) {
    return ValueTypeOf<T>().Write(&value);
}

}  // namespace stage
