/*
 * Works out where a player stands in a race from a single number, the progress. Courses, tiers and
 * stops are each searched for the first one that ends beyond it, and nothing is cached, so a
 * change of Progress takes effect at once. WayTo builds on the same searches to cut the way to a
 * target into pieces that a screen can animate. The functions at the end compute what a bingo is
 * still worth after each ball.
 */
#include "game/race/card_minigame_model.h"

#include <algorithm>

#include "protocol/gcCardMinigame.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/system/numbers.h"

namespace Engine {

namespace {

// The server's message about a race, and the configuration made from it. They are stored together, because the
// configuration refers to the message.
struct Offered {
    Offered(std::shared_ptr<const pellavo::CardMinigame> offered, const CardMinigameModel::Packages& packages)
        : row(std::move(offered)), config(*row) {
        config.InitCourses(packages);
    }

    // Must be declared before config, which is built from it: members are initialized in this
    // order and destroyed in reverse.
    const std::shared_ptr<const pellavo::CardMinigame> row;
    GameContentCardMinigame config;
};

// Returns the first part that ends beyond the progress, or the end of the list. A part that ends
// exactly at the progress counts as done: at 100, a course that ends at 100 is skipped.
template <class Part>
auto FindFirstAhead(const std::vector<Part>& parts, float progress, const CardMinigameStopModel& (*end)(const Part&)) {
    return std::ranges::find_if(
        parts, [&](const Part& part) { return static_cast<float>(end(part).ProgressRequired) > progress; });
}

const CardMinigameStopModel& EndOfCourse(const CardMinigameCourseModel& course) {
    return course.LastTier().LastMilestone();
}
const CardMinigameStopModel& EndOfTier(const CardMinigameTierModel& tier) { return tier.LastMilestone(); }

}  // namespace

CardMinigameModel::CardMinigameModel() {
    static const auto sample = [] {
        auto row = std::make_shared<pellavo::CardMinigame>();
        row->set_assetname("LanternRace");
        row->mutable_recurrence();
        auto offered = std::make_shared<Offered>(std::move(row), Packages());
        // Static because the stop below keeps only a pointer to it.
        static const pellavo::Items nothing;
        std::vector<CardMinigameTierModel> tiers;
        tiers.emplace_back(0,
            std::vector<CardMinigameStopModel>{
                {.Type = CardMinigameStopType::courseEnd, .ProgressRequired = 100, .Items = &nothing}},
            0);
        offered->config.Courses.push_back({.Index = 0, .Tiers = std::move(tiers)});
        return offered;
    }();
    // Points to the configuration but shares ownership of the whole Offered, as in Make.
    Config = {sample, &sample->config};
}

std::shared_ptr<CardMinigameModel> CardMinigameModel::Make(
    std::shared_ptr<const pellavo::CardMinigame> row, int progress, const Packages& packages) {
    const auto offered = std::make_shared<const Offered>(std::move(row), packages);
    // Keeps out races without a course, so that GetCurrentCourse can fall back to the first one
    // without a check.
    if (offered->config.Courses.empty()) return nullptr;
    // The pointer leads to config but owns the whole Offered, so the server's message lives as
    // long as any model that uses the configuration.
    return std::make_shared<CardMinigameModel>(
        std::shared_ptr<const GameContentCardMinigame>(offered, &offered->config), static_cast<float>(progress));
}

const CardMinigameCourseModel& CardMinigameModel::GetCurrentCourse() const {
    const auto course = FindFirstAhead(Config->Courses, Progress, EndOfCourse);
    return course == Config->Courses.end() ? Config->Courses.front() : *course;
}

const CardMinigameTierModel& CardMinigameModel::GetCurrentTier() const {
    const CardMinigameCourseModel& course = GetCurrentCourse();
    const auto tier = FindFirstAhead(course.Tiers, Progress, EndOfTier);
    // All tiers are done only if GetCurrentCourse has gone back to the first course after the end
    // of the race.
    return tier == course.Tiers.end() ? course.LastTier() : *tier;
}

int CardMinigameModel::GetLastCourseProgress() const {
    const auto course = FindFirstAhead(Config->Courses, Progress, EndOfCourse);
    // With courses that end at 100 and 250, a progress of 120 gives 100. A progress of 250 gives
    // 0, because the first course begins again.
    const bool isFirst = course == Config->Courses.begin() || course == Config->Courses.end();
    return isFirst ? 0 : EndOfCourse(*std::prev(course)).ProgressRequired;
}

NextMilestoneInfo CardMinigameModel::GetNextMilestoneInfoForProgress(float progress) const {
    const auto& stops = GetCurrentTier().Milestones;
    auto next = std::ranges::find_if(
        stops, [&](const CardMinigameStopModel& stop) { return progress < static_cast<float>(stop.ProgressRequired); });
    // At or beyond the end of the tier, the last stop is used. The tier follows from Progress, not
    // from the argument, so a larger argument doesn't lead into the next tier.
    if (next == stops.end()) --next;
    return {*next, next == stops.begin() ? GetLastCourseProgress() : std::prev(next)->ProgressRequired};
}

int CardMinigameModel::GetCurrentStop() const {
    const auto& stops = Config->Source.stops();
    const auto next = std::ranges::find_if(
        stops, [&](const auto& stop) { return static_cast<float>(stop.progressrequired()) > Progress; });
    // The index of the first stop ahead is also the number of stops reached. If none is ahead, it
    // equals GetStopsCount, which is how IsFinished recognizes the end.
    return static_cast<int>(next - stops.begin());
}

int CardMinigameModel::GetStopsCount() const { return Config->Source.stops_size(); }

bool CardMinigameModel::IsFinished() const { return Config->IsFinite && GetCurrentStop() == GetStopsCount(); }

std::vector<CardMinigameModel::Piece> CardMinigameModel::WayTo(float target) const {
    std::vector<Piece> way;
    float from = Progress;
    while (from < target) {
        const auto [stop, previous] = GetNextMilestoneInfoForProgress(from);
        const auto end = static_cast<float>(stop.ProgressRequired), begin = static_cast<float>(previous);
        const float to = std::min(end, target);
        // Stop at the end of the current tier, even if the target is further on.
        if (to <= from) break;
        // With stops at 20, 50 and 100 in one tier, going from 30 to 80 gives two pieces: 30 to
        // 50, with a Part of 1 - 10/30 = 2/3 and the stop at 50, then 50 to 80, with a Part of 1
        // and no stop. Stop points into Config, so the pieces mustn't outlive it.
        way.push_back({from, to, 1 - (from - begin) / (to - begin), to == end ? &stop : nullptr});
        from = to;
    }
    return way;
}

int CardMinigameGameConfigModel::TokensLeft(int ballIndex) const {
    // With 10 lanterns and a loss of 0.5 per ball, index 1 leaves 9.5, rounded to 10, and index 3
    // leaves 8.5, rounded to 8. Late balls would go below zero, hence the limit of 0.
    const float left = static_cast<float>(TokensPerCard) - TokenAttritionPerBall * static_cast<float>(ballIndex);
    return std::max(0, static_cast<int>(stage::RoundHalfToEven(left)));
}

float CardMinigameGameConfigModel::PartLeft(int ballIndex) const {
    // Uses the rounded number, so the share changes only when the number of lanterns does.
    return TokensPerCard > 0 ? static_cast<float>(TokensLeft(ballIndex)) / static_cast<float>(TokensPerCard) : 0;
}

}  // namespace Engine
