// The player as the server knows him. It tells in two parts: the first is needed before anything can be shown.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/questions.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace pellavo {
class Items;
class SharedLimits_Limit;
class UserStateGetAfterResponse;
class UserStateGetBeforeResponse;
}  // namespace pellavo

namespace Engine {

class PendingReward;
struct BlockedUser;

class UserStateFeature final : public BaseFeature {
public:
    // With an empty state when the server had none to give, and again when it has.
    stage::Event<const pellavo::UserStateGetAfterResponse&> OnUserStateAfterFetched;
    stage::Event<> OnLimitsChanged;
    // With the id of the new one.
    stage::Event<const std::string&> OnProfilePictureChanged;
    // Somebody was let in again, or had been all along.
    stage::Event<> OnRemoveBlockedUser;

    UserStateFeature();
    ~UserStateFeature() override;

    // Empties the inventory too: all that was deposited before is in the answer.
    void GetUserStateBefore(ResultCallback onComplete);
    void GetUserStateAfter(ResultCallback onComplete = {});

    // Adds what the player owns to what was deposited since he was asked for. A new player's first coins, credits and
    // power-ups can be held back, for somebody to hand them over.
    void UpdateInventoryService(bool updateCurrencies);
    // All that was held back. Once: then nothing.
    std::shared_ptr<PendingReward> GrantWelcomeGift();

    // Both are empty until they have arrived. Only this feature changes them; balances and xp stay those of the
    // connection.
    const pellavo::UserStateGetBeforeResponse& UserStateBefore() const { return *_before; }
    const pellavo::UserStateGetAfterResponse& UserStateAfter() const { return *_after; }

    int GetUserId() const;
    // For what the device remembers of him, and not of whoever plays on it next.
    std::string OwnKey(const std::string& name) const { return name + std::to_string(GetUserId()); }
    std::string GetFullName() const;
    // The network's id. A guest has none, and an empty one is his.
    bool IsLocalUser(const std::string& fbuid) const;
    int GetPassportViewPermission() const;

    // What the server has accepted.
    void SetName(const std::string& name);
    void SetProfilePicture(const std::string& profilePicture);
    void SetPassportViewPermission(int permissionId);
    void SetInvisible(bool isInvisible);
    void SetHidePlaying(bool hidePlaying);
    void SetDauber(int dauberId, int colorId);

    void UpdateGiftReceiveLimits(const pellavo::SharedLimits_Limit& giftReceive);
    void SetGiftSendLimit(const pellavo::SharedLimits_Limit& giftSend);
    void SetCollectiblesSendLimit(const pellavo::SharedLimits_Limit& rankedCollectiblesSend);

    std::vector<BlockedUser> GetBlockedList() const;
    bool IsUserBlocked(int userId) const;
    void TryAddBlockedUser(const BlockedUser& blockedUser);
    void RemoveFromBlockedList(int blockedUserId);

    // For tests: a player of their own.
    void Install(const pellavo::UserStateGetBeforeResponse& before);

private:
    Questions _questions;
    const std::unique_ptr<pellavo::UserStateGetBeforeResponse> _before;
    const std::unique_ptr<pellavo::UserStateGetAfterResponse> _after;
    std::unique_ptr<pellavo::Items> _welcomeGift;
};

}  // namespace Engine
