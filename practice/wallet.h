// What the players own, as the server knows it. All money moves through here.
//
//     void ClaimAce(Player& player, const pellavo::AceClaimRequest& request, pellavo::AceClaimResponse& answer) {
//         *answer.mutable_removeditems() = Charge(player, {{"aces", 1}});
//         *answer.mutable_receiveditems() = Grant(player, {{"collectibles/7", 1}});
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

// They are called as bundles call them: "coins", and "powerups/3" for what has an id.
using Amounts = std::initializer_list<std::pair<std::string, std::int64_t>>;
pellavo::Items MakeItems(Amounts amounts);

// Each is of any kind.
constexpr int KindsOfPowerUps = 11;
pellavo::Items SomePowerUps(Player& player, int count);

std::int64_t Held(Player& player, const std::string& item);

// Takes a price, which may be written with either sign. Refuses with error 3 when there is too little of anything, and
// takes nothing then. Gives what was taken, in negative amounts: answers tell the client so.
pellavo::Items Charge(Player& player, const pellavo::Items& price);
pellavo::Items Charge(Player& player, Amounts price);

// One that runs now. `variant`: the discount or the achievement that it is for.
bool HasBooster(Player& player, const std::string& id, const std::string& variant = {});

// With all that is in its packages. Gives what it was, for the answer: a feature may have changed it, see below.
pellavo::Items Grant(Player& player, pellavo::Items items);
pellavo::Items Grant(Player& player, Amounts amounts);

// Coins × the player's level tier, all else as it is. Also for what is only shown.
pellavo::Items AtTier(Player& player, pellavo::Items items);
pellavo::Items AtTier(Player& player, Amounts amounts);
pellavo::Items AtTier(int levelTier, pellavo::Items items);

// What becomes of a kind whenever it is granted. Stands beside the handlers of its feature:
//
//     const Granting sets{"collectibles", {.After = RewardCompletedTiers}};
//
// The kind is called as bundles call it, "powerupRanks" or "unlockedChests". Neither for prices nor for what newcomers
// own.
class Granting {
public:
    struct Steps {
        // May still change the bundle that holds the kind, which may be a package in another one.
        void (*Before)(Player& player, pellavo::Items& items) = nullptr;
        // Once for all that came together.
        void (*After)(Player& player) = nullptr;
    };

    Granting(const char* kind, Steps steps);
};

// All that one player owns goes to another.
void TakeOver(Player& from, Player& to);

// Everything that the client asks for when it connects.
void TellOwned(Player& player, pellavo::UserStateGetBeforeResponse& state);

}  // namespace practice
