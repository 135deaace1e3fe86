// The contents of chests, and the free chest that players get every half hour.
#include "practice/features/chests.h"

#include <algorithm>
#include <cmath>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/deeds.h"
#include "practice/features/album.h"
#include "practice/features/garage.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "practice/wallet.pb.h"
#include "protocol/cmdDataChestUnlock.pb.h"
#include "protocol/cmdDataTimedClaimClaim.pb.h"

namespace practice {

namespace {

constexpr int NotThere = 3;
constexpr auto FreeChestEvery = std::chrono::minutes(30);
constexpr const char* FreeChest = "oak";
// One chest in this many contains a car, a surprise (which can be a wildcard), or an additional wildcard.
// ChestsToWildcard counts only the better chests.
constexpr int ChestsToCar = 500, ChestsToSurprise = 10, ChestsToWildcard = 3;

// The contents by rank, with the cheapest chest first. A plain chest holds either album cards or other things, so that
// one tap is enough to take everything.
constexpr struct Content {
    // What the coins, credits, power-ups and gems in the chest are worth together, in rounds (see docs/economy.md).
    // Each kind has an equal share.
    double worth;
    int kinds, albumCards;
    bool isPlain = false;
} Contents[] = {{1.25, 1, 6, true}, {2.5, 2, 8, true}, {3.5, 3, 4}, {9, 4, 5}, {21, 4, 6}};

// What is in a plain chest. RollThings relies on the order.
enum Look { Coins, Credits, PowerUps, Gems, AlbumCards, Surprise };

pellavo::Items Make(Player& player, Look thing, double rounds) {
    const auto amount = [rounds](int ofARound) { return std::max<std::int64_t>(1, std::lround(rounds * ofARound)); };
    if (thing == Coins) return AtTier(player, {{"coins", 100 * amount(10)}});
    if (thing == PowerUps) return SomePowerUps(player, static_cast<int>(amount(5)));
    return thing == Credits ? MakeItems({{"bingoCredits", amount(5)}}) : MakeItems({{"gems", amount(1)}});
}

pellavo::Items RollThings(Player& player, const Content& content, Look first) {
    static constexpr double Shares[] = {0.75, 0.8, 0.8, 0.85, 1.8};
    pellavo::Items things;
    for (int i = 0; i < content.kinds; ++i) {
        const auto thing = i < Gems ? static_cast<Look>((first + i) % Gems) : Gems;
        const double share = Shares[player.GetServer().Random() % std::size(Shares)];
        things.MergeFrom(Make(player, thing, content.worth / content.kinds * share));
    }
    return things;
}

// Draws a surprise. Its kind changes from one surprise to the next. If the player has everything of that kind, the
// surprise is gems.
pellavo::Items RollSurprise(Player& player, int rank, const pellavo::Items& beside) {
    auto& chests = player.Change<OpenedChests>();
    chests.set_surprises(chests.surprises() + 1);
    pellavo::Items found;
    switch (chests.surprises() % 4) {
        case 1: found = FindPartForCar(player); break;
        case 2: found = FindWildcard(player, rank, beside); break;
        case 3: found = FindLastCardOfSet(player); break;
        default: break;
    }
    return found.has_container() ? found : Make(player, Gems, 2 + Contents[rank].worth);
}

// Chooses what kind of things the player's next plain chest contains. Never chooses the same kind twice in a row.
Look ChooseLook(Server& server, const OpenedChests& chests) {
    // The first chests show a new player what chests can hold.
    static constexpr Look First[] = {AlbumCards, Coins, Surprise};
    static constexpr Look Lots[] = {
        AlbumCards, AlbumCards, AlbumCards, AlbumCards, Coins, Coins, Credits, PowerUps, PowerUps};
    if (chests.count() <= std::ssize(First)) return First[chests.count() - 1];
    if (chests.lastlook() != Surprise && server.Random() % ChestsToSurprise == 0) return Surprise;
    while (true) {
        const Look look = Lots[server.Random() % std::size(Lots)];
        if (look != chests.lastlook()) return look;
    }
}

pellavo::Items RollPlainChest(Player& player, int rank) {
    auto& chests = player.Change<OpenedChests>();
    const Look look = ChooseLook(player.GetServer(), chests);
    chests.set_lastlook(look);
    if (look == Surprise) return RollSurprise(player, rank, {});
    const pellavo::Items cards = look == AlbumCards ? DrawCards(player, Contents[rank].albumCards) : pellavo::Items();
    // There are no cards if the player has no album yet.
    return cards.has_container() ? cards : RollThings(player, Contents[rank], look == AlbumCards ? Coins : look);
}

pellavo::Items RollFineChest(Player& player, int rank) {
    Server& server = player.GetServer();
    pellavo::Items loot = RollThings(player, Contents[rank], Coins);
    loot.MergeFrom(MakeItems({{"aces", 1}}));
    loot.MergeFrom(DrawCards(player, Contents[rank].albumCards));
    if (server.Random() % ChestsToSurprise == 0) loot.MergeFrom(RollSurprise(player, rank, loot));
    // Draw the wildcard last, so that it offers no card that is in the chest already.
    if (server.Random() % ChestsToWildcard == 0) loot.MergeFrom(FindWildcard(player, rank, loot));
    return loot;
}

pellavo::Items FindNewCar(Player& player) {
    for (const auto& car : Catalogue().caravatars()) {
        pellavo::Items found = MakeItems({{"carAvatars/" + car.hri(), 1}});
        // Skip cars that the shop doesn't sell: they are prizes of other features.
        const bool isSold =
            std::ranges::any_of(Catalogue().shoppacks(), [&](const auto& pack) { return pack.hri() == car.hri(); });
        if (isSold && !HasCarOrPart(player, found)) return found;
    }
    return {};
}

void UnlockChest(Player& player, const pellavo::ChestUnlockRequest& request, pellavo::ChestUnlockResponse& answer) {
    if (Held(player, "chests/" + request.chest()) < 1) throw Refusal{NotThere};
    Charge(player, {{"chests/" + request.chest(), 1}});
    pellavo::Items items;
    auto& package = *items.mutable_container()->mutable_unlockedchests()->add_data();
    package.set_hri(request.chest());
    *package.mutable_items() = OpenChest(player, request.chest());
    *answer.mutable_receiveditems() = Grant(player, std::move(items));
    Count(player, "chests");
}

// When the player can get the next free chest. Corrects a time that was set while the clock was ahead.
std::int64_t NextFreeChestAt(Player& player) {
    const std::int64_t latest = (player.GetServer().UtcNow() + FreeChestEvery).time_since_epoch().count();
    if (player.Recall<OpenedChests>().nextfreechestat() > latest)
        player.Change<OpenedChests>().set_nextfreechestat(latest);
    return player.Recall<OpenedChests>().nextfreechestat();
}

void ClaimTimedClaim(Player& player, const pellavo::TimedClaimClaimRequest&, pellavo::TimedClaimClaimResponse& answer) {
    const auto now = player.GetServer().UtcNow();
    if (LevelOf(player) < LevelForAlbum || NextFreeChestAt(player) > now.time_since_epoch().count())
        throw Refusal{NotThere};
    player.Change<OpenedChests>().set_nextfreechestat((now + FreeChestEvery).time_since_epoch().count());
    pellavo::Items items;
    auto& package = *items.mutable_container()->mutable_unlockedrandompackages()->add_data();
    package.set_hri("mysteryChest");
    *package.mutable_items() = MakeItems({{std::string("chests/") + FreeChest, 1}});
    *answer.mutable_receiveditems() = Grant(player, std::move(items));
    DescribeFreeChest(player, *answer.mutable_timedclaim());
    Count(player, "free_chests");
}

const Handlers chestHandlers{
    Command("ChestUnlock", UnlockChest),
    Command("TimedClaimClaim", ClaimTimedClaim),
};

}  // namespace

pellavo::Items OpenChest(Player& player, const std::string& chest) {
    auto& chests = player.Change<OpenedChests>();
    chests.set_count(chests.count() + 1);
    const int rank = std::min(RankOfChest(chest), static_cast<int>(std::size(Contents)) - 1);
    pellavo::Items loot = Contents[rank].isPlain ? RollPlainChest(player, rank) : RollFineChest(player, rank);
    if (chests.count() % ChestsToCar == 0) loot.MergeFrom(FindNewCar(player));
    return loot;
}

void DescribeFreeChest(Player& player, pellavo::TimedClaim& claim) {
    claim.set_hri("free_chest");
    claim.set_cooldownexpiresat(NextFreeChestAt(player));
    claim.set_randompackage("mysteryChest");
}

// Relies on the catalogue, which lists the cheapest chest first.
int RankOfChest(const std::string& chest) {
    const auto& chests = Catalogue().chests();
    const auto found = std::find_if(chests.begin(), chests.end(), [&](const auto& row) { return row.hri() == chest; });
    return found == chests.end() ? 0 : static_cast<int>(found - chests.begin());
}

}  // namespace practice
