/*
 * Keeps the players' tournament points, fills the boards with bots, and mails prizes when a period
 * is over. Bots have no stored state: their scores follow from their number, the rules and the
 * moment, so the final board of a past period can be worked out again at any time. The players'
 * points are kept in TournamentScores, and EntryOf moves an entry on to the present period, but
 * first pays the prizes of the period it leaves. Rounds and races add points through it, the
 * leaderboard requests read them through Rank, and mail checks and account merges call BringPrizes
 * first.
 */
#include "practice/features/tournaments.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/company.h"
#include "practice/features/accounts.h"
#include "practice/features/mail.h"
#include "practice/features/race.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "practice/tournaments.pb.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataNewPlayerJoin.pb.h"
#include "protocol/cmdDataTournament.pb.h"
#include "protocol/cmdDataTournamentScore.pb.h"

namespace practice {

namespace {

// Rules for the bots' points. A typical round with four cards earns 125 points, which moves the player up by four
// places in the half-hour tournament, and about 12 lanterns, which are worth three places in a race's tournament. A
// player can win both tournaments by playing all the time, and the weekly tournament by playing two hours a day.
struct Rules {
    int displayType;
    // Places on the board. Players with points take places from the bots. ScoreOf also divides by
    // this number, so it must not be a multiple of 7919, or several bots would land on the same
    // place.
    int players;
    // Points between one place and the next.
    int step = 0;
    // Extra points for the first place. Eight places further down, there are half as many.
    int lead = 0;
    // Added to every bot alike, whatever its place. It leaves the gaps between bots as they are,
    // but a player who stops playing falls behind.
    double gainPerHour = 0;
    // Hours until all bots have reached their places.
    double warmUpHours;
};
// The catalogue tells the kinds of tournaments apart by these values of `displayType`.
constexpr int OfTheRace = 1, OfTheWeek = 5, OfTheHalfHour = 6;
constexpr Rules AllRules[] = {
    {.displayType = OfTheHalfHour, .players = 50, .step = 24, .gainPerHour = 420, .warmUpHours = 0.03},
    {.displayType = OfTheWeek, .players = 500, .lead = 38'000, .warmUpHours = 7 * 24},
    {.displayType = OfTheRace, .players = 50, .step = 4, .gainPerHour = 30, .warmUpHours = 0.03},
};
// Caps the answer, because a board of the weekly tournament has 500 rows.
constexpr int HallOfFamePlaces = 100;
// Bots that appear only in tournaments have the name of a bot from the rooms, followed by one of these towns.
constexpr const char* Towns[] = {"Lampwick", "Mosswick", "Frostby", "Lemonby", "Teabury", "Snugton", "Fogmere",
    "Dunewell", "Bellwick", "Tasselby", "Cogford", "Drumley", "Piccolo", "Sandcup", "Hushwood", "Buttonby", "Lowtide",
    "Noonford", "Ropewick", "Nutshell", "Plumwick", "Yawnwell", "Waxbury", "Confetti", "Marzipan"};
// User id of bot 0 if it were a stranger. MakeRow adds the bot's number to it, and FindStranger
// subtracts it again, so both must use the same value.
constexpr int FirstStranger = 1001;

// Returns null for a kind of tournament that has no rules here. RankOf and MultiplierOf use the
// result without a check, so they need a tournament with rules.
const Rules* RulesOf(const pellavo::Tournament& tournament) {
    const auto* const rules = std::ranges::find(AllRules, tournament.displaytype(), &Rules::displayType);
    return rules == std::end(AllRules) ? nullptr : rules;
}

// A point in time within a tournament. ScoreOf needs nothing else about time, so a Moment can also
// stand for the end of a period that is long over.
struct Moment {
    std::int64_t period;
    // Hours since the period began, but never more than its duration, so the bots stop gaining
    // points during the break before the next period.
    double hours;
    bool isActive;
};

// Splits the time since the tournament's first start into a period number and the time within that
// period. With an interval of 60 minutes and a duration of 30, minute 135 is in period 2, after 15
// minutes, and is active; minute 165 is still in period 2, but inactive, and its hours stay at
// 0.5.
Moment MomentOf(Server& server, const pellavo::Tournament& tournament) {
    const auto& recurrence = tournament.recurrence();
    const std::int64_t since = Now(server) - recurrence.startsat();
    const std::int64_t inPeriod = since % recurrence.interval();
    // The race's tournament is active only while its race is open.
    const std::int64_t now = recurrence.startsat() + since;
    const RaceWindow window = NextRaceWindow(server, now);
    return {since / recurrence.interval(), static_cast<double>(std::min(inPeriod, recurrence.duration())) / 3'600'000,
        tournament.displaytype() == OfTheRace ? window.race == tournament.id() && window.IsOpenAt(now)
                                              : inPeriod <= recurrence.duration()};
}

// The moment at which the bots have their final scores for a period. Ranks and prizes use it, so
// they don't depend on when they are worked out.
Moment EndOf(const pellavo::Tournament& tournament, std::int64_t period) {
    return {period, static_cast<double>(tournament.recurrence().duration()) / 3'600'000, false};
}

pellavo::TournamentPlayer MakeRow(const pellavo::NewPlayerJoin& person) {
    pellavo::TournamentPlayer row;
    row.set_userid(person.setting().user_id());
    row.set_name(person.name());
    row.set_profilepicture(person.profilepicture());
    *row.mutable_cosmetics() = person.setting().cosmetics();
    return row;
}

// Numbers below the count of regulars stand for the regulars themselves, with their own ids.
// Higher numbers reuse a regular's looks under another id and name: with 40 regulars, bot 85 looks
// like regular 5, has the id 1086, and is from the second town, Mosswick.
pellavo::TournamentPlayer MakeRow(int bot) {
    const auto& people = TheCompany().people();
    const int person = bot % people.size(), town = bot / people.size();
    pellavo::TournamentPlayer row = MakeRow(IntroduceRegular(RegularId(person)));
    if (town == 0) return row;
    row.set_userid(FirstStranger + bot);
    row.set_name(row.name() + ", " + Towns[(town - 1) % std::size(Towns)]);
    return row;
}

// The bot's score at this moment. The bots' order differs from period to period.
int ScoreOf(int bot, const Rules& rules, const Moment& moment) {
    // 7919 is prime, so the bots from 0 to players - 1 each get a different number of places
    // behind the leader. The period only shifts this order around the board.
    const auto behind = static_cast<double>((bot * 7919 + moment.period * 31) % rules.players);
    // The first part gives even gaps, the second a curve that is steep at the top. In the weekly
    // tournament, the leader finds 38,000 points, the bot eight places behind 19,000, and the one
    // sixteen places behind 12,666.
    const double found = (rules.players - 1 - behind) * rules.step + rules.lead / (1 + behind / 8);
    const double start = std::min(1.0, moment.hours / rules.warmUpHours);
    return static_cast<int>(found * start + rules.gainPerHour * moment.hours);
}

// The player's final rank in the period of this entry.
int RankOf(const Player& player, const pellavo::Tournament& tournament, const TournamentScores::Entry& entry) {
    const Rules& rules = *RulesOf(tournament);
    const Moment end = EndOf(tournament, entry.period());
    int place = 1, people = 0;
    for (Player* const other : player.GetServer().Players()) {
        const auto& scores = other->Recall<TournamentScores>().scores();
        const auto theirs = scores.find(tournament.id());
        if (theirs == scores.end() || theirs->second.period() != entry.period()) continue;
        // Only a higher score pushes the player down, so equal scores share the better place. The
        // player's own entry is visited as well, but can't exceed itself.
        place += theirs->second.score() > entry.score();
        people += theirs->second.score() > 0;
    }
    // Bots fill the rest of the board.
    const int bots = rules.players - std::max(people, 1);
    for (int bot = 0; bot < bots; ++bot) place += ScoreOf(bot, rules, end) > entry.score();
    return place;
}

// The multiplier for credits in the prizes. It grows with the bots' total score at the end of the period.
float MultiplierOf(const pellavo::Tournament& tournament, const Moment& end) {
    const Rules& rules = *RulesOf(tournament);
    std::int64_t together = 0;
    // Counts a full board of bots, even where people have taken some places, so the multiplier is
    // the same for all players in a period.
    for (int bot = 0; bot < rules.players; ++bot) together += ScoreOf(bot, rules, end);
    float multiplier = 1;
    // The last tier within reach wins, not the largest multiplier, so the result depends on the
    // order of the tiers in the catalogue.
    for (const auto& tier : tournament.rewards().tiers())
        if (tier.mingroupscore() <= together) multiplier = tier.multiplier();
    return multiplier;
}

// Sends the prize for a period, once.
void MailPrize(Player& player, const pellavo::Tournament& tournament, TournamentScores::Entry& entry) {
    if (entry.score() == 0 || entry.ispaid()) return;
    // Marked before the rank is known, so an entry whose rank earns no prize is settled as well.
    // MailPrize can be called again for the same entry, both during the break and when the next
    // period begins, and this flag stops a second letter.
    entry.set_ispaid(true);
    const int place = RankOf(player, tournament, entry);
    pellavo::MailboxMessage letter;
    const bool isOfTheRace = tournament.displaytype() == OfTheRace;
    letter.set_type(isOfTheRace ? "cardTournamentReward" : "tournamentReward");
    if (isOfTheRace) letter.mutable_tournament()->set_cardminigame(tournament.id());
    letter.mutable_tournament()->set_id(tournament.id());
    letter.mutable_tournament()->set_type(1);
    letter.mutable_tournament()->set_playerrank(place);
    letter.mutable_tournament()->set_playerscore(entry.score());
    for (const auto& prize : tournament.rewards().groups(0).players())
        if (prize.ranks().from() <= place && place <= prize.ranks().to())
            if (const auto* const package = FindRow(Catalogue().packages(), prize.package()))
                *letter.mutable_package() = *package;
    // Ranks without a prize get no letter at all.
    if (!letter.has_package()) return;
    const float multiplier = MultiplierOf(tournament, EndOf(tournament, entry.period()));
    auto& currencies = *letter.mutable_package()->mutable_items()->mutable_container()->mutable_currencies();
    // Checked first, because asking for the mutable field would add empty credits to a prize that
    // has none. The amounts are changed in the letter's copy of the package, not in the catalogue,
    // and fractions are dropped: 25 credits at 1.5 become 37.
    if (currencies.has_bingocredits())
        for (auto& credits : *currencies.mutable_bingocredits()->mutable_data())
            credits.set_amount(static_cast<std::int64_t>(static_cast<float>(credits.amount()) * multiplier));
    SendMail(player, letter);
}

// Sends all prizes for a period. Players who are offline get theirs now, too, because their ranks depend on the scores
// of other players, which are deleted afterwards.
void MailAllPrizes(Server& server, const pellavo::Tournament& tournament, std::int64_t period) {
    for (Player* const player : server.Players()) {
        // Looks entries up with find, so that players who never took part don't get an entry here.
        auto& scores = *player->Change<TournamentScores>().mutable_scores();
        if (const auto entry = scores.find(tournament.id()); entry != scores.end() && entry->second.period() == period)
            MailPrize(*player, tournament, entry->second);
    }
}

// Returns the player's entry for the present period, and creates it if there is none. All code
// that reads or adds points should get the entry here, or it may see points of an older period.
TournamentScores::Entry& EntryOf(Player& player, const pellavo::Tournament& tournament, const Moment& moment) {
    auto& entry = (*player.Change<TournamentScores>().mutable_scores())[tournament.id()];
    if (entry.period() != moment.period) {
        // Must come before the changes below. The ranks of all players in the old period depend on
        // the scores that are about to be reset, including this one.
        MailAllPrizes(player.GetServer(), tournament, entry.period());
        entry.set_ispaid(false);
        // Only the period directly before counts as the last one. An entry from period 12 with 300
        // points keeps them as its last score in period 13, but gets 0 if it is next touched in
        // period 14. This reads the old score and period, so both are overwritten afterwards.
        entry.set_lastscore(entry.period() == moment.period - 1 ? entry.score() : 0);
        entry.set_score(0);
        entry.set_period(moment.period);
    }
    return entry;
}

// Builds the whole board, best score first, for the present period or the final one of the period
// before. It isn't a pure query: it moves the entries of all participants on to the present
// period, which may send prizes.
std::vector<pellavo::TournamentPlayer> Rank(
    Server& server, const pellavo::Tournament& tournament, const Rules& rules, bool isLastPeriod) {
    const Moment now = MomentOf(server, tournament);
    const Moment moment = isLastPeriod ? EndOf(tournament, now.period - 1) : now;
    std::vector<pellavo::TournamentPlayer> players;
    for (Player* const player : server.Players()) {
        if (!player->Recall<TournamentScores>().scores().contains(tournament.id())) continue;
        // Uses the present moment even for the last period, because the move to the present period
        // is what fills in the last score.
        const auto& entry = EntryOf(*player, tournament, now);
        const int score = isLastPeriod ? entry.lastscore() : entry.score();
        // People without points are left out, and bots take their places.
        if (score == 0) continue;
        players.emplace_back(MakeRow(IntroducePlayer(*player))).set_score(score);
    }
    for (int bot = 0; static_cast<int>(players.size()) < rules.players; ++bot) {
        players.emplace_back(MakeRow(bot)).set_score(ScoreOf(bot, rules, moment));
    }
    // The sort is stable and people were added before the bots, so a player is ahead of a bot with
    // the same score, as in RankOf.
    std::ranges::stable_sort(players, std::greater(), &pellavo::TournamentPlayer::score);
    for (auto& row : players) row.set_id(std::to_string(row.userid()));
    return players;
}

void FetchLeaderboard(Player& player, const pellavo::TournamentLeaderboardRequest& request,
    pellavo::TournamentLeaderboardResponse& answer) {
    Server& server = player.GetServer();
    for (const auto& tournament : Catalogue().tournaments()) {
        const Rules* const rules = RulesOf(tournament);
        if (tournament.id() != request.tournamentid() || !rules) continue;
        auto& group = *answer.mutable_leaderboard()->add_groups();
        group.set_id(1);
        for (const auto& row : Rank(server, tournament, *rules, false)) {
            group.set_score(group.score() + row.score());
            *group.add_players() = row;
        }
        // Unlike Rank, this creates an entry with 0 points for a player who has none yet.
        answer.set_score(EntryOf(player, tournament, MomentOf(server, tournament)).score());
    }
}

// Sends a part of the leaderboard: the first three places, the next place with a better prize, and the places around
// the player.
void FetchLeaderboardSlice(Player& player, const pellavo::TournamentLeaderboardRequest& request,
    pellavo::TournamentLeaderboardSliceResponse& answer) {
    constexpr int Podium = 3, Neighbours = 2, PlacesWithoutPlayer = 6;
    Server& server = player.GetServer();
    // Stays at -1 if the tournament isn't active for the player or the player has no points yet.
    answer.set_score(-1);
    for (const auto& tournament : Catalogue().tournaments()) {
        const Rules* const rules = RulesOf(tournament);
        if (tournament.id() != request.tournamentid() || tournament.displaytype() != OfTheRace || !rules) continue;
        answer.set_isactive(MomentOf(server, tournament).isActive && LevelOf(player) >= tournament.minlevel());
        answer.set_cardminigame(tournament.id());
        if (!answer.isactive()) return;
        const auto rows = Rank(server, tournament, *rules, false);
        const auto own = std::ranges::find(rows, player.Id(), &pellavo::TournamentPlayer::userid);
        const int ownRank = own == rows.end() ? 0 : static_cast<int>(own - rows.begin()) + 1;
        if (ownRank) answer.set_score(own->score());
        int nextPrize = 0;
        // Takes the lowest place of the next better prize, if the catalogue lists the prizes from
        // the best down. With prizes for places 1, 2 to 3 and 4 to 10, a player in place 8 is
        // shown place 3. It stays 0 for a player without a rank.
        for (const auto& prize : tournament.rewards().groups(0).players())
            if (prize.ranks().to() < ownRank) nextPrize = prize.ranks().to();
        answer.set_totalplayerscount(static_cast<int>(rows.size()));
        // If the player is near the first or the last place, show as many places as for a player in the middle.
        const int last = std::max(std::min(ownRank + Neighbours, answer.totalplayerscount()), 2 * Neighbours + 1);
        for (int rank = 1; rank <= answer.totalplayerscount(); ++rank) {
            const bool isNear = ownRank ? rank <= last && rank >= last - 2 * Neighbours : rank <= PlacesWithoutPlayer;
            if (rank > Podium && rank != nextPrize && !isNear) continue;
            const auto& row = rows[static_cast<std::size_t>(rank - 1)];
            auto& told = *answer.add_leaderboardslice();
            told.set_id(row.id());
            told.set_userid(row.userid());
            told.set_score(row.score());
            told.set_name(row.name());
            *told.mutable_cosmetics() = row.cosmetics();
            told.set_profilepicture(row.profilepicture());
            told.set_rank(rank);
            told.set_isme(rank == ownRank);
            told.set_isinpodium(rank <= Podium);
            // Set only if the row is shown for no other reason than its better prize.
            told.set_isinnextrank(rank > Podium && rank == nextPrize && !isNear);
            told.set_isinleaderboard(true);
        }
    }
}

void FetchHallOfFame(Player& player, const pellavo::TournamentHallOfFameRequest& request,
    pellavo::TournamentHallOfFameResponse& answer) {
    for (const auto& tournament : Catalogue().tournaments()) {
        const Rules* const rules = RulesOf(tournament);
        if (std::to_string(tournament.displaytype()) != request.tournamenttype() || !rules) continue;
        // The limit holds for the whole answer. If several tournaments are of the requested type,
        // the first ones in the catalogue fill it.
        for (const auto& row : Rank(player.GetServer(), tournament, *rules, true))
            if (answer.players_size() < HallOfFamePlaces) *answer.add_players() = row;
    }
}

// Pays what is due to the player. EntryOf settles an earlier period for everyone, and the last
// line settles the present period during the break after its end.
void BringPrizes(Player& player) {
    for (const auto& tournament : Catalogue().tournaments()) {
        if (!RulesOf(tournament)) continue;
        const Moment now = MomentOf(player.GetServer(), tournament);
        auto& entry = EntryOf(player, tournament, now);
        if (!now.isActive) MailPrize(player, tournament, entry);
    }
}

const MailChecks tournamentMailChecks{BringPrizes};
const Handlers tournamentHandlers{
    Post("/tournament/leaderboard", FetchLeaderboard),
    Post("/tournament/leaderboard-slice", FetchLeaderboardSlice),
    Post("/tournament/hall-of-fame", FetchHallOfFame),
};

// When two accounts are merged, add up their points. In the hall of fame, keep the better result.
const Joining joinedScores([](Player& from, Player& to) {
    // Send the prizes for periods that are over.
    for (Player* const player : {&from, &to}) BringPrizes(*player);
    // Both entries are in the present period now, so the points added below can't come from an
    // older one. Points of a tournament that isn't active, or for which the remaining account's
    // level is too low, aren't added.
    auto& scores = *to.Change<TournamentScores>().mutable_scores();
    for (const auto& [id, entry] : from.Recall<TournamentScores>().scores()) {
        ScoreInTournament(to, id, entry.score());
        scores[id].set_lastscore(std::max(scores[id].lastscore(), entry.lastscore()));
    }
});

}  // namespace

void ScoreRound(Player& player, int cards, int bingos, pellavo::GameSummaryResponse& summary) {
    // Four cards and two bingos earn 55 + 40 + 30 = 125 points. Bingos after the third add
    // nothing.
    const int delta = 55 + 10 * cards + 15 * std::min(bingos, 3);
    Server& server = player.GetServer();
    for (const auto& tournament : Catalogue().tournaments()) {
        const Moment now = MomentOf(server, tournament);
        // Points for a race's tournament come through ScoreInTournament instead.
        if (!RulesOf(tournament) || tournament.displaytype() == OfTheRace) continue;
        if (!now.isActive || LevelOf(player) < tournament.minlevel()) continue;
        auto& entry = EntryOf(player, tournament, now);
        entry.set_score(entry.score() + delta);
        auto& told = *(*summary.mutable_tournaments())[tournament.id()].add_scores();
        told.set_type("round");
        told.set_delta(delta);
        pellavo::TournamentScore push;
        push.set_tournamentid(tournament.id());
        push.set_score(entry.score());
        push.set_delta(delta);
        player.PushAfterAnswer(push);
    }
}

// Does nothing if the id is unknown, the tournament isn't active, or the player's level is too
// low. It doesn't tell the client about the points.
void ScoreInTournament(Player& player, const std::string& tournamentId, int points) {
    Server& server = player.GetServer();
    for (const auto& tournament : Catalogue().tournaments()) {
        const Moment now = MomentOf(server, tournament);
        if (tournament.id() != tournamentId || !now.isActive || LevelOf(player) < tournament.minlevel()) continue;
        auto& entry = EntryOf(player, tournament, now);
        entry.set_score(entry.score() + points);
    }
}

// Reverses the numbering in MakeRow. Bots below the count of regulars are refused, because they
// appear under their own ids, and so are numbers beyond the largest board: with 500 places, the
// last stranger has the id 1500.
std::optional<Stranger> FindStranger(int userId) {
    const int bot = userId - FirstStranger, regulars = TheCompany().people_size();
    if (bot < regulars || bot >= std::ranges::max(AllRules, {}, &Rules::players).players) return {};
    return Stranger{MakeRow(bot).name(), RegularId(bot % regulars)};
}

}  // namespace practice
