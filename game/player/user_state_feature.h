// The player's data as the server knows it. It arrives in two parts, "before" and "after"; nothing can be shown without
// the first.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/request_tracker.h"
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
    // Raised with an empty state if the request fails, and again when a later attempt succeeds.
    stage::Event<const pellavo::UserStateGetAfterResponse&> OnUserStateAfterFetched;
    stage::Event<> OnLimitsChanged;
    // Raised with the id of the new picture.
    stage::Event<const std::string&> OnProfilePictureChanged;
    // Raised by each call of RemoveFromBlockedList, even if the player wasn't blocked.
    stage::Event<> OnRemoveBlockedUser;

    UserStateFeature();
    ~UserStateFeature() override;

    // Fetches the first part of the player's data, then empties the inventory: the server's data includes everything
    // that was deposited before.
    void GetUserStateBefore(ResultCallback onComplete);
    void GetUserStateAfter(ResultCallback onComplete = {});

    // Adds the player's items from the server's data to the inventory. If `updateCurrencies` is false, holds back
    // coins, credits and power-ups, so that GrantWelcomeGift can hand them to a new player.
    void UpdateInventoryService(bool updateCurrencies);
    // Grants everything that was held back. Returns null if there is nothing to grant, for example on a second call.
    std::shared_ptr<PendingReward> GrantWelcomeGift();

    // The two parts of the player's data. Each is empty until the server has sent it. Only this class changes them. The
    // balances and the experience in them stay as they were when the client connected.
    const pellavo::UserStateGetBeforeResponse& UserStateBefore() const { return *_before; }
    const pellavo::UserStateGetAfterResponse& UserStateAfter() const { return *_after; }

    int GetUserId() const;
    // Returns the name of a preference that belongs to this player, and not to others who play on this device.
    std::string OwnKey(const std::string& name) const { return name + std::to_string(GetUserId()); }
    std::string GetFullName() const;
    // Whether this social network id is the player's own. Guests have an empty id or "null", which may match that of
    // another guest.
    bool IsLocalUser(const std::string& fbuid) const;
    int GetPassportViewPermission() const;

    // These functions change only the client's copy of the data. They send nothing to the server.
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

    // Replaces the first part of the data. Public so that tests can invent a player.
    void Install(const pellavo::UserStateGetBeforeResponse& before);

private:
    RequestTracker _requestTracker;
    const std::unique_ptr<pellavo::UserStateGetBeforeResponse> _before;
    const std::unique_ptr<pellavo::UserStateGetAfterResponse> _after;
    std::unique_ptr<pellavo::Items> _welcomeGift;
};

}  // namespace Engine
