// What the sources of the albums share. Other features find what they need in album.h.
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
// From this one on, cards can be sent at certain hours only.
constexpr int PreciousRank = 4;
constexpr std::chrono::milliseconds MainLasts = std::chrono::days{28};

struct AlbumCard {
    std::string hri, name;
    int rank;
    // Where it is won, when it is a trophy.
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
    // Among those of its kind.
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

// The main one first.
const std::vector<Album>& Albums();
AlbumPlace FindCard(const std::string& hri);

struct Run {
    std::chrono::milliseconds from, to;
    // Since when players fill it: an event goes on where it ended last time, until the week is over.
    std::chrono::milliseconds since;

    bool IsOn(std::chrono::milliseconds now) const { return from <= now && now < to; }
};

std::chrono::milliseconds TimeOf(const Player& player);
// The run that matters now: of an event the next one, while none is on. Of the seasons one is on, the one before is
// over, and the next will come.
Run RunOf(const Album& album, std::chrono::milliseconds now);
// One set after the other has its precious cards free to be sent, in the hours between two events.
std::optional<pellavo::DateRange> SendingHours(const Album& album, const Set& set, std::chrono::milliseconds now);

bool IsSetOpen(Player& player, const Set& set);
// It runs, and his game has heard of it.
bool IsFilled(Player& player, const Album& album);
bool IsSetFull(Player& player, const Set& set);
// By set or album.
bool HasPaid(Player& player, const std::string& hri);
void Empty(Player& player, const Album& album);
// One that has begun anew since he was told of it is empty.
void Renew(Player& player, const Album& album);
// His game asks for the next main album a little later. What he gets meanwhile belongs there.
void BeginNextAlbum(Player& player);

// What he lacks of a set that is open to him, but for its trophy.
std::vector<const AlbumCard*> MissingOf(Player& player, const Set& set);
std::string NextWildcard(AlbumProgress& progress);

pellavo::Items PrizeOfASet(const Album& album);
pellavo::Items PrizeOfAlbum(Player& player, const Album& album);
// After the last one it stays full.
pellavo::MegaReward NextGrandPrize(Player& player);

void TellTrades(Player& player, pellavo::TradeShop& shop);

}  // namespace practice
