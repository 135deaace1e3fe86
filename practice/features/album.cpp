// The albums: cards that come out of chests, what a full set pays, what doubles are worth, and which cards friends can
// be sent.
#include "practice/features/album.h"

#include <algorithm>
#include <optional>
#include <set>

#include "content/gcMain.pb.h"
#include "practice/album.pb.h"
#include "practice/album_text.h"
#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/features/chests.h"
#include "practice/features/garage.h"
#include "practice/features/guides.h"
#include "practice/features/mail.h"
#include "practice/features/seller.h"
#include "practice/handlers.h"
#include "practice/json_table.h"
#include "practice/levels.h"
#include "practice/mail.pb.h"
#include "practice/player.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGlobalCollectionsFetch.pb.h"
#include "protocol/cmdDataMailboxSend.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "protocol/cmdDataTradeShopClaimChest.pb.h"
#include "protocol/cmdDataTradeShopClearCooldown.pb.h"
#include "protocol/cmdDataWildcardClaim.pb.h"
#include "stage/system/numbers.h"

namespace practice {

namespace {

using PlannedAlbum = AlbumPlan::Album;
using std::chrono::days;
using std::chrono::hours;
using std::chrono::milliseconds;

// Below this level FetchAlbums tells a player of the main album only, so no other album fills for
// him, and CanBeSent lets none of his cards go to friends.
constexpr int LevelForSeasons = 17;

// Of the cards of a set, in their order. Rank 5 is the rarest.
constexpr int Ranks[] = {1, 1, 1, 2, 2, 3, 3, 4, 5};
// DrawOneOf weighs cards by their distance from this rank, so it has to be the highest in Ranks: a
// card of a higher rank would get no place in the pack.
constexpr int RarestRank = 5;
// From this one on, cards can be sent at certain hours only.
constexpr int PreciousRank = 4;

// One in so many comes from the season.
constexpr int CardsToSeason = 5;
// Better chests have better wildcards.
constexpr int LastRankWithCommonWildcard = 2;
// The index is the fineness of a wildcard, which is also how many extra draws DrawWildcard makes
// in search of a rarer card.
constexpr const char* Wildcards[] = {"any_common", "any_rare", "any_at_all"};
// The most that one wildcard offers. It offers fewer when the player lacks fewer.
constexpr std::size_t CardsOfAWildcard = 3;

// The stars are the sum of the ranks of the doubles handed in: ten cards of rank 5 fill the 50 of
// the first chest.
constexpr struct {
    const char* chest;
    int stars;
    hours rest;
    int creditsToWake;
} Trades[] = {{"copper", 50, hours{2}, 3}, {"silver", 100, hours{8}, 10}, {"golden", 250, hours{24}, 25}};

// Seals are counted in total and not spent on a prize: 40 pay 5 gems, and 40 more pay another 10.
// PayGrandPrizes walks through these in order, so the seals must rise from one to the next.
constexpr struct {
    int seals, gems;
} GrandPrizes[] = {{40, 5}, {80, 10}};

// Runs are worked out from the clock alone. What is stored for a player is only which run his
// cards belong to, so changing a length shifts the starts and can empty albums that are half full.
constexpr milliseconds MainLasts = days{28}, SeasonLasts = days{14};
// Sending and the event take turns, each day at another time: so whoever always plays at the same hour meets both.
// Twelve turns fill a week.
constexpr milliseconds SendingLasts = hours{8}, EventLasts = hours{6}, EventEvery = SendingLasts + EventLasts;
// As its line runs.
constexpr milliseconds FridayNoon = days{4} + hours{12}, WeekendLasts = hours{60};
// All runs are counted from this moment, the start of a Monday. FridayNoon and the weeks of the
// event rely on that.
constexpr milliseconds Epoch = FirstMonday.time_since_epoch();

milliseconds TimeOf(const Player& player) { return player.GetServer().UtcNow().time_since_epoch(); }

// What there is

struct AlbumCard {
    std::string hri, name;
    int rank;
    // Where it is won, when it is a trophy.
    int room;

    // The name under which the wallet counts this card. Held, Charge and Grant take it, while
    // requests from the game and letters carry the bare hri.
    std::string Item() const { return "globalCollectibles/" + hri; }
};

// A set opens at its level. Only its last card can be a trophy, and WinTrophy looks at no other.
struct Set {
    std::string hri, name;
    int level;
    std::vector<AlbumCard> cards;
};

struct Album {
    enum class Kind { Main, Season, Weekend, Event } kind;
    // Among those of its kind.
    int index;
    // A copy of the written plan, kept for the names, prizes, car and shop pack. The sets are read
    // out of it into the vector below.
    PlannedAlbum plan;
    std::vector<Set> sets;
};

// A card is written as its hri, a space and its name, and only the first space divides them, so
// names may have spaces. The rank follows from the place in the set: the size before the card is
// added is its index in Ranks. A set therefore needs at least one card and can have nine at most.
Album Read(Album::Kind kind, int index, const PlannedAlbum& plan) {
    Album album{.kind = kind, .index = index, .plan = plan, .sets = {}};
    for (const auto& written : plan.sets()) {
        Set& set = album.sets.emplace_back(Set{written.hri(), written.name(), written.level(), {}});
        for (const std::string& card : written.cards()) {
            const std::size_t space = card.find(' ');
            set.cards.push_back({card.substr(0, space), card.substr(space + 1), Ranks[set.cards.size()], 0});
        }
        // Room 0 means that the set has no trophy, and its last card is then drawn like the
        // others.
        set.cards.back().room = written.trophyroom();
    }
    return album;
}

// The main one first.
const std::vector<Album>& Albums() {
    // Read once, at the first call, and never changed after that. Places, draws and sellers keep
    // pointers into these vectors, and SendingHours gets the index of a set from its address.
    // Others rely on front() being the main album.
    static const std::vector<Album> albums = [] {
        const auto plan = ReadTable<AlbumPlan>("album.json", AlbumText);
        std::vector<Album> read{Read(Album::Kind::Main, 0, plan.main())};
        for (int i = 0; i < plan.seasons_size(); ++i) read.push_back(Read(Album::Kind::Season, i, plan.seasons(i)));
        read.push_back(Read(Album::Kind::Weekend, 0, plan.weekend()));
        read.push_back(Read(Album::Kind::Event, 0, plan.event()));
        return read;
    }();
    return albums;
}

// Points into Albums() and owns nothing. The three pointers are set together or not at all, so
// testing the card is enough.
struct AlbumPlace {
    const Album* album = nullptr;
    const Set* set = nullptr;
    const AlbumCard* card = nullptr;

    explicit operator bool() const { return card != nullptr; }
};

// Looks through all albums and takes the first match, so no two cards may share an hri, not even
// in different albums. The place is empty for an hri that no album has, which can happen as it
// comes from requests.
AlbumPlace FindCard(const std::string& hri) {
    for (const Album& album : Albums())
        for (const Set& set : album.sets)
            for (const AlbumCard& card : set.cards)
                if (card.hri == hri) return {&album, &set, &card};
    return {};
}

// What each full set of this album pays, as TellAlbum announces it and PayForFullSets sends it.
// Each prize is written as an item, a space and a number, such as "gems 5", and all of them are
// merged into one package.
pellavo::Items GrandPrizeOf(const PlannedAlbum& plan) {
    pellavo::Items items;
    for (const std::string& prize : plan.prizes()) {
        const std::size_t space = prize.find(' ');
        items.MergeFrom(MakeItems({{prize.substr(0, space), *stage::ReadNumber(prize.substr(space + 1))}}));
    }
    return items;
}

// When

struct Run {
    // Half open: the moment `from` belongs to the run, the moment `to` no longer does. So runs
    // that follow each other never overlap.
    milliseconds from, to;
    // Since when players fill it: an event goes on where it ended last time, until the week is over.
    milliseconds since;

    bool IsOn(milliseconds now) const { return from <= now && now < to; }
};

// The last start that isn't after `now`, when starts come every `period` from Epoch + shift. With
// a period of 14 hours and a shift of 8, hour 30 gives (30 - 8) / 14 = 1 and so hour 22. The
// division rounds towards zero, so a moment before Epoch + shift would get a start that is still
// to come.
milliseconds LatestStart(milliseconds now, milliseconds period, milliseconds shift = {}) {
    return Epoch + shift + (now - Epoch - shift) / period * period;
}

// The run that matters now: of an event the next one, while none is on. Of the seasons one is on, the one before is
// over, and the next will come.
Run RunOf(const Album& album, milliseconds now) {
    // Main albums follow each other without a gap, so one is on at any time.
    if (album.kind == Album::Kind::Main) {
        const auto from = LatestStart(now, MainLasts);
        return {from, from + MainLasts, from};
    }
    if (album.kind == Album::Kind::Event) {
        // Events start 8 hours into each turn of 14. At hour 25 of a week the latest start is hour
        // 22, and that event runs until 28. At hour 29 it is over, so the next one counts, from
        // hour 36.
        auto from = LatestStart(now, EventEvery, SendingLasts);
        if (now >= from + EventLasts) from += EventEvery;
        // All events of a week share its Monday as `since`, so Renew keeps the cards between them.
        // The twelfth runs from hour 162 to 168 and ends just with the week, so no event reaches
        // into the next.
        return {from, from + EventLasts, LatestStart(now, days{7})};
    }
    if (album.kind == Album::Kind::Weekend) {
        // From Friday noon, 60 hours last until Monday begins. On the days after that, this is
        // still the run that is over, and IsOn is false.
        const auto from = LatestStart(now, days{7}, FridayNoon);
        return {from, from + WeekendLasts, from};
    }
    // The seasons go round in a circle, each starting 14 days after the one before. Taking a whole
    // circle off the shift keeps the division in LatestStart from going below zero for seasons
    // late in the circle.
    const auto seasons = std::ranges::count(Albums(), Album::Kind::Season, &Album::kind);
    const auto circle = SeasonLasts * seasons, shift = SeasonLasts * album.index;
    auto from = LatestStart(now, circle, shift - circle);
    // A run stays the one that matters for 14 days after its end, then the next takes its place.
    // With three seasons, on day 30: the first began on day 0 and moves on to day 42, the second
    // ended on day 28 and stays, and the third is on until day 42.
    if (now >= from + SeasonLasts * 2) from += circle;
    return {from, from + SeasonLasts, from};
}

// One set after the other has its precious cards free to be sent, in the hours between two events.
std::optional<pellavo::DateRange> SendingHours(const Album& album, const Set& set, milliseconds now) {
    // Only sets of the main album have such hours, so precious cards of a season or a weekend
    // can't be sent at all.
    if (album.kind != Album::Kind::Main) return {};
    // Each set has one turn of 14 hours, and the period is one round through all sets. The set
    // must be an element of this very album, as its index comes from its address: the third has
    // the 8 hours from hour 28 of the round.
    const auto period = EventEvery * static_cast<int>(album.sets.size());
    auto from = LatestStart(now, period, EventEvery * (&set - album.sets.data()) - period);
    // Hours that are over give way to the next ones, so the end of the returned range is always
    // after `now`. CanBeSent relies on that.
    if (now >= from + SendingLasts) from += period;
    pellavo::DateRange hours;
    hours.set_from(from.count());
    hours.set_to((from + SendingLasts).count());
    return hours;
}

// Whose

bool IsSetOpen(Player& player, const Set& set) { return LevelOf(player) >= set.level; }

// It runs, and his game has heard of it.
bool IsFilled(Player& player, const Album& album) {
    // Three things must hold: the last fetch listed the album, it is on now, and the player's
    // cards are from this run. When a new run has begun, this stays false until the next fetch has
    // let Renew empty the album. Otherwise new cards would land among the old and be thrown away
    // with them.
    const Run run = RunOf(album, TimeOf(player));
    const auto& progress = player.Recall<AlbumProgress>();
    const bool isKnown = std::ranges::find(progress.known(), album.plan.hri()) != progress.known().end();
    // The order matters: `at` needs an entry for the album, and Renew writes one whenever
    // FetchAlbums lists an album as known.
    return isKnown && run.IsOn(TimeOf(player)) && progress.since().at(album.plan.hri()) == run.since.count();
}

// The trophy counts here, unlike in MissingOf. A set can lack nothing that chests hold and still
// not be full.
bool IsSetFull(Player& player, const Set& set) {
    return std::ranges::all_of(set.cards, [&](const AlbumCard& card) { return Held(player, card.Item()) > 0; });
}

// The list holds the hris of sets and of whole albums alike. Being in it means that the prize has
// been sent, not merely that the cards are there.
bool HasPaid(Player& player, const std::string& hri) {
    const auto& completed = player.Recall<AlbumProgress>().completed();
    return std::ranges::find(completed, hri) != completed.end();
}

// One copy of each card stays out of the sum: a card of rank 4 held three times gives 4 * 2 = 8.
// The lower bound of 0 keeps a card that he doesn't have from taking stars away.
int StarsOfDoubles(Player& player, const Album& album) {
    int stars = 0;
    for (const Set& set : album.sets)
        for (const AlbumCard& card : set.cards)
            stars += card.rank * static_cast<int>(std::max<std::int64_t>(0, Held(player, card.Item()) - 1));
    return stars;
}

// Takes all cards of the album, trophies too, and forgets its prizes, so that its sets and the
// album can pay once more. It doesn't touch `since`, which is why a season that is played again
// can be filled at once.
void Empty(Player& player, const Album& album) {
    auto& completed = *player.Change<AlbumProgress>().mutable_completed();
    const auto forget = [&](const std::string& hri) {
        completed.erase(std::remove(completed.begin(), completed.end(), hri), completed.end());
    };
    forget(album.plan.hri());
    bool hadCards = false;
    const auto remove = [&](const std::string& item) {
        const std::int64_t held = Held(player, item);
        if (held > 0) Charge(player, {{item, held}});
        hadCards |= held > 0;
    };
    for (const Set& set : album.sets) {
        forget(set.hri);
        for (const AlbumCard& card : set.cards) remove(card.Item());
    }
    // Seals and grand prizes belong to the main album and start from nothing with it. They have to
    // go together: seals that stayed would pay the same prizes again.
    if (album.kind != Album::Kind::Main) return;
    remove("megaRewardTokens");
    player.Change<AlbumProgress>().set_grandprizes(0);
    // A player whose album held nothing hasn't lost one, so for him no day is noted. Seals count
    // as well, because they went through the same `remove`.
    if (hadCards) player.Change<AlbumProgress>().set_renewedon(Today(player));
}

// One that has begun anew since he was told of it is empty.
void Renew(Player& player, const Album& album) {
    // For an event this is the Monday of its week, so a second event in the same week empties
    // nothing.
    const std::int64_t begun = RunOf(album, TimeOf(player)).since.count();
    std::int64_t& since = (*player.Change<AlbumProgress>().mutable_since())[album.plan.hri()];
    // The new start is stored and compared with the old in one step, so calling this again within
    // a run does nothing. An album that he is told of for the first time has 0 here and is emptied
    // too, which takes nothing if he has no cards.
    if (std::exchange(since, begun) != begun) Empty(player, album);
}

// Cards

// The rarer a card, the seldomer it comes.
pellavo::Items DrawOneOf(Player& player, const std::vector<const AlbumCard*>& cards) {
    // Each card lies in the pack 6 - rank times: rank 1 five times, rank 5 once. A set of nine
    // without a trophy makes 32 places, so its rarest card comes once in 32 draws.
    std::vector<const AlbumCard*> pack;
    for (const AlbumCard* const card : cards) pack.insert(pack.end(), RarestRank + 1 - card->rank, card);
    if (pack.empty()) return {};
    return MakeItems({{pack[player.GetServer().Random() % pack.size()]->Item(), 1}});
}

// Doubles are possible, as it doesn't matter here what he already holds. Empty if no set of the
// album is open to him.
pellavo::Items DrawFrom(Player& player, const Album& album) {
    std::vector<const AlbumCard*> cards;
    for (const Set& set : album.sets)
        for (const AlbumCard& card : set.cards)
            if (IsSetOpen(player, set) && !card.room) cards.push_back(&card);
    return DrawOneOf(player, cards);
}

// What he lacks of a set that is open to him, but for its trophy.
std::vector<const AlbumCard*> MissingOf(Player& player, const Set& set) {
    std::vector<const AlbumCard*> missing;
    for (const AlbumCard& card : set.cards)
        if (IsSetOpen(player, set) && !card.room && Held(player, card.Item()) == 0) missing.push_back(&card);
    return missing;
}

// Never the last card of a set: that one is found, chosen or traded for.
pellavo::Items DrawMissing(Player& player, const Album& album) {
    // All cards go into one pack, so a set that lacks more cards is also more likely to get one. A
    // set that lacks only one is passed over.
    std::vector<const AlbumCard*> cards;
    for (const Set& set : album.sets)
        if (const auto missing = MissingOf(player, set); missing.size() > 1)
            cards.insert(cards.end(), missing.begin(), missing.end());
    return DrawOneOf(player, cards);
}

// Empty when there was none to draw.
std::string IdOfCard(const pellavo::Items& drawn) {
    // Looks at the first card only, which is enough for a single draw or the letter with a trophy.
    const auto& cards = drawn.container().artifacts().globalcollectibles().data();
    return cards.empty() ? "" : cards[0].id();
}

std::string NextWildcard(AlbumProgress& progress) {
    // The counter is not set back when an album is emptied, so a uid isn't given twice to the same
    // player.
    progress.set_lastwildcard(progress.lastwildcard() + 1);
    return "wildcard-" + std::to_string(progress.lastwildcard());
}

// The finer it is, the rarer the cards that it offers.
pellavo::Items DrawWildcard(Player& player, int fineness, const pellavo::Items& beside) {
    // Cards found in the same chest aren't in the wallet yet, so Held doesn't know them. Without
    // this check the wildcard could offer a card that he is just getting.
    const auto& found = beside.container().artifacts().globalcollectibles().data();
    std::vector<const AlbumCard*> missing;
    for (const Set& set : Albums().front().sets)
        for (const AlbumCard* const card : MissingOf(player, set))
            if (std::ranges::count(found, card->hri, &pellavo::Item::id) == 0) missing.push_back(card);
    if (missing.empty() || !IsFilled(player, Albums().front())) return {};
    const std::string variety = Wildcards[fineness];
    // A wildcard is made of two parts: an item that is counted by its variety, and an entry with a
    // uid that holds the offered cards. ClaimWildcard needs both: it finds the entry and charges
    // the item.
    pellavo::Items items = MakeItems({{"wildcards/" + variety, 1}});
    auto& wildcard = *items.mutable_container()->mutable_activatedwildcards()->add_data();
    auto& progress = player.Change<AlbumProgress>();
    wildcard.set_uid(NextWildcard(progress));
    wildcard.set_variety(variety);
    const auto draw = [&] { return missing.begin() + player.GetServer().Random() % missing.size(); };
    for (std::size_t i = 0; i < CardsOfAWildcard && !missing.empty(); ++i) {
        auto drawn = draw();
        // The best of fineness + 1 draws is kept: one draw for the first variety, three for the
        // last. An equal rank doesn't replace the first draw.
        for (int again = 0; again < fineness; ++again)
            if (const auto other = draw(); (*other)->rank > (*drawn)->rank) drawn = other;
        wildcard.add_globalcollectibles((*drawn)->hri);
        // Taken out so that no card is offered twice. This also invalidates `drawn`, so the hri
        // must have been added before.
        missing.erase(drawn);
    }
    return items;
}

// The game takes no cards that are merely counted: each has to be unlocked for it.
void Unlock(Player&, pellavo::Items& items) {
    // Every copy gets an entry of its own: a card with the amount 3 becomes three entries. Then
    // the counted form is cleared, or the same cards would be in the package twice.
    auto& container = *items.mutable_container();
    for (const auto& cards : container.artifacts().globalcollectibles().data())
        for (std::int64_t i = 0; i < cards.amount(); ++i)
            container.mutable_unlockedglobalcollectibles()->add_data()->set_hri(cards.id());
    container.mutable_artifacts()->clear_globalcollectibles();
}

void RememberWildcards(Player& player, pellavo::Items& items) {
    // Keeps the offered cards with the player. ClaimWildcard accepts only what is stored here, so
    // the game can't choose a card that wasn't offered.
    player.Change<AlbumProgress>().mutable_wildcards()->MergeFrom(items.container().activatedwildcards().data());
}

// What is complete pays by letter

pellavo::Items PrizeOfAlbum(Player& player, const Album& album) {
    // Whoever has the car already gets 10 gems in its place. TellAlbum asks here too, so the prize
    // shown for a season changes once he owns the car.
    const pellavo::Items car = MakeItems({{"carAvatars/" + album.plan.car(), 1}});
    return HasCarOrPart(player, car) ? MakeItems({{"gems", 10}}) : car;
}

void SendPrize(Player& player, pellavo::MailboxMessage letter, const std::string& hri, const pellavo::Items& prize) {
    // This entry is what keeps the prize from being sent again the next time that cards arrive.
    player.Change<AlbumProgress>().add_completed(hri);
    *letter.mutable_package()->mutable_items() = prize;
    SendMail(player, letter);
}

// Goes through everything whenever cards have come, and relies on HasPaid to pay for each set and
// album just once. One card can complete a set and its album together, and then two letters go
// out. Albums that aren't filled at the moment pay nothing.
void PayForFullSets(Player& player) {
    for (const Album& album : Albums()) {
        if (!IsFilled(player, album)) continue;
        for (const Set& set : album.sets) {
            if (HasPaid(player, set.hri) || !IsSetFull(player, set)) continue;
            pellavo::MailboxMessage letter;
            letter.set_type("globalCollectionCompleted");
            letter.set_globalcollection(set.hri);
            SendPrize(player, std::move(letter), set.hri, GrandPrizeOf(album.plan));
        }
        const bool isWhole = std::ranges::all_of(album.sets, [&](const Set& set) { return IsSetFull(player, set); });
        // An album without a car in its plan pays for its sets only.
        if (!isWhole || album.plan.car().empty() || HasPaid(player, album.plan.hri())) continue;
        pellavo::MailboxMessage letter;
        letter.set_type("globalCollectionAlbumCompleted");
        letter.set_globalcollectionalbum(album.plan.hri());
        SendPrize(player, std::move(letter), album.plan.hri(), PrizeOfAlbum(player, album));
    }
}

// After the last one it stays full.
pellavo::MegaReward NextGrandPrize(Player& player) {
    // `had` is the number of prizes paid, which is also the index of the next one. With none paid,
    // the bar runs from 0 to 40 seals and promises 5 gems. With one paid, it runs from 40 to 80
    // and promises 10. With both paid, it stays at 40 to 80 and promises nothing.
    const int had = player.Recall<AlbumProgress>().grandprizes(), last = static_cast<int>(std::size(GrandPrizes)) - 1;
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

void PayGrandPrizes(Player& player) {
    // Many seals at once can reach several prizes, and each gets its own letter: 85 seals with
    // none paid bring 5 gems and then 10.
    const auto seals = Held(player, "megaRewardTokens");
    for (int had = player.Recall<AlbumProgress>().grandprizes();
         had < static_cast<int>(std::size(GrandPrizes)) && seals >= GrandPrizes[had].seals; ++had) {
        // Must come before the letter is filled, as NextGrandPrize reads this number and the
        // letter shows the state after the payment.
        player.Change<AlbumProgress>().set_grandprizes(had + 1);
        pellavo::MailboxMessage letter;
        letter.set_type("megaRewardCompleted");
        *letter.mutable_package()->mutable_items() = MakeItems({{"gems", GrandPrizes[had].gems}});
        *letter.mutable_megareward() = NextGrandPrize(player);
        SendMail(player, letter);
    }
}

// These four tie the functions above to the items that set them off. Unlock turns counted cards
// into the very kind that the next entry waits for, so full sets are looked for in the unlocked
// form.
const Granting cards{"globalCollectibles", {.Before = Unlock}};
const Granting fullSets{"unlockedGlobalCollectibles", {.After = PayForFullSets}};
const Granting wildcards{"activatedWildcards", {.Before = RememberWildcards}};
const Granting seals{"megaRewardTokens", {.After = PayGrandPrizes}};

// What the game hears

using Fetched = pellavo::GlobalCollectionsFetchResponse;

// TellCard returns after this, so a trophy is never told to be tradable. CanBeSent refuses
// trophies as well.
void TellTrophy(const AlbumCard& card, Fetched::GlobalCollectible& told) {
    told.set_istrophy(true);
    told.set_description(
        "For the first bingo of a round in " + RowOf(Catalogue().c_continent_room(), card.room).name() + ".");
    told.mutable_trophyaction()->set_roomid(card.room);
}

void TellCard(Player& player, const AlbumPlace& place, Fetched::GlobalCollectible& told) {
    const AlbumCard& card = *place.card;
    told.set_hri(card.hri);
    told.set_name(card.name);
    told.set_rank(card.rank);
    told.set_count(static_cast<int>(Held(player, card.Item())));
    if (card.room) return TellTrophy(card, told);
    // What is said about sending from here on has to agree with CanBeSent, or the game would offer
    // what the server refuses.
    if (LevelOf(player) < LevelForSeasons || place.album->kind == Album::Kind::Event) return;
    told.set_tradable(card.rank < PreciousRank);
    if (told.tradable() || !IsSetOpen(player, *place.set)) return;
    // A precious card is told to be not tradable but gets the next hours of its set. Outside the
    // main album there are none, and the field stays unset.
    if (const auto hours = SendingHours(*place.album, *place.set, TimeOf(player))) *told.mutable_tradableat() = *hours;
}

void TellAlbum(Player& player, const Album& album, Fetched::GlobalCollectionAlbum& told) {
    const Run run = RunOf(album, TimeOf(player));
    told.set_hri(album.plan.hri());
    told.set_name(album.plan.name());
    told.mutable_asset()->set_name(album.plan.asset());
    told.set_startsat(run.from.count());
    told.set_endsat(run.to.count());
    // Albums and sets count as completed once their prize has been sent, whether or not the cards
    // are still looked up.
    told.set_iscompleted(HasPaid(player, album.plan.hri()));
    if (album.kind == Album::Kind::Event) {
        told.set_type("event");
        told.set_excludefromtradeshop(true);
    }
    if (album.kind == Album::Kind::Season) {
        *told.mutable_completionreward()->mutable_items() = PrizeOfAlbum(player, album);
        told.set_shoppack(album.plan.shoppack());
        // One credit for a star, just as `seasonsAgain` pays: it gives as many credits as
        // StarsOfDoubles counts.
        told.set_starconversionmodifier(1);
    }
    for (const Set& set : album.sets) {
        auto& row = *told.add_globalcollections();
        row.set_hri(set.hri);
        row.set_name(set.name);
        row.set_unlocklevel(set.level);
        row.set_iscompleted(HasPaid(player, set.hri));
        *row.mutable_completionreward()->mutable_items() = GrandPrizeOf(album.plan);
        for (const AlbumCard& card : set.cards) TellCard(player, {&album, &set, &card}, *row.add_globalcollectibles());
    }
}

// Returns 0 for a chest that can be claimed, whether it never rested or its rest is over. Entries
// that have run out may stay in the map, since they count for nothing.
std::int64_t RestsUntil(Player& player, const std::string& chest) {
    const auto& resting = player.Recall<AlbumProgress>().resting();
    const auto until = resting.find(chest);
    return until == resting.end() || until->second <= TimeOf(player).count() ? 0 : until->second;
}

// A chest either can be claimed or can be woken for credits, never both, as both follow from the
// same moment.
void TellTrades(Player& player, pellavo::TradeShop& shop) {
    shop.set_hri("doubles");
    for (const auto& trade : Trades) {
        const std::int64_t restsUntil = RestsUntil(player, trade.chest);
        auto& chest = *shop.add_chests();
        chest.set_chest(trade.chest);
        chest.set_canclaim(restsUntil == 0);
        chest.set_canclearcooldown(restsUntil > 0);
        chest.set_cooldownexpiresat(restsUntil);
        chest.set_priceinduplicateranks(trade.stars);
        *chest.mutable_clearcooldownprice()->mutable_items() = MakeItems({{"bingoCredits", trade.creditsToWake}});
    }
}

void FetchAlbums(Player& player, const pellavo::GlobalCollectionsFetchRequest&, Fetched& answer) {
    answer.set_active(true);
    answer.set_unlocklevel(LevelForAlbum);
    TellFreeChest(player, *answer.mutable_timedclaim());
    auto& progress = player.Change<AlbumProgress>();
    // The list is made anew at each fetch. An album that is left out below can't be filled until a
    // later fetch brings it back.
    progress.clear_known();
    const auto now = TimeOf(player);
    const bool isWeekend = RunOf(*std::ranges::find(Albums(), Album::Kind::Weekend, &Album::kind), now).IsOn(now);
    for (const Album& album : Albums()) {
        const Run run = RunOf(album, now);
        // Checked before `known` and Renew, so albums that are skipped here neither fill nor lose
        // their cards.
        if (album.kind != Album::Kind::Main && LevelOf(player) < LevelForSeasons) continue;
        // A phone has room for four: the weekend's takes the place of the season that is over.
        if (album.kind == Album::Kind::Weekend && !isWeekend) continue;
        if (album.kind == Album::Kind::Season && isWeekend && run.to <= now) continue;
        progress.add_known(album.plan.hri());
        // Has to come before TellAlbum, or the game would be told the cards of the last run. A
        // season that is over keeps its cards until RunOf turns to its next run.
        Renew(player, album);
        TellAlbum(player, album, *answer.add_globalcollectionalbums());
    }
    TellTrades(player, *answer.mutable_tradeshop());
    *answer.mutable_megareward() = NextGrandPrize(player);
    // Read after the loop, because renewing the main album takes the seals away and sets the grand
    // prizes back.
    answer.mutable_megareward()->set_currenttokencount(static_cast<int>(Held(player, "megaRewardTokens")));
    *answer.mutable_activatedwildcards() = player.Recall<AlbumProgress>().wildcards();
}

// What he does with doubles

const auto& FindTrade(const std::string& chest) {
    // The chest's name comes from a request, so one that isn't traded is refused. The return type
    // is deduced because the type of a trade has no name.
    const auto* const found =
        std::ranges::find(Trades, chest, [](const auto& trade) { return std::string(trade.chest); });
    if (found == std::end(Trades)) throw Refusal{};
    return *found;
}

void TradeForChest(
    Player& player, const pellavo::TradeShopClaimChestRequest& request, pellavo::TradeShopClaimChestResponse& answer) {
    const auto& trade = FindTrade(request.chest());
    // How often each card has been named so far. The request lists a card once for every copy that
    // he gives.
    std::map<std::string, std::int64_t> given;
    int stars = 0;
    for (const std::string& hri : request.globalcollectibles()) {
        const AlbumPlace place = FindCard(hri);
        if (!place || place.album->kind == Album::Kind::Event) throw Refusal{};
        stars += place.card->rank;
        // One copy always has to stay: of three held, two may go, and naming the card a third time
        // is refused.
        if (Held(player, place.card->Item()) <= ++given[place.card->Item()]) throw Refusal{};
    }
    // Stars beyond the price are lost. All checks are done by now, so a refusal here leaves him
    // all his cards.
    if (stars < trade.stars || RestsUntil(player, trade.chest) > 0) throw Refusal{};
    for (const auto& [item, count] : given) answer.mutable_removeditems()->MergeFrom(Charge(player, {{item, count}}));
    (*player.Change<AlbumProgress>().mutable_resting())[trade.chest] =
        (TimeOf(player) + milliseconds{trade.rest}).count();
    *answer.mutable_receiveditems() = Grant(player, {{std::string("chests/") + trade.chest, 1}});
    // Comes after the rest has been noted, so that the answer already shows the chest as resting.
    TellTrades(player, *answer.mutable_tradeshop());
}

void WakeChest(Player& player, const pellavo::TradeShopClearCooldownRequest& request,
    pellavo::TradeShopClearCooldownResponse& answer) {
    const auto& trade = FindTrade(request.chest());
    // A chest that is awake is refused before the charge, so no credits are spent for nothing.
    if (RestsUntil(player, trade.chest) == 0) throw Refusal{};
    *answer.mutable_removeditems() = Charge(player, {{"bingoCredits", trade.creditsToWake}});
    player.Change<AlbumProgress>().mutable_resting()->erase(trade.chest);
    TellTrades(player, *answer.mutable_tradeshop());
}

void ClaimWildcard(
    Player& player, const pellavo::WildcardClaimRequest& request, pellavo::WildcardClaimResponse& answer) {
    auto& open = *player.Change<AlbumProgress>().mutable_wildcards();
    // Only wildcards remembered for this player are searched, and the chosen card must be among
    // those that this one offers.
    const auto wildcard = std::ranges::find(open, request.uid(), &pellavo::ItemActivatedWildcard::uid);
    if (wildcard == open.end()) throw Refusal{};
    const auto& offered = wildcard->globalcollectibles();
    if (std::ranges::find(offered, request.globalcollectible()) == offered.end()) throw Refusal{};
    pellavo::Items used = Charge(player, {{"wildcards/" + wildcard->variety(), 1}});
    // Once it is erased, neither `wildcard` nor `offered` may be used. So the charge, which needs
    // the variety, comes before, and the grant takes the card from the request.
    open.erase(wildcard);
    *answer.mutable_receiveditems() = Grant(player, {{"globalCollectibles/" + request.globalcollectible(), 1}});
    answer.mutable_receiveditems()->MergeFrom(used);
}

bool CanBeSent(Player& sender, const AlbumPlace& place) {
    if (!place || LevelOf(sender) < LevelForSeasons || place.album->kind == Album::Kind::Event || place.card->room)
        return false;
    // Ranks 1 to 3 can go at any hour, in seasons and weekends too.
    if (place.card->rank < PreciousRank) return true;
    const auto hours = SendingHours(*place.album, *place.set, TimeOf(sender));
    // Only the beginning is compared, since SendingHours never returns hours that are over.
    return hours && hours->from() <= TimeOf(sender).count();
}

void SendCard(Player& sender, const pellavo::MailboxSendRequest& request, pellavo::MailboxMessage& letter) {
    const AlbumPlace place = FindCard(request.collectibleid());
    // He keeps a copy for himself: with three he can write to two friends, but not to three.
    if (!CanBeSent(sender, place) || Held(sender, place.card->Item()) <= request.receiverids_size()) throw Refusal{};
    // Every receiver costs him one copy, while the package describes what a single letter holds.
    Charge(sender, {{place.card->Item(), request.receiverids_size()}});
    *letter.mutable_package()->mutable_items() = MakeItems({{place.card->Item(), 1}});
}

// A season once more: his doubles become credits.
const Album* FindAgain(Player& player, const std::string& pack) {
    // Only a season that is on and has paid for the whole album can be played again. An empty pack
    // name is refused below because it would match an album that has no shop pack.
    const auto album = std::ranges::find(
        Albums(), pack, [](const Album& season) -> const std::string& { return season.plan.shoppack(); });
    const bool isThere = !pack.empty() && album != Albums().end() && IsFilled(player, *album);
    return isThere && HasPaid(player, album->plan.hri()) ? &*album : nullptr;
}

// The season is looked up anew at each step, since it may end or be emptied between the offer and
// the sale. Then nothing is sold and no cards are taken.
const Seller seasonsAgain{
    .Sells = [](Player& player, const std::string& pack) { return FindAgain(player, pack) != nullptr; },
    .Gives = [](Player& player, const std::string& pack) -> std::optional<pellavo::Items> {
        const Album* const album = FindAgain(player, pack);
        if (!album) return {};
        return MakeItems({{"bingoCredits", StarsOfDoubles(player, *album)}});
    },
    .Sold =
        [](Player& player, pellavo::ShopPurchaseConsume& push) {
            const Album* const album = FindAgain(player, push.shoppackid());
            if (!album) return;
            // With the doubles that have come since.
            *push.mutable_receiveditems() = MakeItems({{"bingoCredits", StarsOfDoubles(player, *album)}});
            // Must come last, as the credits are counted from the doubles that this takes away. It
            // also forgets the prizes, so the pack isn't sold again until the album is full once
            // more.
            Empty(player, *album);
        },
};

const MailSends albumSends{{"globalCollectible", SendCard}};
const Handlers albumHandlers{
    Command("GlobalCollectionsFetch", FetchAlbums),
    Command("TradeShopClaimChest", TradeForChest),
    Command("TradeShopClearCooldown", WakeChest),
    Command("WildcardClaim", ClaimWildcard),
};

}  // namespace

int DayOfNewAlbum(Player& player) { return player.Recall<AlbumProgress>().renewedon(); }

void WinTrophy(Player& player, int roomId) {
    for (const Album& album : Albums())
        for (const Set& set : album.sets) {
            // The trophy is the last card of its set, where Read puts the room.
            const AlbumCard& card = set.cards.back();
            if (card.room != roomId || !IsFilled(player, album) || !IsSetOpen(player, set)) continue;
            // It may still be in its envelope.
            const bool isSent = std::ranges::any_of(player.Recall<PostBox>().letters(),
                [&](const auto& letter) { return IdOfCard(letter.package().items()) == card.hri; });
            // A trophy is won once in each run of its album, however many rounds he plays in the
            // room: a letter that is still waiting counts like the card itself.
            if (isSent || Held(player, card.Item()) > 0) continue;
            pellavo::MailboxMessage letter;
            letter.set_type("globalCollectible");
            // A friend's present goes after a week. This one he has won: it waits as long as an album lasts.
            letter.set_expiresat((TimeOf(player) + MainLasts).count());
            Sign(player.GetServer(), MessengerId, letter);
            *letter.mutable_package()->mutable_items() = MakeItems({{card.Item(), 1}});
            SendMail(player, letter);
        }
}

pellavo::Items DrawCards(Player& player, int count) {
    pellavo::Items drawn;
    // At most one album of each kind is on at a time, so one pointer for each is enough. It stays
    // null if the album isn't filled.
    const Album *season = nullptr, *weekend = nullptr, *event = nullptr;
    for (const Album& album : Albums()) {
        if (!IsFilled(player, album)) continue;
        if (album.kind == Album::Kind::Season) season = &album;
        if (album.kind == Album::Kind::Weekend) weekend = &album;
        if (album.kind == Album::Kind::Event) event = &album;
    }
    std::set<std::string> ids;
    // The drawn cards aren't granted yet, so Held still tells what he had before this chest.
    const auto isNew = [&](const std::string& id) {
        return !id.empty() && Held(player, "globalCollectibles/" + id) == 0;
    };
    // Without a main album that fills there are no cards but the one of the event.
    for (int i = 0; i < count && IsFilled(player, Albums().front()); ++i) {
        const bool isOfSeason = season && player.GetServer().Random() % CardsToSeason == 0;
        // Rolled only if the season didn't win. With both running, the season gets 20 cards in
        // 100, the weekend 16 and the main album 64.
        const bool isOfWeekend = weekend && !isOfSeason && player.GetServer().Random() % CardsToSeason == 0;
        const Album& album = isOfSeason ? *season : isOfWeekend ? *weekend : Albums().front();
        pellavo::Items card = DrawFrom(player, album);
        // Six times the same would be no fun.
        if (ids.contains(IdOfCard(card))) card = DrawFrom(player, album);
        // The set may hold an empty id when an album had nothing to draw, and isNew doesn't take
        // that for a new card. For the last card, if all before were doubles as well, one that he
        // lacks takes its place, provided that DrawMissing finds any.
        ids.insert(IdOfCard(card));
        // Nor would doubles only.
        if (i + 1 == count && std::ranges::none_of(ids, isNew))
            if (const pellavo::Items missing = DrawMissing(player, Albums().front()); missing.has_container())
                card = missing;
        drawn.MergeFrom(card);
    }
    // Comes on top of `count`, even if the main album gave nothing.
    if (event) drawn.MergeFrom(DrawFrom(player, *event));
    return drawn;
}

pellavo::Items FindWildcard(Player& player, int rank, const pellavo::Items& beside) {
    if (!HasRead(player, "gc_album_icon") && !HasRead(player, "gc_collection")) return {};
    // Ranks up to 2 give the first variety, rank 3 the second, and rank 4 or more the last.
    const int finest = static_cast<int>(std::size(Wildcards)) - 1;
    return DrawWildcard(player, std::clamp(rank - LastRankWithCommonWildcard, 0, finest), beside);
}

pellavo::Items FindLastCardOfSet(Player& player) {
    if (!IsFilled(player, Albums().front())) return {};
    // The first such set in the order of the album wins. Unlike DrawMissing, this gives the very
    // card that completes a set, but for its trophy.
    for (const Set& set : Albums().front().sets)
        if (const auto missing = MissingOf(player, set); missing.size() == 1)
            return MakeItems({{missing.front()->Item(), 1}});
    return {};
}

void TakeOverAlbums(Player& from, Player& to) {
    // The cards of both belong into the same albums then.
    for (const Album& album : Albums())
        for (Player* const player : {&from, &to}) Renew(*player, album);
    // Only the records are merged here, not the cards. A prize that either account has had counts
    // as paid, so joining two accounts doesn't pay it again.
    const AlbumProgress& owned = from.Recall<AlbumProgress>();
    auto& progress = to.Change<AlbumProgress>();
    for (const std::string& hri : owned.completed())
        if (!HasPaid(to, hri)) progress.add_completed(hri);
    // The higher number and not the sum: both accounts climbed the same steps, so one prize on
    // each side still means that only the first is paid.
    progress.set_grandprizes(std::max(progress.grandprizes(), owned.grandprizes()));
    for (auto wildcard : owned.wildcards()) {
        // Both accounts number their wildcards in the same way, so two could share a uid, and
        // ClaimWildcard would find only the first of them. Each one taken over gets a new number
        // from the receiving account.
        wildcard.set_uid(NextWildcard(progress));
        *progress.add_wildcards() = wildcard;
    }
}

}  // namespace practice
