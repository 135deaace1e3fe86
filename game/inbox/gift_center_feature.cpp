/*
 * Keeps the counts of accepted gifts in one cached server message. A fetch replaces it whole, each
 * push about an accepted gift adds to it, and a successful claim subtracts what was rewarded.
 * Listeners hear of each of these through OnGoalChanged and read the new state with GetGoal.
 */
#include "game/inbox/gift_center_feature.h"

#include <algorithm>

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "game/inventory/trade_feature.h"
#include "game/mail/gift_types.h"
#include "protocol/cmdDataGiftAccepted.pb.h"
#include "protocol/cmdDataGiftCenterClaim.pb.h"
#include "protocol/cmdDataGiftCenterFetch.pb.h"

namespace Engine {

// Starts with an empty message, so GetGoal works before the first fetch. Constructor and
// destructor stand here because the header only forward-declares the message type, which
// unique_ptr must see whole to delete it.
GiftCenterFeature::GiftCenterFeature() : _giftCenter(std::make_unique<pellavo::GiftCenterFetchResponse_GiftCenter>()) {}
GiftCenterFeature::~GiftCenterFeature() = default;

void GiftCenterFeature::Initialize() {
    Keep(GetSocketService()->Register<pellavo::GiftAccepted>(
        [this](const auto& push) { CountGift(push.Data().giftid()); }));
    // Pushes sent during a disconnection may have been missed, so goals that were fetched before
    // are read again.
    Keep(GetSocketService()->OnConnected.Subscribe([this] {
        if (_isFetched) FetchGiftCenter();
    }));
}

void GiftCenterFeature::FetchGiftCenter(ResultCallback onComplete) {
    _requestTracker.Fetch<pellavo::GiftCenterFetchResponse>(
        *this, pellavo::GiftCenterFetchRequest(),
        [this](const auto& answer) {
            *_giftCenter = answer.Data().giftcenter();
            _isFetched = true;
            // The whole message was replaced without a comparison, so every kind is reported.
            for (const GiftKind& kind : InboxUtils::GiftKinds()) OnGoalChanged.Raise(kind.Item);
        },
        std::move(onComplete));
}

void GiftCenterFeature::CountGift(int giftId) {
    // The counts now differ from what a fetch already under way may bring back.
    _requestTracker.NoteChange();
    for (auto& goal : *_giftCenter->mutable_items())
        if (goal.id() == giftId) goal.set_count(goal.count() + 1);
    for (const GiftKind& kind : InboxUtils::GiftKinds())
        if (kind.Id == giftId) OnGoalChanged.Raise(kind.Item);
}

MessageLimit GiftCenterFeature::GetGoal(ItemType gift) const {
    for (const auto& goal : _giftCenter->items())
        if (goal.id() == InboxUtils::GetGiftTypeId(gift)) return {goal.count(), goal.required()};
    return {};
}

void GiftCenterFeature::Claim(ItemType gift, RewardCallback onClaimed) {
    // Remembers the count at the time of the request. If it is 5 and two more gifts are accepted
    // before the answer, 7 - 5 leaves 2. If a fetch has already lowered it to 0, the result is
    // held at 0.
    const int id = InboxUtils::GetGiftTypeId(gift), thanks = GetGoal(gift).Count;
    // False means that a claim for this gift is already running, so no second request is sent.
    if (!_claims.Begin(std::to_string(id), std::move(onClaimed))) return;
    pellavo::GiftCenterClaimRequest request;
    request.set_gift_id(id);
    GetFeature<TradeFeature>()->Claim<pellavo::GiftCenterClaimResponse>(
        request, WhileAlive([this, gift, id, thanks](const auto&, const auto& reward) {
            if (reward) {
                _requestTracker.NoteChange();
                // Don't reset the count to 0: friends may have accepted more gifts in the meantime.
                for (auto& goal : *_giftCenter->mutable_items())
                    if (goal.id() == id) goal.set_count(std::max(0, goal.count() - thanks));
                // Then fetch the server's count: if the connection was lost during the claim, the client may have
                // missed gifts that friends accepted.
                FetchGiftCenter();
            } else {
                Debugger::LogError("[Controller][Inbox] Could not claim reward for sending gifts");
            }
            // Also raised after a refusal. On success the count is lowered first, so listeners and
            // waiting callbacks see the new goal.
            OnGoalChanged.Raise(gift);
            // Needed on both outcomes, with the same key as Begin, or the claim would stay open.
            _claims.End(std::to_string(id), reward);
        }));
}

}  // namespace Engine
