// The player's mail. It is read when he comes in, and again whenever the server says that something has come. What
// opens by itself, and what stands in the list, is the letter's type to say: see mail_kinds.cpp.
//
//     // Who claims gets the reward, and shows it or lets go of it.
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
#include "framework/core/questions.h"
#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "game/inbox/gift_center_feature.h"
#include "game/inbox/mail_message.h"
#include "game/inventory/joint_claims.h"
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

namespace stage {
class Sprite;
}

namespace Engine {

struct BuddyUser;

struct MailRequest {
    std::string Type;
    std::vector<int> Receivers;
    std::string CollectibleId;
    std::string GiftType;
    // Where the player asked for it.
    std::string Origin;
};

// What a button on a bulletin claims, with the action that it names.
struct ClaimData {
    std::string packageId, messageId, action;
};

struct ClaimedMail {
    std::shared_ptr<const pellavo::MailboxClaimResponse> Answer;
    // All that was in the letters. The summary of a lost round brings its own.
    std::shared_ptr<PendingReward> Reward;
};

class InboxFeature final : public BaseFeature {
public:
    using Letter = std::shared_ptr<MailMessage>;
    using ClaimCallback = ResultCallbackOf<ClaimedMail>;
    static constexpr int NoFriend = -1;

    // All that has come so far is here.
    stage::Event<> OnIntroFetched;
    // Of those that stand in the list. Presents go unheard: whoever shows them looks when the count changes.
    stage::Event<const Letter&> OnMessageAdded, OnMessageRemoved;
    stage::Event<> OnMessageCountChanged;
    // A letter that is no letter, but a signal to the feature that it names.
    stage::Event<const MailMessage&> OnFeatureFlagReceived;
    // A round's rewards that came by mail, and the room that they were won in.
    stage::Event<const pellavo::GameSummaryResponse&, int> OnGameSummaryReceive;
    // Something is on its way to friends, or has been answered.
    stage::Event<> OnWaitingSendResponse;
    stage::Event<> OnSalesUpdated;

    // Replaces all that was here.
    void FetchInitialMail(ResultCallback onComplete);
    bool IsInitialMailFetched() const { return _isInitialMailFetched; }
    // The next page of each mailbox.
    void FetchAllMailboxes(ResultCallback onComplete);
    bool IsThereNext() const;

    const std::vector<Mailbox>& Mailboxes() const { return _mailboxes; }
    // Nothing when it has gone.
    Letter TryGetSavedMessage(const std::string& id) const;
    // Empty when there is none.
    const Mailbox::List& GetMessages(const std::string& type, const std::string& giftType = {}) const;
    int GetInboxMessagesCount() const;
    int GetBuddyRequestsCount() const;
    void CountChanged();
    // The lobby shows it, so that one can come there.
    bool IsRoomActive(int roomId) const;

    // Both call back once, always.
    void ClaimRequest(
        const std::string& id, const std::string& action, ClaimCallback onClaimed, int friendId = NoFriend);
    void ClaimMessagesRequest(const std::vector<std::string>& ids, const std::string& action, ClaimCallback onClaimed);
    // For whoever was refused what a letter brings, when its popup closes.
    void TellWhereItWaits(const MailMessage& letter) const;
    // Away with them, unclaimed.
    void Dismiss(const std::vector<std::string>& ids, ResultCallback onComplete = {});

    void SendRequest(const MailRequest& mail, ResultCallback onMessageSent);
    bool IsWaitingSendResponse() const { return _unansweredSends > 0; }
    // Lets the player choose friends to give something to. Calls nobody back when he changes his mind.
    void ShowSelectFriendsPopup(ItemType gift, std::int64_t limit,
        std::function<void(const std::vector<BuddyUser>& chosen)> onSend,
        std::function<void(ResultCallbackOf<stage::Sprite> onLoaded)> loadPicture = {});

    // How many presents of this kind he has accepted today.
    MessageLimit GetReceiveLimit(ItemType gift) const;
    // What this friend has got from him today. Nothing when he may send as if it were the first time.
    const pellavo::SharedLimits_Limit_Item* TryGetUserSendLimit(int userId) const;

    // Fails while it is open.
    void ShowInboxPopup(int tab, ResultCallback onComplete = {});
    // What opens for a letter of this type, over the present screen or when its turn comes.
    void ShowMessageAsAPopup(const Letter& letter, int priorityOffset = 0, ResultCallback onComplete = {});
    // Remembers which popup shows a letter, so that it goes when the letter is claimed elsewhere.
    void AddPopupRegistry(const std::string& id, int popupId) { _messagePopupRegistry[id] = popupId; }
    void RemoveMailboxPopup(const std::string& id);
    // The player has seen what this letter opens. Reported once.
    void EmitPopupAnalytics(const MailMessage& letter);

    // A friend request that no server knows of: the mascot's.
    void AddQuibbBotRequestMessage(Letter letter, ResultCallback onShown);
    // Without a word to the server.
    void RemoveMessageFromList(const std::string& id);

    // By their order.
    const Mailbox::List& Sales() const { return _sales; }
    void AddSale(Letter sale);
    // What sells something: a sale, or any other letter. Nothing when it has gone.
    Letter TryGetOffer(const std::string& id) const;
    // Bought once more. True when the sale is gone with that, for good or for a while.
    bool PurchaseSale(const std::string& id);
    // What is offered inside this shop.
    Mailbox::List GetShopMessages(const std::string& shop) const;
    static std::int64_t GetSalesExpirationTime(const MailMessage& sale);

private:
    void Initialize() override;
    // Whoever waits for a claim may hold this feature.
    void OnDispose() override { _claims = {}; }

    template <class TAnswer, class TRequest>
    void Post(const char* path, const TRequest& request, ResultCallbackOf<TAnswer> onAnswer);

    void ReceiveIntro(const pellavo::MailboxIntroResponse& intro);
    void FetchMailBox(const std::string& type, const std::string& giftType, ResultCallback onComplete);
    void FillEmptyMailbox(const std::string& type, const std::string& giftType);
    void GetMailboxMessages(std::vector<std::string> ids);
    void AddMailMessage(const pellavo::MailboxMessage& record, int question);
    Mailbox& GetMailbox(const std::string& type, const std::string& giftType);
    bool IsWanted(const pellavo::MailboxMessage& record);
    // New letters wait until the inbox has been closed.
    void ShowOrWait(const Letter& letter);
    void OnInboxClosed();
    void RemoveExpired();
    void ExpectNextExpiry();
    // Nothing for a letter that stays.
    std::optional<stage::Ticks> TimeLeft(const MailMessage& letter) const;
    void ShowBuddyRequestToaster(const MailMessage& letter, ResultCallback onShown = {});

    void Claim(const pellavo::MailboxClaimRequest& request, ClaimCallback onClaimed);
    void UpdateSendLimits(const pellavo::MailboxSendResponse& answer);
    void OnPlayerStateChange(const pellavo::PlayerStateChange& push);

    std::vector<Mailbox> _mailboxes;
    // Letters that are asked for again when albums have come.
    std::vector<std::string> _ofUnknownAlbums;
    // Their news is each letter that has gone.
    Questions _questions;
    bool _isInitialMailFetched = false;
    stage::Subscription _newMessages;
    TimerPtr _nextExpiry;
    int _unansweredSends = 0;
    JointClaims<Result<ClaimedMail>> _claims;

    // Also while it waits for its turn.
    bool _isInboxOpen = false;
    stage::Subscription _inboxClosing;
    Mailbox::List _waitingPopupMessages;
    std::map<std::string, int> _messagePopupRegistry;
    std::set<std::string> _messagesSeen;

    Mailbox::List _sales;
};

}  // namespace Engine
