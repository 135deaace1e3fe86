/*
 * Runs the inbox row that stands for all gifts of one type; the row's own message supplies that
 * type. Nothing about the gifts is stored here: the lists of gifts, senders and claimable gifts
 * are derived from the inbox each time. While a claim is under way, _isClaiming holds back
 * refreshes and makes ClaimableIds return nothing, so the row stays as it is until the claim has
 * been dealt with.
 */
#include "game/inbox/cards/gift_card.h"

#include <algorithm>

#include "framework/texts/player_texts.h"
#include "game/inbox/cards/message_view.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_aggregator.h"
#include "game/mail/gift_types.h"
#include "game/mail/inbox_feature.h"
#include "protocol/sharedMailboxMessage.pb.h"

namespace Engine {

STAGE_REGISTER(GiftSendersView);

void GiftSendersView::Show(const Mailbox::List& senders, bool isNarrow) {
    constexpr std::size_t FacesInNarrowRow = 3;
    // With 5 avatars and 8 senders, a wide row shows 5 faces and "+3", and a narrow row shows 3
    // faces and "+5".
    const std::size_t places = isNarrow ? std::min(_senderAvatars.size(), FacesInNarrowRow) : _senderAvatars.size();
    const std::size_t shown = std::min(senders.size(), places);
    // Go through all avatars, not just the needed ones, to hide those that an earlier call has
    // shown.
    for (std::size_t i = 0; i < _senderAvatars.size(); ++i) {
        _senderAvatars[i]->GetObject().SetActive(i < shown);
        if (i < shown) _senderAvatars[i]->Show(senders[i]->Sender());
    }
    _fadeCounter->SetActive(senders.size() > shown);
    _counter->SetText("+" + std::to_string(senders.size() - shown));
}

const Mailbox::List& GiftMessageController::Presents() const { return Inbox()->GetMessages("gift", Data()->giftType); }

Mailbox::List GiftMessageController::Senders() const {
    Mailbox::List senders;
    // The first gift from a sender stands for all of that sender's gifts, so the senders keep the
    // order of the inbox.
    for (const auto& present : Presents())
        if (std::ranges::find(senders, present->senderId, &MailMessage::senderId) == senders.end())
            senders.push_back(present);
    return senders;
}

Mailbox::List GiftMessageController::Claimable() const {
    const MessageLimit limit = Inbox()->GetReceiveLimit(InboxUtils::GetGiftType(Data()->giftType));
    const Mailbox::List& presents = Presents();
    // Subtract only below the limit, because a negative difference would become a huge unsigned
    // number. With a limit of 10, a count of 7 and 5 gifts, the first 3 are returned.
    const std::size_t left = limit.IsReached() ? 0 : static_cast<std::size_t>(limit.Limit - limit.Count);
    return {presents.begin(), presents.begin() + static_cast<std::ptrdiff_t>(std::min(left, presents.size()))};
}

std::vector<std::string> GiftMessageController::ClaimableIds() const {
    std::vector<std::string> ids;
    // Gifts that are already being claimed must not be offered for a second claim.
    if (_isClaiming || IsClosing()) return ids;
    for (const auto& present : Claimable()) ids.push_back(present->id);
    return ids;
}

void GiftMessageController::OnViewLoaded() {
    MessageController::OnViewLoaded();
    Keep(View()->_collect->WhenPressed(
        *this, *View()->_package, [this](const RewardCallback& onAnswer) { Claim(onAnswer); },
        [this] {
            // Clear the flag first, or Refresh would return at once. If no gifts are left, Refresh
            // closes the row.
            _isClaiming = false;
            Refresh();
        }));
    // Of the row's contents set here, only the number of faces depends on the width, so a full
    // refresh isn't needed.
    Keep(View()->OnResized.Subscribe([this] { View()->_senders->Show(Senders(), View()->IsNarrow()); }));
    Refresh();
}

void GiftMessageController::Claim(const RewardCallback& onAnswer) {
    // Get the ids before setting the flag, since ClaimableIds returns nothing once it is set.
    const std::vector<std::string> ids = ClaimableIds();
    _isClaiming = true;
    Inbox()->ClaimMessagesRequest(ids, "", WhileAlive([this, onAnswer](const Result<ClaimedMail>& claimed) {
        // After a success the flag stays set, and the button's last callback in OnViewLoaded
        // clears it.
        if (claimed.Failed()) _isClaiming = false;
        onAnswer(claimed.Data().Reward);
    }));
}

void GiftMessageController::Refresh() {
    if (_isClaiming || IsClosing()) return;
    const Mailbox::List senders = Senders();
    if (senders.empty()) return Close();
    const auto view = View();
    std::vector<std::string> names;
    for (const auto& present : senders) names.push_back(NameUtils::ForLabel(present->senderName, std::string::npos));
    const MessageLimit limit = Inbox()->GetReceiveLimit(InboxUtils::GetGiftType(Data()->giftType));
    view->SetWords({InboxUtils::GetSendersString(names)});
    view->_senders->Show(senders, view->IsNarrow());
    view->_limit->SetText(std::to_string(limit.Count) + "/" + std::to_string(limit.Limit) + " today");

    // If the player can't accept any more gifts today, show what all gifts in this row contain.
    pellavo::Items sum;
    for (const auto& present : limit.IsReached() ? Presents() : Claimable())
        sum.MergeFrom(present->Record->package().items());
    GetService<InventoryBingoService>()->Display(ItemsAggregator::Aggregate(sum), *view->_package);
    view->_collect->SetInteractable(!limit.IsReached());
}

REGISTER_SCREEN(MessageView, GiftMessageController);

}  // namespace Engine
