// What players own. Every payment and every reward goes through these functions.
//
//     void ClaimAce(Player& player, const pellavo::AceClaimRequest& request, pellavo::AceClaimResponse& answer) {
//         *answer.mutable_removeditems() = Charge(player, {{"aces", 1}});
//         *answer.mutable_receiveditems() = Grant(player, {{"collectibles/7", 1}});
//     }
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

// Amounts by item, named as in bundles: "coins", or "powerups/3" for an item with an id.
using Amounts = std::initializer_list<std::pair<std::string, std::int64_t>>;
pellavo::Items MakeItems(Amounts amounts);

constexpr int KindsOfPowerUps = 11;
// Returns `count` power-ups of random kinds.
pellavo::Items SomePowerUps(Player& player, int count);

std::int64_t Held(Player& player, const std::string& item);

// Takes a price from the player. Returns what was taken, with negative amounts, as the client expects it in the answer.
// The amounts in `price` may be positive or negative. If the player has too little of anything, nothing is taken and
// the command is refused with error 3.
pellavo::Items Charge(Player& player, const pellavo::Items& price);
pellavo::Items Charge(Player& player, Amounts price);

// Whether the player has a running booster with this id. `variant` is the discount or the achievement that it applies
// to.
bool HasBooster(Player& player, const std::string& id, const std::string& variant = {});

// Gives the player a bundle, including the contents of its packages. Returns what was given, for the answer: a feature
// may have changed it, see Granting.
pellavo::Items Grant(Player& player, pellavo::Items items);
pellavo::Items Grant(Player& player, Amounts amounts);

// Multiplies the coins in a bundle by the player's level tier, and leaves the rest as it is. Use it for prizes that are
// only shown, too.
pellavo::Items AtTier(Player& player, pellavo::Items items);
pellavo::Items AtTier(Player& player, Amounts amounts);
pellavo::Items AtTier(int levelTier, pellavo::Items items);

// What a feature does whenever something of one kind is granted. Define it beside the feature's handlers:
//
//     const Granting sets{"collectibles", {.After = RewardCompletedTiers}};
//
// The kind is a field of a bundle, such as "powerupRanks" or "unlockedChests". The steps don't run for prices, or for
// what new players start with.
class Granting {
public:
    struct Steps {
        // Called before the player gets anything, for each bundle that contains this kind. The packages in a bundle are
        // bundles, too. May change the bundle.
        void (*Before)(Player& player, pellavo::Items& items) = nullptr;
        // Called once, after everything in the bundle has been given to the player.
        void (*After)(Player& player) = nullptr;
    };

    Granting(const char* kind, Steps steps);
};

// Adds everything that one player owns to another player's wallet.
void TakeOver(Player& from, Player& to);

// Fills in what the player owns, for a client that has just started. Starts the next happy hour if it is due.
void DescribeOwnedItems(Player& player, pellavo::UserStateGetBeforeResponse& state);

}  // namespace practice
