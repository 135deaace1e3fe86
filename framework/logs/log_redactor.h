// All logs pass through here before they are written or sent. They leave the device, but credentials and private texts
// must not.
#pragma once

#include <string>

#include "framework/engine.h"

namespace Foundation {

// Hides mail addresses, the queries of web addresses, and all values that are named as credentials, receipts or texts
// of players.
std::string RedactLog(std::string text);

}  // namespace Foundation
