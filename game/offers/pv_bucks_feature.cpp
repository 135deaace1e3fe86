/*
 * Requests gift cards by the id from a link, and shows the cards that arrive as letters in the
 * inbox. Activate() opens no popup on success: the card comes as a letter, and the handlers that
 * Initialize() gives to the inbox show it. The player's own cards go straight to ShowCard(), while
 * cards from friends pass through `_giftQueue`, one popup at a time. Claim() and Send() leave the
 * request to the inbox.
 */
#include "game/offers/pv_bucks_feature.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "framework/core/socket_service.h"
#include "framework/logs/debugger.h"
#include "framework/platform/links/deep_link_service.h"
#include "framework/ui/popups/popup_service.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/offers/gift_card_letter.h"
#include "game/offers/gift_card_popups.h"
#include "game/session/state_ids.h"
#include "protocol/cmdDataPvBucksClaim.pb.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "stage/core/stage.h"

namespace Engine {

STAGE_REGISTER(PVBucksGiftCardConfig);

namespace {

// The error code after which Activate() doesn't request the card again, and the only one for which
// OnRefused() shows a popup.
constexpr int AlreadyClaimed = 400;

// The ids of gift cards that must not be requested again, because the server has sent them or says that they were
// claimed earlier. They are kept while the program runs: when the client restarts, it finds the same link again.
struct KnownCards {
    explicit KnownCards(stage::Stage&) {}
    std::set<std::string> Uids;
};

}  // namespace

std::shared_ptr<const stage::Sprite> PVBucksGiftCardConfig::TryGetGiftByItem(std::int64_t cents) const {
    // The first pair within the tolerance wins, so the order of the list counts. With the default
    // tolerance of 2, a card of 999 cents gets the picture for 1000, but one of 998 doesn't, as
    // the difference must be below 2.
    const auto found = std::ranges::find_if(_giftCardPairs,
        [&](const PVBucksGiftCardPair& pair) { return std::abs(static_cast<float>(pair.Price - cents)) < _tolerance; });
    if (found != _giftCardPairs.end()) return found->Sprite;
    Debugger::LogError("[Config][PVBucksGiftCard] GetGiftByItem, no corresponding sprite", std::to_string(cents));
    return nullptr;
}

void PVBucksFeature::Initialize() {
    // Both kinds of letter have the same card in the inbox and differ only in the popup that they
    // open.
    for (const auto& [type, show] : {std::pair("pvBucksGift", &PVBucksFeature::EnqueueGiftPopup),
             {"pvBucksClaim", &PVBucksFeature::ShowClaimPopup}}) {
        MailKind& kind = GetFeature<InboxFeature>()->Kind(type);
        kind.SetCard<PVBucksMessageController>("PVBucksMailboxMessage");
        kind.Show = [this, show](const Letter& letter, int, const ResultCallback& onComplete) {
            (this->*show)(letter);
            // Answer at once and not when the popup closes: it may still have to wait in the
            // queue.
            onComplete({});
        };
    }
}

std::int64_t PVBucksFeature::ValueOf(const MailMessage& letter) {
    const auto& cents = letter.Record->package().items().container().currencies().vouchercents().data();
    // Only the first amount counts. Unset protobuf messages read as empty, so a letter without a
    // package also gives 0, and no popup is shown for it.
    return cents.empty() ? 0 : cents[0].amount();
}

void PVBucksFeature::GetDeepLinkValueAsync() {
    GetService<IDeepLinkService>()->GetValuesByKeysAndHierarchyAsync(
        WhileAlive([this](const std::vector<std::string>& values) {
            // Ignore links of other kinds; for gift cards, the first value is the card's id.
            if (values[1] == "pvbucks") Activate(values[0]);
        }),
        {"click_event"}, {"deep_link_value", "deep_link_sub1"});
}

void PVBucksFeature::Activate(const std::string& uid) {
    if (stage::Get<KnownCards>().Uids.contains(uid)) return;
    pellavo::PvBucksClaimRequest request;
    request.set_uid(uid);
    GetSocketService()->Emit<pellavo::PvBucksClaimResponse>(request, WhileAlive([this, uid](const auto& answer) {
        Debugger::Log(
            "[Feature][PVBucks] OnActivate", std::string("response ") + (answer.Success() ? "True" : "False"));
        // Other errors leave the id out, so following the link again sends a new request.
        if (answer.Success() || answer.ErrorCode() == AlreadyClaimed) stage::Get<KnownCards>().Uids.insert(uid);
        if (answer.Success()) return;
        const auto inbox = GetFeature<InboxFeature>();
        if (inbox->IsInitialMailFetched()) return OnRefused(uid, answer.ErrorCode());
        // Wait until the inbox has been fetched. If the player has followed this link before, the inbox may already
        // contain the gift card.
        _mail = inbox->OnIntroFetched.Subscribe([this, uid, errorCode = answer.ErrorCode()] {
            // Take the subscription out of `_mail`, so that it ends with this handler and
            // OnRefused() runs once for this refusal.
            const auto mail = std::move(_mail);
            OnRefused(uid, errorCode);
        });
    }));
}

void PVBucksFeature::OnRefused(const std::string& uid, int errorCode) {
    const auto& cards = GetFeature<InboxFeature>()->GetMessages("pvBucksClaim");
    const bool isHere = std::ranges::any_of(cards, [&](const Letter& card) { return card->Record->orderuid() == uid; });
    // If the letter is in the inbox, the player can find the card there and needs no message.
    // Errors other than AlreadyClaimed show no popup either.
    if (isHere || errorCode != AlreadyClaimed) return;
    // There is no letter behind this popup, and the empty id keeps ShowCard() from registering it
    // with the inbox.
    ShowCard(Create<PVBucksClaimedPopupController>(), {}, true);
}

void PVBucksFeature::ShowCard(
    const std::shared_ptr<PopupControllerBase>& popup, const std::string& letterId, bool isInRoomToo) {
    PopupOptions options{
        .AllowedStates = {StateId::ServerConnection, StateId::InitializeConnection, StateId::Lobby, StateId::Saga},
        .AllowedClosingByHotkey = false,
        .CloseOnBlockerClick = false,
        .WaitsWhileBusy = true,
        .Priority = -10,
        .CloseReaction = PopupCloseReaction::None};
    // A card may open even while the client is still connecting. The two states of a round are
    // added only on request, so that a friend's gift doesn't interrupt the game.
    if (isInRoomToo)
        for (const StateId state : {StateId::Room, StateId::EndGame}) options.AllowedStates.emplace_back(state);
    GetPopupService()->Show(popup, PopupDisplayMode::OnTopHidePrevious, {}, std::move(options));
    if (!letterId.empty()) GetFeature<InboxFeature>()->AddPopupRegistry(letterId, popup->Id());
}

void PVBucksFeature::ShowClaimPopup(const Letter& letter) {
    if (ValueOf(*letter) == 0)
        return Debugger::LogError("[Feature][PVBucks] ShowClaimPopup, VoucherCents null or empty ", letter->id);
    // Update the loyalty points: the server has already added those that come with the card.
    const auto loyalty = GetFeature<LoyaltyFeature>();
    // The points must not drop if the letter is older than what the client knows: with 500 points
    // and a letter that says 450, they stay at 500.
    loyalty->StatusPoints = std::max(loyalty->StatusPoints, static_cast<int>(letter->Record->loyalty().newlsp()));
    ShowCard(Create<PVBucksReceivedPopupController>(letter), letter->id, true);
}

void PVBucksFeature::EnqueueGiftPopup(const Letter& letter) {
    if (ValueOf(*letter) == 0)
        return Debugger::LogError("[Feature][PVBucks] ShowGiftPopup, VoucherCents null or empty ", letter->id);
    // A letter stays in the queue until its popup closes, so showing it again before then adds no
    // second popup.
    if (std::ranges::find(_giftQueue, letter->id, &MailMessage::id) != _giftQueue.end()) return;
    _giftQueue.push_back(letter);
    // A size of 1 means that the queue was empty and no gift popup is open or waiting. Otherwise
    // the popup before this one leads to it when it closes.
    if (_giftQueue.size() == 1) ShowGiftPopup();
}

void PVBucksFeature::ShowGiftPopup() {
    const auto popup = Create<PVBucksRedeemPopupController>(_giftQueue.front());
    // Remove the letter only on closing, because EnqueueGiftPopup() relies on the queue to know
    // whether a popup is there. With letters A and B, closing A's popup removes A and shows B's.
    Keep(popup->OnClose.Subscribe([this](const PopupControllerBase&) {
        _giftQueue.pop_front();
        if (!_giftQueue.empty()) ShowGiftPopup();
    }));
    ShowCard(popup, _giftQueue.front()->id, false);
}

void PVBucksFeature::Claim(const std::string& letterId, RewardCallback onComplete) {
    GetFeature<InboxFeature>()->ClaimRequest(
        letterId, "", [onComplete = std::move(onComplete)](const Result<ClaimedMail>& claimed) {
            onComplete(claimed.Success() ? claimed.Data().Reward : nullptr);
        });
}

void PVBucksFeature::Send(const std::string& letterId, int friendId, ResultCallback onComplete) {
    // The same inbox request as in Claim(), but with the action "send" and the friend who gets the
    // card. The result goes to the caller unchanged.
    GetFeature<InboxFeature>()->ClaimRequest(letterId, "send", std::move(onComplete), friendId);
}

}  // namespace Engine
