// What the catalogue says of one minigame: what it costs, what counts in it, and what its mega tokens lead to.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "game/minigames/minigame_items.h"

namespace pellavo {
class GameContent;
class SquareMinigame;
}  // namespace pellavo

namespace Engine {

struct GameContentPackage;
struct GameContentModel;

// The server's numbers.
enum class SquareMinigameType { Picker = 3, SquarePicker = 4, TieredPicker = 5, Risk = 7, Abstract = 8, Saga = 9 };

// Later rows go before earlier ones. Nothing when there is none.
const pellavo::SquareMinigame* FindMinigameOfRoom(const pellavo::GameContent& content, int roomId);
const pellavo::SquareMinigame* FindMinigameOfToken(const pellavo::GameContent& content, const std::string& tokenId);

struct MegaRewardPackage {
    // Counted from the start, not from the tier before.
    std::int64_t AmountRequired = 0;
    // Nothing for one that the catalogue does not know.
    const GameContentPackage* MegaPackage = nullptr;
};

struct MinigameBaseData {
    MinigameBaseData() = default;
    MinigameBaseData(
        const pellavo::SquareMinigame& row, const pellavo::GameContent& content, const GameContentModel& model);

    std::string MinigameId;
    // The file with its configuration is called like this.
    std::string MinigameBundleName;

    // The reward that is the game itself, and its price.
    std::string StartRewardId;
    std::string ProgressTokenId;
    std::int64_t ProgressTokensAmountRequired = 0;
    // Starting takes all that he has.
    bool ProgressTokensReset = false;
    // How much of each piece makes a token. Empty where they come whole.
    std::vector<std::pair<std::string, int>> CompositeTokensTemplate;
    std::string RiskMinigameId;

    // For each step what its tokens mean; one without steps has none.
    std::vector<MinigameTokenRoles> Steps;
    std::string BonusTokenId;
    // By how many bonus tokens they take.
    std::map<int, const GameContentPackage*> BonusTiersTable;

    std::string MegaTokenId;
    // Also counts the tiers that were claimed.
    std::string MegaRewardProgressId;
    // Those after the last one go on in the same steps.
    std::vector<MegaRewardPackage> MegaRewardTiersTable;
    // There is one tier, and its bar stays full.
    bool HasSingleMegaTier = false;

    // Of a prize without a place in the game, such as those of the drawers.
    MinigameTokenRoles PlainRoles() const { return {.Mega = MegaTokenId}; }
};

}  // namespace Engine
