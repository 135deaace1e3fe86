// Links that bring a present: whoever has shared one is known by its key.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace Engine {

class FreebiesFeature final : public BaseFeature {
public:
    // Of the link that has led the player here, now or later in this run.
    void GetDeepLinkValueAsync();
};

}  // namespace Engine
