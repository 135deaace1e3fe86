// Which platform this build is for.
#pragma once

#include "stage/core/enum.h"

namespace Foundation {

enum class PlatformType { All, Android, WebGL, iOS, Unknown };
BOOST_DESCRIBE_ENUM(PlatformType, All, Android, WebGL, iOS, Unknown)

// The server knows no desktop: this client signs in, buys and loads its assets as the Android one.
constexpr PlatformType GetRuntimePlatform() { return PlatformType::Android; }

}  // namespace Foundation
