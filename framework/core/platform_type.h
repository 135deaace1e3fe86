// Which platform this build is for.
#pragma once

#include "framework/engine.h"
#include "stage/core/enum.h"

namespace Foundation {

enum class PlatformType { All, Android, WebGL, iOS, Unknown };
BOOST_DESCRIBE_ENUM(PlatformType, All, Android, WebGL, iOS, Unknown)

// Which store and sign-in the game uses on the platform. Facebook is the game inside the social network's page, Webapp
// is the game on its own page.
enum class PlatformAppType { Unknown, Android, Amazon, iOS, Facebook, Webapp };
BOOST_DESCRIBE_ENUM(PlatformAppType, Unknown, Android, Amazon, iOS, Facebook, Webapp)

// The server doesn't know desktop clients, so this client signs in, buys and loads its assets like an Android client.
constexpr PlatformType GetRuntimePlatform() { return PlatformType::Android; }

}  // namespace Foundation
