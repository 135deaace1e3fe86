// Shared by the albums' source files. Other features should use album.h.
#pragma once

#include <chrono>
#include <optional>
#include <string>
#include <vector>

#include "practice/album.pb.h"

namespace pellavo {
class DateRange;
class Items;
class MegaReward;
class TradeShop;
}  // namespace pellavo

namespace practice {

class Player;

constexpr int LevelForSeasons = 17;
// Cards of this rank or a higher one can only be sent to friends at certain hours.
constexpr int PreciousRank = 4;
constexpr std::chrono::milliseconds MainLasts = std::chrono::days{28};

struct AlbumCard {
    std::string hri, name;
    int rank;
    // If the card is a trophy, the room where players win it. 0 for all other cards.
    int room;

    std::string Item() const { return "globalCollectibles/" + hri; }
};

struct Set {
    std::string hri, name;
    int level;
    std::vector<AlbumCard> cards;
};

struct Album {
    enum class Kind { Main, Season, Weekend, Event } kind;
    // The position among albums of the same kind.
    int index;
    AlbumPlan::Album plan;
    std::vector<Set> sets;
};

struct AlbumPlace {
    const Album* album = nullptr;
    const Set* set = nullptr;
    const AlbumCard* card = nullptr;

    explicit operator bool() const { return card != nullptr; }
};

// All albums, with the main one first.
const std::vector<Album>& Albums();
AlbumPlace FindCard(const std::string& hri);

struct Run {
    std::chrono::milliseconds from, to;
    // When players began to fill the album. Usually the same as `from`. An event album runs several times a week,
    // though, and players keep its cards for the whole week.
    std::chrono::milliseconds since;

    bool IsOn(std::chrono::milliseconds now) const { return from <= now && now < to; }
};

std::chrono::milliseconds TimeOf(const Player& player);
// Returns the album's current run. Between two runs, the result depends on the kind of album:
// - event: the next run
// - weekend: the previous run
// - season: the previous run for two weeks, then the next run
Run RunOf(const Album& album, std::chrono::milliseconds now);
// The period in which players can send the precious cards of this set to friends. Between two such periods, returns the
// next one. Nullopt unless the set belongs to the main album.
std::optional<pellavo::DateRange> SendingHours(const Album& album, const Set& set, std::chrono::milliseconds now);

bool IsSetOpen(Player& player, const Set& set);
// Whether the player can fill the album now: it is running, the client knows it, and Renew has been called for this
// run.
bool CanFill(Player& player, const Album& album);
bool IsSetFull(Player& player, const Set& set);
// Whether the prize for this set or album has been paid.
bool HasPaid(Player& player, const std::string& hri);
void Empty(Player& player, const Album& album);
// Empties the album if a new run has begun since the last call. If only the clock was wrong, the player keeps the cards
// or gets them back.
void Renew(Player& player, const Album& album);
// Empties the main album if the next one has begun. Call this before the player gets cards, so that they are added to
// the new album even if the client has not requested it yet.
void BeginNextAlbum(Player& player);

// The cards that the player lacks in this set, except for its trophy. Empty if the set isn't open yet.
std::vector<const AlbumCard*> MissingOf(Player& player, const Set& set);
std::string NextWildcard(AlbumProgress& progress);

pellavo::Items PrizeOfASet(const Album& album);
pellavo::Items PrizeOfAlbum(Player& player, const Album& album);
// The next grand prize. When the player has had all of them, it is empty, and its progress bar stays full.
pellavo::MegaReward NextGrandPrize(Player& player);

void DescribeTrades(Player& player, pellavo::TradeShop& shop);

}  // namespace practice
