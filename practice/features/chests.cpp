// What is in chests, and the free one that comes now and then.
#include "practice/features/chests.h"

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
constexpr auto FreeChestEvery = std::chrono::minutes(10);
constexpr const char* FreeChest = "oak";
// Which opened chest of a player's holds the first paint for his car, and how often one holds a car.
constexpr int ChestWithPaint = 3, ChestsToCar = 1500;
constexpr const char* FirstPaint = "tin_runabout_skin2";

// On average, in the order of their worth.
constexpr struct {
    int coins, credits, powerUps, gems;
} Contents[] = {{50, 0, 1, 0}, {200, 2, 2, 0}, {500, 5, 4, 1}, {1500, 12, 6, 4}, {4000, 25, 10, 10}};

// Nobody knows beforehand. One in five holds twice as much.
int Vary(int amount, Server& server) {
    static constexpr int Percent[] = {50, 70, 80, 100, 200};
    const int share = amount * Percent[server.Random() % std::size(Percent)];
    return share / 100 + (static_cast<int>(server.Random() % 100) < share % 100);
}

pellavo::Items RollLoot(Player& player, const std::string& chest, int opened) {
    Server& server = player.GetServer();
    const auto rank = std::min(static_cast<std::size_t>(RankOfChest(chest)), std::size(Contents) - 1);
    const auto& [coins, credits, powerUps, gems] = Contents[rank];
    pellavo::Items loot =
        AtTier(player, {{"coins", Vary(coins, server)}, {"bingoCredits", Vary(credits, server)}, {"gems", gems}});
    loot.MergeFrom(SomePowerUps(player, powerUps));
    if (rank >= 2) loot.MergeFrom(MakeItems({{"aces", 1}}));
    if (opened == ChestWithPaint && Held(player, std::string("carAddons/") + FirstPaint) == 0)
        loot.MergeFrom(MakeItems({{std::string("carAddons/") + FirstPaint, 1}}));
    if (opened % ChestsToCar == 0)
        for (const auto& car : Catalogue().caravatars()) {
            const pellavo::Items found = MakeItems({{"carAvatars/" + car.hri(), 1}});
            // Prizes of other kinds are no surprise.
            const bool isSold =
                std::ranges::any_of(Catalogue().shoppacks(), [&](const auto& pack) { return pack.hri() == car.hri(); });
            if (!isSold || HasCarOrPart(player, found)) continue;
            loot.MergeFrom(found);
            break;
        }
    loot.MergeFrom(CardsOfChest(player, RankOfChest(chest)));
    return loot;
}

void UnlockChest(Player& player, const pellavo::ChestUnlockRequest& request, pellavo::ChestUnlockResponse& answer) {
    if (Held(player, "chests/" + request.chest()) < 1) throw Refusal{NotThere};
    Charge(player, {{"chests/" + request.chest(), 1}});
    auto& chests = player.Change<OpenedChests>();
    chests.set_count(chests.count() + 1);
    pellavo::Items items;
    auto& package = *items.mutable_container()->mutable_unlockedchests()->add_data();
    package.set_hri(request.chest());
    *package.mutable_items() = RollLoot(player, request.chest(), chests.count());
    *answer.mutable_receiveditems() = Grant(player, std::move(items));
    Count(player, "chests");
}

void ClaimTimedClaim(Player& player, const pellavo::TimedClaimClaimRequest&, pellavo::TimedClaimClaimResponse& answer) {
    const auto now = player.GetServer().UtcNow();
    if (LevelOf(player) < LevelForAlbum ||
        player.Recall<OpenedChests>().nextfreechestat() > now.time_since_epoch().count())
        throw Refusal{NotThere};
    player.Change<OpenedChests>().set_nextfreechestat((now + FreeChestEvery).time_since_epoch().count());
    pellavo::Items items;
    auto& package = *items.mutable_container()->mutable_unlockedrandompackages()->add_data();
    package.set_hri("mysteryChest");
    *package.mutable_items() = MakeItems({{std::string("chests/") + FreeChest, 1}});
    *answer.mutable_receiveditems() = Grant(player, std::move(items));
    TellFreeChest(player, *answer.mutable_timedclaim());
}

const Handlers chestHandlers{
    Command("ChestUnlock", UnlockChest),
    Command("TimedClaimClaim", ClaimTimedClaim),
};

}  // namespace

void TellFreeChest(Player& player, pellavo::TimedClaim& claim) {
    claim.set_hri("free_chest");
    claim.set_cooldownexpiresat(player.Recall<OpenedChests>().nextfreechestat());
    claim.set_randompackage("mysteryChest");
}

// The catalogue has them in the order of their worth.
int RankOfChest(const std::string& chest) {
    const auto& chests = Catalogue().chests();
    const auto found = std::find_if(chests.begin(), chests.end(), [&](const auto& row) { return row.hri() == chest; });
    return found == chests.end() ? 0 : static_cast<int>(found - chests.begin());
}

}  // namespace practice
