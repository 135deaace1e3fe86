// The race that runs, and how far the player has come in it.
#pragma once

#include <memory>
#include <string_view>
#include <vector>

#include "framework/engine.h"
#include "game/catalogue/card_minigame.h"

namespace Engine {

struct NextMilestoneInfo {
    const CardMinigameStopModel& Milestone;
    // Where the way to it began.
    int PreviousProgress;
};

// Cheap to copy: a screen moves a copy along the way, while the feature's own is where the server says.
class CardMinigameModel final {
public:
    using Packages = ContentTable<std::string_view, GameContentPackage>;

    // Nothing for a race without a course.
    static std::shared_ptr<CardMinigameModel> Make(
        std::shared_ptr<const pellavo::CardMinigame> row, int progress, const Packages& packages);

    // An empty one, for whoever only looks at a screen.
    CardMinigameModel();
    CardMinigameModel(std::shared_ptr<const GameContentCardMinigame> config, float progress)
        : Config(std::move(config)), Progress(progress) {}

    std::shared_ptr<const GameContentCardMinigame> Config;
    // From the very start. Between two stops while a screen moves it.
    float Progress = 0;

    // Whoever is past the last course stands before the first one again.
    const CardMinigameCourseModel& GetCurrentCourse() const;
    // The last one when the course is done.
    const CardMinigameTierModel& GetCurrentTier() const;
    float GetCurrentTierNormalizedProgress() const { return GetCurrentTier().GetNormalizedTierProgress(Progress); }
    // Within the tier where he is now.
    NextMilestoneInfo GetNextMilestoneInfoForProgress(float progress) const;
    NextMilestoneInfo GetNextMilestoneInfo() const { return GetNextMilestoneInfoForProgress(Progress); }
    // Where the course began.
    int GetLastCourseProgress() const;
    // Of all stops, those that he has reached.
    int GetCurrentStop() const;
    int GetStopsCount() const;
    // Most begin anew after their last stop.
    bool IsFinished() const;

    // The way to somewhere in this tier, in pieces that end at a stop or where he halts.
    struct Piece {
        float From, To;
        // Of the way between two stops.
        float Part;
        // Nothing when he halts before it.
        const CardMinigameStopModel* Stop;
    };
    std::vector<Piece> WayTo(float target) const;
};

// What cards are worth in the room that the player has joined.
class CardMinigameGameConfigModel final {
public:
    std::shared_ptr<const CardMinigameModel> CardMinigame;
    int TokensPerCard = 0;
    float TokenAttritionPerBall = 0;

    // When this ball has been called, counted from 0.
    int TokensLeft(int ballIndex) const;
    float PartLeft(int ballIndex) const;
};

}  // namespace Engine
