// The game's own code, namespace Engine, names everything of the framework without a prefix.
#pragma once

namespace Foundation {}

namespace Engine {
using namespace Foundation;
}
