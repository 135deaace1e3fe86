// Gift cards. The number of a card begins with its value: "10-anything" is worth ten dollars. Only the first player who
// follows the card's link gets the money.
#include <algorithm>

#include "practice/features/accounts.h"
#include "practice/features/friends.h"
#include "practice/features/loyalty.h"
#include "practice/features/mail.h"
#include "practice/gift_cards.pb.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataMailboxClaim.pb.h"
#include "protocol/cmdDataPvBucksClaim.pb.h"
#include "stage/system/numbers.h"

namespace practice {

namespace {

using Letter = pellavo::MailboxMessage;

constexpr int Values[] = {5, 10, 25, 50};
constexpr int NoSuchCard = 400;

// The value of a card in dollars, or 0 if there is no such card.
int ValueOf(const std::string& number) {
    const int value = stage::ReadNumber(number.substr(0, number.find('-'))).value_or(0);
    const bool isWhole = number.find('-') + 1 < number.size() && number.find('-') != std::string::npos;
    return isWhole && std::ranges::count(Values, value) > 0 ? value : 0;
}

bool IsTaken(const Server& server, const std::string& number) {
    return std::ranges::any_of(server.Players(), [&](Player* player) {
        const auto& numbers = player->Recall<GiftCards>().numbers();
        return std::ranges::find(numbers, number) != numbers.end();
    });
}

void Activate(Player& player, const pellavo::PvBucksClaimRequest& request, pellavo::PvBucksClaimResponse&) {
    const int cents = ValueOf(request.uid()) * 100;
    if (cents == 0 || IsTaken(player.GetServer(), request.uid())) throw Refusal{NoSuchCard};
    *player.Change<GiftCards>().add_numbers() = request.uid();
    Letter letter;
    letter.set_type("pvBucksClaim");
    letter.set_orderuid(request.uid());
    *letter.mutable_package()->mutable_items() = MakeItems({{"voucherCents", cents}});
    const StatusChange change = GainPointsForMoney(player, cents);
    if (change.after > 0) {
        letter.mutable_loyalty()->set_previouslsp(change.before);
        letter.mutable_loyalty()->set_newlsp(change.after);
    }
    SendMail(player, letter);
}

// Carries out what the player has chosen for a gift card: to keep it, or to send it to a friend.
void SettleGiftCard(Player& player, const pellavo::MailboxClaimRequest_Payload& claim, Letter& letter,
    pellavo::MailboxClaimResponse_Result&) {
    if (claim.action() != "send") return;
    if (claim.frienduserid() != MessengerId && !AreFriends(player, claim.frienduserid())) throw Refusal{};
    // Bots and the Messenger have no inbox, so a gift card that is sent to one of them disappears.
    if (Player* const receiver = player.GetServer().FindPlayer(claim.frienduserid())) {
        Letter gift;
        gift.set_type("pvBucksGift");
        *gift.mutable_package() = letter.package();
        SetSender(player.GetServer(), player.Id(), gift);
        Deliver(*receiver, gift);
    }
    letter.clear_package();
}

const Handlers giftCardHandlers{Command("PvBucksClaim", Activate)};
const MailClaims giftCardClaims{{"pvBucksClaim", SettleGiftCard}};

// When two accounts are merged, remember the gift cards that were used in either of them, so that these cards can't be
// used again.
const Joining joinedGiftCards([](Player& from, Player& to) {
    to.Change<GiftCards>().mutable_numbers()->MergeFrom(from.Recall<GiftCards>().numbers());
});

}  // namespace

}  // namespace practice
