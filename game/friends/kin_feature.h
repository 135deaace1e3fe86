// A player who follows an invitation becomes a guest of the player who has sent it. This feature reports that to the
// server, and knows the progress of the player's own guests.
#pragma once

#include <string>
#include <vector>

#include "framework/core/base_config.h"
#include "framework/core/base_feature.h"
#include "framework/core/request_tracker.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "framework/ui/popups/popup_options.h"
#include "game/friends/kin_user.h"
#include "game/inventory/joint_claims.h"

namespace Engine {

class KinConfig final : public BaseFeatureConfig {
    STAGE_DESCRIBE(KinConfig, (BaseFeatureConfig))
};

class KinFeature final : public BaseFeature {
public:
    // Raised when the guests have been fetched for the first time.
    stage::Event<> OnKinFeatureInitialized;
    stage::Event<const KinUser&> OnKinAdded;
    // Raised with the guest's user id, even if nothing has changed.
    stage::Event<const std::string&> OnKinUpdated;

    bool IsEnabled() const { return _config->IsEnabled; }
    bool IsInitialized() const { return _isInitialized; }
    // The template that the server has chosen for the popup. Usually empty.
    const std::string& ConfigKinLeaderBoardAssetName() const { return _assetName; }
    int KinMaxTiers() const { return static_cast<int>(_tiers.size()); }

    // Waits for a link with an invitation, and then tells the server who has sent it. The player may have followed the
    // link already, or may follow it while the client is running.
    void GetDeepLinkValueAsync();
    void ActivateInviter(const std::string& inviterId);
    void KinAdd(const std::string& leaderUserId, ResultCallback onComplete = {});

    void GetKinLeaderBoard(ResultCallback onComplete = {});
    const std::vector<KinUser>& GetKinUsers() const { return _kinUsers; }
    const KinUser* GetUser(const std::string& userId) const;
    const KinTier* TryGetTier(int tier) const;
    // Returns the number of guests with a reward to claim, except guests for whom only the reward of the last tier is
    // left.
    int GetCompletedCount() const;

    void KinClaim(int tier, const std::string& kinUserId, RewardCallback onComplete);
    void ShowFriendsRewardsPopup(int tabIndex, const PopupOptions& options = {});

private:
    void Initialize() override;
    void OnKinLeaderBoardResponse(const pellavo::KinLeaderBoardResponse& answer);
    void Store(KinUser user, bool isFirstBoard);
    KinUser* FindUser(const std::string& userId);
    // Changes the guest if the list contains them. Raises OnKinUpdated in any case.
    template <class Change>
    void Update(const std::string& userId, Change change);
    void CompleteTier(KinUser& user) const;
    // Updates the number on the button that opens the list of friends.
    void CountCompleted();

    std::shared_ptr<const KinConfig> _config;
    bool _isInitialized = false;
    RequestTracker _requestTracker;
    std::string _assetName;
    std::vector<KinTier> _tiers;
    // Guests who join while the client is connected are added at the front. Guests from a fetched list are added at the
    // end.
    std::vector<KinUser> _kinUsers;
    JointClaims<> _claims;
};

}  // namespace Engine
