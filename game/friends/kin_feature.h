// Whoever follows an invitation becomes a guest of whoever sent it: this feature tells the server of it, and knows how
// far the player's own guests are.
#pragma once

#include <string>
#include <vector>

#include "framework/core/base_config.h"
#include "framework/core/base_feature.h"
#include "framework/core/questions.h"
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
    // The board is there.
    stage::Event<> OnKinFeatureInitialized;
    stage::Event<const KinUser&> OnKinAdded;
    // With his id; also when the server says what is known already.
    stage::Event<const std::string&> OnKinUpdated;

    bool IsEnabled() const { return _config->IsEnabled; }
    bool IsInitialized() const { return _isInitialized; }
    // What the server wants the popup to be drawn by. Usually empty.
    const std::string& ConfigKinLeaderBoardAssetName() const { return _assetName; }
    int KinMaxTiers() const { return static_cast<int>(_tiers.size()); }

    // Whether the player has followed an invitation here, now or later in this run.
    void GetDeepLinkValueAsync();
    void ActivateInviter(const std::string& inviterId);
    void KinAdd(const std::string& leaderUserId, ResultCallback onComplete = {});

    void GetKinLeaderBoard(ResultCallback onComplete = {});
    const std::vector<KinUser>& GetKinUsers() const { return _kinUsers; }
    const KinUser* GetUser(const std::string& userId) const;
    const KinTier* TryGetTier(int tier) const;
    // How many have something for the player.
    int GetCompletedCount() const;

    void KinClaim(int tier, const std::string& kinUserId, RewardCallback onComplete);
    void ShowFriendsRewardsPopup(int tabIndex, const PopupOptions& options = {});

private:
    void Initialize() override;
    void OnKinLeaderBoardResponse(const pellavo::KinLeaderBoardResponse& answer);
    void Store(KinUser user, bool isFirstBoard);
    KinUser* FindUser(const std::string& userId);
    // Tells that he has changed, also when there is no such guest.
    template <class Change>
    void Update(const std::string& userId, Change change);
    void CompleteTier(KinUser& user) const;
    // On the button of the friends.
    void CountCompleted();

    std::shared_ptr<const KinConfig> _config;
    bool _isInitialized = false;
    Questions _questions;
    std::string _assetName;
    std::vector<KinTier> _tiers;
    // Who has come last is the first.
    std::vector<KinUser> _kinUsers;
    JointClaims<> _claims;
};

}  // namespace Engine
