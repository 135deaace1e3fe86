/*
 * Runs one climb against the server: opens it, sends each pick, translates the answers for the
 * popup, and finally claims what was won. CreateGame has to come first, because it sets the
 * session and the catalogue rules that the later steps use. Each answer goes through Read, which
 * updates the number of confirmed picks and the player's place. ClaimSession and RewardPopupName
 * then depend on these two, so they describe the run as the last readable answer left it.
 */
#include "game/minigames/risk/risk_minigame.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "framework/logs/debugger.h"
#include "game/catalogue/game_content_feature.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "game/minigames/risk/risk_popup.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdDataRiskMinigameClaim.pb.h"
#include "protocol/cmdDataRiskMinigameRoll.pb.h"
#include "protocol/cmdDataSquareMinigameRewardClaim.pb.h"

namespace Engine {

// Returns null if the answer has no session or the catalogue has no rules for this minigame. The
// session id is stored before that check, so a session whose rules are missing still counts as
// open and can be claimed.
std::shared_ptr<PopupControllerBase> MinigameRiskController::CreateGame(const Answer& answer) {
    _sessionId = answer.riskminigame().sessionid();
    _picks = 0;
    _place = Place::OnTheMast;
    const auto& rows = GetFeature<GameContentFeature>()->GameContent().riskminigames();
    const auto row =
        std::find_if(rows.begin(), rows.end(), [&](const auto& row) { return row.id() == BaseData().RiskMinigameId; });
    if (row == rows.end() || _sessionId.empty()) return nullptr;
    // This points at the catalogue's own row, not at a copy, so it must not be used after that row
    // is gone.
    _rules = &*row;
    // The popup's data shares ownership of this controller, which keeps it alive as long as the
    // popup needs it.
    const auto game = GetControllerFactory()->Create<MinigameRiskPopupController>(
        RiskGame{std::static_pointer_cast<MinigameRiskController>(shared_from_this())});
    game->SetDefaultAssetName(MinigameConfig()->MinigamePopupAssetName());
    return game;
}

void MinigameRiskController::ClickItem(int clickIndex, std::function<void(const std::optional<RiskPick>&)> onComplete) {
    pellavo::RiskMinigameRollRequest request;
    request.set_sessionid(_sessionId);
    request.set_clientindex(clickIndex);
    GetSocketService()->Emit<pellavo::RiskMinigameRollResponse>(
        request, WhileAlive([this, onComplete = std::move(onComplete)](const auto& answer) {
            // A refused pick and an answer that Read can't use look the same to the caller: both
            // arrive as nullopt.
            onComplete(answer.Success() ? Read(answer.Data().riskminigame()) : std::nullopt);
        }));
}

// Reads what a pick has found. Returns nullopt if the answer contains no new rung, or one that the catalogue doesn't
// have: this ends the game, as if the server had refused the pick.
std::optional<RiskPick> MinigameRiskController::Read(const pellavo::PlayerRiskMinigame& climb) {
    // Takes the old count and raises the stored one in a single step; the stored count never
    // falls. With 2 confirmed picks and an answer of 3 rungs, `picks` is 2 and `_picks` becomes 3.
    // A repeated answer with 2 rungs has nothing new and is rejected below.
    const int picks = std::exchange(_picks, std::max(_picks, climb.tiers_size()));
    if (picks >= climb.tiers_size()) return std::nullopt;
    const bool isDone = climb.status() == "done", hasFailed = isDone && climb.result() == "failed";
    // The answer lists the rungs of all picks so far. The last one belongs to this pick. If the player has fallen, they
    // fell at the first new rung: ignore any rungs after it.
    const auto& tier = climb.tiers(hasFailed ? picks : climb.tiers_size() - 1);
    // The popup looks up the rules at Tier - 1, so a number outside the catalogue must not get
    // through. The pick has already been counted as confirmed at this point.
    if (tier.tier() < 1 || tier.tier() > _rules->tiers_size()) return std::nullopt;
    // This is a copy, because the tokens are removed from it below while the loop reads them from
    // the answer.
    pellavo::Items prize = tier.package().items();
    // TakeFirst stands last in its conditions because it has a side effect: the step may only be
    // marked once it has really happened. For the wind, with a maximum of 5, growing to 4 is a
    // danger, while reaching 5 blows the player off.
    RiskPick pick{.Tier = tier.tier(),
        .Threat = climb.threat(),
        .IsSafety = tier.safetynet(),
        .IsDanger = tier.threatdelta() > 0 && climb.threat() < _rules->maxthreat(),
        .IsBlownOff = hasFailed || climb.threat() >= _rules->maxthreat(),
        .IsFirstTier = tier.tier() == 1 && TakeFirst("claim"),
        .IsFirstSafety = tier.safetynet() && TakeFirst("safety")};
    pick.IsOnTop = !pick.IsBlownOff && isDone;
    _place = pick.IsBlownOff ? Place::BlownOff : pick.IsOnTop ? Place::OnTop : Place::OnTheMast;
    const auto config = std::dynamic_pointer_cast<const MinigameRiskConfig>(MinigameConfig());
    const auto& textures = GetFeature<GameContentFeature>()->GetGameContentModel().MinigameTokenTextures;
    for (const auto& token : tier.package().items().container().artifacts().minigametokens().data())
        if (token.id() == BaseData().MegaTokenId) {
            // Mega tokens are counted separately and don't become the item behind the porthole.
            Count({.Type = MinigameItemType::Megatoken, .Amount = token.amount()});
        } else {
            const std::string* const texture = textures.Find(token.id());
            pick.Item.Type = MinigameItemType::RiskToken;
            // The subtype is -1 if the token has no known texture or the configuration is of
            // another kind.
            pick.Item.SubType = config && texture ? config->GetSubtypeByTextureName(*texture) : -1;
        }
    // The check matters, because mutable_container() would create an empty container where there
    // was none.
    if (prize.has_container()) prize.mutable_container()->mutable_artifacts()->clear_minigametokens();
    // A real prize replaces the token found above. Without one, the porthole shows the token.
    if (const auto item = ToMinigameItem(prize, BaseData().PlainRoles(), *GetFeatureResolver());
        item.Type != MinigameItemType::None)
        pick.Item = item;
    return pick;
}

// Returns true once per step, and marks the step as complete in the same call.
bool MinigameRiskController::TakeFirst(const std::string& step) const {
    if (IsTutorialComplete(step)) return false;
    SetTutorialComplete(step);
    return true;
}

void MinigameRiskController::ClaimSession(RewardCallback onClaimed) {
    pellavo::RiskMinigameClaimRequest request;
    // The id is cleared before the request is sent, so HasOpenSession is false from here on and
    // the same session isn't claimed twice.
    request.set_sessionid(std::exchange(_sessionId, {}));
    GetFeature<TradeFeature>()->Claim<pellavo::RiskMinigameClaimResponse>(
        request, InAnyCase([picks = _picks, onClaimed = std::move(onClaimed)](const auto& answer, const auto& reward) {
            // If the server hasn't confirmed any pick, this answer gives the tokens back. Report a failure, so that the
            // player reads that they can try again.
            const bool isPaidBack =
                reward && picks == 0 && answer.Data().riskminigame().tiers().empty() && pellavo::Any(reward->Items());
            // The caller gets null in this case and so has no reward to deposit. The returned
            // tokens must therefore be deposited here.
            if (isPaidBack) reward->Deposit();
            onClaimed(isPaidBack ? nullptr : reward);
        }));
}

// Depends on the place after the last pick. A player who is still on the mast has stopped of their
// own accord, and gets the popup for bailing out.
std::string MinigameRiskController::RewardPopupName() const {
    if (_place == Place::BlownOff) return MinigameConfig()->LosePopupAssetName();
    if (_place == Place::OnTop) return BaseMinigameController::RewardPopupName();
    return std::dynamic_pointer_cast<const MinigameRiskConfig>(MinigameConfig())->BailPopupAssetName();
}

}  // namespace Engine
