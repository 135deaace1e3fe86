// Stands in front of every log sink: logs leave the device, credentials and private texts must not.
#pragma once

#include <string>

namespace Foundation {

// Hides the values of credentials, receipts and mail addresses wherever they are named, and the queries of addresses.
std::string RedactLog(std::string text);

}  // namespace Foundation
