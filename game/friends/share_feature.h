// Tells friends on the social network what the player has achieved. So far there is nothing to tell them with.
#pragma once

#include <string>

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace Engine {

class ShareFeature final : public BaseFeature {
public:
    // As the player has left the box on the last screen that had one.
    bool IsFacebookShareToggleOn = true;

    bool IsFacebookShareEnabled() const { return false; }
    void ShareFacebook(const std::string& /*itemType*/, const std::string& /*shareType*/,
                       const std::string& /*itemId*/) {}
};

}  // namespace Engine
