// How far somebody is with his albums.
#include <algorithm>

#include "practice/clock.h"
#include "practice/features/album.h"
#include "practice/features/album_parts.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/wallet.h"

namespace practice {

bool IsSetOpen(Player& player, const Set& set) { return LevelOf(player) >= set.level; }

bool IsFilled(Player& player, const Album& album) {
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
    if (album.kind != Album::Kind::Main) return;
    remove("megaRewardTokens");
    player.Change<AlbumProgress>().set_grandprizes(0);
    if (hadCards) player.Change<AlbumProgress>().set_renewedon(Today(player));
}

void Renew(Player& player, const Album& album) {
    const std::int64_t begun = RunOf(album, TimeOf(player)).since.count();
    auto& progress = player.Change<AlbumProgress>();
    const std::int64_t former = std::exchange((*progress.mutable_since())[album.plan.hri()], begun);
    if (begun == former) return;
    std::int64_t& left = (*progress.mutable_left())[album.plan.hri()];
    const bool isBack = begun < former, isRightAgain = begun == left;
    left = isBack ? std::max(left, former) : 0;
    // A clock that is wrong for an evening takes no cards away. One that goes on from there does.
    if (!isBack && !isRightAgain) Empty(player, album);
}

int DayOfNewAlbum(Player& player) { return player.Recall<AlbumProgress>().renewedon(); }

void TakeOverAlbums(Player& from, Player& to) {
    // The cards of both belong into the same albums then.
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
