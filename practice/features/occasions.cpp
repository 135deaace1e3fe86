// Letters from the hall itself: a greeting, and help for whoever has spent his last coins.
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/mail.h"
#include "practice/mail.pb.h"
#include "practice/player.h"
#include "practice/rooms.pb.h"
#include "practice/server.h"
#include "practice/wallet.h"

namespace practice {

namespace {

constexpr int LevelForMail = 4;
constexpr int CoinsForACard = 250;
// Of all that opens between two rounds, it comes first.
constexpr int FirstOfAll = 1000;

void Welcome(Player& player) {
    // Whoever is shown around: tests are not.
    const bool isShownAround = player.GetServer().GetOptions().hasTutorial;
    if (!isShownAround || LevelOf(player) < LevelForMail || player.Recall<Occasions>().iswelcomed()) return;
    player.Change<Occasions>().set_iswelcomed(true);
    pellavo::MailboxMessage letter;
    letter.set_type("system");
    letter.set_body("Good evening. From now on I bring your post. I am never late, only thorough.");
    Sign(player.GetServer(), MessengerId, letter);
    SendMail(player, letter);
}

void Help(Player& player) {
    if (Held(player, "coins") >= CoinsForACard || !player.Recall<BoughtCards>().purchases().empty() ||
        HasMail(player, "deposit"))
        return;
    pellavo::MailboxMessage letter;
    letter.set_type("deposit");
    letter.set_displayorder(FirstOfAll);
    *letter.mutable_package()->mutable_items() = AtTier(player, {{"coins", 1000}});
    SendMail(player, letter);
}

const Postmen postmen{Help, Welcome};

}  // namespace

void HelpIfPoor(Player& player) {
    Server& server = player.GetServer();
    // He may be buying cards, and holds them only then.
    server.After(0, [&server, id = player.Id()] {
        if (Player* const found = server.FindPlayer(id)) Help(*found);
    });
}

}  // namespace practice
