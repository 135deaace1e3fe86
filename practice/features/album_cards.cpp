// The album cards from chests and rounds.
#include <algorithm>
#include <set>

#include "practice/features/album.h"
#include "practice/features/album_parts.h"
#include "practice/features/mail.h"
#include "practice/mail.pb.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"

namespace practice {

namespace {

constexpr int RarestRank = 5;
// With 5, one card in five is from the season's album, on average. While the weekend's album is open, one in five of
// the other cards is from that album.
constexpr int CardsToSeason = 5;

// Draws one of these cards. The rarer a card, the less likely it is. Empty if there are no cards.
pellavo::Items DrawOneOf(Player& player, const std::vector<const AlbumCard*>& cards) {
    std::vector<const AlbumCard*> pack;
    for (const AlbumCard* const card : cards) pack.insert(pack.end(), RarestRank + 1 - card->rank, card);
    if (pack.empty()) return {};
    return MakeItems({{pack[player.GetServer().Random() % pack.size()]->Item(), 1}});
}

pellavo::Items DrawFrom(Player& player, const Album& album) {
    std::vector<const AlbumCard*> cards;
    for (const Set& set : album.sets)
        for (const AlbumCard& card : set.cards)
            if (IsSetOpen(player, set) && !card.room) cards.push_back(&card);
    return DrawOneOf(player, cards);
}

// Draws a card that the player lacks, but never the last one that a set needs.
pellavo::Items DrawMissing(Player& player, const Album& album) {
    std::vector<const AlbumCard*> cards;
    for (const Set& set : album.sets)
        if (const auto missing = MissingOf(player, set); missing.size() > 1)
            cards.insert(cards.end(), missing.begin(), missing.end());
    return DrawOneOf(player, cards);
}

// Empty if no card was drawn.
std::string IdOfCard(const pellavo::Items& drawn) {
    const auto& cards = drawn.container().artifacts().globalcollectibles().data();
    return cards.empty() ? "" : cards[0].id();
}

// Moves album cards to the field `unlockedglobalcollectibles`, with an entry for each single card. The client accepts
// new cards only there.
void Unlock(Player& player, pellavo::Items& items) {
    BeginNextAlbum(player);
    auto& container = *items.mutable_container();
    for (const auto& cards : container.artifacts().globalcollectibles().data())
        for (std::int64_t i = 0; i < cards.amount(); ++i)
            container.mutable_unlockedglobalcollectibles()->add_data()->set_hri(cards.id());
    container.mutable_artifacts()->clear_globalcollectibles();
}

const Granting cards{"globalCollectibles", {.Before = Unlock}};

}  // namespace

std::vector<const AlbumCard*> MissingOf(Player& player, const Set& set) {
    std::vector<const AlbumCard*> missing;
    for (const AlbumCard& card : set.cards)
        if (IsSetOpen(player, set) && !card.room && Held(player, card.Item()) == 0) missing.push_back(&card);
    return missing;
}

void WinTrophy(Player& player, int roomId) {
    BeginNextAlbum(player);
    for (const Album& album : Albums())
        for (const Set& set : album.sets) {
            const AlbumCard& card = set.cards.back();
            if (card.room != roomId || !CanFill(player, album) || !IsSetOpen(player, set)) continue;
            // The card may be in a letter that is still unopened.
            const bool isSent = std::ranges::any_of(player.Recall<PostBox>().letters(),
                [&](const auto& letter) { return IdOfCard(letter.package().items()) == card.hri; });
            if (isSent || Held(player, card.Item()) > 0) continue;
            pellavo::MailboxMessage letter;
            letter.set_type("globalCollectible");
            // Letters with cards are usually gifts, and expire after a week. This card was won, so its letter stays for
            // as long as an album lasts.
            letter.set_expiresat((TimeOf(player) + MainLasts).count());
            SetSender(player.GetServer(), MessengerId, letter);
            *letter.mutable_package()->mutable_items() = MakeItems({{card.Item(), 1}});
            SendMail(player, letter);
        }
}

pellavo::Items DrawCards(Player& player, int count) {
    BeginNextAlbum(player);
    pellavo::Items drawn;
    const Album *season = nullptr, *weekend = nullptr, *event = nullptr;
    for (const Album& album : Albums()) {
        if (!CanFill(player, album)) continue;
        if (album.kind == Album::Kind::Season) season = &album;
        if (album.kind == Album::Kind::Weekend) weekend = &album;
        if (album.kind == Album::Kind::Event) event = &album;
    }
    std::set<std::string> ids;
    const auto isNew = [&](const std::string& id) {
        return !id.empty() && Held(player, "globalCollectibles/" + id) == 0;
    };
    for (int i = 0; i < count && CanFill(player, Albums().front()); ++i) {
        const bool isOfSeason = season && player.GetServer().Random() % CardsToSeason == 0;
        const bool isOfWeekend = weekend && !isOfSeason && player.GetServer().Random() % CardsToSeason == 0;
        const Album& album = isOfSeason ? *season : isOfWeekend ? *weekend : Albums().front();
        pellavo::Items card = DrawFrom(player, album);
        // Draw again, once, if this card has already been drawn.
        if (ids.contains(IdOfCard(card))) card = DrawFrom(player, album);
        ids.insert(IdOfCard(card));
        // Make sure that at least one card is new, if possible.
        if (i + 1 == count && std::ranges::none_of(ids, isNew))
            if (const pellavo::Items missing = DrawMissing(player, Albums().front()); missing.has_container())
                card = missing;
        drawn.MergeFrom(card);
    }
    if (event) drawn.MergeFrom(DrawFrom(player, *event));
    return drawn;
}

pellavo::Items FindLastCardOfSet(Player& player) {
    if (!CanFill(player, Albums().front())) return {};
    for (const Set& set : Albums().front().sets)
        if (const auto missing = MissingOf(player, set); missing.size() == 1)
            return MakeItems({{missing.front()->Item(), 1}});
    return {};
}

}  // namespace practice
