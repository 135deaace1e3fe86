// A race, and the player's progress in it. A race has courses, a course has tiers, and a tier has stops with prizes.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "framework/engine.h"
#include "game/catalogue/card_minigame.h"

namespace Engine {

struct NextMilestoneInfo {
    const CardMinigameStopModel& Milestone;
    // The progress at the previous stop of the same tier. For the first stop of a tier, the progress at the start of
    // the course.
    int PreviousProgress;
};

// A race with the player's progress. While a car drives or a bar fills up, the screen changes the progress in a copy of
// its own. CardMinigameFeature always has the progress that the server has sent.
class CardMinigameModel final {
public:
    using Packages = ContentTable<std::string_view, GameContentPackage>;

    // Null if the race has no course.
    static std::shared_ptr<CardMinigameModel> Make(
        std::shared_ptr<const pellavo::CardMinigame> row, int progress, const Packages& packages);

    // Creates a sample race, so that tests can open the race's screens without a server.
    CardMinigameModel();
    CardMinigameModel(std::shared_ptr<const GameContentCardMinigame> config, float progress)
        : Config(std::move(config)), Progress(progress) {}

    std::shared_ptr<const GameContentCardMinigame> Config;
    // The player's progress: the number of lanterns burnt since the start of the race. Not a whole number while a
    // screen fills a bar.
    float Progress = 0;

    // Returns the course that the player is on. After the last course, the first one begins again.
    const CardMinigameCourseModel& GetCurrentCourse() const;
    // Returns the tier that the player is in, or the last tier if the course is done.
    const CardMinigameTierModel& GetCurrentTier() const;
    float GetCurrentTierNormalizedProgress() const { return GetCurrentTier().GetNormalizedTierProgress(Progress); }
    // The next stop of the current tier.
    NextMilestoneInfo GetNextMilestoneInfoForProgress(float progress) const;
    NextMilestoneInfo GetNextMilestoneInfo() const { return GetNextMilestoneInfoForProgress(Progress); }
    // The progress at which the current course begins.
    int GetLastCourseProgress() const;
    // The number of stops that the player has reached, in all tiers together.
    int GetCurrentStop() const;
    int GetStopsCount() const;
    // Whether the player has finished the race. Most races are never finished, because they start again after their
    // last stop.
    bool IsFinished() const;

    // A part of the way that WayTo returns. It ends at the next stop, or at `target` if that comes first.
    struct Piece {
        float From, To;
        // The length of this piece, as a share of the way from the previous stop to `To`.
        float Part;
        // The stop at the end of this piece. Null if the player doesn't reach the next stop.
        const CardMinigameStopModel* Stop;
    };
    std::vector<Piece> WayTo(float target) const;
};

// How many lanterns a bingo wins in the room that the player has joined.
class CardMinigameGameConfigModel final {
public:
    std::shared_ptr<const CardMinigameModel> CardMinigame;
    int TokensPerCard = 0;
    float TokenAttritionPerBall = 0;

    // Return what a bingo still wins after the ball with this index: the number of lanterns, and their share of
    // TokensPerCard. The first ball has index 0.
    int TokensLeft(int ballIndex) const;
    float PartLeft(int ballIndex) const;
};

}  // namespace Engine
