// Invitations, and the front row: whoever has followed one takes a seat there, which pays the player once.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "framework/core/base_config.h"
#include "framework/core/base_feature.h"
#include "framework/core/questions.h"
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
    // Stands behind the player's name.
    std::string InviteDescription = " invited you to play PELLAVO!";
    std::string InviteIconUrl;
    STAGE_DESCRIBE(InviteFeatureConfig, (BaseFeatureConfig), InviteTitle, InviteDescription, InviteIconUrl)
};

// A seat of the front row.
struct InviterSlot {
    // From 1.
    int Id = 0;
    // Nothing when the catalogue does not know it.
    const GameContentPackage* Package = nullptr;
};

class InviteFeature final : public BaseFeature {
public:
    stage::Event<> OnInviteFeatureInitialized;
    stage::Event<const pellavo::SharedInvitee&> OnInviteeAdded;
    // By his id.
    stage::Event<const std::string&> OnInviteeUpdated;
    // After each claim.
    stage::Event<> OnCooldownChange;

    bool IsEnabled() const { return _config->IsEnabled; }
    bool IsInitialized() const { return _isInitialized; }

    void InitializeInviteBoard();

    // Calls back once, with a failure unless it was shared.
    void SendInvite(ResultCallback onShared);

    void ClaimSlot(const std::string& inviteeUserId, RewardCallback onComplete);
    // His seat is paid: the popup that told of him closes.
    void SlotCollected(const std::string& userId);

    // How many have something for the player.
    int GetCompletedCount() const;
    // After the last seat the row rests for a while.
    bool IsCooldown() const;
    // Milliseconds since 1970, or 0.
    std::int64_t Cooldown() const { return _cooldown; }
    bool HasInvitee(const std::string& userId) const { return GetInvitee(userId) != nullptr; }
    const pellavo::SharedInvitee* GetInvitee(const std::string& userId) const;
    const pellavo::SharedInvitee* TryGetSlotUser(int slotId) const;
    const InviterSlot* GetSlot(int slotId) const;
    const GameContentPackage* TryGetSlotPackage(int slotId) const;

private:
    void Initialize() override;
    // Whoever waits for a claim may hold this feature.
    void OnDispose() override { _claims = {}; }
    void OnBoard(const pellavo::InviterBoardResponse& answer);
    void Announce(const pellavo::SharedInvitee& invitee);
    template <class Change>
    void Update(const std::string& userId, Change change);
    // On the button of the friends.
    void CountCompleted();
    // "Ada invited you …"
    std::string InviteText() const;
    void GenerateInviteLink();
    void ShareLink(const std::string& link);
    // A link that he has copied is shared; he has still to send it.
    void EndInvite(bool isShared, bool isSent = false);

    std::shared_ptr<const InviteFeatureConfig> _config;
    bool _isInitialized = false;
    Questions _questions;
    std::vector<InviterSlot> _slots;
    std::vector<pellavo::SharedInvitee> _invitees;
    // By invitee: the popups that tell of them.
    std::map<std::string, int> _inviteePopups;
    std::int64_t _cooldown = 0;
    JointClaims<> _claims;
    ResultCallback _onShared;
    bool _isWaitingForLink = false;
};

}  // namespace Engine
