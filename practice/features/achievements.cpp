/*
 * Turns the totals of deeds into achievements with stages, badges and a leaderboard. Progress is
 * always read from the deeds; the Achieved record adds only the last claimed stage and the count
 * last told to the client, both by deed. A counted deed schedules a notification, which compares
 * the totals with the told counts and sends what differs. Claims go stage by stage, and each pays
 * points that move the player up the leaderboard.
 */
#include "practice/features/achievements.h"

#include <algorithm>
#include <set>

#include "practice/achievements.pb.h"
#include "practice/achievements_text.h"
#include "practice/clock.h"
#include "practice/company.h"
#include "practice/deeds.h"
#include "practice/features/accounts.h"
#include "practice/features/friends.h"
#include "practice/features/guests.h"
#include "practice/features/mail.h"
#include "practice/handlers.h"
#include "practice/json_table.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataAccomplishmentClaim.pb.h"
#include "protocol/cmdDataAccomplishmentFetch.pb.h"
#include "protocol/cmdDataAccomplishmentProgress.pb.h"
#include "protocol/cmdDataBadgeFetch.pb.h"
#include "protocol/cmdDataBadgeProgress.pb.h"

namespace practice {

namespace {

// Below this level, deeds are counted, but achievements aren't shown.
constexpr int LevelForAchievements = 4;
constexpr int PointsForALevel = 25;

const Achievements& TheAchievements() {
    static const auto achievements = ReadTable<Achievements>("achievements.json", AchievementsText);
    return achievements;
}

// Stages count from 1, so 0 means that nothing has been claimed yet.
int ClaimedOf(Player& player, const std::string& deed) {
    const auto& claimed = player.Recall<Achieved>().claimed();
    const auto found = claimed.find(deed);
    return found == claimed.end() ? 0 : found->second;
}

// For example "bingos/2". The stage is part of the id, so a repeated claim no longer matches once
// the first one has been recorded.
std::string QuestId(const std::string& deed, int stage) { return deed + "/" + std::to_string(stage); }

pellavo::Items RewardForStage(const Achievements::Goal& goal, int stage) {
    constexpr int GemsAtTheEnd = 3;
    // With five stages, stage 3 gives 30 points, 6 credits and no gems, and stage 5 gives 50
    // points, 10 credits and 3 gems.
    return MakeItems({{"accomplishmentPoints", 10 * stage}, {"bingoCredits", 2 * stage},
        {"gems", stage == goal.stages_size() ? GemsAtTheEnd : 0}});
}

// Describes the next stage to claim, or the last one if all are claimed.
pellavo::Quest DescribeStage(Player& player, const Achievements::Goal& goal) {
    // With all of five stages claimed, this is min(6, 5) = 5. A goal needs at least one stage, or
    // the lookup below would use index -1.
    const int stage = std::min(ClaimedOf(player, goal.deed()) + 1, goal.stages_size());
    const std::int64_t needed = goal.stages(stage - 1);
    pellavo::Quest quest;
    quest.set_id(QuestId(goal.deed(), stage));
    quest.set_title(goal.name());
    quest.set_description(WithTimes(goal.text(), needed));
    quest.set_stage(stage);
    quest.set_laststage(goal.stages_size());
    quest.set_maxprogress(needed);
    // Progress stops at the stage's goal: 130 bingos show as 100 of 100. The surplus still counts
    // toward the next stage, because the total itself isn't touched.
    quest.set_currentprogress(std::min(TimesDone(player, goal.deed()), needed));
    *quest.mutable_rewarditems() = RewardForStage(goal, stage);
    return quest;
}

// The tiers must be ascending and not empty. With tiers 10, 50 and 100, a count of 50 gives tier
// 2, 50 points and 100 as the next mark. A count of 120 gives tier 3, with both numbers at 100.
// The next mark is a total, not the distance left.
pellavo::SharedBadge DescribeBadge(const Achievements::BadgeRise& rise, std::int64_t times) {
    const auto next = std::upper_bound(rise.tiers().begin(), rise.tiers().end(), times);
    pellavo::SharedBadge badge;
    badge.set_id(rise.id());
    badge.set_tier(static_cast<int>(next - rise.tiers().begin()));
    badge.set_points(static_cast<int>(std::min(times, *rise.tiers().rbegin())));
    badge.set_pointstonexttier(static_cast<int>(next == rise.tiers().end() ? *rise.tiers().rbegin() : *next));
    return badge;
}

void RankEverybody(Player& player, pellavo::AccomplishmentFetchResponse& answer) {
    const auto add = [&](int userId, int level, std::int64_t points) {
        auto& leader = *answer.add_leaderboard();
        leader.set_userid(userId);
        leader.set_level(level);
        leader.set_score(points);
    };
    const auto addPlayer = [&](Player& one) { add(one.Id(), LevelOf(one), Held(one, "accomplishmentPoints")); };
    // Add the player first: the sort below keeps them ahead of others with the same points.
    addPlayer(player);
    for (Player* const other : player.GetServer().Players())
        if (other != &player && !other->HasLeft()) addPlayer(*other);
    // Bots' points are computed from their level, while players' points come from their wallets.
    const auto addRegular = [&](int userId) {
        const int level = LevelOfRegular(player, userId);
        add(userId, level, AchievementPointsOf(level));
    };
    for (int person = 0; person < TheCompany().people_size(); ++person) addRegular(RegularId(person));
    // Newcomers are known only to the player who has invited them.
    for (int newcomer = 0; newcomer < TheCompany().newcomers_size(); ++newcomer)
        if (AreFriends(player, NewcomerId(newcomer))) addRegular(NewcomerId(newcomer));
    auto& board = *answer.mutable_leaderboard();
    std::stable_sort(board.begin(), board.end(), [](const auto& a, const auto& b) { return a.score() > b.score(); });
    const auto place =
        std::find_if(board.begin(), board.end(), [&](const auto& row) { return row.userid() == player.Id(); });
    // The player's own row was added above, so the search finds it. Ranks start at 1: with 200
    // points, behind one player with 250 and level with another, the player is second.
    answer.set_rank(static_cast<int>(place - board.begin()) + 1);
}

void FetchAchievements(
    Player& player, const pellavo::AccomplishmentFetchRequest&, pellavo::AccomplishmentFetchResponse& answer) {
    answer.set_minlevel(LevelForAchievements);
    int order = 0;
    for (const auto& category : TheAchievements().categories()) {
        auto& panel = *answer.add_accomplishmentcategories();
        panel.set_name(category.name());
        panel.set_displayorder(++order);
        panel.mutable_asset()->set_name(category.icon());
        for (const auto& goal : category.goals()) {
            auto& row = *panel.add_accomplishments();
            row.set_displayorder(panel.accomplishments_size());
            *row.mutable_quest() = DescribeStage(player, goal);
            // The goals and rewards are still listed below this level, but without progress.
            if (LevelOf(player) < LevelForAchievements) row.mutable_quest()->clear_currentprogress();
            // Reaching the last stage isn't enough; it must be claimed.
            row.set_completed(ClaimedOf(player, goal.deed()) == goal.stages_size());
        }
    }
    RankEverybody(player, answer);
}

void ClaimAchievement(
    Player& player, const pellavo::AccomplishmentClaimRequest& request, pellavo::AccomplishmentClaimResponse& answer) {
    for (const auto& category : TheAchievements().categories())
        for (const auto& goal : category.goals()) {
            const int stage = ClaimedOf(player, goal.deed()) + 1;
            // Only the next unclaimed stage of a goal matches. Stages that are already claimed,
            // lie further ahead or don't exist end in the refusal below the loops.
            if (stage > goal.stages_size() || request.questid() != QuestId(goal.deed(), stage)) continue;
            if (TimesDone(player, goal.deed()) < goal.stages(stage - 1)) throw Refusal{};
            (*player.Change<Achieved>().mutable_claimed())[goal.deed()] = stage;
            *answer.mutable_items() = Grant(player, RewardForStage(goal, stage));
            // The claim is already recorded, so this describes the following stage. After the last
            // stage, the field stays unset.
            if (stage < goal.stages_size()) *answer.mutable_nextstage() = DescribeStage(player, goal);
            return;
        }
    throw Refusal{};
}

// Notifies the client of all progress that it doesn't know yet.
void SendAchievements(Player& player) {
    // Returning here leaves the told counts as they were, so the news isn't lost: a later call
    // finds the same differences and sends them.
    if (!player.IsConnected() || LevelOf(player) < LevelForAchievements) return;
    const auto isNews = [&](const std::string& deed) {
        const auto& told = player.Recall<Achieved>().told();
        const auto found = told.find(deed);
        // A deed that was never told counts as told 0 times, so deeds not yet done aren't news.
        return TimesDone(player, deed) != (found == told.end() ? 0 : found->second);
    };
    pellavo::AccomplishmentProgress progress;
    for (const auto& category : TheAchievements().categories())
        for (const auto& goal : category.goals()) {
            if (!isNews(goal.deed())) continue;
            const pellavo::Quest stage = DescribeStage(player, goal);
            auto& entry = *progress.add_progress();
            entry.set_questid(stage.id());
            entry.set_count(stage.currentprogress());
        }
    pellavo::BadgeProgress badges;
    for (const auto& rise : TheAchievements().badges())
        if (isNews(rise.deed())) *badges.add_progress() = DescribeBadge(rise, TimesDone(player, rise.deed()));
    if (!progress.progress().empty()) player.Push(progress);
    if (!badges.progress().empty()) player.Push(badges);
    if (progress.progress().empty() && badges.progress().empty()) return;
    // Remembers the full totals, not the capped progress that was sent. Otherwise a goal with
    // surplus progress would be news each time.
    auto& told = *player.Change<Achieved>().mutable_told();
    for (const auto& category : TheAchievements().categories())
        for (const auto& goal : category.goals()) told[goal.deed()] = TimesDone(player, goal.deed());
    for (const auto& rise : TheAchievements().badges()) told[rise.deed()] = TimesDone(player, rise.deed());
}

// Players who are about to be notified. Each gets only one notification per command, even if the command counts several
// deeds.
struct News {
    explicit News(Server&) {}
    std::set<int> waiting;
};

const DeedListener tellLater([](Player& player, const std::string&, std::int64_t) {
    // The insertion fails if the player is already waiting, so further deeds add no second
    // notification. The one that is scheduled reads the totals only when it runs, and so includes
    // them.
    if (!player.GetServer().Part<News>().waiting.insert(player.Id()).second) return;
    Later(player, 0, [](Player& told) {
        // Taken off the list before sending, so that a deed counted from now on schedules a new
        // notification.
        told.GetServer().Part<News>().waiting.erase(told.Id());
        SendAchievements(told);
    });
});

// Players who were offline are notified when they are back.
const MailChecks achievementMailChecks{SendAchievements};

const Handlers achievementHandlers{
    Command("AccomplishmentFetch", FetchAchievements),
    Command("AccomplishmentClaim", ClaimAchievement),
    Command("BadgeFetch",
        [](Player& player, const pellavo::BadgeFetchRequest&, pellavo::BadgeFetchResponse& answer) {
            // At level 0 no badge gets a tier, so the client receives the full list of badges with
            // 0 points each.
            const bool isSilent = LevelOf(player) < LevelForAchievements;
            for (const auto& badge : isSilent ? BadgesOf(0) : BadgesOf(player)) *answer.add_badges() = badge;
        }),
};

// When two accounts are merged, stages that were claimed in either of them stay claimed.
const Joining joinedAchievements([](Player& from, Player& to) {
    const Achieved achieved = from.Recall<Achieved>();
    auto& claimed = *to.Change<Achieved>().mutable_claimed();
    // A deed missing from the owner's map starts at 0, so the guest's stage is taken over. With
    // stage 3 in one account and 2 in the other, 3 stays and isn't paid again.
    for (const auto& [deed, stage] : achieved.claimed()) claimed[deed] = std::max(claimed[deed], stage);
});

}  // namespace

std::int64_t AchievementPointsOf(int level) { return std::int64_t{PointsForALevel} * level; }

std::vector<pellavo::SharedBadge> BadgesOf(Player& player) {
    std::vector<pellavo::SharedBadge> badges;
    for (const auto& rise : TheAchievements().badges())
        badges.push_back(DescribeBadge(rise, TimesDone(player, rise.deed())));
    return badges;
}

std::vector<pellavo::SharedBadge> BadgesOf(int level) {
    constexpr int LevelsForATier = 8;
    std::vector<pellavo::SharedBadge> badges;
    for (const auto& rise : TheAchievements().badges()) {
        // The further down the list a badge is, the higher the level that a bot needs for it.
        const int tier = std::min(level / LevelsForATier - static_cast<int>(badges.size()) / 2, rise.tiers().size());
        // Passes the exact count at which the tier begins, so that DescribeBadge arrives at this
        // same tier.
        badges.push_back(DescribeBadge(rise, tier < 1 ? 0 : rise.tiers(tier - 1)));
    }
    return badges;
}

}  // namespace practice
