// What clients are told about the albums.
#include <algorithm>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/features/album.h"
#include "practice/features/album_parts.h"
#include "practice/features/chests.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rows.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGlobalCollectionsFetch.pb.h"

namespace practice {

namespace {

using Fetched = pellavo::GlobalCollectionsFetchResponse;

// Needs a card with a room other than 0, since the room's name is looked up in the catalogue.
void DescribeTrophy(const AlbumCard& card, Fetched::GlobalCollectible& told) {
    told.set_istrophy(true);
    told.set_description("By letter, for the first bingo of a round in " +
                         RowOf(Catalogue().c_continent_room(), card.room).name() + ".");
    told.mutable_trophyaction()->set_roomid(card.room);
}

void DescribeCard(Player& player, const AlbumPlace& place, Fetched::GlobalCollectible& told) {
    const AlbumCard& card = *place.card;
    told.set_hri(card.hri);
    told.set_name(card.name);
    told.set_rank(card.rank);
    told.set_count(static_cast<int>(Held(player, card.Item())));
    // Trophies leave here, before anything is said about trading, because CanBeSent refuses them.
    if (card.room) return DescribeTrophy(card, told);
    // These conditions match those in CanBeSent. Change both together, or the client will offer
    // cards that the server refuses.
    if (LevelOf(player) < LevelForSeasons || place.album->kind == Album::Kind::Event) return;
    told.set_tradable(card.rank < PreciousRank);
    // Cards of rank 4 and 5 are not marked as tradable. Instead, the client gets the hours in
    // which they can be sent, which exist only for the main album.
    if (told.tradable() || !IsSetOpen(player, *place.set)) return;
    if (const auto hours = SendingHours(*place.album, *place.set, TimeOf(player))) *told.mutable_tradableat() = *hours;
}

void DescribeAlbum(Player& player, const Album& album, Fetched::GlobalCollectionAlbum& told) {
    const Run run = RunOf(album, TimeOf(player));
    told.set_hri(album.plan.hri());
    told.set_name(album.plan.name());
    told.mutable_asset()->set_name(album.plan.asset());
    told.set_startsat(run.from.count());
    told.set_endsat(run.to.count());
    // Completion depends on whether the prize was paid, not on the cards held now. The same goes
    // for the sets below.
    told.set_iscompleted(HasPaid(player, album.plan.hri()));
    if (album.kind == Album::Kind::Event) {
        told.set_type("event");
        told.set_excludefromtradeshop(true);
    }
    if (album.kind == Album::Kind::Season) {
        *told.mutable_completionreward()->mutable_items() = PrizeOfAlbum(player, album);
        told.set_shoppack(album.plan.shoppack());
        // Matches StarsOfDoubles, whose stars are paid out as credits one to one.
        told.set_starconversionmodifier(1);
    }
    for (const Set& set : album.sets) {
        auto& row = *told.add_globalcollections();
        row.set_hri(set.hri);
        row.set_name(set.name);
        row.set_unlocklevel(set.level);
        row.set_iscompleted(HasPaid(player, set.hri));
        *row.mutable_completionreward()->mutable_items() = PrizeOfASet(album);
        for (const AlbumCard& card : set.cards)
            DescribeCard(player, {&album, &set, &card}, *row.add_globalcollectibles());
    }
}

void FetchAlbums(Player& player, const pellavo::GlobalCollectionsFetchRequest&, Fetched& answer) {
    answer.set_active(true);
    answer.set_unlocklevel(LevelForAlbum);
    DescribeFreeChest(player, *answer.mutable_timedclaim());
    auto& progress = player.Change<AlbumProgress>();
    // The list is built anew on each request. CanFill accepts only albums on it, so an album
    // skipped below cannot be filled until a later request lists it.
    progress.clear_known();
    const auto now = TimeOf(player);
    // The search needs no check for the end, because Albums() always adds a weekend album.
    const bool isWeekend = RunOf(*std::ranges::find(Albums(), Album::Kind::Weekend, &Album::kind), now).IsOn(now);
    for (const Album& album : Albums()) {
        const Run run = RunOf(album, now);
        if (album.kind != Album::Kind::Main && LevelOf(player) < LevelForSeasons) continue;
        // A phone's screen has room for only four albums. So hide the album of the last season while the weekend's
        // album is open.
        if (album.kind == Album::Kind::Weekend && !isWeekend) continue;
        // For two weeks after a season ends, RunOf still returns its old run, so `run.to` can lie
        // in the past. A season that is still running stays visible at weekends.
        if (album.kind == Album::Kind::Season && isWeekend && run.to <= now) continue;
        progress.add_known(album.plan.hri());
        // Must come before the description, so that counts and completed sets belong to the
        // current run. It also writes the start of the run, which CanFill looks up for each known
        // album.
        Renew(player, album);
        DescribeAlbum(player, album, *answer.add_globalcollectionalbums());
    }
    DescribeTrades(player, *answer.mutable_tradeshop());
    *answer.mutable_megareward() = NextGrandPrize(player);
    // Must follow the assignment above, which replaces the whole message and would erase the
    // count.
    answer.mutable_megareward()->set_currenttokencount(static_cast<int>(Held(player, "megaRewardTokens")));
    *answer.mutable_activatedwildcards() = player.Recall<AlbumProgress>().wildcards();
}

const Handlers albumHandlers{
    Command("GlobalCollectionsFetch", FetchAlbums),
};

}  // namespace

}  // namespace practice
