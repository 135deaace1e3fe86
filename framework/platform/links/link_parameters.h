// Reads the parameters of links.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "framework/engine.h"

namespace Foundation {

// The parameters by their names, in lower case.
using LinkParameters = std::map<std::string, std::string, std::less<>>;

// Returns the parameters of a link. A value may itself be an address, even one that was encoded several times. The
// parameters of that address are added too. If both have a parameter of the same name, the first value stays.
LinkParameters ParseLink(std::string_view address);

}  // namespace Foundation
