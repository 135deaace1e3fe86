// Hides credentials and private texts in logs. All logs pass through here before they are written or sent, because they
// may leave the device.
#pragma once

#include <string>

#include "framework/engine.h"

namespace Foundation {

// Hides email addresses, the queries of web addresses, and values whose names say that they are credentials, receipts
// or messages between players.
std::string RedactLog(std::string text);

}  // namespace Foundation
