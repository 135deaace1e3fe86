// The game's code is in namespace Engine. This header lets it use the framework's names without a prefix.
#pragma once

namespace Foundation {}

namespace Engine {
using namespace Foundation;
}
