// The client's version in the form that the server compares.
#pragma once

#include <string>
#include <string_view>

#include "framework/core/result.h"

namespace Foundation::ClientVersionUtils {

// Returns "1004012" for 1.4.12.
const std::string& Version();
// Returns the version as an int, or 0 if it can't be converted.
int VersionCode();
Result<int> GetVersionCode(const std::string& version);
std::string GetPaddedVersion(std::string_view version);

}  // namespace Foundation::ClientVersionUtils
