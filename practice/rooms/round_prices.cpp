/*
 * Notes what a player has paid for each game until it is clear whether they played it. Prices are
 * stored as charges, with negative amounts: 500 coins paid are -500, and multiplying by -1 gives
 * the 500 to hand back. ForgetPrices drops a single game, while ReturnPrices and MailPrices empty
 * the whole list.
 */
#include "practice/rooms/round_prices.h"

#include <algorithm>

#include "practice/features/mail.h"
#include "practice/player.h"
#include "practice/rooms.pb.h"
#include "practice/wallet.h"
#include "protocol/bundles/items.h"
#include "protocol/sharedMailboxMessage.pb.h"

namespace practice {

void NotePrice(Player& player, int game, const pellavo::Items& price) {
    // Without this check, a free round could lead to a letter with nothing in it.
    if (!price.has_container()) return;
    auto& note = *player.Change<BoughtCards>().add_purchases();
    note.set_gameid(game);
    *note.mutable_price() = price;
}

void ForgetPrices(Player& player, int game) {
    auto& purchases = *player.Change<BoughtCards>().mutable_purchases();
    purchases.erase(std::remove_if(purchases.begin(), purchases.end(),
                        [&](const auto& purchase) { return purchase.gameid() == game; }),
        purchases.end());
    HelpIfPoor(player);
}

void ReturnPrices(Player& player) {
    // Empty the list while taking it, so that nothing is paid back twice.
    const auto purchases = std::exchange(*player.Change<BoughtCards>().mutable_purchases(), {});
    for (const auto& purchase : purchases) Grant(player, AmountMultiply(purchase.price(), -1));
}

void MailPrices(Player& player) {
    const auto purchases = std::exchange(*player.Change<BoughtCards>().mutable_purchases(), {});
    if (purchases.empty()) return;
    pellavo::MailboxMessage letter;
    letter.set_type("refund");
    letter.set_body("You didn't play this round, so you get back what you paid.");
    auto& prices = *letter.mutable_package()->mutable_items();
    for (const auto& purchase : purchases) prices.MergeFrom(AmountMultiply(purchase.price(), -1));
    // Merging protobuf messages appends their lists, so two purchases in coins would otherwise
    // leave two entries.
    Aggregate(*prices.mutable_container()->mutable_currencies());
    SendMail(player, letter);
}

}  // namespace practice
