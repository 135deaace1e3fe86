// The part of InboxFeature that claims letters, and sends things to friends.
#include <limits>

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "game/mail/gift_types.h"
#include "game/mail/inbox_feature.h"
#include "game/player/user_state_feature.h"
#include "game/session/server_time_service.h"
#include "protocol/cmdDataMailboxClaim.pb.h"
#include "protocol/cmdDataMailboxSend.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "stage/system/format.h"

namespace Engine {

namespace {

constexpr const char* ClaimFailed = "Mail claim request Failed";

using Limit = pellavo::SharedLimits_Limit;

// Adds the server's changes to a limit, which has an entry for each friend. Changes to an existing entry don't say how
// many gifts are allowed, so that number is copied from the first entry: it is the same for all friends.
void Merge(const Limit& news, bool isNewDay, Limit& limit) {
    auto& items = *limit.mutable_items();
    for (const auto& item : news.items()) {
        const auto known =
            std::find_if(items.begin(), items.end(), [&](const auto& other) { return other.id() == item.id(); });
        if (known == items.end()) {
            *items.Add() = item;
            continue;
        }
        // Keep the higher count: it can't fall before it expires, and answers may arrive in the wrong order.
        if (known->expiresat() == item.expiresat() && known->count() > item.count()) continue;
        known->set_count(item.count());
        known->set_expiresat(item.expiresat());
        known->set_limit(items[0].limit());
    }
    limit.set_totalcount(isNewDay ? news.totalcount() : std::max(news.totalcount(), limit.totalcount()));
    if (news.limit() > 0) limit.set_limit(news.limit());
    if (news.expiresat() > 0) limit.set_expiresat(news.expiresat());
}

}  // namespace

void InboxFeature::ClaimRequest(
    const std::string& id, const std::string& action, ClaimCallback onClaimed, int friendId) {
    pellavo::MailboxClaimRequest request;
    auto& claim = *request.add_payload();
    claim.set_id(id);
    claim.set_action(action);
    if (friendId != NoFriend) claim.set_frienduserid(friendId);
    Claim(request, std::move(onClaimed));
}

void InboxFeature::ClaimMessagesRequest(
    const std::vector<std::string>& ids, const std::string& action, ClaimCallback onClaimed) {
    pellavo::MailboxClaimRequest request;
    for (const std::string& id : ids) {
        if (id.empty()) continue;
        auto& claim = *request.add_payload();
        claim.set_id(id);
        claim.set_action(action);
    }
    if (request.payload().empty()) {
        if (onClaimed) onClaimed(Result<ClaimedMail>::Failure("there is nothing to claim"));
        return;
    }
    Claim(request, std::move(onClaimed));
}

void InboxFeature::Claim(const pellavo::MailboxClaimRequest& request, ClaimCallback onClaimed) {
    const auto& first = request.payload(0);
    // If every letter in the request is already being claimed, send nothing: only wait for the answer.
    bool isNew = false;
    for (const auto& claim : request.payload()) isNew |= _claims.Begin(claim.SerializeAsString(), {});
    if (!isNew) {
        _claims.Begin(first.SerializeAsString(), std::move(onClaimed));
        return;
    }
    const auto finish = [this, request, onClaimed = std::move(onClaimed)](const Result<ClaimedMail>& claimed) {
        if (onClaimed) onClaimed(claimed);
        for (const auto& claim : request.payload()) _claims.End(claim.SerializeAsString(), claimed);
    };
    // Keep the letter: it may be removed from its mailbox before the answer arrives.
    const Letter letter = TryGetSavedMessage(first.id());
    GetFeature<TradeFeature>()->Claim<pellavo::MailboxClaimResponse>(
        request, WhileAlive([this, first, letter, finish](const auto& answer, const auto& reward) {
            if (answer.Failed()) {
                Debugger::LogError(std::string("[Feature][Inbox]") + ClaimFailed,
                    stage::Format(
                        "Error code: {0} Action: {1} | id: {2}", answer.ErrorCode(), first.action(), first.id()));
                return finish(Result<ClaimedMail>::Failure(ClaimFailed, answer.ErrorCode()));
            }
            const auto& data = answer.Data();
            if (data.limits().has_giftreceive())
                GetFeature<UserStateFeature>()->UpdateGiftReceiveLimits(data.limits().giftreceive());
            if (!data.results().empty() && data.results(0).has_gamesummary())
                OnGameSummaryReceive.Raise(data.results(0).gamesummary(), letter ? letter->roomId : -1);
            if (letter && letter->type == "buddy" && first.action() == "accept") {
                // If there is no result, the friend request was no longer valid. Only remove it.
                if (data.results().empty()) RemoveMessageFromList(letter->id);
                else OnFriendRequestAccepted.Raise(*letter);
            }
            for (const std::string& id : data.dismissed()) RemoveMessageFromList(id);
            finish(ClaimedMail{answer.SharedData(), reward});
        }));
}

void InboxFeature::ShowWherePrizeIs(const MailMessage& letter) const {
    GetService<ISystemAlertsService>()->ShowSmartAlertMessage(AlertInfo{
        .Message = KindOf(letter.type).IsListed() ? "Your prize is safe. It's in your inbox."
                                                  : "Your prize is safe. You'll get it next time you start the game."});
}

void InboxFeature::SendRequest(const MailRequest& mail, ResultCallback onMessageSent) {
    pellavo::MailboxSendRequest request;
    request.set_type(mail.Type);
    request.set_gifttype(mail.GiftType);
    request.set_collectibleid(mail.CollectibleId);
    request.set_origin(mail.Origin);
    request.mutable_receiverids()->Add(mail.Receivers.begin(), mail.Receivers.end());
    ++_unansweredSends;
    OnWaitingSendResponse.Raise();
    const auto onAnswer = InAnyCase(
        [this, onMessageSent = std::move(onMessageSent)](const ApiResponse<pellavo::MailboxSendResponse>& answer) {
            --_unansweredSends;
            if (answer.Success()) UpdateSendLimits(answer.Data());
            else Debugger::LogError("[Feature][Inbox] Failed send message", answer.ToString());
            if (onMessageSent) onMessageSent(answer);
            OnWaitingSendResponse.Raise();
        });
    // Send a souvenir as a trade, because the player gives away one of their own. Other gifts cost the player nothing.
    if (mail.CollectibleId.empty()) GetSocketService()->Emit<pellavo::MailboxSendResponse>(request, onAnswer);
    else GetFeature<TradeFeature>()->Emit<pellavo::MailboxSendResponse>(request, onAnswer);
}

void InboxFeature::UpdateSendLimits(const pellavo::MailboxSendResponse& answer) {
    const auto state = GetFeature<UserStateFeature>();
    const auto& news = answer.limits();
    pellavo::SharedLimits limits = state->UserStateBefore().limits();
    const auto merge = [this](const Limit& changed, Limit& limit) {
        Merge(changed, GetService<ServerTimeService>()->TimeLeft(limit.expiresat()) <= stage::Ticks::zero(), limit);
    };
    if (news.has_rankedcollectiblessend()) {
        merge(news.rankedcollectiblessend(), *limits.mutable_rankedcollectiblessend());
        state->SetCollectiblesSendLimit(limits.rankedcollectiblessend());
    }
    if (!news.has_giftsend()) return;
    // A new limit starts at 0, which would mean that it is used up. Replace the 0 with the largest number.
    if (!limits.has_giftsend()) limits.mutable_giftsend()->set_limit(std::numeric_limits<int>::max());
    merge(news.giftsend(), *limits.mutable_giftsend());
    state->SetGiftSendLimit(limits.giftsend());
}

void InboxFeature::OnPlayerStateChange(const pellavo::PlayerStateChange& push) {
    const auto state = GetFeature<UserStateFeature>();
    const auto& limits = push.limits();
    if (!limits.giftreceive().items().empty()) state->UpdateGiftReceiveLimits(limits.giftreceive());
    if (limits.has_giftsend()) state->SetGiftSendLimit(limits.giftsend());
    if (limits.has_rankedcollectiblessend()) state->SetCollectiblesSendLimit(limits.rankedcollectiblessend());
}

MessageLimit InboxFeature::GetReceiveLimit(ItemType gift) const {
    const std::string id = std::to_string(InboxUtils::GetGiftTypeId(gift));
    for (const auto& limit : GetFeature<UserStateFeature>()->UserStateBefore().limits().giftreceive().items())
        if (limit.id() == id) {
            // Return 0 if the count is from an earlier day. A count that never expires stays valid.
            const bool isOver = limit.expiresat() > 0 &&
                                GetService<ServerTimeService>()->TimeLeft(limit.expiresat()) <= stage::Ticks::zero();
            return {isOver ? 0 : limit.count(), limit.limit()};
        }
    return {};
}

const pellavo::SharedLimits_Limit_Item* InboxFeature::TryGetUserSendLimit(int userId) const {
    for (const auto& limit : GetFeature<UserStateFeature>()->UserStateBefore().limits().giftsend().items())
        if (limit.id() == std::to_string(userId)) return &limit;
    return nullptr;
}

void InboxFeature::ShowSelectFriendsPopup(ItemType gift, std::int64_t limit,
    std::function<void(const std::vector<BuddyUser>&)> onSend,
    std::function<void(ResultCallbackOf<stage::Sprite>)> loadPicture) {
    GetPopupService()->Show(
        MakeFriendPicker(
            {.Gift = gift, .Limit = limit, .OnSend = std::move(onSend), .LoadPicture = std::move(loadPicture)}),
        PopupDisplayMode::OnTopShowPrevious);
}

}  // namespace Engine
