// Free coins for players who have spent their last ones.
#include "practice/clock.h"
#include "practice/features/mail.h"
#include "practice/mail.pb.h"
#include "practice/player.h"
#include "practice/rooms/instance.h"
#include "practice/rooms/rooms.h"
#include "practice/server.h"
#include "practice/wallet.h"

namespace practice {

namespace {

// The price of two cards: in the Lemon Steps, players can't buy fewer.
constexpr int CoinsForCards = 500;
// Makes this letter open before all others between two rounds.
constexpr int FirstOfAll = 1000;

// Whether the player has open cards in the room where they are. Cards in a room that they have left can't win any more.
bool MayStillWin(Player& player) {
    Instance* const seat = player.GetServer().Part<Rooms>().FindSeat(player);
    return seat && seat->FindOpen(player);
}

// Coins in unopened letters, which belong to the player already.
std::int64_t CoinsInLetters(Player& player) {
    std::int64_t coins = 0;
    for (const auto& letter : player.Recall<PostBox>().letters())
        if (letter.type() == "refund" || letter.type() == "deposit")
            for (const auto& entry : letter.package().items().container().currencies().coins().data())
                coins += entry.amount();
    return coins;
}

void Help(Player& player) {
    if (Held(player, "coins") + CoinsInLetters(player) >= CoinsForCards || MayStillWin(player)) return;
    pellavo::MailboxMessage letter;
    letter.set_type("deposit");
    letter.set_body("Coins from us, so you can keep playing.");
    letter.set_displayorder(FirstOfAll);
    *letter.mutable_package()->mutable_items() = AtTier(player, {{"coins", 1000}});
    SendMail(player, letter);
}

const MailChecks outOfCoinsMailChecks{Help};

}  // namespace

void HelpIfPoor(Player& player) {
    // Wait until the running command has ended. If the player is buying cards with the last coins, these cards may
    // still win.
    Later(player, 0, Help);
}

}  // namespace practice
