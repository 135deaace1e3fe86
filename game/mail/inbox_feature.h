// The player's inbox. Letters are fetched at the start, and when the server announces new ones. mail_kinds.h explains
// how features say which letters open by themselves, and which are listed in the inbox.
//
//     // Show the reward. If you don't, it is deposited without animation.
//     GetFeature<InboxFeature>()->ClaimRequest(letter.id, "", WhileAlive([this](const Result<ClaimedMail>& claimed) {
//         if (claimed.Success()) claimed.Data().Reward->ShowIn(*View()->_items);
//     }));
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "framework/core/base_feature.h"
#include "framework/core/request_tracker.h"
#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/popups/popup_options.h"
#include "game/inventory/joint_claims.h"
#include "game/mail/friends_choice.h"
#include "game/mail/gift_types.h"
#include "game/mail/mail_kinds.h"
#include "game/mail/mail_message.h"
#include "stage/core/clock.h"

namespace pellavo {
class GameSummaryResponse;
class MailboxClaimRequest;
class MailboxClaimResponse;
class MailboxIntroResponse;
class MailboxSendResponse;
class PlayerStateChange;
class SharedLimits_Limit_Item;
}  // namespace pellavo

namespace Foundation {
class PopupControllerBase;
}

namespace Engine {

struct MailRequest {
    std::string Type;
    std::vector<int> Receivers;
    std::string CollectibleId;
    std::string GiftType;
    // The name of the screen from which the player sends this, such as "passport".
    std::string Origin;
};

// The argument of BingoActions::Claim, for a button in a bulletin. `messageId` is the bulletin's id, and `action` is
// the button's name in it.
struct ClaimData {
    std::string packageId, messageId, action;
};

struct ClaimedMail {
    std::shared_ptr<const pellavo::MailboxClaimResponse> Answer;
    // Everything that the letters contained, except the rewards in the summary of an unfinished round.
    std::shared_ptr<PendingReward> Reward;
};

class InboxFeature final : public BaseFeature {
public:
    using Letter = std::shared_ptr<MailMessage>;
    using ClaimCallback = ResultCallbackOf<ClaimedMail>;
    static constexpr int NoFriend = -1;

    // Raised when the inbox has been fetched.
    stage::Event<> OnIntroFetched;
    // Raised for letters that are listed in the inbox. OnMessageAdded isn't raised for the letters of the first fetch:
    // use OnIntroFetched. OnMessageRemoved isn't raised for gifts: use OnMessageCountChanged.
    stage::Event<const Letter&> OnMessageAdded, OnMessageRemoved;
    stage::Event<> OnMessageCountChanged;
    // Raised for a letter that isn't shown, but is a signal to the feature that it names.
    stage::Event<const MailMessage&> OnFeatureFlagReceived;
    // Raised when the player has claimed a letter with the summary of a round. Passes the summary, and the id of the
    // round's room.
    stage::Event<const pellavo::GameSummaryResponse&, int> OnGameSummaryReceive;
    // Raised when the player has accepted the friend request in this letter.
    stage::Event<const MailMessage&> OnFriendRequestAccepted;
    // Raised when something is sent to friends, and when the server has answered.
    stage::Event<> OnWaitingSendResponse;
    stage::Event<> OnSalesUpdated;

    // Returns what the game does with letters of this type. Features change the result to describe their own letters.
    MailKind& Kind(const std::string& type) { return _kinds[type]; }
    const MailKind& KindOf(const std::string& type) const;
    // Returns the letter's text, or the usual text of its type.
    std::string PurposeOf(const MailMessage& letter) const;

    // Create the popups that ShowInboxPopup and ShowSelectFriendsPopup open. InboxScreens sets these functions, because
    // the popups are in game/inbox/, which this folder can't include.
    std::function<std::shared_ptr<PopupControllerBase>(int tab)> MakeInboxPopup;
    std::function<std::shared_ptr<PopupControllerBase>(FriendsChoice)> MakeFriendPicker;

    // Fetches the inbox. The new letters replace all old ones.
    void FetchInitialMail(ResultCallback onComplete);
    bool IsInitialMailFetched() const { return _isInitialMailFetched; }
    // Fetches the next page of each mailbox.
    void FetchAllMailboxes(ResultCallback onComplete);
    bool IsThereNext() const;
    // Fetches the letters that had to wait because they are about something that wasn't loaded yet, such as a new
    // album. Call this when something of that kind has been loaded.
    void FetchPostponed() { GetMailboxMessages(std::exchange(_postponed, {})); }

    const std::vector<Mailbox>& Mailboxes() const { return _mailboxes; }
    // Returns null if the letter is gone.
    Letter TryGetSavedMessage(const std::string& id) const;
    // Returns the letters in the mailbox for this type. Each kind of gift has a mailbox of its own. Empty if there are
    // none.
    const Mailbox::List& GetMessages(const std::string& type, const std::string& giftType = {}) const;
    int GetInboxMessagesCount() const;
    int GetBuddyRequestsCount() const;
    void CountChanged();

    // These call back once, whether or not the claim succeeds.
    void ClaimRequest(
        const std::string& id, const std::string& action, ClaimCallback onClaimed, int friendId = NoFriend);
    void ClaimMessagesRequest(const std::vector<std::string>& ids, const std::string& action, ClaimCallback onClaimed);
    // Tells the player where to find what they couldn't claim. Call it when the letter's popup closes after a failure.
    void ShowWherePrizeIs(const MailMessage& letter) const;
    // Deletes letters without claiming them.
    void Dismiss(const std::vector<std::string>& ids, ResultCallback onComplete = {});

    void SendRequest(const MailRequest& mail, ResultCallback onMessageSent);
    bool IsWaitingSendResponse() const { return _unansweredSends > 0; }
    // Lets the player choose friends to give something to. Doesn't call back if the player changes their mind.
    void ShowSelectFriendsPopup(ItemType gift, std::int64_t limit,
        std::function<void(const std::vector<BuddyUser>& chosen)> onSend,
        std::function<void(ResultCallbackOf<stage::Sprite> onLoaded)> loadPicture = {});

    // Returns how many gifts of this kind the player has accepted today, and how many are allowed.
    MessageLimit GetReceiveLimit(ItemType gift) const;
    // Returns how many gifts the player has sent to this friend, and how many are allowed in a day. The count is out of
    // date when its `expiresat` has passed. Null if there is no count for this friend.
    const pellavo::SharedLimits_Limit_Item* TryGetUserSendLimit(int userId) const;

    // Fails if the inbox is already open.
    void ShowInboxPopup(int tab, ResultCallback onComplete = {});
    // Shows the letter in the popup for its type. The popup may have to wait until others have closed.
    void ShowMessageAsAPopup(const Letter& letter, int priorityOffset = 0, ResultCallback onComplete = {});
    // Remembers which popup shows a letter, so that it closes if the letter is claimed somewhere else.
    void AddPopupRegistry(const std::string& id, int popupId) { _messagePopupRegistry[id] = popupId; }
    // Shows `popup` for a letter, if necessary after other popups. It closes if the letter is claimed somewhere else.
    // Its template is `ownAsset` if there is one, otherwise `asset`.
    void ShowPopupOf(const MailMessage& letter, const std::shared_ptr<PopupControllerBase>& popup,
        const std::string& asset, const std::string& ownAsset, PopupOptions options, const ResultCallback& onComplete,
        PopupDisplayMode mode = PopupDisplayMode::Regular);
    void RemoveMailboxPopup(const std::string& id);
    // Reports that the player has seen the popup of this letter. Reports each letter only once until the game restarts.
    void EmitPopupAnalytics(const MailMessage& letter);

    // Adds the friend request of the Messenger, which the server doesn't know of.
    void AddQuibbBotRequestMessage(Letter letter, ResultCallback onShown);
    // Removes a letter without telling the server.
    void RemoveMessageFromList(const std::string& id);
    // Removes the friend requests that this player has sent, because there is nothing left to answer.
    void RemoveFriendRequests(int userId);

    // The letters with sales, sorted by display order.
    const Mailbox::List& Sales() const { return _sales; }
    void AddSale(Letter sale);
    // Returns the sale, or other letter that sells something, with this id. Null if it is gone.
    Letter TryGetOffer(const std::string& id) const;
    // Counts a purchase of the sale. Returns true if this removes the sale, for good or until its cooldown has ended.
    bool PurchaseSale(const std::string& id);
    // Returns the letters with offers that are shown inside this shop.
    Mailbox::List GetShopMessages(const std::string& shop) const;
    static std::int64_t GetSalesExpirationTime(const MailMessage& sale);

private:
    void Initialize() override;
    // Drop the callbacks of unanswered claims: they may keep this feature alive.
    void OnDispose() override { _claims = {}; }

    template <class TAnswer, class TRequest>
    void Post(const char* path, const TRequest& request, ResultCallbackOf<TAnswer> onAnswer);

    void ReceiveIntro(const pellavo::MailboxIntroResponse& intro);
    void FetchMailBox(const std::string& type, const std::string& giftType, ResultCallback onComplete);
    void FetchNextPageIfEmpty(const std::string& type, const std::string& giftType);
    void GetMailboxMessages(std::vector<std::string> ids);
    void AddMailMessage(const pellavo::MailboxMessage& record, int requestNumber);
    Mailbox& GetMailbox(const std::string& type, const std::string& giftType);
    bool IsWanted(const pellavo::MailboxMessage& record);
    // Shows the popup of a new letter, but not before the inbox is closed.
    void ShowOrWait(const Letter& letter);
    void OnInboxClosed();
    void RemoveExpired();
    void ScheduleNextExpiry();
    // Returns nullopt if the letter doesn't expire.
    std::optional<stage::Ticks> TimeLeft(const MailMessage& letter) const;

    void Claim(const pellavo::MailboxClaimRequest& request, ClaimCallback onClaimed);
    void UpdateSendLimits(const pellavo::MailboxSendResponse& answer);
    void OnPlayerStateChange(const pellavo::PlayerStateChange& push);

    std::vector<Mailbox> _mailboxes;
    std::map<std::string, MailKind> _kinds;
    // Ids of letters about things that the game doesn't know yet.
    std::vector<std::string> _postponed;
    // Notes the ids of removed letters, so that a late answer doesn't bring them back.
    RequestTracker _requestTracker;
    bool _isInitialMailFetched = false;
    stage::Subscription _newMessages;
    TimerPtr _nextExpiry;
    int _unansweredSends = 0;
    JointClaims<Result<ClaimedMail>> _claims;

    // True while the inbox is open, and while its popup waits for others to close.
    bool _isInboxOpen = false;
    stage::Subscription _inboxClosing;
    Mailbox::List _waitingPopupMessages;
    std::map<std::string, int> _messagePopupRegistry;
    std::set<std::string> _messagesSeen;

    Mailbox::List _sales;
};

}  // namespace Engine
