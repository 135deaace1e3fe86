// Minigames that stay open until the player ends them. In some of them, the player opens drawers; in the others, the
// player climbs a mast.
#include <algorithm>
#include <set>

#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/features/minigame_parts.h"
#include "practice/features/minigames.h"
#include "practice/handlers.h"
#include "practice/minigames.pb.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdDataAbstractMinigameClaim.pb.h"
#include "protocol/cmdDataAbstractMinigameStart.pb.h"
#include "protocol/cmdDataRiskMinigameClaim.pb.h"
#include "protocol/cmdDataRiskMinigameRoll.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

using Reward = pellavo::SquareMinigame_Reward;
using Start = pellavo::SquareMinigameRewardClaimResponse;

// Compared with the continent_room_id of the room the player visited last. OpenDrawers gives less
// time there.
constexpr int DiceCellar = 8;
constexpr int DrawerSeconds = 45, DrawerSecondsInTheCellar = 25;

const Option medals{"--medals", "gives players who sign in enough tokens for the minigame of each room"};

// The id is both the key in the player's OpenMinigames and what the client sends back with each
// later command.
std::string NewSession(Player& player) { return "minigame-" + std::to_string(player.GetServer().Random()); }

// Checks with contains first, because operator[] on the map would create an empty game for an
// unknown session. The result refers to the stored game, so changes to it are kept, but it is
// invalid once Close has erased the entry.
OpenMinigame& FindOpen(Player& player, const std::string& session) {
    const auto& games = player.Recall<OpenMinigames>().games();
    if (!games.contains(session)) throw Refusal{};
    return (*player.Change<OpenMinigames>().mutable_games())[session];
}

void Close(Player& player, const std::string& session) {
    player.Change<OpenMinigames>().mutable_games()->erase(session);
}

void StartDrawers(Player& player, const pellavo::AbstractMinigameStartRequest& request,
    pellavo::AbstractMinigameStartResponse& answer) {
    OpenMinigame& game = FindOpen(player, request.sessionid());
    // A climb has a session too. Without this check, mutable_drawers would add drawers to it.
    if (!game.has_drawers()) throw Refusal{};
    // The time limit begins now: the player may have read the instructions first.
    game.mutable_drawers()->set_expiresat(Now(player) + game.drawers().timelimitinms());
    *answer.mutable_abstractminigame() = game.drawers();
}

// The client sends only the ids of the drawers it opened. What is in them was fixed by OpenDrawers
// and is read from the stored game.
void ClaimDrawers(Player& player, const pellavo::AbstractMinigameClaimRequest& request,
    pellavo::AbstractMinigameClaimResponse& answer) {
    // A copy, because Close erases the stored game while its drawers are still needed for the
    // answer.
    const OpenMinigame game = FindOpen(player, request.sessionid());
    if (!game.has_drawers()) throw Refusal{};
    pellavo::Items won;
    // As a set, repeated ids count once: 3, 3 and 5 pay drawers 3 and 5. Ids that don't exist
    // match no prize.
    const std::set<int> found(request.rewardids().begin(), request.rewardids().end());
    for (const auto& prize : game.drawers().availablerewards())
        if (found.contains(prize.id())) won.MergeFrom(prize.package().items());
    // From here on, FindOpen refuses this session, so the drawers can't be claimed a second time.
    Close(player, request.sessionid());
    *answer.mutable_abstractminigame() = game.drawers();
    answer.mutable_abstractminigame()->set_status("claimed");
    *answer.mutable_items() = Grant(player, won);
}

// Each roll adds one rung to the stored climb: it draws a find, applies its effect on the threat
// and then decides if the climb goes on. The whole climb is sent back, not just the new rung.
void Climb(Player& player, const pellavo::RiskMinigameRollRequest& request, pellavo::RiskMinigameRollResponse& answer) {
    auto& climb = *FindOpen(player, request.sessionid()).mutable_climb();
    const auto* const rules = FindRow(Catalogue().riskminigames(), climb.riskminigameid());
    // A climb that is "done" takes no more rolls, but its session stays until ClaimClimb pays it.
    if (!rules || climb.status() != "inProgress") throw Refusal{};
    const std::vector<Cell> finds = CellsOf(rules->rpg());
    // Draws one entry of the list, so a find that is listed twice is twice as likely.
    const Cell& find = finds[RandomBelow(player, finds.size())];
    auto& rung = *climb.add_tiers();
    // The new rung is already in the list, so its size numbers the rungs from 1.
    rung.set_tier(climb.tiers_size());
    rung.set_clientindex(request.clientindex());
    // Only the game's own tokens change the threat or act as a net. Other finds, such as coins,
    // leave both fields at their defaults, 0 and false.
    for (const auto& token : rules->tokens())
        if (find.first == "minigameTokens/" + token.token()) {
            rung.set_threatdelta(token.threat());
            rung.set_safetynet(token.type() == "safetyNet");
        }
    auto& items = *rung.mutable_package()->mutable_items();
    items = PrizeInCell(player, find);
    climb.set_currenttier(rung.tier());
    climb.set_threat(climb.threat() + rung.threatdelta());
    // Comes before the test for a fall, so a rung that is a safety net counts even if its threat
    // ends the climb.
    if (rung.safetynet()) climb.set_safetynettier(rung.tier());
    // A fall is tested before the top. With a maximum of 3, a threat of 2 and a find that adds 1,
    // the climb fails even on the last rung.
    if (climb.threat() >= rules->maxthreat()) {
        climb.set_status("done");
        climb.set_result("failed");
    } else if (climb.currenttier() == rules->tiers_size()) {
        climb.set_status("done");
        climb.set_result("finished");
        // The top's package is added to the last rung's finds, so WonBy pays it with them and
        // needs no case of its own. The list of tiers can't be empty here, because its size equals
        // a rung that is at least 1.
        if (const auto* const top = FindRow(Catalogue().packages(), rules->tiers().rbegin()->pack()))
            items.MergeFrom(top->items());
    }
    *answer.mutable_riskminigame() = climb;
}

// What a climb has won: credits for the highest rung or, after a fall, for the last safety net, and everything that was
// found on the way.
pellavo::Items WonBy(const pellavo::PlayerRiskMinigame& climb) {
    // Rungs count from 1, and 0 means none. After a fall from rung 5 with a net on rung 3, this is
    // 3 and the credits come from tiers(2). Without a net it is 0: there are no credits, but the
    // finds are still paid.
    const int rung = climb.result() == "failed" ? climb.safetynettier() : climb.currenttier();
    const auto* const rules = FindRow(Catalogue().riskminigames(), climb.riskminigameid());
    pellavo::Items won = MakeItems({});
    if (rules && rung > 0) won.MergeFrom(MakeItems({{"bingoCredits", rules->tiers(rung - 1).bingocredits()}}));
    // Uses rules without a check. The call below tests for null first, and that order must stay.
    const auto isOfGame = [&](const std::string& token) {
        return std::any_of(
            rules->tokens().begin(), rules->tokens().end(), [&](const auto& row) { return row.token() == token; });
    };
    for (const auto& tier : climb.tiers()) {
        // A copy, so that the tokens can be removed without changing the climb.
        pellavo::Items found = tier.package().items();
        auto& tokens = *found.mutable_container()->mutable_artifacts()->mutable_minigametokens()->mutable_data();
        // The game's own tokens only steer the climb and aren't paid out. If the rules are no
        // longer in the catalogue, they can't be told apart, so all minigame tokens are dropped.
        tokens.erase(std::remove_if(tokens.begin(), tokens.end(),
                         [&](const auto& token) { return !rules || isOfGame(token.id()); }),
            tokens.end());
        won.MergeFrom(found);
    }
    return won;
}

// What the player gets when the climb ends: the winnings or, if it hasn't begun, the price back.
pellavo::Items PayFor(const OpenMinigame& game) {
    // A game with drawers has no climb, so its list of rungs is empty too and it gets its price
    // back. The factor -1 turns the charge into a gift.
    return game.climb().tiers().empty() ? AmountMultiply(game.price(), -1) : WonBy(game.climb());
}

// Ends the climb and pays the player, even if the climb hasn't begun: the client also sends this command when the
// connection was lost.
void ClaimClimb(
    Player& player, const pellavo::RiskMinigameClaimRequest& request, pellavo::RiskMinigameClaimResponse& answer) {
    const OpenMinigame game = FindOpen(player, request.sessionid());
    pellavo::PlayerRiskMinigame climb = game.climb();
    // OpenClimb gives each climb its session id, so an empty one means that the session belongs to
    // a game with drawers.
    if (climb.sessionid().empty()) throw Refusal{};
    // Only a climb that is still going becomes "bailed". One that failed or finished keeps its
    // result for the client.
    if (climb.status() == "inProgress") climb.set_result("bailed");
    climb.set_status("claimed");
    *answer.mutable_items() = Grant(player, PayFor(game));
    *answer.mutable_riskminigame() = climb;
    Close(player, request.sessionid());
}

const Handlers openMinigameHandlers{
    Command("RiskMinigameRoll", Climb),
    Command("RiskMinigameClaim", ClaimClimb),
    Command("AbstractMinigameStart", StartDrawers),
    Command("AbstractMinigameClaim", ClaimDrawers),
};

// Tops up to the price instead of adding it: with a price of 50 and 20 held, the player gets 30.
// The wallet is read again for each minigame, so if two share a token and cost 30 and 50, the
// player ends with 50, not 80.
void FillMedals(Player& player) {
    for (const auto& minigame : Catalogue().squareminigames()) {
        const Reward* const goal = GoalOf(minigame);
        const std::int64_t missing = goal ? goal->price().amount() - Held(player, TokensOf(*goal)) : 0;
        if (missing > 0) Grant(player, {{TokensOf(*goal), missing}});
    }
}

}  // namespace

// Decides the content of all drawers at once and stores it with the price. Later commands only
// read it. The time limit is set here, but it starts to run in StartDrawers.
void OpenDrawers(Player& player, const Reward& reward, const pellavo::Items& price, Start& answer) {
    std::vector<Cell> cells = CellsOf(reward.rpg());
    ShuffleCells(player, cells);
    auto& drawers = *answer.mutable_abstractminigame();
    drawers.set_sessionid(NewSession(player));
    drawers.set_abstractminigameid(reward.id());
    drawers.set_status("started");
    const auto& visited = player.Recall<pellavo::UserStateGetBeforeResponse>().base_info().last_visited_room();
    const bool isInTheCellar = visited.continent_room_id() == DiceCellar;
    const int seconds = isInTheCellar ? DrawerSecondsInTheCellar : DrawerSeconds;
    // 45 seconds become 45000, and 25 in the cellar become 25000.
    drawers.set_timelimitinms(seconds * 1000);
    for (const Cell& cell : cells) {
        auto& prize = *drawers.add_availablerewards();
        // Numbered from 1 after the shuffle, so an id says nothing about the place in the
        // catalogue.
        prize.set_id(drawers.availablerewards_size());
        *prize.mutable_package()->mutable_items() = PrizeInCell(player, cell);
    }
    // Here operator[] is meant to create the entry. It comes last so that the stored copy has all
    // the prizes.
    OpenMinigame& game = (*player.Change<OpenMinigames>().mutable_games())[drawers.sessionid()];
    *game.mutable_price() = price;
    *game.mutable_drawers() = drawers;
}

void OpenClimb(Player& player, const Reward& reward, const pellavo::Items& price, Start& answer) {
    auto& climb = *answer.mutable_riskminigame();
    climb.set_sessionid(NewSession(player));
    climb.set_riskminigameid(reward.riskminigame());
    climb.set_status("inProgress");
    climb.set_result("none");
    // Without rules, the climb is still opened, but Climb refuses each roll. ClaimClimb then gives
    // the price back, because there are no rungs.
    if (const auto* const rules = FindRow(Catalogue().riskminigames(), reward.riskminigame()))
        climb.set_threat(rules->initialthreat());
    OpenMinigame& game = (*player.Change<OpenMinigames>().mutable_games())[climb.sessionid()];
    *game.mutable_price() = price;
    *game.mutable_climb() = climb;
}

void EndOpenMinigames(Player& player) {
    if (!player.Recall<OpenMinigames>().games().empty()) {
        // Empties the stored list before anything is paid, so no session is left that could be
        // paid again.
        const OpenMinigames open = std::exchange(player.Change<OpenMinigames>(), {});
        for (const auto& [session, game] : open.games()) Grant(player, PayFor(game));
    }
    // After the refunds, so that returned tokens count towards the price and only the rest is
    // added.
    if (medals.Of(player.GetServer())) FillMedals(player);
}

}  // namespace practice
