/*
 * Keeps the player's letters in _mailboxes, one Mailbox for each pair of type and gift type, in
 * step with the mailbox server. ReceiveIntro replaces everything. Later letters come as pages
 * through FetchMailBox or by id through GetMailboxMessages, and both hand them to AddMailMessage,
 * which filters, stores, counts and shows them. RemoveMessageFromList takes letters out and notes
 * their ids in _requestTracker, which AddMailMessage asks before it stores anything. How a letter
 * opens and whether it is listed depends on its MailKind in _kinds, and popups of new letters wait
 * while the inbox is open.
 */
#include "game/mail/inbox_feature.h"

#include <algorithm>
#include <ranges>

#include "framework/core/ab_testing_service.h"
#include "framework/core/action_service.h"
#include "framework/core/operations_queue.h"
#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/net/proto_serializer.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "game/mail/gift_types.h"
#include "game/player/level_tier_feature.h"
#include "game/player/user_state_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/bingo_analytics.h"
#include "game/session/button_counts.h"
#include "game/session/login_feature.h"
#include "game/session/server_service.h"
#include "game/session/server_time_service.h"
#include "protocol/cmdDataBulletinBoardTrigger.pb.h"
#include "protocol/cmdDataMailboxDismiss.pb.h"
#include "protocol/cmdDataMailboxFetch.pb.h"
#include "protocol/cmdDataMailboxGet.pb.h"
#include "protocol/cmdDataMailboxIntro.pb.h"
#include "protocol/cmdDataMailboxMessagesAdded.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace Engine {

namespace {

constexpr int MessagesOnAPage = 20;
// A longer list of ids is split: 23 ids take three requests, with 10, 10 and 3 ids.
constexpr std::size_t MessagesPerRequest = 10;
// The pause before a failed request is repeated. There is no limit to the number of attempts.
constexpr double SecondsBetweenRequests = 5;
// Letters that expire sooner aren't shown.
constexpr std::chrono::seconds LeastTimeLeft{1};

// All three conditions are needed. A bulletin with this display target but an empty featureType
// counts as an ordinary letter, because subscribers recognise their signal by featureType.
bool IsFeatureFlag(const MailMessage& letter) {
    return letter.type == "bulletin" && letter.displayTarget == "featureFlag" && !letter.featureType.empty();
}

// Returns the values for the letter's own screen, as a text for the log. Empty if the letter has none.
std::string ContextText(const pellavo::MailboxMessage& record) {
    std::string text;
    // The text is empty only before the first entry, so that one gets the opening bracket and
    // later ones a comma. Entries a and b give "[a,b]".
    for (const auto& entry : record.asset().context()) text += (text.empty() ? "[" : ",") + LogText(entry);
    return text.empty() ? text : text + "]";
}

}  // namespace

void InboxFeature::Initialize() {
    Keep(GetSocketService()->Register<pellavo::PlayerStateChange>([this](const auto& push) {
        if (push.Success()) OnPlayerStateChange(push.Data());
    }));
    // Only handle the signal for LevelTierFeature here. Other features subscribe to this event themselves.
    Keep(OnFeatureFlagReceived.Subscribe([this](const MailMessage& letter) {
        if (letter.featureType == "userRankPopup") GetFeature<LevelTierFeature>()->ShowCurrentTier();
    }));
    const auto actions = GetService<IActionService>();
    actions->BindAction(
        BingoActions::ShowInbox, [this](int tab, ResultCallback done) { ShowInboxPopup(tab, std::move(done)); });
    // The packageId of the claim isn't passed on. The message id and the action are enough for
    // ClaimRequest.
    actions->BindAction(BingoActions::Claim, [this](const ClaimData& claim, ResultCallback done) {
        ClaimRequest(claim.messageId, claim.action, std::move(done));
    });
}

// Unlike Kind(), this doesn't insert an entry for an unknown type, but returns a shared default
// kind. The reference stays valid when other kinds are added, because std::map doesn't move its
// elements.
const MailKind& InboxFeature::KindOf(const std::string& type) const {
    static const MailKind unknown;
    const auto kind = _kinds.find(type);
    return kind == _kinds.end() ? unknown : kind->second;
}

std::string InboxFeature::PurposeOf(const MailMessage& letter) const {
    return letter.body.empty() ? KindOf(letter.type).Purpose : letter.body;
}

template <class TAnswer, class TRequest>
void InboxFeature::Post(const char* path, const TRequest& request, ResultCallbackOf<TAnswer> onAnswer) {
    // The callback gets failed answers too, so callers must check for success themselves. It is
    // called without a check for empty, so pass a real function. The path is captured as a pointer
    // and must outlive the request, which string literals do.
    const auto server = GetService<ServerService>();
    server->Post<TAnswer>(GetFeature<LoginFeature>()->MailboxEndPoint() + path, request,
        WhileAlive([path, onAnswer = std::move(onAnswer)](const auto& answer) {
            if (answer.Failed()) Debugger::LogError("[Feature][Inbox] A request to the mailbox server failed", path);
            onAnswer(answer);
        }),
        server->GetBasicConfig().Repeatable());
}

void InboxFeature::FetchInitialMail(ResultCallback onComplete) {
    pellavo::MailboxIntroRequest request;
    request.set_limit(MessagesOnAPage);
    // The server gets one limit for all kinds of gifts, the largest one: limits of 5, 20 and 10
    // give 20. Without items, the field keeps its default.
    for (const auto& limit : GetFeature<UserStateFeature>()->UserStateBefore().limits().giftreceive().items())
        request.set_giftlimit(std::max(request.giftlimit(), limit.limit()));
    auto done = GetService<BingoAnalyticsService>()->Track(EventName::mailbox_intro, std::move(onComplete));
    Post<pellavo::MailboxIntroResponse>(
        "/mailbox/v2/intro", request, [this, done = std::move(done)](const auto& answer) {
            // The letters are in place before the caller is told. After a failure the old letters
            // stay, because only ReceiveIntro clears them.
            if (answer.Success()) ReceiveIntro(answer.Data());
            done(answer);
        });
}

void InboxFeature::ReceiveIntro(const pellavo::MailboxIntroResponse& intro) {
    _mailboxes.clear();
    _sales.clear();
    // IsWanted fills this again in the loop below, for the letters of this answer.
    _postponed.clear();
    for (const auto& received : intro.mailbox()) {
        // The mailbox is created even if none of its letters are wanted, so that the position of
        // its next page isn't lost.
        Mailbox& mailbox = GetMailbox(received.type(), received.gifttype());
        mailbox.Next = received.next();
        for (const auto& record : received.messages())
            if (IsWanted(record)) mailbox.AddMessage(std::make_shared<MailMessage>(record));
    }
    ScheduleNextExpiry();
    CountChanged();

    // Loop over a copy, because a subscriber may remove letters, which would invalidate iterators
    // into the real list.
    for (const Letter& letter : Mailbox::List(GetMessages("bulletin")))
        if (IsFeatureFlag(*letter)) OnFeatureFlagReceived.Raise(*letter);
    {
        // Block popups until the popups of all letters are in the queue. Otherwise the first one would open, even if a
        // later one is more important.
        const auto block = GetPopupService()->Block();
        // This is a copy for the same reason: showing a letter may change the mailboxes. The
        // offset separates round summaries from other letters with the same display order: a
        // summary with order 5 is passed on with 4.
        for (const Mailbox& mailbox : std::vector(_mailboxes))
            for (const Letter& letter : mailbox.Messages)
                ShowMessageAsAPopup(letter, mailbox.Type == "gameSummary" ? -1 : 0);
    }
    // Set this before the event, so that subscribers who ask IsInitialMailFetched get true.
    _isInitialMailFetched = true;
    OnIntroFetched.Raise();

    // Listen only when the first intro is in place. Letters fetched before it would be wiped by
    // the clearing above.
    _newMessages = GetSocketService()->Register<pellavo::MailboxMessagesAdded>([this](const auto& push) {
        GetMailboxMessages({push.Data().messageids().begin(), push.Data().messageids().end()});
    });
    // Send this after registering, so that announcements it leads to find a listener.
    GetSocketService()->Emit<pellavo::BulletinBoardTriggerResponse>(pellavo::BulletinBoardTriggerRequest());
}

// This has a side effect: it notes letters that must wait in _postponed. Call it once for each
// received record, not as a mere query.
bool InboxFeature::IsWanted(const pellavo::MailboxMessage& record) {
    // Gifts of an unknown kind are dropped for good. They aren't postponed, so FetchPostponed
    // doesn't ask for them again.
    if (record.type() == "gift" && !InboxUtils::FindGiftKind(record.gifttype())) return false;
    const MailKind& kind = KindOf(record.type());
    // A kind without an IsKnown function accepts all its letters. A letter that is still unknown
    // when FetchPostponed gets it lands in _postponed again.
    if (kind.IsKnown && !kind.IsKnown(MailMessage(record))) {
        _postponed.push_back(record.id());
        return false;
    }
    return GetService<ServerTimeService>()->TimeLeft(record.expiresat()) >= LeastTimeLeft;
}

bool InboxFeature::IsThereNext() const {
    return std::ranges::any_of(_mailboxes, [](const Mailbox& mailbox) { return !mailbox.Next.empty(); });
}

void InboxFeature::FetchAllMailboxes(ResultCallback onComplete) {
    OperationsQueue queue;
    // The type and gift type are copied into each operation. A reference to the mailbox could
    // dangle by the time the operation runs, because _mailboxes may grow.
    for (const Mailbox& mailbox : _mailboxes)
        if (!mailbox.Next.empty())
            queue.And([this, type = mailbox.Type, giftType = mailbox.GiftType](
                          ResultCallback done) { FetchMailBox(type, giftType, std::move(done)); });
    queue.Finally(std::move(onComplete)).Run("Fetch mail queue");
}

void InboxFeature::FetchMailBox(const std::string& type, const std::string& giftType, ResultCallback onComplete) {
    pellavo::MailboxFetchRequest request;
    request.set_limit(MessagesOnAPage);
    request.set_type(type);
    request.set_gifttype(giftType);
    // This position is also kept as `asked`, to recognise the page when the answer comes.
    request.set_next(GetMailbox(type, giftType).Next);
    Post<pellavo::MailboxFetchResponse>("/mailbox/fetch", request,
        [this, type, giftType, asked = request.next(), requestNumber = _requestTracker.BeginRequest(),
            onComplete = std::move(onComplete)](const auto& answer) {
            // Look the mailbox up again, because _mailboxes may have changed since the request. If
            // two requests asked for page "b" and the first answer moved Next to "c", the second
            // adds nothing, but still calls back.
            Mailbox& mailbox = GetMailbox(type, giftType);
            // Ignore the answer if another request has already fetched this page.
            if (answer.Success() && mailbox.Next == asked) {
                // Move on before adding letters. AddMailMessage may create a mailbox or run
                // subscribers, after which this reference may be invalid, so don't use it below
                // the loop.
                mailbox.Next = answer.Data().next();
                for (const auto& record : answer.Data().messages()) AddMailMessage(record, requestNumber);
            }
            onComplete(answer);
        });
}

// Fetches the next page of a mailbox that has become empty. Otherwise its remaining letters wouldn't be counted, and
// the player couldn't reach them by scrolling.
void InboxFeature::FetchNextPageIfEmpty(const std::string& type, const std::string& giftType) {
    const Mailbox& mailbox = GetMailbox(type, giftType);
    if (!mailbox.Messages.empty() || mailbox.Next.empty()) return;
    FetchMailBox(type, giftType, [this, type, giftType](const Result<>& result) {
        // This repeats the whole check instead of the bare request. If a letter arrives during the
        // pause, nothing more is fetched.
        const auto fill = [this, type, giftType] { FetchNextPageIfEmpty(type, giftType); };
        if (result.Failed())
            GetTimerService()->StartTimer(SecondsBetweenRequests, WhileAlive(fill), TimeMode::RealTime);
    });
}

// Sends one batch at a time. The rest is requested only when the batch has arrived, and the empty
// list ends the chain.
void InboxFeature::GetMailboxMessages(std::vector<std::string> ids) {
    if (ids.empty()) return;
    const auto end = ids.begin() + static_cast<std::ptrdiff_t>(std::min(ids.size(), MessagesPerRequest));
    pellavo::MailboxGetRequest request;
    request.mutable_ids()->Add(ids.begin(), end);
    // Copy the rest before `ids` is moved into the callback below, because `end` points into
    // `ids`.
    const std::vector<std::string> rest(end, ids.end());
    Post<pellavo::MailboxGetResponse>("/mailbox/get", request,
        [this, ids = std::move(ids), rest, requestNumber = _requestTracker.BeginRequest()](const auto& answer) {
            // Try again. Otherwise the player would get these letters only at the next start.
            if (answer.Failed()) {
                // The retry asks for the whole list, including the rest. Letters that arrived in
                // the meantime are skipped as duplicates.
                GetTimerService()->StartTimer(
                    SecondsBetweenRequests, WhileAlive([this, ids] { GetMailboxMessages(ids); }), TimeMode::RealTime);
                return;
            }
            for (const auto& record : answer.Data().messages()) AddMailMessage(record, requestNumber);
            GetMailboxMessages(rest);
        });
}

void InboxFeature::AddMailMessage(const pellavo::MailboxMessage& record, int requestNumber) {
    // A letter may arrive twice: after the server has announced it, and with the next page of its mailbox.
    if (!IsWanted(record) || TryGetSavedMessage(record.id())) return;
    // Skip a letter that was removed while the request was under way. For example, the player
    // claims it after the request is sent, but the answer still contains it.
    if (_requestTracker.HasChangedSince(requestNumber, record.id())) return;
    const auto letter = std::make_shared<MailMessage>(record);
    // Store the letter before raising events, so that subscribers can find it with
    // TryGetSavedMessage.
    GetMailbox(letter->type, letter->giftType).AddMessage(letter);
    ScheduleNextExpiry();
    const MailKind& kind = KindOf(letter->type);
    if (kind.IsListed()) {
        OnMessageAdded.Raise(letter);
        CountChanged();
    }
    if (IsFeatureFlag(*letter)) {
        // Subscribers get the signal before the claim is sent. The claim has no callback, so
        // nobody here learns how it ends.
        OnFeatureFlagReceived.Raise(*letter);
        ClaimRequest(letter->id, "", {});
    }
    ShowOrWait(letter);
    // The callback is empty here, so an Announce function must check it before calling it.
    if (kind.Announce) kind.Announce(*letter, {});
}

// Creates the mailbox if it is missing. That may move the whole vector, so a reference from an
// earlier call must not be used afterwards.
Mailbox& InboxFeature::GetMailbox(const std::string& type, const std::string& giftType) {
    const auto found = std::ranges::find_if(
        _mailboxes, [&](const Mailbox& mailbox) { return mailbox.Type == type && mailbox.GiftType == giftType; });
    return found != _mailboxes.end() ? *found : _mailboxes.emplace_back(Mailbox{.Type = type, .GiftType = giftType});
}

// The result refers to the live list. Copy it before a loop that may remove letters.
const Mailbox::List& InboxFeature::GetMessages(const std::string& type, const std::string& giftType) const {
    static const Mailbox::List none;
    for (const Mailbox& mailbox : _mailboxes)
        if (mailbox.Type == type && mailbox.GiftType == giftType) return mailbox.Messages;
    return none;
}

InboxFeature::Letter InboxFeature::TryGetSavedMessage(const std::string& id) const {
    for (const Mailbox& mailbox : _mailboxes)
        for (const Letter& letter : mailbox.Messages)
            if (letter->id == id) return letter;
    return nullptr;
}

// Together with GetBuddyRequestsCount this counts each friend request once. With 4 listed gifts
// and 3 listed friend requests, the inbox shows 4 and the friends button 3 if the flag is on,
// otherwise 7 and 0.
int InboxFeature::GetInboxMessagesCount() const {
    const bool hasOwnFriendsPopup = GetService<ABTestingService>()->FlagEnabled("new_friends");
    std::size_t count = 0;
    for (const Mailbox& mailbox : _mailboxes)
        if (KindOf(mailbox.Type).IsListed() && !(hasOwnFriendsPopup && mailbox.Type == "buddy"))
            count += mailbox.Messages.size();
    return static_cast<int>(count);
}

int InboxFeature::GetBuddyRequestsCount() const {
    const bool hasOwnFriendsPopup = GetService<ABTestingService>()->FlagEnabled("new_friends");
    return hasOwnFriendsPopup ? static_cast<int>(GetMessages("buddy").size()) : 0;
}

// Call this after every change to the listed letters. The button counts are set first, so
// subscribers see the new numbers.
void InboxFeature::CountChanged() {
    const auto counts = GetFeature<ButtonCounts>();
    counts->Set(BingoActions::ShowInbox, *this, GetInboxMessagesCount());
    counts->Set(BingoActions::ShowFriendsList, *this, GetBuddyRequestsCount());
    OnMessageCountChanged.Raise();
}

void InboxFeature::Dismiss(const std::vector<std::string>& ids, ResultCallback onComplete) {
    pellavo::MailboxDismissRequest request;
    request.mutable_messageids()->Add(ids.begin(), ids.end());
    Post<pellavo::MailboxDismissResponse>(
        "/mailbox/dismiss", request, [this, ids, onComplete = std::move(onComplete)](const auto& answer) {
            // Letters stay in the inbox until the server has confirmed. After a failure they are
            // all still there.
            if (answer.Success())
                for (const std::string& id : ids) {
                    RemoveMailboxPopup(id);
                    RemoveMessageFromList(id);
                }
            if (onComplete) onComplete(answer);
        });
}

void InboxFeature::RemoveMessageFromList(const std::string& id) {
    // Note the id even if no mailbox has the letter, because an answer under way may contain it.
    _requestTracker.NoteChange(id);
    const auto hasId = [&](const Letter& letter) { return letter->id == id; };
    if (std::erase_if(_sales, hasId) > 0) OnSalesUpdated.Raise();
    for (Mailbox& mailbox : _mailboxes) {
        const auto found = std::ranges::find_if(mailbox.Messages, hasId);
        if (found == mailbox.Messages.end()) continue;
        // Keep the letter alive: erasing drops the list's pointer, but the event below still needs
        // it.
        const Letter letter = *found;
        mailbox.Messages.erase(found);
        // This must come after erasing, because it fetches only if the mailbox is empty.
        FetchNextPageIfEmpty(mailbox.Type, mailbox.GiftType);
        if (KindOf(letter->type).IsListed() && letter->type != "gift") OnMessageRemoved.Raise(letter);
        // Leave the loop at once. Subscribers may have changed _mailboxes, so its iterators can't
        // be trusted to be valid.
        return CountChanged();
    }
}

void InboxFeature::RemoveFriendRequests(int userId) {
    // The copy keeps the loop valid during removal, and keeps each letter alive while its id is
    // passed by reference.
    for (const Letter& letter : Mailbox::List(GetMessages("buddy")))
        if (letter->senderId == userId) RemoveMessageFromList(letter->id);
}

// One timer serves all letters and is set for the earliest expiry. Call this again whenever a
// letter is added, since it may expire sooner than the others.
void InboxFeature::ScheduleNextExpiry() {
    if (_nextExpiry) _nextExpiry->StopTimer();
    std::optional<stage::Ticks> next;
    for (const Mailbox& mailbox : _mailboxes)
        for (const Letter& letter : mailbox.Messages)
            if (const auto left = TimeLeft(*letter); left && (!next || *left < *next)) next = left;
    if (!next) return;
    // Wait a second longer, so that the letter has really expired when RemoveExpired checks it.
    // With 30 and 90 seconds left, the timer runs for 31.
    const auto seconds = std::chrono::duration<double>(*next + LeastTimeLeft).count();
    _nextExpiry = GetTimerService()->StartTimer(seconds, WhileAlive([this] { RemoveExpired(); }), TimeMode::RealTime);
}

void InboxFeature::RemoveExpired() {
    // Collect the ids first, because RemoveMessageFromList changes the lists that are searched
    // here.
    std::vector<std::string> expired;
    for (const Mailbox& mailbox : _mailboxes)
        for (const Letter& letter : mailbox.Messages)
            if (const auto left = TimeLeft(*letter); left && *left <= stage::Ticks::zero())
                expired.push_back(letter->id);
    for (const std::string& id : expired) RemoveMessageFromList(id);
    // Schedule even if nothing was removed. Removing a letter doesn't reset the timer, so it may
    // fire for one that is already gone.
    ScheduleNextExpiry();
}

std::optional<stage::Ticks> InboxFeature::TimeLeft(const MailMessage& letter) const {
    // Zero means no expiry date. It must not be confused with zero time left, which RemoveExpired
    // treats as expired.
    if (letter.expiresAt == 0) return std::nullopt;
    return GetService<ServerTimeService>()->TimeLeft(letter.expiresAt);
}

void InboxFeature::ShowInboxPopup(int tab, ResultCallback onComplete) {
    if (_isInboxOpen) {
        // Report a failure instead of just returning, so that a caller who waits for the result
        // can go on.
        if (onComplete) onComplete(Result<>::Failure("InboxPopup already opened"));
        return;
    }
    _isInboxOpen = true;
    // InboxScreens must have set this function by now. Calling an empty std::function throws.
    const auto popup = MakeInboxPopup(tab);
    // Subscribe before showing. If the close event were missed, _isInboxOpen would stay true, and
    // the inbox couldn't be opened again.
    _inboxClosing = popup->OnClose.Subscribe([this](const PopupControllerBase&) { OnInboxClosed(); });
    GetPopupService()->Show(popup, PopupDisplayMode::Regular, std::move(onComplete));
}

void InboxFeature::ShowOrWait(const Letter& letter) {
    if (_isInboxOpen) _waitingPopupMessages.push_back(letter);
    else ShowMessageAsAPopup(letter);
}

void InboxFeature::OnInboxClosed() {
    // Reset this first, so that letters arriving from now on open directly. The waiting list is
    // emptied before the loop, because ShowMessageAsAPopup erases from it. Letters that were
    // removed while the inbox was open are skipped.
    _isInboxOpen = false;
    // Show the latest letter first.
    for (const Letter& letter : std::exchange(_waitingPopupMessages, {}) | std::views::reverse)
        if (TryGetSavedMessage(letter->id)) ShowMessageAsAPopup(letter);
}

void InboxFeature::ShowMessageAsAPopup(const Letter& letter, int priorityOffset, ResultCallback onComplete) {
    // If the player opens a letter in the inbox, don't show it again when the inbox closes.
    std::erase(_waitingPopupMessages, letter);
    // Forget the popup that showed this letter before. ShowPopupOf registers the new one.
    _messagePopupRegistry.erase(letter->id);
    const MailKind& kind = KindOf(letter->type);
    // Replace an empty callback, so that the Show functions can call it without a check.
    const auto done = onComplete ? std::move(onComplete) : [](const Result<>&) {};
    if (kind.Show) kind.Show(letter, letter->displayOrder + priorityOffset, done);
    else done(Result<>::Failure("not supported type " + letter->type));
}

void InboxFeature::ShowPopupOf(const MailMessage& letter, const std::shared_ptr<PopupControllerBase>& popup,
    const std::string& asset, const std::string& ownAsset, PopupOptions options, const ResultCallback& onComplete,
    PopupDisplayMode mode) {
    popup->SetDefaultAssetName(asset);
    popup->SetConfigAssetName(ownAsset);
    // This overrides the caller's option, so it holds for each popup shown through here.
    options.WaitsWhileBusy = true;
    GetPopupService()->Show(popup, mode, onComplete, std::move(options));
    AddPopupRegistry(letter.id, popup->Id());
}

void InboxFeature::RemoveMailboxPopup(const std::string& id) {
    // A letter without a registered popup is ignored, so callers needn't know whether one was
    // shown.
    const auto popup = _messagePopupRegistry.find(id);
    if (popup != _messagePopupRegistry.end()) GetPopupService()->Close(popup->second, PopupCloseCommand::Close, true);
}

void InboxFeature::EmitPopupAnalytics(const MailMessage& letter) {
    // The insertion fails if the id is already in the set, so this checks and remembers in one
    // step. A new intro doesn't clear the set.
    if (!_messagesSeen.insert(letter.id).second) return;
    GetService<BingoAnalyticsService>()->Emit(EventName::mailbox_seen, EventCategory::completed,
        {{"player_message_id", letter.id}, {"message_type", letter.type}, {"message_hri", letter.hri},
            {"display_target", letter.displayTarget}, {"ctx", ContextText(*letter.Record)}});
}

void InboxFeature::AddQuibbBotRequestMessage(Letter letter, ResultCallback onShown) {
    // This bypasses AddMailMessage, so there is no check for duplicates and no expiry timer is
    // set.
    GetMailbox(letter->type, letter->giftType).AddMessage(letter);
    // The letter's kind must have an Announce function, because it is called without a check.
    KindOf(letter->type).Announce(*letter, std::move(onShown));
    OnMessageAdded.Raise(letter);
    CountChanged();
}

}  // namespace Engine
