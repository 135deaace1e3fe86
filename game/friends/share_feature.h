// Shares things with people outside the game: invitations, successes, and requests for gifts.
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
    // Whether the player wants to share, as chosen on the last screen with a checkbox for it.
    bool IsFacebookShareToggleOn = true;

    bool IsShareEnabled() const;
    // Whether the player wants the game to offer sharing. A setting, which is stored on this device.
    bool IsSharingEnabled() const;
    void EnableSharing(bool isOn);
    // Whether the player can share on the social network. False unless they have signed in with it.
    bool IsFacebookShareEnabled() const;
    // Whether the game offers to share the player's successes, which the player can switch off.
    bool OffersStories() const;

    // These call back once, with a failure if the player hasn't shared anything.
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
