// Stands in front of every log sink: logs leave the device, credentials and private texts must not.
#pragma once

#include <string>

#include "framework/engine.h"

namespace Foundation {

// Hides credentials, receipts and what players write wherever they are named, mail addresses, and the queries of
// addresses.
std::string RedactLog(std::string text);

}  // namespace Foundation
