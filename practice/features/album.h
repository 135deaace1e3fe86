// Cards for the players' albums, for whatever holds some:
//
//     loot.MergeFrom(DrawCards(player, 3));
#pragma once

namespace pellavo {
class Items;
}

namespace practice {

class Player;

// Before it, the lobby's chests are locked, too.
constexpr int LevelForAlbum = 3;

// When his main album, with cards in it, last made room for the next one: a day since 1970. 0 if it never did, or once
// the next one is no longer new.
int DayOfNewAlbum(Player& player);
// From sets that are open to him. While an event runs, one of its cards comes along.
pellavo::Items DrawCards(Player& player, int count);
// For the first bingo of a round: the card that no chest has, in rooms where one is to be won.
void WinTrophy(Player& player, int roomId);
// The better the chest, the better it is, and it offers no card that lies beside it. Nothing for whoever hasn't read of
// his album, or misses no card.
pellavo::Items FindWildcard(Player& player, int rankOfChest, const pellavo::Items& beside);
// The only card that a set of his still waits for, of those that chests bring. Nothing when there is none.
pellavo::Items FindLastCardOfSet(Player& player);
// All but his cards, which come with what else he owns, and after this.
void TakeOverAlbums(Player& from, Player& to);

}  // namespace practice
