// What the players own, as the server knows it. All money moves through here.
//
//     void BuyCards(Player& player, const PurchaseCardsRequest& request, PurchaseCardsResponse& answer) {
//         Charge(player, MakeItems({{"coins", 500 * request.count()}}));
//         answer.set_usercoins(Held(player, "coins"));
#pragma once

#include <cstdint>
#include <string>
#include <utility>

namespace pellavo {
class Items;
class UserStateGetBeforeResponse;
}  // namespace pellavo

namespace practice {

class Player;

// A bundle of these. They are called as bundles call them: "coins", and "powerups/3" for what has an id.
pellavo::Items MakeItems(std::initializer_list<std::pair<std::string, std::int64_t>> items);

std::int64_t Held(Player& player, const std::string& item);

// Takes a price, which may be written with either sign. Refuses with error 3 when there is too little of anything, and
// takes nothing then. Gives what was taken, in negative amounts: answers tell the client so.
pellavo::Items Charge(Player& player, const pellavo::Items& price);

// One that runs now. `variant`: the discount or the achievement that it is for.
bool HasBooster(Player& player, const std::string& id, const std::string& variant = {});

// With all that is in its packages.
void Grant(Player& player, const pellavo::Items& items);

// All that one player owns goes to another.
void TakeOver(Player& from, Player& to);

// Everything that the client asks for when it connects.
void TellOwned(Player& player, pellavo::UserStateGetBeforeResponse& state);

}  // namespace practice
