// Reads the parameters of links.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "framework/engine.h"

namespace Foundation {

// The parameters by their names, in lower case.
using LinkParameters = std::map<std::string, std::string, std::less<>>;

// Returns the parameters of a link. If a value is an address itself, even one that was encoded several times, its
// parameters are added. If a name occurs again, the first value stays.
LinkParameters ParseLink(std::string_view address);

}  // namespace Foundation
