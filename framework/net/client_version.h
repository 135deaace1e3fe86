// The client's version as the server compares it.
#pragma once

#include <string>
#include <string_view>

#include "framework/core/result.h"

namespace Foundation::ClientVersionUtils {

// "1004012" for 1.4.12
const std::string& Version();
// 0 when the version is too long for a number.
int VersionCode();
Result<int> GetVersionCode(const std::string& version);
std::string GetPaddedVersion(std::string_view version);

}  // namespace Foundation::ClientVersionUtils
