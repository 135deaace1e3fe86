// Starts players' albums again when a new run begins, and gives the old cards back if only the clock was wrong.
#include <algorithm>

#include "practice/clock.h"
#include "practice/features/album.h"
#include "practice/features/album_parts.h"
#include "practice/former.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/wallet.h"

namespace practice {

namespace {

using std::chrono::milliseconds;
using Filling = FormerAlbums::Filling;

// Everything that the player loses when the album starts again.
std::vector<std::string> ItemsOf(const Album& album) {
    std::vector<std::string> items;
    for (const Set& set : album.sets)
        for (const AlbumCard& card : set.cards) items.push_back(card.Item());
    if (album.kind == Album::Kind::Main) items.emplace_back("megaRewardTokens");
    return items;
}

// Whether `hri` is this album or one of its sets.
bool IsOfAlbum(const Album& album, const std::string& hri) {
    return hri == album.plan.hri() || std::ranges::find(album.sets, hri, &Set::hri) != album.sets.end();
}

void WriteDown(Player& player, const Album& album, Filling& filling) {
    const AlbumProgress& progress = player.Recall<AlbumProgress>();
    for (const std::string& item : ItemsOf(album))
        if (const std::int64_t held = Held(player, item); held > 0) (*filling.mutable_held())[item] = held;
    for (const std::string& hri : progress.completed())
        if (IsOfAlbum(album, hri)) filling.add_completed(hri);
    filling.set_grandprizes(progress.grandprizes());
    filling.set_renewedon(progress.renewedon());
}

// Gives back the cards that the player lost when the album started again. If the player has found copies of the same
// card since then, the higher number counts, not the sum.
void RestoreCards(Player& player, const Album& album, const Filling& former) {
    auto& progress = player.Change<AlbumProgress>();
    // Restore the list of completed sets before the cards. Otherwise, the cards would complete these sets again, and
    // their prizes would be paid twice.
    for (const std::string& hri : former.completed())
        if (!HasPaid(player, hri)) progress.add_completed(hri);
    if (album.kind == Album::Kind::Main) {
        progress.set_grandprizes(std::max(progress.grandprizes(), former.grandprizes()));
        progress.set_renewedon(former.renewedon());
    }
    for (const auto& [item, held] : former.held())
        if (const std::int64_t missing = held - Held(player, item); missing > 0) Grant(player, {{item, missing}});
}

}  // namespace

bool IsSetOpen(Player& player, const Set& set) { return LevelOf(player) >= set.level; }

bool CanFill(Player& player, const Album& album) {
    const Run run = RunOf(album, TimeOf(player));
    const auto& progress = player.Recall<AlbumProgress>();
    const bool isKnown = std::ranges::find(progress.known(), album.plan.hri()) != progress.known().end();
    return isKnown && run.IsOn(TimeOf(player)) && progress.since().at(album.plan.hri()) == run.since.count();
}

bool IsSetFull(Player& player, const Set& set) {
    return std::ranges::all_of(set.cards, [&](const AlbumCard& card) { return Held(player, card.Item()) > 0; });
}

bool HasPaid(Player& player, const std::string& hri) {
    const auto& completed = player.Recall<AlbumProgress>().completed();
    return std::ranges::find(completed, hri) != completed.end();
}

void Empty(Player& player, const Album& album) {
    auto& completed = *player.Change<AlbumProgress>().mutable_completed();
    completed.erase(
        std::remove_if(completed.begin(), completed.end(), [&](const auto& hri) { return IsOfAlbum(album, hri); }),
        completed.end());
    bool hadCards = false;
    for (const std::string& item : ItemsOf(album)) {
        const std::int64_t held = Held(player, item);
        if (held > 0) Charge(player, {{item, held}});
        hadCards |= held > 0;
    }
    if (album.kind != Album::Kind::Main) return;
    player.Change<AlbumProgress>().set_grandprizes(0);
    if (hadCards) player.Change<AlbumProgress>().set_renewedon(Today(player));
}

void Renew(Player& player, const Album& album) {
    const std::int64_t begun = RunOf(album, TimeOf(player)).since.count();
    const std::int64_t since =
        std::exchange((*player.Change<AlbumProgress>().mutable_since())[album.plan.hri()], begun);
    if (begun == since) return;
    if (since == 0) return Empty(player, album);
    // If the clock has gone back, keep the cards: it may soon be right again. If a new run has begun, empty the album,
    // but keep a copy of the cards, to give them back if the clock was wrong.
    Filling& filling = (*player.Change<FormerAlbums>().mutable_fillings())[album.plan.hri()];
    const auto former = RestoreFormer(
        filling, [begun](const Filling& other) { return other.since() == begun || other.left() == begun; });
    const bool isBack = begun < since, isRightAgain = begun == filling.left();
    const bool beganLost =
        filling.left() == 0 && since == RunOf(album, milliseconds(LostClock.time_since_epoch())).since.count();
    if (!former && (isBack || isRightAgain || beganLost))
        return filling.set_left(isBack ? std::max(filling.left(), since) : 0);
    WriteDown(player, album, filling);
    filling.set_since(since);
    KeepFormer(filling);
    filling.set_left(former ? former->left() : 0);
    filling.clear_held();
    filling.clear_completed();
    if (!isBack) Empty(player, album);
    if (former) RestoreCards(player, album, *former);
}

void BeginNextAlbum(Player& player) {
    const Album& main = Albums().front();
    if (player.Recall<AlbumProgress>().since().contains(main.plan.hri())) Renew(player, main);
}

int DayOfNewAlbum(Player& player) {
    // Once the player has more cards than one set holds, the album no longer counts as new.
    const Album& main = Albums().front();
    const auto items = ItemsOf(main);
    const auto found = std::ranges::count_if(items, [&](const auto& item) { return Held(player, item) > 0; });
    return found > std::ssize(main.sets.front().cards) ? 0 : player.Recall<AlbumProgress>().renewedon();
}

void TakeOverAlbums(Player& from, Player& to) {
    // Bring the albums of both players up to date, so that all cards belong to the same runs.
    for (const Album& album : Albums())
        for (Player* const player : {&from, &to}) Renew(*player, album);
    const AlbumProgress& owned = from.Recall<AlbumProgress>();
    auto& progress = to.Change<AlbumProgress>();
    for (const std::string& hri : owned.completed())
        if (!HasPaid(to, hri)) progress.add_completed(hri);
    progress.set_grandprizes(std::max(progress.grandprizes(), owned.grandprizes()));
    for (auto wildcard : owned.wildcards()) {
        wildcard.set_uid(NextWildcard(progress));
        *progress.add_wildcards() = wildcard;
    }
}

}  // namespace practice
