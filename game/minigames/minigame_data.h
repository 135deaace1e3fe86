// What the catalogue says about a minigame: its price, its tokens, and its mega rewards.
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

// The numbers that the server uses.
enum class SquareMinigameType { Picker = 3, SquarePicker = 4, TieredPicker = 5, Risk = 7, Abstract = 8, Saga = 9 };

// Return the minigame of a room, or the one that uses a token. If several minigames in the catalogue match, return the
// last one. Null if there is none.
const pellavo::SquareMinigame* FindMinigameOfRoom(const pellavo::GameContent& content, int roomId);
const pellavo::SquareMinigame* FindMinigameOfToken(const pellavo::GameContent& content, const std::string& tokenId);

struct MegaRewardPackage {
    // The number of mega tokens for this tier, counted from the start and not from the previous tier.
    std::int64_t AmountRequired = 0;
    // The prize of this tier. Null if the catalogue doesn't have the package.
    const GameContentPackage* MegaPackage = nullptr;
};

struct MinigameBaseData {
    MinigameBaseData() = default;
    MinigameBaseData(
        const pellavo::SquareMinigame& row, const pellavo::GameContent& content, const GameContentModel& model);

    std::string MinigameId;
    // The name of the file with the configuration.
    std::string MinigameBundleName;

    // Claiming the reward with this id starts the game, and costs the player tokens.
    std::string StartRewardId;
    std::string ProgressTokenId;
    std::int64_t ProgressTokensAmountRequired = 0;
    // Whether starting the game takes all of the player's tokens.
    bool ProgressTokensReset = false;
    // The pieces that make up a token, with the number of each. Empty if the token isn't split into pieces.
    std::vector<std::pair<std::string, int>> CompositeTokensTemplate;
    std::string RiskMinigameId;

    // The meaning of the tokens in each step. Empty if the game has no steps.
    std::vector<MinigameTokenRoles> Steps;
    std::string BonusTokenId;
    // The prizes for bonus tokens, by the number of tokens.
    std::map<int, const GameContentPackage*> BonusTiersTable;

    std::string MegaTokenId;
    // The id of the mega reward. The inventory counts the claimed tiers under the same id.
    std::string MegaRewardProgressId;
    // After the last tier of this table there are further ones, which all need the same number of additional tokens.
    std::vector<MegaRewardPackage> MegaRewardTiersTable;
    // Whether there is only one tier. Its progress bar stays full until the reward is claimed.
    bool HasSingleMegaTier = false;

    // The meaning of tokens in prizes that belong to no step, such as those in drawers.
    MinigameTokenRoles PlainRoles() const { return {.Mega = MegaTokenId}; }
};

}  // namespace Engine
