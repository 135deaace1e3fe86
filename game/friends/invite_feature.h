// Invitations, and the front row. Guests, who have followed the player's invitation, take seats in the front row. The
// player gets one reward for each taken seat.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "framework/core/base_config.h"
#include "framework/core/base_feature.h"
#include "framework/core/request_tracker.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "game/inventory/joint_claims.h"
#include "protocol/sharedInvitee.pb.h"

namespace pellavo {
class InviterBoardResponse;
}

namespace Engine {

struct GameContentPackage;

class InviteFeatureConfig final : public BaseFeatureConfig {
public:
    std::string InviteTitle = "Join PELLAVO!";
    // The text that follows the player's name in an invitation.
    std::string InviteDescription = " invited you to play PELLAVO!";
    std::string InviteIconUrl;
    STAGE_DESCRIBE(InviteFeatureConfig, (BaseFeatureConfig), InviteTitle, InviteDescription, InviteIconUrl)
};

// A seat in the front row.
struct InviterSlot {
    // The number of the seat, from 1.
    int Id = 0;
    // The reward. Null if the catalogue doesn't contain it.
    const GameContentPackage* Package = nullptr;
};

class InviteFeature final : public BaseFeature {
public:
    stage::Event<> OnInviteFeatureInitialized;
    stage::Event<const pellavo::SharedInvitee&> OnInviteeAdded;
    // Raised with the guest's user id.
    stage::Event<const std::string&> OnInviteeUpdated;
    // Raised after each successful claim.
    stage::Event<> OnCooldownChange;

    bool IsEnabled() const { return _config->IsEnabled; }
    bool IsInitialized() const { return _isInitialized; }

    void InitializeInviteBoard();

    // Lets the player share an invitation. Calls back once, with a failure if the player hasn't shared it.
    void SendInvite(ResultCallback onShared);

    void ClaimSlot(const std::string& inviteeUserId, RewardCallback onComplete);
    // Closes the popup that announces this guest, because the reward has been claimed.
    void SlotCollected(const std::string& userId);

    // Returns the number of guests with a reward to claim.
    int GetCompletedCount() const;
    // Whether the front row is on cooldown, which begins when the rewards of all seats have been claimed. Until it
    // ends, new guests get no seat.
    bool IsCooldown() const;
    // When the cooldown ends, in milliseconds since 1970, or 0.
    std::int64_t Cooldown() const { return _cooldown; }
    bool HasInvitee(const std::string& userId) const { return GetInvitee(userId) != nullptr; }
    const pellavo::SharedInvitee* GetInvitee(const std::string& userId) const;
    const pellavo::SharedInvitee* TryGetSlotUser(int slotId) const;
    const InviterSlot* GetSlot(int slotId) const;
    const GameContentPackage* TryGetSlotPackage(int slotId) const;

private:
    void Initialize() override;
    // Drop the callbacks of unanswered claims: they may keep this feature alive.
    void OnDispose() override { _claims = {}; }
    void OnBoardFetched(const pellavo::InviterBoardResponse& answer);
    void Announce(const pellavo::SharedInvitee& invitee);
    template <class Change>
    void Update(const std::string& userId, Change change);
    // Updates the number on the button that opens the list of friends.
    void CountCompleted();
    // Returns a text such as "Ada invited you …".
    std::string InviteText() const;
    void GenerateInviteLink();
    void ShareLink(const std::string& link);
    // Ends the invitation. If the player has copied the link, `isShared` is true and `isSent` is false, because they
    // still have to send it.
    void EndInvite(bool isShared, bool isSent = false);

    std::shared_ptr<const InviteFeatureConfig> _config;
    bool _isInitialized = false;
    RequestTracker _requestTracker;
    std::vector<InviterSlot> _slots;
    std::vector<pellavo::SharedInvitee> _invitees;
    // The ids of the popups that announce new guests, by the guest's user id.
    std::map<std::string, int> _inviteePopups;
    std::int64_t _cooldown = 0;
    JointClaims<> _claims;
    ResultCallback _onShared;
    bool _isWaitingForLink = false;
};

}  // namespace Engine
