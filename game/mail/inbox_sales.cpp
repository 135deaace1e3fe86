// The part of InboxFeature that handles letters with offers.
#include <algorithm>

#include "game/mail/inbox_feature.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "stage/system/text.h"

namespace Engine {

void InboxFeature::AddSale(Letter sale) {
    // The search finds the end of the run of equal orders, so a sale goes behind those that tie
    // with it: 3 added to 1, 3, 5 lands before 5. This needs `_sales` to be sorted already.
    const auto place = std::ranges::upper_bound(_sales, sale->displayOrder, {}, &MailMessage::displayOrder);
    _sales.insert(place, std::move(sale));
    OnSalesUpdated.Raise();
}

InboxFeature::Letter InboxFeature::TryGetOffer(const std::string& id) const {
    // After its cooldown, a sale is only in `_sales`, not in a mailbox.
    const auto found = std::ranges::find(_sales, id, &MailMessage::id);
    return found == _sales.end() ? TryGetSavedMessage(id) : *found;
}

bool InboxFeature::PurchaseSale(const std::string& id) {
    // Held here because the letter is about to be taken out of the list, and the timer still needs
    // it.
    const Letter sale = TryGetOffer(id);
    if (!sale) return false;
    ++sale->purchaseCount;
    const int limit = sale->Record->purchaselimit(), cooldown = sale->Record->purchasecooldownms();
    // A limit below 1 means no limit. With a limit of 3, the purchase that raises the count from 2
    // to 3 sells it out.
    const bool isSoldOut = limit >= 1 && sale->purchaseCount >= limit;
    // False doesn't mean that nothing was counted: a sale without a cooldown stays listed, with
    // its count already raised.
    if (!isSoldOut && cooldown < 1) return false;
    RemoveMailboxPopup(id);
    RemoveMessageFromList(id);
    if (!isSoldOut)
        GetTimerService()->StartTimerMs(cooldown, WhileAlive([this, sale] { AddSale(sale); }), TimeMode::RealTime);
    return true;
}

Mailbox::List InboxFeature::GetShopMessages(const std::string& shop) const {
    Mailbox::List offers;
    for (const Letter& letter : GetMessages("bulletin"))
        if (letter->displayTarget == "shopStatic" && letter->Record->shop() == shop) offers.push_back(letter);
    return offers;
}

std::int64_t InboxFeature::GetSalesExpirationTime(const MailMessage& sale) {
    for (const auto& entry : sale.Record->asset().context()) {
        if (entry.type() != "timer") continue;
        // The first timer with a known or empty value decides; one with another value is passed
        // over.
        const std::string end = stage::ToLower(entry.value());
        if (end == "expiresat") break;
        if (end.empty() || end == "bulletinrecurrenceendsat") return sale.Record->bulletinrecurrenceendsat();
    }
    return sale.expiresAt;
}

}  // namespace Engine
