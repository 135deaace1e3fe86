// Reads the parameters of links.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "framework/engine.h"

namespace Foundation {

// The parameters of a link. The keys are their names in lower case.
using LinkParameters = std::map<std::string, std::string, std::less<>>;

// Returns the parameters of a link. If a value is itself an address, even one that was encoded several times, the
// parameters of that address are added too. If the link and that address have a parameter of the same name, the first
// value stays.
LinkParameters ParseLink(std::string_view address);

}  // namespace Foundation
