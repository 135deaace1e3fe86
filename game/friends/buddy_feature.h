// The player's friends: who and where they are. Also adds and removes them.
//
//     // Asks a player to be friends. Does nothing if they are friends already, or have been asked.
//     GetFeature<BuddyFeature>()->RequestAddBuddy({.UserId = id, .Name = name, .PictureId = picture});
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/command_queue.h"
#include "framework/core/request_tracker.h"
#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "stage/core/clock.h"
#include "stage/core/event.h"
#include "stage/core/ordered_map.h"

namespace pellavo {
class BuddyAdd;
class BuddyFetchResponse;
class BuddyInRoom;
class BuddyIsOnline;
}  // namespace pellavo

namespace Engine {

struct BlockedUser;
struct BuddyRoom;
struct BuddyUser;
struct MailMessage;

// A player to whom a friend request is sent.
struct BuddyData {
    int UserId = 0;
    std::string Name;
    std::string FbId, PictureId, ProfileImageName;
};

class BuddyFeatureConfig final : public BaseFeatureConfig {
public:
    std::string Year = "year", Month = "month", Week = "week", Day = "day", Hour = "hour";
    std::string LessThanAnHour = "Less than an hour";
    // Seconds between two notes of the same kind.
    float BuddyNotificationsCooldown = 10;
    STAGE_DESCRIBE(BuddyFeatureConfig, (BaseFeatureConfig), Year, Month, Week, Day, Hour, LessThanAnHour,
        BuddyNotificationsCooldown)
};

class BuddyFeature final : public BaseFeature {
public:
    using Buddy = std::shared_ptr<const BuddyUser>;

    // The events with an int pass the user id.
    stage::Event<int> OnBuddyAddedEvent, OnBuddyDeletedEvent;
    // Raised for every player whom the server reports, even if they aren't a friend yet.
    stage::Event<int> OnBuddyOnlineChangedEvent, OnBuddyRoomChangedEvent, OnBuddyLevelChangedEvent;
    stage::Event<const Result<BuddyData>&> OnRequestToAddBuddyCompleted;
    stage::Event<const BlockedUser&> OnUserBlocked;
    stage::Event<> OnUserUnblocked;
    stage::Event<> OnBuddiesFetched;
    // Raised each time FetchBuddies has succeeded or failed.
    stage::Event<> OnFetchAnswered;

    BuddyFeature();
    ~BuddyFeature() override;

    // Fetches the list of friends. After the first call, the feature fetches the list again by itself when the client
    // has reconnected, and after a failure.
    void FetchBuddies(ResultCallback onComplete = {});
    bool IsInitialised() const { return _isInitialised; }
    bool HasAnswer() const { return _hasAnswer; }

    // Returns the friends in the order in which they were added. Each is the same object until the friendship ends.
    std::vector<Buddy> Friends() const;
    // Returns null if this player isn't a friend.
    const BuddyUser* TryGetBuddy(int userId) const;
    bool IsYourBuddy(int userId) const { return TryGetBuddy(userId) != nullptr; }
    bool IsPendingToAddBuddy(int userId) const { return _pendingAddBuddyRequests.contains(userId); }
    // Returns the friends who are online, except those whom the player has blocked.
    std::vector<int> GetOnlineIds() const;
    int GetOnlineCount() const { return static_cast<int>(GetOnlineIds().size()); }
    int GetUnblockedCount() const;
    std::vector<std::string> GetSessionIds() const;

    // These functions call back once, when the server has answered. RequestAddBuddy calls back immediately if the
    // player is already a friend, or has already been asked.
    void RequestAddBuddy(const BuddyData& buddy, ResultCallback onAsked = {});
    void RequestToRemoveBuddy(int userId, ResultCallback onRemoved = {});
    void RequestBuddyFavorite(int userId, bool isFavorite, ResultCallback onComplete = {});
    void RequestToUnblockBuddy(int userId, ResultCallback onUnblocked = {});
    // Invites friends from the social network.
    void RequestInviteFacebookFriends(const ResultCallback& onComplete);

    // These functions only change the client's data, not the server's.
    void AddBlockedUser(const BlockedUser& blockedUser);
    void AddBuddy(BuddyUser buddy);
    // Adds the sender of a friend request that the player has accepted.
    void AddBuddyFromMessage(const MailMessage& letter);
    void SetBuddyRoom(int userId, const BuddyRoom& room);
    void SetBuddieUnreadCount(const std::string& sessionId, int unreadCount);

    // Returns a text such as "5 hours ago". Empty if the last login was a day ago or longer, so the configured words
    // for longer times are never used.
    std::string GetLastLoginString(std::int64_t lastLogin) const;
    // Whether the player wants notes about friends who come online or send a message, and about friend requests that
    // the player has sent.
    static bool BuddyNotifications();
    // Returns the smallest number of seconds between two notes of the same kind.
    float Duration() const;

private:
    struct Presence;
    // The time after a note during which no other note of the same kind is shown.
    struct QuietPeriod {
        bool IsOver() const { return !Timer || !Timer->IsActive(); }
        TimerPtr Timer;
    };

    void Initialize() override;
    void OnDispose() override;

    void Apply(const pellavo::BuddyFetchResponse& answer, int requestNumber);
    // Fills in what the server has already reported about this player, even before they were a friend.
    void ApplyPresence(BuddyUser& buddy) const;
    void OnBuddyIsOnline(const pellavo::BuddyIsOnline& push);
    void OnBuddyInRoom(const pellavo::BuddyInRoom& push);
    void OnBuddyAdd(const pellavo::BuddyAdd& push);
    // Removes a friend, because either the friend or the player has ended the friendship.
    void Lose(int userId);
    void Forget(int userId);
    BuddyUser* Find(int userId);
    void ChangeLevel(int userId, int level);

    void StartQuietPeriod(QuietPeriod& period);
    void ShowNote(const std::string& note, const BuddyUser& buddy);

    std::shared_ptr<const BuddyFeatureConfig> _config;
    stage::OrderedMap<int, std::shared_ptr<BuddyUser>> _friends;
    std::set<int> _pendingAddBuddyRequests;
    // Remembers which friends were added, removed or marked as favourites while the list of friends was being fetched.
    // The fetched list may be older, and must not undo these changes.
    RequestTracker _requestTracker;
    std::map<int, CommandQueue> _favoriteRequests;
    // What the server has reported about players, by user id. Includes players who aren't friends.
    std::map<int, Presence> _presences;
    QuietPeriod _onlineNotes, _roomNotes;
    bool _isRequested = false, _isInitialised = false, _hasAnswer = false;
};

}  // namespace Engine
