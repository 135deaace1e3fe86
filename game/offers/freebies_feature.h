// Links that give the player a gift. The key in a link tells the server who has shared it.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace Engine {

class FreebiesFeature final : public BaseFeature {
public:
    // Activates the key of the link that opened the game. If there is none, waits until the player follows a link with
    // a key.
    void GetDeepLinkValueAsync();
};

}  // namespace Engine
