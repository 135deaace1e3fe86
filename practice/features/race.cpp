#include "practice/features/race.h"

#include <algorithm>
#include <cmath>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/features/accounts.h"
#include "practice/features/calendar.h"
#include "practice/features/tournaments.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/race.pb.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataCardMinigameFetch.pb.h"
#include "protocol/cmdDataCardMinigameProgress.pb.h"
#include "protocol/cmdDataRoomInfo.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"

namespace practice {

namespace {

using StateAfter = pellavo::UserStateGetAfterResponse;

constexpr const char* Race = "lantern_race";
constexpr const char* Cup = "lantern_cup";
constexpr const char* Pier = "lantern_pier";
constexpr const char* TakingTurns[] = {Race, Cup, Pier};

// How many lanterns a bingo with the first ball wins, and how many fewer for each further ball. A bingo with the last
// ball still wins one.
constexpr int LanternsPerCard = 10;
constexpr float LostWithEachBall = 0.125f;

const Option alwaysOpen{"--race NAME", "runs this race all the time: race, cup or pier"};

const pellavo::CardMinigame& FindRace(const std::string& id) {
    const auto* const race = FindRow(Catalogue().cardminigames(), id);
    if (!race) throw Refusal{};
    return *race;
}

std::int64_t WeekOf(std::int64_t moment) { return (moment - FindRace(Race).recurrence().startsat()) / Week; }

int LastStop(const pellavo::CardMinigame& race) { return race.stops().rbegin()->progressrequired(); }

int ProgressOf(Player& player, const pellavo::CardMinigame& race) {
    const auto& all = player.Recall<StateAfter>().cardminigames();
    const auto found = all.find(race.id());
    return found == all.end() ? 0 : found->second;
}

// The race that the player takes part in. The pier race has an end: players who have reached it take part in the usual
// race for the rest of the week.
const pellavo::CardMinigame& RaceFor(Player& player, const RaceWindow& window) {
    const pellavo::CardMinigame& race = FindRace(window.race);
    return race.isfinite() && ProgressOf(player, race) >= LastStop(race) ? FindRace(Race) : race;
}

void FetchRace(Player& player, const pellavo::CardMinigameFetchRequest&, pellavo::CardMinigameFetchResponse& answer) {
    const RaceWindow window = NextRaceWindow(player.GetServer(), Now(player.GetServer()));
    answer.set_active(true);
    *answer.mutable_cardminigame() = RaceFor(player, window);
    // Describe only the current or next window, because clients count down to its end. -1 means that it doesn't repeat.
    auto& recurrence = *answer.mutable_cardminigame()->mutable_recurrence();
    recurrence.set_startsat(window.startsAt);
    recurrence.set_endsat(window.endsAt);
    recurrence.set_duration(-1);
    recurrence.set_interval(-1);
}

// Returns the player's progress after using these lanterns. The progress stops at the end of a tier, and the remaining
// lanterns are kept for the next tier.
int DriveAlong(const pellavo::CardMinigame& race, int from, std::int64_t lanterns) {
    for (const auto& stop : race.stops())
        if (stop.type() != "milestone" && stop.progressrequired() > from)
            return static_cast<int>(std::min<std::int64_t>(from + lanterns, stop.progressrequired()));
    return from;
}

const pellavo::Items& PackageOf(const std::string& id) { return RowOf(Catalogue().packages(), id).items(); }

// Exchanges lanterns for progress, even if the race has ended: a round may end later than the race.
void BurnLanterns(Player& player, const pellavo::CardMinigameProgressRequest& request,
    pellavo::CardMinigameProgressResponse& answer) {
    const pellavo::CardMinigame& race = FindRace(request.cardminigame());
    const std::string lanterns = "minigameTokens/" + race.minigametoken();
    const int from = ProgressOf(player, race), to = DriveAlong(race, from, Held(player, lanterns));
    answer.set_standstill(from == to);
    answer.set_previousprogress(from);
    answer.set_newprogress(to == LastStop(race) && !race.isfinite() ? 0 : to);
    if (from < to) {
        Charge(player, {{lanterns, to - from}});
        (*player.Change<StateAfter>().mutable_cardminigames())[race.id()] = answer.newprogress();
    }
    answer.set_newtokencount(static_cast<int>(Held(player, lanterns)));
    for (const auto& stop : race.stops()) {
        if (stop.progressrequired() <= from || stop.progressrequired() > to) continue;
        for (const std::string& package : {stop.package(), stop.bonuspackage()})
            if (!package.empty()) *answer.add_items() = Grant(player, AtTier(player, PackageOf(package)));
    }
}

const Handlers raceHandlers{
    Command("CardMinigameFetch", FetchRace),
    Command("CardMinigameProgress", BurnLanterns),
};

// When two accounts are merged, keep the greater progress in each race: its prizes were granted already.
const Joining joinedRaces([](Player& from, Player& to) {
    for (Player* const player : {&from, &to}) ForgetOldPier(*player);
    auto& races = *to.Change<StateAfter>().mutable_cardminigames();
    for (const auto& [race, progress] : from.Recall<StateAfter>().cardminigames())
        races[race] = std::max(races[race], progress);
});

}  // namespace

RaceWindow NextRaceWindow(const Server& server, std::int64_t moment) {
    const std::int64_t interval = FindRace(Race).recurrence().interval();
    auto [start, end] = LatestVisit(Turn::Race, moment);
    if (const auto chosen = alwaysOpen.Of(server)) return {"lantern_" + *chosen, start, start + interval};
    if (moment >= end) start += interval, end += interval;
    return {TakingTurns[WeekOf(start) % std::ssize(TakingTurns)], start, end};
}

Lanterns LightLanterns(Player& player, std::int64_t roundBegan, int balls) {
    const RaceWindow window = NextRaceWindow(player.GetServer(), roundBegan);
    const pellavo::CardMinigame& race = RaceFor(player, window);
    if (!window.IsOpenAt(roundBegan) || LevelOf(player) < race.unlocklevel()) return {};
    const float left = LanternsPerCard - LostWithEachBall * static_cast<float>(std::max(balls - 1, 0));
    const int amount = static_cast<int>(std::nearbyint(left));
    if (amount <= 0) return {};
    Grant(player, {{"minigameTokens/" + race.minigametoken(), amount}});
    if (!race.tournament().empty()) ScoreInTournament(player, race.tournament(), amount);
    return {race.id(), amount};
}

void DescribeLanterns(pellavo::RoomInfoResponse_RoomData& data, int highestTier, int mostCards) {
    for (int tier = 1; tier <= highestTier; ++tier) {
        auto& row = *data.add_cardminigames();
        row.set_shadowtier(tier);
        for (int cards = 1; cards <= mostCards; ++cards) {
            auto& entry = *row.add_cardsnums();
            entry.set_cardsnum(cards);
            for (const char* const race : TakingTurns) {
                auto& value = *entry.add_value();
                value.set_cardminigameid(race);
                value.set_tokenspercard(LanternsPerCard);
                value.set_tokenattritionperball(LostWithEachBall);
            }
        }
    }
}

void ForgetOldPier(Player& player) {
    // Use the week in which the window starts: the last window of a week may end in the next one.
    const std::int64_t week = WeekOf(NextRaceWindow(player.GetServer(), Now(player.GetServer())).startsAt);
    if (player.Recall<PierWeek>().week() == week) return;
    player.Change<PierWeek>().set_week(week);
    const pellavo::CardMinigame& pier = FindRace(Pier);
    if (ProgressOf(player, pier) >= LastStop(pier)) player.Change<StateAfter>().mutable_cardminigames()->erase(Pier);
}

}  // namespace practice
