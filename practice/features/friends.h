// Friendships. Players can also be friends with the bots who play in the rooms and have no accounts.
//
//     for (const int friendId : FriendsOf(player)) …
//     NotifyFriends(player);  // after a change of name, picture or level: friends are told only the level
#pragma once

#include <string>
#include <vector>

namespace practice {

class Player;

// The user ids of all friends, with the oldest friendship first.
std::vector<int> FriendsOf(Player& player);
bool AreFriends(Player& player, int userId);
// Makes the player and this user friends immediately, without a request. Notifies both.
void Befriend(Player& player, int userId);

// Whether the player has blocked this user. Blocked users can't send the player messages, gifts or friend requests, and
// aren't told why. Neither sees where the other is.
bool HasBlocked(Player& player, int userId);

void NotifyFriends(Player& player);

// The id of the private chat between two users. It consists of their user ids, such as "17:42".
std::string ChatSession(int userId, int otherId);

// Moves friendships when two accounts are merged.
void TakeOverFriends(Player& from, Player& to);
// Moves private chats when two accounts are merged. Call this before TakeOverFriends.
void TakeOverChats(Player& from, Player& to);
void LeaveFriends(Player& player);

}  // namespace practice
