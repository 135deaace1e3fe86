// Which platform this build is for.
#pragma once

#include "framework/engine.h"
#include "stage/core/enum.h"

namespace Foundation {

enum class PlatformType { All, Android, WebGL, iOS, Unknown };
BOOST_DESCRIBE_ENUM(PlatformType, All, Android, WebGL, iOS, Unknown)

// Which of the game's shops and sign-ins it has there. Facebook is the page inside the social network, Webapp our own.
enum class PlatformAppType { Unknown, Android, Amazon, iOS, Facebook, Webapp };
BOOST_DESCRIBE_ENUM(PlatformAppType, Unknown, Android, Amazon, iOS, Facebook, Webapp)

// The server knows no desktop: this client signs in, buys and loads its assets as the Android one.
constexpr PlatformType GetRuntimePlatform() { return PlatformType::Android; }

}  // namespace Foundation
