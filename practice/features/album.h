// Cards for players' albums, for features that give some away:
//
//     loot.MergeFrom(DrawCards(player, 3));
#pragma once

namespace pellavo {
class Items;
}

namespace practice {

class Player;

// The album opens at this level, and so do the chests in the lobby.
constexpr int LevelForAlbum = 3;

// The day on which the player's main album was last emptied, because the next one had begun. In days since 1970. 0 if
// that never happened, or if the player has collected so many cards since then that the album no longer counts as new.
int DayOfNewAlbum(Player& player);
// Draws random cards from sets that are open to the player. While an event album runs, one of its cards is added.
pellavo::Items DrawCards(Player& player, int count);
// Call this when the player has had the first bingo of a round. In some rooms, they then get a trophy in a letter: an
// album card that no chest holds.
void WinTrophy(Player& player, int roomId);
// Makes a wildcard for a chest of this rank. Chests of higher ranks have better wildcards. The wildcard offers no card
// that is already in `beside`, the rest of the chest's contents. Empty if there is no card left to offer, or if the
// player hasn't read the guide to the album yet.
pellavo::Items FindWildcard(Player& player, int rankOfChest, const pellavo::Items& beside);
// Returns the only card that a set of the main album still needs, not counting trophies. Empty if there is no such set.
pellavo::Items FindLastCardOfSet(Player& player);
// Merges the albums of two accounts. Call this before the wallets are merged, which hold the cards.
void TakeOverAlbums(Player& from, Player& to);

}  // namespace practice
