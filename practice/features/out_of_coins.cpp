// Help from the hall itself for whoever has spent his last coins.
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

// In the Lemon Steps there are no fewer than two.
constexpr int CoinsForCards = 500;
// Of all that opens between two rounds, it comes first.
constexpr int FirstOfAll = 1000;

// Cards that he has left behind in a room win him nothing.
bool MayStillWin(Player& player) {
    Instance* const seat = player.GetServer().Part<Rooms>().FindSeat(player);
    return seat && seat->FindOpen(player);
}

// What a letter brings is his already.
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

const Postmen outOfCoinsPostmen{Help};

}  // namespace

void HelpIfPoor(Player& player) {
    // He may be buying cards, and holds them only then.
    Later(player, 0, Help);
}

}  // namespace practice
