// Where everything leaves the game that players want to tell others: an invitation, what they have reached, or what
// they would like to be given.
//
//     GetFeature<ShareFeature>()->ShareFacebook("level", "share", std::to_string(level));
#pragma once

#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/friends/share_words.h"

namespace Engine {

class ShareFeature final : public BaseFeature {
public:
    // As the player has left the box on the last screen that had one.
    bool IsFacebookShareToggleOn = true;

    bool IsShareEnabled() const;
    // Only for whoever has come by the social network.
    bool IsFacebookShareEnabled() const;
    // Of itself, when he has reached something. He may have switched that off.
    bool OffersStories() const;

    // Both call back once, with a failure unless it was shared.
    void ShareNative(const std::string& itemType, const std::string& shareType, const std::string& itemId,
        ResultCallback onComplete = {}, const ShareWords& words = {}) const;
    void ShareFacebook(const std::string& itemType, const std::string& shareType, const std::string& itemId,
        ResultCallback onComplete = {}, const ShareWords& words = {}) const;

private:
    void Initialize() override;
    void FetchStoryLink(const std::string& itemType, const std::string& shareType, const std::string& itemId,
        ResultCallbackOf<std::string> onFetched) const;
};

}  // namespace Engine
