// What duplicate cards are good for: they can be traded for chests, sent to friends, or exchanged for credits when the
// player fills a season's album again.
#include <algorithm>
#include <map>

#include "practice/features/album_parts.h"
#include "practice/features/mail.h"
#include "practice/features/seller.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataMailboxSend.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "protocol/cmdDataTradeShopClaimChest.pb.h"
#include "protocol/cmdDataTradeShopClearCooldown.pb.h"
#include "protocol/sharedDateRange.pb.h"

namespace practice {

namespace {

using std::chrono::hours;
using std::chrono::milliseconds;

// Each row holds a chest, its price in stars, its rest after a claim, and the credits that end the
// rest early. A card is worth as many stars as its rank, so ten cards of rank 5 pay for the copper
// chest. The name is also the key in `resting` and the end of the item's name in TradeForChest.
constexpr struct {
    const char* chest;
    int stars;
    hours rest;
    int creditsToClearCooldown;
} Trades[] = {{"copper", 50, hours{2}, 3}, {"silver", 100, hours{8}, 10}, {"golden", 250, hours{24}, 25}};

// Refuses the request if no trade has this name, so callers get a valid row. The projection makes
// a string, because comparing two char pointers would compare addresses.
const auto& FindTrade(const std::string& chest) {
    const auto* const found =
        std::ranges::find(Trades, chest, [](const auto& trade) { return std::string(trade.chest); });
    if (found == std::end(Trades)) throw Refusal{};
    return *found;
}

// Returns 0 if the chest can be claimed, otherwise the time when its rest ends. Entries that have
// run out stay in `resting` and count as 0. For copper, an end one hour ahead is returned, but one
// three hours ahead is ignored, since its rest is two hours.
std::int64_t CooldownEndsAt(Player& player, const std::string& chest) {
    const auto& resting = player.Recall<AlbumProgress>().resting();
    const auto until = resting.find(chest);
    if (until == resting.end()) return 0;
    const milliseconds left = milliseconds{until->second} - TimeOf(player);
    // Ignore a cooldown that is longer than usual: it was set while the clock was ahead.
    return left > left.zero() && left <= FindTrade(chest).rest ? until->second : 0;
}

void TradeForChest(
    Player& player, const pellavo::TradeShopClaimChestRequest& request, pellavo::TradeShopClaimChestResponse& answer) {
    const auto& trade = FindTrade(request.chest());
    // The request names a card once for each copy, so count the copies per item.
    std::map<std::string, std::int64_t> given;
    int stars = 0;
    for (const std::string& hri : request.globalcollectibles()) {
        const AlbumPlace place = FindCard(hri);
        // Event cards are excluded here, as they are in CanBeSent.
        if (!place || place.album->kind == Album::Kind::Event) throw Refusal{};
        stars += place.card->rank;
        // Counts this copy first, then requires that more are held, so that one copy stays in the
        // album. With three copies held, the first two pass and the third is refused.
        if (Held(player, place.card->Item()) <= ++given[place.card->Item()]) throw Refusal{};
    }
    // Stars above the price are accepted, but give nothing back. The checks of cards, stars and
    // cooldown all come before the first Charge, so a trade refused by them costs no cards.
    if (stars < trade.stars || CooldownEndsAt(player, trade.chest) > 0) throw Refusal{};
    for (const auto& [item, count] : given) answer.mutable_removeditems()->MergeFrom(Charge(player, {{item, count}}));
    (*player.Change<AlbumProgress>().mutable_resting())[trade.chest] =
        (TimeOf(player) + milliseconds{trade.rest}).count();
    *answer.mutable_receiveditems() = Grant(player, {{std::string("chests/") + trade.chest, 1}});
    // Comes after the new cooldown is set, so that the answer shows the chest as resting.
    DescribeTrades(player, *answer.mutable_tradeshop());
}

void ClearChestCooldown(Player& player, const pellavo::TradeShopClearCooldownRequest& request,
    pellavo::TradeShopClearCooldownResponse& answer) {
    const auto& trade = FindTrade(request.chest());
    // A chest that is not resting must not cost credits.
    if (CooldownEndsAt(player, trade.chest) == 0) throw Refusal{};
    *answer.mutable_removeditems() = Charge(player, {{"bingoCredits", trade.creditsToClearCooldown}});
    // Without an entry, CooldownEndsAt returns 0, and the chest is described as ready again.
    player.Change<AlbumProgress>().mutable_resting()->erase(trade.chest);
    DescribeTrades(player, *answer.mutable_tradeshop());
}

bool CanBeSent(Player& sender, const AlbumPlace& place) {
    if (!place || LevelOf(sender) < LevelForSeasons || place.album->kind == Album::Kind::Event || place.card->room)
        return false;
    if (place.card->rank < PreciousRank) return true;
    // Between two periods, SendingHours returns the next one, so its start must be compared with
    // the clock. It returns nothing outside the main album, so precious cards of a season or
    // weekend album cannot be sent.
    const auto hours = SendingHours(*place.album, *place.set, TimeOf(sender));
    return hours && hours->from() <= TimeOf(sender).count();
}

void SendCard(Player& sender, const pellavo::MailboxSendRequest& request, pellavo::MailboxMessage& letter) {
    const AlbumPlace place = FindCard(request.collectibleid());
    // CanBeSent comes first because it is false for an unknown card, whose `place.card` is null.
    // The sender pays one copy per receiver and keeps at least one: three receivers need four
    // copies.
    if (!CanBeSent(sender, place) || Held(sender, place.card->Item()) <= request.receiverids_size()) throw Refusal{};
    Charge(sender, {{place.card->Item(), request.receiverids_size()}});
    *letter.mutable_package()->mutable_items() = MakeItems({{place.card->Item(), 1}});
}

int StarsOfDoubles(Player& player, const Album& album) {
    int stars = 0;
    // The first copy of a card earns nothing. Three copies of a rank 4 card give 4 * 2 = 8 stars.
    // A card that is not held would count as -1 copies without the lower limit of 0.
    for (const Set& set : album.sets)
        for (const AlbumCard& card : set.cards)
            stars += card.rank * static_cast<int>(std::max<std::int64_t>(0, Held(player, card.Item()) - 1));
    return stars;
}

// Finds the season's album that the player has completed, and can fill again after buying this pack. Null if there is
// none.
const Album* FindAgain(Player& player, const std::string& pack) {
    const auto album = std::ranges::find(
        Albums(), pack, [](const Album& season) -> const std::string& { return season.plan.shoppack(); });
    // An empty name would match an album that has no pack, so it is ruled out. The comparison with
    // the end must come before `*album` is used.
    const bool isThere = !pack.empty() && album != Albums().end() && CanFill(player, *album);
    return isThere && HasPaid(player, album->plan.hri()) ? &*album : nullptr;
}

const Seller seasonsAgain{
    .Sells = [](Player& player, const std::string& pack) { return FindAgain(player, pack) != nullptr; },
    .Gives = [](Player& player, const std::string& pack) -> std::optional<pellavo::Items> {
        const Album* const album = FindAgain(player, pack);
        if (!album) return {};
        return MakeItems({{"bingoCredits", StarsOfDoubles(player, *album)}});
    },
    .Sold =
        [](Player& player, pellavo::ShopPurchaseConsume& push) {
            // Look the album up again: its run may have ended since the pack was offered.
            const Album* const album = FindAgain(player, push.shoppackid());
            if (!album) return;
            // Include duplicates that the player has received since the purchase began.
            *push.mutable_receiveditems() = MakeItems({{"bingoCredits", StarsOfDoubles(player, *album)}});
            // Must come after the stars are counted, because it takes all cards of the album. It
            // also removes the album from the completed list, so FindAgain does not find it until
            // its prize has been paid again.
            Empty(player, *album);
        },
};

const MailSends albumSends{{"globalCollectible", SendCard}};
const Handlers tradeHandlers{
    Command("TradeShopClaimChest", TradeForChest),
    Command("TradeShopClearCooldown", ClearChestCooldown),
};

}  // namespace

void DescribeTrades(Player& player, pellavo::TradeShop& shop) {
    shop.set_hri("doubles");
    for (const auto& trade : Trades) {
        // 0 means ready, so exactly one of the two flags below is true. They tell only about the
        // cooldown; whether the player has enough duplicates is checked in TradeForChest.
        const std::int64_t restsUntil = CooldownEndsAt(player, trade.chest);
        auto& chest = *shop.add_chests();
        chest.set_chest(trade.chest);
        chest.set_canclaim(restsUntil == 0);
        chest.set_canclearcooldown(restsUntil > 0);
        chest.set_cooldownexpiresat(restsUntil);
        chest.set_priceinduplicateranks(trade.stars);
        *chest.mutable_clearcooldownprice()->mutable_items() =
            MakeItems({{"bingoCredits", trade.creditsToClearCooldown}});
    }
}

}  // namespace practice
