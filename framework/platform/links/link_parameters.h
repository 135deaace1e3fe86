// What stands in a link.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "framework/engine.h"

namespace Foundation {

// Names in lower case.
using LinkParameters = std::map<std::string, std::string, std::less<>>;

// A value may be an address itself, encoded several times over: its parameters count as well, and the first one of a
// name stays.
LinkParameters ParseLink(std::string_view address);

}  // namespace Foundation
