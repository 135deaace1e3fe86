// Events in which tokens from bingo cards carry the player along a course of prizes.
#pragma once

#include <string>
#include <vector>

#include "framework/core/time_utils.h"
#include "framework/engine.h"
#include "game/catalogue/card_minigame_course.h"
#include "game/catalogue/content_table.h"

namespace pellavo {
class CardMinigame;
}

namespace Engine {

struct GameContentPackage;

struct GameContentCardMinigame {
    // Throws when the row tells no time.
    explicit GameContentCardMinigame(const pellavo::CardMinigame& row);

    // Up to the first stop that makes no sense; that one goes to the log.
    void InitCourses(const ContentTable<std::string_view, GameContentPackage>& packages);

    const std::string& Id;
    const std::string& Hri;
    const std::string& AssetName;
    Foundation::Recurrence Recurrence;
    int ResetToCourse;
    int UnlockLevel;
    const std::string& CardMinigameToken;
    bool DiscardRemainingTokens;
    // Empty when nobody ranks its players.
    const std::string& Tournament;
    // It ends with its last stop.
    bool IsFinite;
    std::vector<CardMinigameCourseModel> Courses;

    const pellavo::CardMinigame& Source;
};

}  // namespace Engine
