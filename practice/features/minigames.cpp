// Games on the way. Their tokens lie on the cards of their rooms; whoever has enough of them may play.
#include "practice/features/minigames.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/deeds.h"
#include "practice/handlers.h"
#include "practice/minigames.pb.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/rooms/hand.h"
#include "practice/rooms/room_rules.h"
#include "practice/rooms/rooms.h"
#include "practice/rooms/square_loot.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/bundles/items.h"
#include "protocol/cmdDataAbstractMinigameClaim.pb.h"
#include "protocol/cmdDataAbstractMinigameStart.pb.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataRiskMinigameClaim.pb.h"
#include "protocol/cmdDataRiskMinigameRoll.pb.h"
#include "protocol/cmdDataSquareMinigameRewardClaim.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {

namespace {

using pellavo::SquareMinigame;
using Reward = pellavo::SquareMinigame_Reward;
using Start = pellavo::SquareMinigameRewardClaimResponse;

// Goes with a refusal when the player has too few tokens for a game or a mega reward. Other
// refusals in this file have no code.
constexpr int NotReached = 3;
constexpr int DiceCellar = 8;
constexpr int DrawerSeconds = 45, DrawerSecondsInTheCellar = 25;

// Acts at the end of EndOpenMinigames, where FillMedals adds what is missing.
const Option medals{"--medals", "gives whoever signs in all that the games of the rooms cost"};

// What the catalogue says

const SquareMinigame* MinigameOf(int roomId) {
    const SquareMinigame* found = nullptr;
    for (const auto& minigame : Catalogue().squareminigames())
        if (std::find(minigame.roomids().begin(), minigame.roomids().end(), roomId) != minigame.roomids().end())
            found = &minigame;
    return found;
}

// Divides the rewards in two: these go to StartGame, all others to PayMegaTier. StartGame treats
// what is neither "rpgSequence" nor "riskMinigame" as drawers, so a new type here needs a branch
// there as well.
bool StartsGame(const Reward& reward) {
    return reward.type() == "rpgSequence" || reward.type() == "abstractMinigame" || reward.type() == "riskMinigame";
}

// What its tokens are for: the game itself, or where there is none, the first of its rewards.
const Reward* GoalOf(const SquareMinigame& minigame) {
    const auto& rewards = minigame.rewards();
    const auto start = std::find_if(rewards.begin(), rewards.end(), StartsGame);
    return start != rewards.end() ? &*start : rewards.empty() ? nullptr : &rewards[0];
}

// The name under which the wallet keeps the token: "knot" becomes "minigameTokens/knot". Cells of
// boards use the same prefix, so both can be compared and granted alike.
std::string TokensOf(const Reward& reward) { return "minigameTokens/" + reward.price().token(); }

// Where the token comes in pieces, one of each lies on a card.
std::vector<SquareMinigame::Reward::Price::Token> PiecesOf(const SquareMinigame& minigame) {
    for (const Reward& reward : minigame.rewards())
        if (reward.type() == "minigameToken") return {reward.price().tokens().begin(), reward.price().tokens().end()};
    return {};
}

// Tokens on cards

struct Dealt {
    std::string token;
    int amount;
};

// The one place that says what a card gets. DealTokens lays it out and TellTokens announces it, so
// a change here keeps both in step.
std::vector<Dealt> TokensForCard(const SquareMinigame& minigame) {
    constexpr std::size_t SquaresACard = 2;
    const Reward* const goal = GoalOf(minigame);
    if (!goal) return {};
    std::vector<Dealt> dealt;
    for (const auto& piece : PiecesOf(minigame)) dealt.push_back({piece.token(), piece.amount()});
    const std::string& token = goal->price().token();
    // Reached without pieces: two squares of the goal's own token, each worth 1, or 2 for "knot".
    // A card thus brings 2 or 4.
    if (dealt.empty()) dealt.assign(SquaresACard, {token, token == "knot" ? 2 : 1});
    return dealt;
}

// Runs once for a hand and treats each card alike. Nothing is dealt if the rigging asks for plain
// cards or the room has no minigame.
void DealTokens(Player& player, const RoomRules& room, Hand& hand, Chance& chance) {
    if (player.GetServer().Part<Rooms>().rigging.isPlain) return;
    const SquareMinigame* const minigame = MinigameOf(room.id);
    if (!minigame) return;
    for (PlayedCard& card : hand.cards)
        for (const Dealt& dealt : TokensForCard(*minigame))
            if (const int square = card.PlainSquare(chance))
                card.bonuses[square] = {"minigameTokens", dealt.amount, dealt.token};
}

// Of pieces, as many as make whole tokens.
int CollectedTokens(const SquareMinigame& minigame, const Hand& hand) {
    const auto pieces = PiecesOf(minigame);
    // GoalOf isn't checked for null here, so callers must do it first, as PayTokens does.
    if (pieces.empty()) return hand.Collected("minigameTokens", GoalOf(minigame)->price().token());
    int least = INT32_MAX;
    // Starts from the largest int, so the first piece always replaces it. Pieces collected 2, 0
    // and 5 times make no token at all, because one of them is missing.
    for (const auto& piece : pieces) least = std::min(least, hand.Collected("minigameTokens", piece.token()));
    return least;
}

// Until the medal is full.
void PayTokens(Player& player, const RoomRules& room, const Hand& hand, pellavo::GameSummaryResponse& summary) {
    const SquareMinigame* const minigame = MinigameOf(room.id);
    const Reward* const goal = minigame ? GoalOf(*minigame) : nullptr;
    if (!goal) return;
    std::int64_t amount = CollectedTokens(*minigame, hand);
    if (goal->price().amount() > 0)
        amount = std::clamp<std::int64_t>(goal->price().amount() - Held(player, TokensOf(*goal)), 0, amount);
    // Leaves before anything is added, so the summary has no entry for a minigame that brought
    // nothing.
    if (amount == 0) return;
    auto& told = *summary.add_squareminigames();
    told.set_id(minigame->id());
    told.set_type(minigame->type());
    auto& collected = *told.add_tokenscollected();
    collected.set_token(goal->price().token());
    collected.set_type("progress");
    collected.set_amount(static_cast<int>(amount));
    // The same items go into the base rewards and the final items, so that both lists of the
    // summary agree. The wallet isn't touched here.
    const pellavo::Items tokens = MakeItems({{TokensOf(*goal), amount}});
    summary.mutable_baserewards()->mutable_items()->MergeFrom(tokens);
    summary.mutable_finalitems()->MergeFrom(tokens);
}

const SquareLoot tokens{.Deal = DealTokens, .Pay = PayTokens};

// Boards to pick from

// One cell: "coins" 100, or what ends the board.
using Cell = std::pair<std::string, int>;

// Turns a package into a flat list with one cell for each entry, so three entries of coins make
// three cells. Only these four kinds are read; other content of the package is left out. The kind
// of a power-up is lost here, and PrizeInCell draws a new one.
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

// Gives 0 to count - 1. The count must be at least 1, because the remainder of a division by 0 is
// undefined.
std::uint32_t RandomBelow(Player& player, std::size_t count) {
    return player.GetServer().Random() % static_cast<std::uint32_t>(count);
}

// Decides what a cell holds in the end. It draws random numbers, so two calls for the same cell
// can differ, and callers must keep the result that they show.
pellavo::Items PrizeInCell(Player& player, const Cell& cell) {
    constexpr int MostLooks = 3;
    const auto& [item, amount] = cell;
    if (item == "powerups")
        return MakeItems({{"powerups/" + std::to_string(1 + RandomBelow(player, KindsOfPowerUps)), amount}});
    // An amount of 0 stands for a number still to be drawn: 0 to 2 from RandomBelow, plus 1, gives
    // 1 to 3.
    if (amount == 0) return MakeItems({{item, 1 + RandomBelow(player, MostLooks)}});
    return AtTier(player, MakeItems({{item, amount}}));
}

// Conditions name the bare token, while cells have the prefix, so it is added for the comparison.
// Coins and the like can't meet a condition. No conditions means false.
template <class Conditions>
bool Meets(const Cell& cell, const Conditions& conditions) {
    return std::any_of(conditions.begin(), conditions.end(),
        [&](const auto& condition) { return cell.first == "minigameTokens/" + condition.minigametoken(); });
}

template <class T>
void ShuffleCells(Player& player, std::vector<T>& all) {
    // Fills the list from the back: each step swaps the last open place with a random one up to
    // and including itself. Four cells need draws below 4, 3 and 2. A list with one cell or none
    // is left alone without a draw.
    for (std::size_t left = all.size(); left > 1; --left) std::swap(all[left - 1], all[RandomBelow(player, left)]);
}

// Adds up instead of taking the first match, because MergeFrom appends entries and the same token
// can appear several times.
std::int64_t SumOf(const pellavo::Items& items, const std::string& token) {
    std::int64_t sum = 0;
    for (const auto& entry : items.container().artifacts().minigametokens().data())
        if (entry.id() == token) sum += entry.amount();
    return sum;
}

// Plays one board: the picks end with what ends it, and whoever finds the jackpot gets all the rest but what ends
// boards. Gives what it won, the game's own tokens included.
pellavo::Items PlayBoard(Player& player, const pellavo::RpgSequence::Step& step, std::vector<Cell> cells,
    std::size_t picks, Start::Step& answer) {
    // Both a failure and the jackpot end the picks. Which of them it was is decided only after the
    // pick.
    const auto isEnd = [&](const Cell& cell) {
        return Meets(cell, step.failconditions()) || Meets(cell, step.jackpotconditions());
    };
    // Nobody's first pick is his last one.
    do ShuffleCells(player, cells);
    while (isEnd(cells.front()));
    pellavo::Items won;
    bool isOver = false, hasAll = false;
    // Visits all the cells, even after the end, because the client also shows what the player
    // didn't pick. With 3 picks and the cells coins, jackpot, coins and failure, the first two are
    // rolls and the last two are reveals. The third is won through the jackpot, the fourth isn't.
    for (std::size_t i = 0; i < cells.size(); ++i) {
        // Drawn once and used both for the answer and for the winnings, so the player gets just
        // what is shown.
        const pellavo::Items prize = PrizeInCell(player, cells[i]);
        const bool isPicked = !isOver && i < picks;
        *(isPicked ? answer.add_rolls() : answer.add_reveals())->mutable_package()->mutable_items() = prize;
        // The pick that ends the board is won as well. Its token is removed later by
        // DropOwnTokens, unless it is the one for the mega reward.
        if (isPicked || (hasAll && !isEnd(cells[i]))) won.MergeFrom(prize);
        if (!isPicked || !isEnd(cells[i])) continue;
        isOver = true;
        // Only a picked jackpot gets here. One that lies beyond the last pick is just revealed and
        // wins nothing more.
        hasAll = Meets(cells[i], step.jackpotconditions());
    }
    return won;
}

// What the drops that he found are worth together.
pellavo::Items BonusFor(const pellavo::RpgSequence::Step& step, const pellavo::Items& won) {
    pellavo::Items bonus;
    if (step.bonusrewards().empty()) return bonus;
    for (const auto& tier : step.bonusrewards()[0].tiers())
        if (SumOf(won, step.bonusrewards()[0].minigametoken()) >= tier.amountrequired())
            if (const auto* const package = FindRow(Catalogue().packages(), tier.package())) bonus = package->items();
    return bonus;
}

// Only this token can be kept. The others belong to the game.
void DropOwnTokens(pellavo::Items& items, const std::string& megaToken) {
    auto& tokens = *items.mutable_container()->mutable_artifacts()->mutable_minigametokens()->mutable_data();
    tokens.erase(
        std::remove_if(tokens.begin(), tokens.end(), [&](const auto& token) { return token.id() != megaToken; }),
        tokens.end());
}

// These two types are rewards that PayMegaTier pays. The first one counts, and null means that the
// minigame has none.
const Reward* MegaRewardOf(const SquareMinigame& minigame) {
    const auto& rewards = minigame.rewards();
    const auto found = std::find_if(rewards.begin(), rewards.end(),
        [](const Reward& reward) { return reward.type() == "progress" || reward.type() == "progressPackageTiered"; });
    return found == rewards.end() ? nullptr : &*found;
}

// Plays the whole sequence within one call and stores no session. Each board adds a step to the
// answer, and the winnings of all boards are granted together at the end.
void PlayBoards(Player& player, const SquareMinigame& minigame, const Reward& reward, Start& answer) {
    const auto* const sequence = FindRow(Catalogue().rpgsequences(), reward.rpgsequence());
    if (!sequence) throw Refusal{};
    pellavo::Items all;
    std::size_t looks = 0;
    for (const auto& step : sequence->steps()) {
        // Otherwise as many as the board before has brought looks.
        const auto picks = static_cast<std::size_t>(step.numrolls().baseamount());
        // A board with 0 rolls takes its picks from the looks found on the previous one: two
        // "tent_peek" there give two picks here. On the first board looks is still 0, so its own
        // number has to be set.
        const pellavo::Items won =
            PlayBoard(player, step, CellsOf(step.rpg()), picks ? picks : looks, *answer.add_steps());
        // Replaced, not added to, so looks that the next board doesn't use are gone after it.
        looks = static_cast<std::size_t>(SumOf(won, "tent_peek"));
        all.MergeFrom(won);
        all.MergeFrom(BonusFor(step, won));
    }
    const Reward* const mega = MegaRewardOf(minigame);
    DropOwnTokens(all, mega ? mega->price().token() : "");
    *answer.mutable_items() = Grant(player, all);
}

// Games that their player ends

std::string NewSession(Player& player) { return "minigame-" + std::to_string(player.GetServer().Random()); }

// Asks through Recall first, so a wrong session is refused before Change is called, and operator[]
// can't add an empty game. The reference leads into the player's state and ends with Close.
OpenMinigame& FindOpen(Player& player, const std::string& session) {
    const auto& games = player.Recall<OpenMinigames>().games();
    if (!games.contains(session)) throw Refusal{};
    return (*player.Change<OpenMinigames>().mutable_games())[session];
}

void Close(Player& player, const std::string& session) {
    player.Change<OpenMinigames>().mutable_games()->erase(session);
}

// Draws all prizes before the client shows a single drawer and stores them under the new session.
// ClaimDrawers later picks from this copy by id.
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
    drawers.set_timelimitinms(seconds * 1000);
    // The time runs from the opening here, and StartDrawers only repeats the stored drawers. In
    // the cellar, the end is 25000 after now, elsewhere 45000.
    drawers.set_expiresat(Now(player) + seconds * 1000);
    for (const Cell& cell : cells) {
        auto& prize = *drawers.add_availablerewards();
        prize.set_id(drawers.availablerewards_size());
        *prize.mutable_package()->mutable_items() = PrizeInCell(player, cell);
    }
    // Stored only when the prizes are complete, as this is a copy. The price is kept for a refund
    // in EndOpenMinigames.
    OpenMinigame& game = (*player.Change<OpenMinigames>().mutable_games())[drawers.sessionid()];
    *game.mutable_price() = price;
    *game.mutable_drawers() = drawers;
}

void StartDrawers(Player& player, const pellavo::AbstractMinigameStartRequest& request,
    pellavo::AbstractMinigameStartResponse& answer) {
    *answer.mutable_abstractminigame() = FindOpen(player, request.sessionid()).drawers();
}

void ClaimDrawers(Player& player, const pellavo::AbstractMinigameClaimRequest& request,
    pellavo::AbstractMinigameClaimResponse& answer) {
    // Has to be a copy: the entry is erased below, before the answer is filled from it.
    const OpenMinigame game = FindOpen(player, request.sessionid());
    if (!game.has_drawers()) throw Refusal{};
    pellavo::Items won;
    // Makes each drawer count once, however often its id is sent. An id without a drawer has no
    // effect.
    const std::set<int> found(request.rewardids().begin(), request.rewardids().end());
    for (const auto& prize : game.drawers().availablerewards())
        if (found.contains(prize.id())) won.MergeFrom(prize.package().items());
    Close(player, request.sessionid());
    *answer.mutable_abstractminigame() = game.drawers();
    answer.mutable_abstractminigame()->set_status("claimed");
    *answer.mutable_items() = Grant(player, won);
}

// Only lays the foot of the climb: no rungs yet, and the threat that the rules begin with. Without
// rules, the threat stays 0 and Climb refuses to roll.
void OpenClimb(Player& player, const Reward& reward, const pellavo::Items& price, Start& answer) {
    auto& climb = *answer.mutable_riskminigame();
    climb.set_sessionid(NewSession(player));
    climb.set_riskminigameid(reward.riskminigame());
    climb.set_status("inProgress");
    climb.set_result("none");
    if (const auto* const rules = FindRow(Catalogue().riskminigames(), reward.riskminigame()))
        climb.set_threat(rules->initialthreat());
    OpenMinigame& game = (*player.Change<OpenMinigames>().mutable_games())[climb.sessionid()];
    *game.mutable_price() = price;
    *game.mutable_climb() = climb;
}

// Works directly on the stored climb, so the next roll goes on from here. Finds, threat and net
// are written first, and the end is judged after them.
void Climb(Player& player, const pellavo::RiskMinigameRollRequest& request, pellavo::RiskMinigameRollResponse& answer) {
    auto& climb = *FindOpen(player, request.sessionid()).mutable_climb();
    const auto* const rules = FindRow(Catalogue().riskminigames(), climb.riskminigameid());
    // Refuses a climb that is over. Its session remains, so that it can still be claimed.
    if (!rules || climb.status() != "inProgress") throw Refusal{};
    const std::vector<Cell> finds = CellsOf(rules->rpg());
    const Cell& find = finds[RandomBelow(player, finds.size())];
    auto& rung = *climb.add_tiers();
    // The rung was added just before, so the first one gets the number 1, and WonBy must subtract
    // 1 to find its tier.
    rung.set_tier(climb.tiers_size());
    rung.set_clientindex(request.clientindex());
    for (const auto& token : rules->tokens())
        if (find.first == "minigameTokens/" + token.token()) {
            rung.set_threatdelta(token.threat());
            rung.set_safetynet(token.type() == "safetyNet");
        }
    auto& items = *rung.mutable_package()->mutable_items();
    items = PrizeInCell(player, find);
    climb.set_currenttier(rung.tier());
    climb.set_threat(climb.threat() + rung.threatdelta());
    // A later net replaces an earlier one. As it is set before the fall is judged, a net on the
    // last rung still holds.
    if (rung.safetynet()) climb.set_safetynettier(rung.tier());
    // Too much threat goes before reaching the top, so a last rung that brings it to the maximum
    // fails and gives no package.
    if (climb.threat() >= rules->maxthreat()) {
        climb.set_status("done");
        climb.set_result("failed");
    } else if (climb.currenttier() == rules->tiers_size()) {
        climb.set_status("done");
        climb.set_result("finished");
        if (const auto* const top = FindRow(Catalogue().packages(), rules->tiers().rbegin()->pack()))
            items.MergeFrom(top->items());
    }
    *answer.mutable_riskminigame() = climb;
}

// Where he is, or after a fall where his rope holds him; and all that he has found on the way.
pellavo::Items WonBy(const pellavo::PlayerRiskMinigame& climb) {
    // With nets on rungs 2 and 4, a fall from 6 pays the credits of rung 4. These aren't added up
    // over the rungs: only the tier of this one rung counts.
    const int rung = climb.result() == "failed" ? climb.safetynettier() : climb.currenttier();
    const auto* const rules = FindRow(Catalogue().riskminigames(), climb.riskminigameid());
    pellavo::Items won = MakeItems({});
    if (rules && rung > 0) won.MergeFrom(MakeItems({{"bingoCredits", rules->tiers(rung - 1).bingocredits()}}));
    // Only valid with rules. The null check before the call protects it.
    const auto isOfGame = [&](const std::string& token) {
        return std::any_of(
            rules->tokens().begin(), rules->tokens().end(), [&](const auto& row) { return row.token() == token; });
    };
    for (const auto& tier : climb.tiers()) {
        pellavo::Items found = tier.package().items();
        auto& tokens = *found.mutable_container()->mutable_artifacts()->mutable_minigametokens()->mutable_data();
        // Takes out what belongs to the game itself, such as its nets, and keeps tokens of other
        // minigames. Without rules, all of these tokens go.
        tokens.erase(std::remove_if(tokens.begin(), tokens.end(),
                         [&](const auto& token) { return !rules || isOfGame(token.id()); }),
            tokens.end());
        won.MergeFrom(found);
    }
    return won;
}

void ClaimClimb(
    Player& player, const pellavo::RiskMinigameClaimRequest& request, pellavo::RiskMinigameClaimResponse& answer) {
    pellavo::PlayerRiskMinigame climb = FindOpen(player, request.sessionid()).climb();
    // Only climbs have an id here, so a session with drawers is refused.
    if (climb.sessionid().empty()) throw Refusal{};
    // Gives up a climb that is still going. WonBy looks only for "failed", so "bailed" pays the
    // credits of the current rung.
    if (climb.status() == "inProgress") climb.set_result("bailed");
    climb.set_status("claimed");
    *answer.mutable_items() = Grant(player, WonBy(climb));
    *answer.mutable_riskminigame() = climb;
    Close(player, request.sessionid());
}

// Start, and mega rewards

void StartGame(Player& player, const SquareMinigame& minigame, const Reward& reward, Start& answer) {
    const std::string tokens = TokensOf(reward);
    // With reset, the medal is emptied: 12 held at a price of 10 costs 12. Otherwise 2 would stay
    // for the next game.
    const std::int64_t cost = reward.price().reset() ? Held(player, tokens) : reward.price().amount();
    if (Held(player, tokens) < reward.price().amount()) throw Refusal{NotReached};
    // What Charge returns is kept with the session, and EndOpenMinigames turns it round to give it
    // back.
    const pellavo::Items price = Charge(player, {{tokens, cost}});
    answer.set_newtokencount(static_cast<int>(Held(player, tokens)));
    if (reward.type() == "rpgSequence") PlayBoards(player, minigame, reward, answer);
    else if (reward.type() == "riskMinigame") OpenClimb(player, reward, price, answer);
    else OpenDrawers(player, reward, price, answer);
}

// Counted from the start. Beyond the last one they go on in its steps, which each of them takes off the tokens.
void PayMegaTier(Player& player, const Reward& reward, Start& answer) {
    // Holds the amount and the package of each tier, lowest first, as the catalogue is expected to
    // list them.
    std::vector<std::pair<int, std::string>> tiers;
    for (const auto& tier : reward.packages()) tiers.emplace_back(tier.amountrequired(), tier.package());
    if (reward.type() == "progress") tiers.emplace_back(reward.price().amount(), reward.pack());
    if (tiers.empty()) throw Refusal{};
    const std::string count = "squareMinigameRewardProgress/" + reward.id(), tokens = TokensOf(reward);
    const auto last = tiers.size() - 1;
    const auto claimed = static_cast<std::size_t>(Held(player, count));
    // Stays on the last tier once all are claimed. With tiers at 5 and 20, the claims use 5, 20,
    // 20 and so on.
    const auto& [required, package] = tiers[std::min(claimed, last)];
    if (Held(player, tokens) < required) throw Refusal{NotReached};
    // With 5 and 20, the last tier takes 15, so 5 remain and 15 more lead to the next one. Tiers
    // before it take nothing.
    if (claimed >= last) Charge(player, {{tokens, required - (last > 0 ? tiers[last - 1].first : 0)}});
    Grant(player, {{count, 1}});
    if (const auto* const prize = FindRow(Catalogue().packages(), package))
        *answer.mutable_items() = Grant(player, prize->items());
    // Read after both Charge and Grant, as a prize can contain tokens too.
    answer.set_newtokencount(static_cast<int>(Held(player, tokens)));
    answer.set_newtiercompleted(static_cast<int>(claimed) + 1);
}

void ClaimReward(Player& player, const pellavo::SquareMinigameRewardClaimRequest& request, Start& answer) {
    const auto* const minigame = FindRow(Catalogue().squareminigames(), request.squareminigame());
    const Reward* const reward = minigame ? FindRow(minigame->rewards(), request.reward()) : nullptr;
    if (!reward) throw Refusal{};
    // Mega rewards end here and don't count as a played minigame.
    if (!StartsGame(*reward)) return PayMegaTier(player, *reward, answer);
    StartGame(player, *minigame, *reward, answer);
    Count(player, "minigames");
}

const Handlers minigameHandlers{
    Command("SquareMinigameRewardClaim", ClaimReward),
    Command("RiskMinigameRoll", Climb),
    Command("RiskMinigameClaim", ClaimClimb),
    Command("AbstractMinigameStart", StartDrawers),
    Command("AbstractMinigameClaim", ClaimDrawers),
};

void FillMedals(Player& player) {
    for (const auto& minigame : Catalogue().squareminigames()) {
        const Reward* const goal = GoalOf(minigame);
        // Without a goal this is 0, and a full medal gives 0 or less, so neither grants anything.
        const std::int64_t missing = goal ? goal->price().amount() - Held(player, TokensOf(*goal)) : 0;
        if (missing > 0) Grant(player, {{TokensOf(*goal), missing}});
    }
}

}  // namespace

void EndOpenMinigames(Player& player) {
    if (!player.Recall<OpenMinigames>().games().empty()) {
        // Takes the sessions out of the player's state before paying, so that none can be claimed
        // afterwards.
        const OpenMinigames open = std::exchange(player.Change<OpenMinigames>(), {});
        // Drawers and climbs without a rung get their price back, as both have an empty list of
        // rungs. A climb that has begun is paid as if the player had stopped there.
        for (const auto& [session, game] : open.games())
            Grant(player, game.climb().tiers().empty() ? AmountMultiply(game.price(), -1) : WonBy(game.climb()));
    }
    if (medals.Of(player.GetServer())) FillMedals(player);
}

bool CanPlayMinigame(Player& player, int roomId) {
    const SquareMinigame* const minigame = MinigameOf(roomId);
    const Reward* const goal = minigame ? GoalOf(*minigame) : nullptr;
    // The wallet is read only if there is a goal with a price, so a free game gives false.
    return goal && goal->price().amount() > 0 && Held(player, TokensOf(*goal)) >= goal->price().amount();
}

void TellTokens(const RoomRules& room, pellavo::RoomInfoResponse_RoomData& data) {
    const SquareMinigame* const minigame = MinigameOf(room.id);
    const Reward* const goal = minigame ? GoalOf(*minigame) : nullptr;
    if (!goal) return;
    const std::vector<Dealt> dealt = TokensForCard(*minigame);
    // Pieces count once, when they have met.
    const int squares = static_cast<int>(dealt.size());
    // Four pieces of 1 cover four squares but are 1 token, while two squares with "knot" are 2 * 2
    // = 4. The front entry exists because there is a goal.
    const int ofACard = PiecesOf(*minigame).empty() ? squares * dealt.front().amount : dealt.front().amount;
    for (int tier = 1; tier <= room.highestTier; ++tier) {
        auto& row = *data.add_minigametokens();
        row.set_shadowtier(tier);
        for (int cards = 1; cards <= room.mostCards; ++cards) {
            auto& entry = *row.add_cardsnums();
            entry.set_cardsnum(cards);
            auto& value = *entry.add_value();
            value.set_squareminigameid(minigame->id());
            // Smallest and largest are the same, since each card gets a fixed number: two squares
            // a card and four cards give 8.
            value.set_minsquares(squares * cards);
            value.set_maxsquares(squares * cards);
            auto& token = *value.add_tokens();
            token.set_id(goal->price().token());
            token.set_min(dealt.front().amount);
            token.set_max(dealt.front().amount);
            token.set_mintotal(ofACard * cards);
            token.set_maxtotal(ofACard * cards);
        }
    }
}

}  // namespace practice
