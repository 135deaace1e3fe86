// What tokens buy: the start of a game, and mega rewards.
#include <algorithm>

#include "practice/catalogue.h"
#include "practice/deeds.h"
#include "practice/features/minigame_parts.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/rows.h"
#include "practice/wallet.h"

namespace practice {

namespace {

using pellavo::SquareMinigame;
using Reward = pellavo::SquareMinigame_Reward;
using Start = pellavo::SquareMinigameRewardClaimResponse;

// The code a refusal carries when the player holds too few tokens. A request for an unknown reward
// is refused without a code.
constexpr int NotReached = 3;

// Takes the tokens and then starts the game that matches the reward's type. The price goes along
// to the games that stay open, so that they can give it back later. Boards don't need it because
// they are over before the call returns.
void StartGame(Player& player, const SquareMinigame& minigame, const Reward& reward, Start& answer) {
    const std::string tokens = TokensOf(reward);
    // A price with reset takes everything the player holds. With a price of 50 and 70 tokens held,
    // the cost is 70 and nothing is left; without reset, it is 50 and 20 remain.
    const std::int64_t cost = reward.price().reset() ? Held(player, tokens) : reward.price().amount();
    if (Held(player, tokens) < reward.price().amount()) throw Refusal{NotReached};
    const pellavo::Items price = Charge(player, {{tokens, cost}});
    // Must come after Charge, because the client is told what is left.
    answer.set_newtokencount(static_cast<int>(Held(player, tokens)));
    if (reward.type() == "rpgSequence") PlayBoards(player, minigame, reward, answer);
    else if (reward.type() == "riskMinigame") OpenClimb(player, reward, price, answer);
    else OpenDrawers(player, reward, price, answer);
}

// Gives the player the next mega reward if they have enough tokens. Only the last tier takes tokens, and the player can
// claim it again and again. With tiers at 10, 30 and 60 tokens, it takes 30 each time.
void PayMegaTier(Player& player, const Reward& reward, Start& answer) {
    // Kept in the catalogue's order, without sorting. The code below relies on rising amounts, as
    // it takes the last entry for the highest tier.
    std::vector<std::pair<int, std::string>> tiers;
    for (const auto& tier : reward.packages()) tiers.emplace_back(tier.amountrequired(), tier.package());
    // A reward of this type has its final tier in its own price and pack, not in its packages, so
    // it is added at the end.
    if (reward.type() == "progress") tiers.emplace_back(reward.price().amount(), reward.pack());
    if (tiers.empty()) throw Refusal{};
    // The number of claimed tiers is kept in the wallet like an item, so Held reads it and Grant
    // raises it by one.
    const std::string count = "squareMinigameRewardProgress/" + reward.id(), tokens = TokensOf(reward);
    const auto last = tiers.size() - 1;
    const auto claimed = static_cast<std::size_t>(Held(player, count));
    // In the example with 10, 30 and 60, the third claim and each one after it use index 2.
    const auto& [required, package] = tiers[std::min(claimed, last)];
    if (Held(player, tokens) < required) throw Refusal{NotReached};
    // The earlier tiers only check the tokens and leave them in place. At the last tier, 60 - 30 =
    // 30 are taken, so a player with 60 keeps 30 and needs 30 more for the next claim. If there is
    // just one tier, its full amount is taken.
    if (claimed >= last) Charge(player, {{tokens, required - (last > 0 ? tiers[last - 1].first : 0)}});
    Grant(player, {{count, 1}});
    if (const auto* const prize = FindRow(Catalogue().packages(), package))
        *answer.mutable_items() = Grant(player, prize->items());
    answer.set_newtokencount(static_cast<int>(Held(player, tokens)));
    answer.set_newtiercompleted(static_cast<int>(claimed) + 1);
}

// Both ids come from the client, so a reward is looked up only within its own minigame, and an
// unknown id is refused before anything is charged.
void ClaimReward(Player& player, const pellavo::SquareMinigameRewardClaimRequest& request, Start& answer) {
    const auto* const minigame = FindRow(Catalogue().squareminigames(), request.squareminigame());
    const Reward* const reward = minigame ? FindRow(minigame->rewards(), request.reward()) : nullptr;
    if (!reward) throw Refusal{};
    if (!StartsGame(*reward)) return PayMegaTier(player, *reward, answer);
    StartGame(player, *minigame, *reward, answer);
    // Reached only if the game has started: a refusal leaves the function earlier, and mega
    // rewards have already returned.
    Count(player, "minigames");
}

const Handlers minigameHandlers{
    Command("SquareMinigameRewardClaim", ClaimReward),
};

}  // namespace

}  // namespace practice
