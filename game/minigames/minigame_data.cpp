/*
 * Looks up a minigame's row in the catalogue and flattens it into MinigameBaseData. The
 * constructor passes over the row's rewards once and uses each reward's type string to choose the
 * reader that fills the matching fields. The step sequence is read only after that loop, because
 * ReadSequence copies MegaTokenId into the steps and the mega reward can come after the sequence
 * reward. Packages are kept as plain pointers from the model's lookup, so this data doesn't own
 * them.
 */
#include "game/minigames/minigame_data.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/package.h"

namespace Engine {

namespace {

using Reward = pellavo::SquareMinigame_Reward;

template <class TFilter>
const pellavo::SquareMinigame* FindLast(const pellavo::GameContent& content, const TFilter& isIt) {
    // Walking the rows backwards makes the first hit the last match in catalogue order. The result
    // points into content, so it must not be used after content is destroyed.
    const auto& rows = content.squareminigames();
    const auto found = std::find_if(rows.rbegin(), rows.rend(), isIt);
    return found == rows.rend() ? nullptr : &*found;
}

// A price can name its token directly or list the pieces of one. Either counts, so the id of a
// single piece also leads to the minigame.
bool RequiresToken(const Reward& reward, const std::string& tokenId) {
    const auto& price = reward.price();
    return price.token() == tokenId || std::any_of(price.tokens().begin(), price.tokens().end(),
                                           [&](const auto& piece) { return piece.token() == tokenId; });
}

template <class Conditions>
std::vector<std::string> TokensOf(const Conditions& conditions) {
    std::vector<std::string> tokens;
    for (const auto& condition : conditions) tokens.push_back(condition.minigametoken());
    return tokens;
}

void ReadStart(const Reward& reward, MinigameBaseData& data) {
    data.StartRewardId = reward.id();
    data.ProgressTokenId = reward.price().token();
    data.ProgressTokensAmountRequired = reward.price().amount();
    data.ProgressTokensReset = reward.price().reset();
    // The first non-empty id wins here, while the fields above are overwritten by each later start
    // reward.
    if (data.RiskMinigameId.empty()) data.RiskMinigameId = reward.riskminigame();
}

void ReadMega(const Reward& reward, const GameContentModel& model, MinigameBaseData& data) {
    data.MegaTokenId = reward.price().token();
    data.MegaRewardProgressId = reward.id();
    data.HasSingleMegaTier = reward.type() == "progress";
    // A second mega reward in the same row replaces the tiers of the first instead of adding to
    // them.
    data.MegaRewardTiersTable.clear();
    if (data.HasSingleMegaTier)
        data.MegaRewardTiersTable.push_back({reward.price().amount(), model.Packages.Find(reward.pack())});
    else
        for (const auto& tier : reward.packages())
            data.MegaRewardTiersTable.push_back({tier.amountrequired(), model.Packages.Find(tier.package())});
}

void ReadSequence(const pellavo::RpgSequence& sequence, const GameContentModel& model, MinigameBaseData& data) {
    for (const auto& step : sequence.steps()) {
        data.Steps.push_back({.Fails = TokensOf(step.failconditions()),
            .Jackpots = TokensOf(step.jackpotconditions()),
            .Mega = data.MegaTokenId});
        if (step.bonusrewards().empty()) continue;
        // Only the first bonus reward of a step is read. If several steps have one, the last token
        // id stays, and their tiers share one table in which an equal amount replaces the earlier
        // package.
        data.BonusTokenId = step.bonusrewards()[0].minigametoken();
        for (const auto& tier : step.bonusrewards()[0].tiers())
            data.BonusTiersTable[tier.amountrequired()] = model.Packages.Find(tier.package());
    }
    // The bonus token may be named only in a later step, so it is filled in when all steps have
    // been read.
    for (MinigameTokenRoles& step : data.Steps) step.Bonus = data.BonusTokenId;
}

}  // namespace

const pellavo::SquareMinigame* FindMinigameOfRoom(const pellavo::GameContent& content, int roomId) {
    return FindLast(content, [roomId](const auto& row) {
        return std::find(row.roomids().begin(), row.roomids().end(), roomId) != row.roomids().end();
    });
}

const pellavo::SquareMinigame* FindMinigameOfToken(const pellavo::GameContent& content, const std::string& tokenId) {
    // An unset protobuf string reads as empty, so an empty id would otherwise match any reward
    // whose price names no token.
    if (tokenId.empty()) return nullptr;
    return FindLast(content, [&](const auto& row) {
        return std::any_of(row.rewards().begin(), row.rewards().end(),
            [&](const Reward& reward) { return RequiresToken(reward, tokenId); });
    });
}

MinigameBaseData::MinigameBaseData(
    const pellavo::SquareMinigame& row, const pellavo::GameContent& content, const GameContentModel& model)
    : MinigameId(row.id()), MinigameBundleName(row.bundle()) {
    std::string sequenceId;
    for (const Reward& reward : row.rewards()) {
        const std::string& type = reward.type();
        if (type == "rpgSequence" && !reward.rpgsequence().empty()) {
            sequenceId = reward.rpgsequence();
            ReadStart(reward, *this);
        } else if (type == "abstractMinigame" || type == "riskMinigame") {
            ReadStart(reward, *this);
        } else if (type == "progress" || type == "progressPackageTiered") {
            ReadMega(reward, model, *this);
        } else if (type == "minigameToken") {
            for (const auto& piece : reward.price().tokens())
                CompositeTokensTemplate.emplace_back(piece.token(), piece.amount());
        }
    }
    const auto& sequences = content.rpgsequences();
    const auto sequence =
        std::find_if(sequences.begin(), sequences.end(), [&](const auto& row) { return row.id() == sequenceId; });
    // Steps gets entries only in this branch. The code below relies on that: more than one step
    // means that sequence points to a real row.
    if (!sequenceId.empty() && sequence != sequences.end()) ReadSequence(*sequence, model, *this);
    // In this type of minigame, the player finds tokens in the first step. Each of them is a pick in the second step.
    if (row.type() == static_cast<int>(SquareMinigameType::SquarePicker) && Steps.size() > 1)
        Steps[0].Roll = sequence->steps(1).numrolls().minigametoken();
}

}  // namespace Engine
