// Sends the prizes for completed sets and albums to the player's inbox.
#include <algorithm>

#include "practice/features/album_parts.h"
#include "practice/features/garage.h"
#include "practice/features/mail.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGlobalCollectionsFetch.pb.h"
#include "stage/system/numbers.h"

namespace practice {

namespace {

// The seals are totals, in rising order, and paying a prize does not use them up. The second prize
// needs 80 seals in all, not 80 more after the first 40.
constexpr struct {
    int seals, gems;
} GrandPrizes[] = {{40, 5}, {80, 10}};

void SendPrize(Player& player, pellavo::MailboxMessage letter, const std::string& hri, const pellavo::Items& prize) {
    // HasPaid reads this list. Without the entry, the same prize would be sent again after the
    // next card.
    player.Change<AlbumProgress>().add_completed(hri);
    *letter.mutable_package()->mutable_items() = prize;
    SendMail(player, letter);
}

void PayForFullSets(Player& player) {
    for (const Album& album : Albums()) {
        if (!CanFill(player, album)) continue;
        for (const Set& set : album.sets) {
            if (HasPaid(player, set.hri) || !IsSetFull(player, set)) continue;
            pellavo::MailboxMessage letter;
            letter.set_type("globalCollectionCompleted");
            letter.set_globalcollection(set.hri);
            SendPrize(player, std::move(letter), set.hri, PrizeOfASet(album));
        }
        // Looks at the cards, not at the paid prizes. IsSetFull also counts the trophy, so a set
        // that lacks only its trophy is not full, although MissingOf returns nothing for it.
        const bool isWhole = std::ranges::all_of(album.sets, [&](const Set& set) { return IsSetFull(player, set); });
        // An album without a car has no prize of its own and is not marked as completed here.
        if (!isWhole || album.plan.car().empty() || HasPaid(player, album.plan.hri())) continue;
        pellavo::MailboxMessage letter;
        letter.set_type("globalCollectionAlbumCompleted");
        letter.set_globalcollectionalbum(album.plan.hri());
        SendPrize(player, std::move(letter), album.plan.hri(), PrizeOfAlbum(player, album));
    }
}

void PayGrandPrizes(Player& player) {
    const auto seals = Held(player, "megaRewardTokens");
    // One grant can reach several prizes: a player who goes from 30 to 85 seals gets both, in two
    // letters. The size check comes first, so that the index stays within the table.
    for (int had = player.Recall<AlbumProgress>().grandprizes();
         had < static_cast<int>(std::size(GrandPrizes)) && seals >= GrandPrizes[had].seals; ++had) {
        // Raise the number before the letter is written, because NextGrandPrize reads it. The
        // letter with the first prize, 5 gems, then already shows the way from 40 to 80 seals.
        player.Change<AlbumProgress>().set_grandprizes(had + 1);
        pellavo::MailboxMessage letter;
        letter.set_type("megaRewardCompleted");
        *letter.mutable_package()->mutable_items() = MakeItems({{"gems", GrandPrizes[had].gems}});
        *letter.mutable_megareward() = NextGrandPrize(player);
        SendMail(player, letter);
    }
}

// Unlock in album_cards.cpp moves new cards to the field of this name, so the sets are checked
// under it and not under "globalCollectibles".
const Granting fullSets{"unlockedGlobalCollectibles", {.After = PayForFullSets}};
const Granting seals{"megaRewardTokens", {.After = PayGrandPrizes}};

}  // namespace

pellavo::Items PrizeOfASet(const Album& album) {
    pellavo::Items items;
    for (const std::string& prize : album.plan.prizes()) {
        // Each prize must be written as an item, a space and a number: "gems 5" would give five
        // gems. All sets of an album have the same prizes.
        const std::size_t space = prize.find(' ');
        items.MergeFrom(MakeItems({{prize.substr(0, space), *stage::ReadNumber(prize.substr(space + 1))}}));
    }
    return items;
}

pellavo::Items PrizeOfAlbum(Player& player, const Album& album) {
    const pellavo::Items car = MakeItems({{"carAvatars/" + album.plan.car(), 1}});
    // A player who already has the car gets gems instead. This is decided at each call, so the
    // prize shown can change before the album is full.
    return HasCarOrPart(player, car) ? MakeItems({{"gems", 10}}) : car;
}

pellavo::MegaReward NextGrandPrize(Player& player) {
    const int had = player.Recall<AlbumProgress>().grandprizes(), last = static_cast<int>(std::size(GrandPrizes)) - 1;
    // Stays at the last prize when all have been paid. With 0 paid, the bar runs from 0 to 40
    // seals; with 1, from 40 to 80; with 2, it remains at 40 to 80, and no reward is added below.
    const int next = std::min(had, last);
    pellavo::MegaReward reward;
    reward.set_hri("grand_prize");
    reward.set_currenttier(had);
    reward.set_currenttiertokensrequired(next > 0 ? GrandPrizes[next - 1].seals : 0);
    reward.set_nexttiertokensrequired(GrandPrizes[next].seals);
    if (had <= last)
        *reward.mutable_completionreward()->mutable_items() = MakeItems({{"gems", GrandPrizes[next].gems}});
    return reward;
}

}  // namespace practice
