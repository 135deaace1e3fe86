// Keys in shared links, which tell the server who has shared what. A player who follows such a link gets a gift.
#pragma once

#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/friends/share_words.h"

namespace Engine {

class EngagementKeyFeature final : public BaseFeature {
public:
    // Sends the server the key from a link or notification that the player has opened.
    void Activate(const std::string& key);

    // Shares a link with a new key on the social network. Calls back once, with a failure if the player hasn't shared
    // it.
    void ShareFacebook(const std::string& itemType, const std::string& shareType, const std::string& itemId,
        ResultCallback onComplete = {}, const ShareWords& words = {}) const;

private:
    void Initialize() override;
};

}  // namespace Engine
