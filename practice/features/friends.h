// Who is friends with whom. Players have accounts, the regulars have none, and are friends all the same.
//
//     for (const int friendId : FriendsOf(player)) …
//     TellNews(player);  // his name, picture or level has changed: friends and inviter hear of it
#pragma once

#include <string>
#include <vector>

namespace practice {

class Player;

// In the order in which they became friends.
std::vector<int> FriendsOf(Player& player);
bool AreFriends(Player& player, int userId);
// At once, and nobody asks him. Both hear of it.
void Befriend(Player& player, int userId);

// Whoever is blocked can neither write nor give nor ask, and is not told. Neither of the two sees where the other is.
bool HasBlocked(Player& player, int userId);

void TellNews(Player& player);

// The private chat of two people: "17:42".
std::string ChatSession(int userId, int otherId);

// When two accounts become one, and when one is given up.
void TakeOverFriends(Player& from, Player& to);
// What he and his friends have written to each other. Before his friends are taken over.
void TakeOverChats(Player& from, Player& to);
void LeaveFriends(Player& player);

}  // namespace practice
