// Minigames in which the player picks cells of a board.
#include <algorithm>

#include "practice/catalogue.h"
#include "practice/features/minigame_parts.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "practice/wallet.h"

namespace practice {

namespace {

using pellavo::SquareMinigame;
using Reward = pellavo::SquareMinigame_Reward;
using Start = pellavo::SquareMinigameRewardClaimResponse;

template <class Conditions>
bool Meets(const Cell& cell, const Conditions& conditions) {
    return std::any_of(conditions.begin(), conditions.end(),
        [&](const auto& condition) { return cell.first == "minigameTokens/" + condition.minigametoken(); });
}

std::int64_t SumOf(const pellavo::Items& items, const std::string& token) {
    std::int64_t sum = 0;
    for (const auto& entry : items.container().artifacts().minigametokens().data())
        if (entry.id() == token) sum += entry.amount();
    return sum;
}

// Plays one board. The player picks this many cells, or fewer if a picked cell ends the board. If it ends with a
// jackpot, the player also wins all remaining cells, except those that would end the board. Returns what was won,
// including the minigame's own tokens.
pellavo::Items PlayBoard(Player& player, const pellavo::RpgSequence::Step& step, std::vector<Cell> cells,
    std::size_t picks, Start::Step& answer) {
    const auto isEnd = [&](const Cell& cell) {
        return Meets(cell, step.failconditions()) || Meets(cell, step.jackpotconditions());
    };
    // The first pick must not end the board.
    do ShuffleCells(player, cells);
    while (isEnd(cells.front()));
    pellavo::Items won;
    bool isOver = false, hasAll = false;
    for (std::size_t i = 0; i < cells.size(); ++i) {
        const pellavo::Items prize = PrizeInCell(player, cells[i]);
        const bool isPicked = !isOver && i < picks;
        *(isPicked ? answer.add_rolls() : answer.add_reveals())->mutable_package()->mutable_items() = prize;
        if (isPicked || (hasAll && !isEnd(cells[i]))) won.MergeFrom(prize);
        if (!isPicked || !isEnd(cells[i])) continue;
        isOver = true;
        hasAll = Meets(cells[i], step.jackpotconditions());
    }
    return won;
}

// The bonus for the tokens that were found on the board.
pellavo::Items BonusFor(const pellavo::RpgSequence::Step& step, const pellavo::Items& won) {
    pellavo::Items bonus;
    if (step.bonusrewards().empty()) return bonus;
    for (const auto& tier : step.bonusrewards()[0].tiers())
        if (SumOf(won, step.bonusrewards()[0].minigametoken()) >= tier.amountrequired())
            if (const auto* const package = FindRow(Catalogue().packages(), tier.package())) bonus = package->items();
    return bonus;
}

// Removes the minigame's own tokens from the prizes. Players can keep only `megaToken`.
void DropOwnTokens(pellavo::Items& items, const std::string& megaToken) {
    auto& tokens = *items.mutable_container()->mutable_artifacts()->mutable_minigametokens()->mutable_data();
    tokens.erase(
        std::remove_if(tokens.begin(), tokens.end(), [&](const auto& token) { return token.id() != megaToken; }),
        tokens.end());
}

const Reward* MegaRewardOf(const SquareMinigame& minigame) {
    const auto& rewards = minigame.rewards();
    const auto found = std::find_if(rewards.begin(), rewards.end(),
        [](const Reward& reward) { return reward.type() == "progress" || reward.type() == "progressPackageTiered"; });
    return found == rewards.end() ? nullptr : &*found;
}

}  // namespace

std::vector<Cell> CellsOf(const std::string& package) {
    std::vector<Cell> cells;
    const auto add = [&](const std::string& item, const auto& entries) {
        for (const auto& entry : entries.data()) cells.emplace_back(item, static_cast<int>(entry.amount()));
    };
    const auto& finds = PackageItems(package).container();
    add("coins", finds.currencies().coins());
    add("bingoCredits", finds.currencies().bingocredits());
    add("powerups", finds.artifacts().powerups());
    for (const auto& token : finds.artifacts().minigametokens().data())
        cells.emplace_back("minigameTokens/" + token.id(), static_cast<int>(token.amount()));
    return cells;
}

std::uint32_t RandomBelow(Player& player, std::size_t count) {
    return player.GetServer().Random() % static_cast<std::uint32_t>(count);
}

pellavo::Items PrizeInCell(Player& player, const Cell& cell) {
    constexpr int MostLooks = 3;
    const auto& [item, amount] = cell;
    if (item == "powerups")
        return MakeItems({{"powerups/" + std::to_string(1 + RandomBelow(player, KindsOfPowerUps)), amount}});
    if (amount == 0) return MakeItems({{item, 1 + RandomBelow(player, MostLooks)}});
    return AtTier(player, MakeItems({{item, amount}}));
}

void ShuffleCells(Player& player, std::vector<Cell>& cells) {
    for (std::size_t left = cells.size(); left > 1; --left)
        std::swap(cells[left - 1], cells[RandomBelow(player, left)]);
}

void PlayBoards(Player& player, const SquareMinigame& minigame, const Reward& reward, Start& answer) {
    const auto* const sequence = FindRow(Catalogue().rpgsequences(), reward.rpgsequence());
    if (!sequence) throw Refusal{};
    pellavo::Items all;
    std::size_t looks = 0;
    for (const auto& step : sequence->steps()) {
        // If the step has no fixed number of picks, the player gets one pick for each "peek" won on the board before.
        const auto picks = static_cast<std::size_t>(step.numrolls().baseamount());
        const pellavo::Items won =
            PlayBoard(player, step, CellsOf(step.rpg()), picks ? picks : looks, *answer.add_steps());
        looks = static_cast<std::size_t>(SumOf(won, "tent_peek"));
        all.MergeFrom(won);
        all.MergeFrom(BonusFor(step, won));
    }
    const Reward* const mega = MegaRewardOf(minigame);
    DropOwnTokens(all, mega ? mega->price().token() : "");
    *answer.mutable_items() = Grant(player, all);
}

}  // namespace practice
