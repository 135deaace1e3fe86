// Reads the parameters of links.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "framework/engine.h"

namespace Foundation {

// The parameters of a link. The keys are their names in lower case.
using LinkParameters = std::map<std::string, std::string, std::less<>>;

// Returns the parameters of a link. If a value is itself an address, its parameters are added: a link that ends in
// `?a=1&to=https%3A%2F%2Fexample.org%3Fb%3D2` has a, to and b. If both have a parameter of the same name, the one that
// comes first in the link counts.
LinkParameters ParseLink(std::string_view address);

}  // namespace Foundation
