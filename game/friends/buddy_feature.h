// The player's friends: who they are, where they are, and what he asks of them.
//
//     // Wherever a player is shown. Nothing happens when he is a friend already, or has been asked.
//     GetFeature<BuddyFeature>()->RequestAddBuddy({.UserId = id, .Name = name, .PictureId = picture});
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/one_by_one.h"
#include "framework/core/questions.h"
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

// Somebody who is asked to be a friend.
struct BuddyData {
    int UserId = 0;
    std::string Name;
    std::string FbId, PictureId, ProfileImageName;
};

class BuddyFeatureConfig final : public BaseFeatureConfig {
public:
    std::string Year = "year", Month = "month", Week = "week", Day = "day", Hour = "hour";
    std::string LessThanAnHour = "Less than an hour";
    // Seconds between two notes of a kind.
    float BuddyNotificationsCooldown = 10;
    STAGE_DESCRIBE(BuddyFeatureConfig, (BaseFeatureConfig), Year, Month, Week, Day, Hour, LessThanAnHour,
        BuddyNotificationsCooldown)
};

class BuddyFeature final : public BaseFeature {
public:
    using Buddy = std::shared_ptr<const BuddyUser>;

    // All but the last ones name whom they are about.
    stage::Event<int> OnBuddyAddedEvent, OnBuddyDeletedEvent;
    // Also of people who are no friends yet.
    stage::Event<int> OnBuddyOnlineChangedEvent, OnBuddyRoomChangedEvent, OnBuddyLevelChangedEvent;
    stage::Event<const Result<BuddyData>&> OnRequestToAddBuddyCompleted;
    stage::Event<const BlockedUser&> OnUserBlocked;
    stage::Event<> OnUserUnblocked;
    stage::Event<> OnBuddiesFetched;
    // Whatever the server has said.
    stage::Event<> OnFetchAnswered;

    BuddyFeature();
    ~BuddyFeature() override;

    // Once when the lobby has opened; the feature asks again whenever the connection was lost.
    void FetchBuddies(ResultCallback onComplete = {});
    bool IsInitialised() const { return _isInitialised; }
    bool HasAnswer() const { return _hasAnswer; }

    // In the order in which they came. Each stays the same object while he is a friend.
    std::vector<Buddy> Friends() const;
    // Nothing for somebody who is no friend.
    const BuddyUser* TryGetBuddy(int userId) const;
    bool IsYourBuddy(int userId) const { return TryGetBuddy(userId) != nullptr; }
    bool IsPendingToAddBuddy(int userId) const { return _pendingAddBuddyRequests.contains(userId); }
    // Without those whom the player has blocked.
    std::vector<int> GetOnlineIds() const;
    int GetOnlineCount() const { return static_cast<int>(GetOnlineIds().size()); }
    int GetUnblockedCount() const;
    std::vector<std::string> GetSessionIds() const;

    // All of these call back once, when the server has answered.
    void RequestAddBuddy(const BuddyData& buddy, ResultCallback onAsked = {});
    void RequestToRemoveBuddy(int userId, ResultCallback onRemoved = {});
    void RequestBuddyFavorite(int userId, bool isFavorite, ResultCallback onComplete = {});
    void RequestToUnblockBuddy(int userId, ResultCallback onUnblocked = {});
    // Through the social network.
    void RequestInviteFacebookFriends(const ResultCallback& onComplete);

    // The server knows already, or need not know.
    void AddBlockedUser(const BlockedUser& blockedUser);
    void AddBuddy(BuddyUser buddy);
    // The player has said yes to this letter.
    void AddBuddyFromMessage(const MailMessage& letter);
    void SetBuddyRoom(int userId, const BuddyRoom& room);
    void SetBuddieUnreadCount(const std::string& sessionId, int unreadCount);

    // "5 hours ago". Empty after a day.
    std::string GetLastLoginString(std::int64_t lastLogin) const;
    // Whether the player wants to hear who comes and who writes.
    static bool BuddyNotifications();
    // Seconds for which there is no second note of the same kind.
    float Duration() const;

private:
    struct Presence;
    // There is one at a time, and then none for a while.
    struct QuietPeriod {
        bool IsOver() const { return !Timer || !Timer->IsActive(); }
        TimerPtr Timer;
    };

    void Initialize() override;
    void OnDispose() override;

    void Apply(const pellavo::BuddyFetchResponse& answer, int question);
    // What was told of him before he was a friend.
    void Preload(BuddyUser& buddy) const;
    void OnBuddyIsOnline(const pellavo::BuddyIsOnline& push);
    void OnBuddyInRoom(const pellavo::BuddyInRoom& push);
    void OnBuddyAdd(const pellavo::BuddyAdd& push);
    // He, or the player, has ended the friendship.
    void Lose(int userId);
    void Forget(int userId);
    BuddyUser* Find(int userId);
    void ChangeLevel(int userId, int level);

    void BeQuiet(QuietPeriod& period);
    void ShowNote(const std::string& note, const BuddyUser& buddy);

    std::shared_ptr<const BuddyFeatureConfig> _config;
    stage::OrderedMap<int, std::shared_ptr<BuddyUser>> _friends;
    std::set<int> _pendingAddBuddyRequests;
    // Their news is each friend who was made, lost or given a star.
    Questions _questions;
    std::map<int, OneByOne> _stars;
    // Of anybody whom the server has told of.
    std::map<int, Presence> _presences;
    QuietPeriod _onlineNotes, _roomNotes;
    bool _hasAsked = false, _isInitialised = false, _hasAnswer = false;
};

}  // namespace Engine
