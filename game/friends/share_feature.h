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
    // Whether the checkbox for sharing is ticked when the popup of a collection or an episode opens. These popups store
    // the player's last choice here.
    bool IsFacebookShareToggleOn = true;

    bool IsShareEnabled() const;
    // Whether sharing is switched on in the settings of this device. Always false unless the player has signed in with
    // the social network.
    bool IsSharingEnabled() const;
    void EnableSharing(bool isOn);
    // Whether the player can share on the social network. False unless they have signed in with it.
    bool IsFacebookShareEnabled() const;
    // Whether the game offers to share the player's successes. The player can switch this off in the settings.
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
