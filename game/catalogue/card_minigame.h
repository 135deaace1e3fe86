// Events in which players collect tokens on their bingo cards, and win prizes at the stops of a course.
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
    // Throws if the row doesn't say when the event takes place.
    explicit GameContentCardMinigame(const pellavo::CardMinigame& row);

    // Reads the courses up to the first invalid stop, which is logged.
    void InitCourses(const ContentTable<std::string_view, GameContentPackage>& packages);

    const std::string& Id;
    const std::string& Hri;
    const std::string& AssetName;
    Foundation::Recurrence Recurrence;
    int ResetToCourse;
    int UnlockLevel;
    const std::string& CardMinigameToken;
    bool DiscardRemainingTokens;
    // The tournament that ranks the players. Empty if there is none.
    const std::string& Tournament;
    // Whether the event ends for a player who reaches the last stop. If false, that player starts again from the
    // beginning.
    bool IsFinite;
    std::vector<CardMinigameCourseModel> Courses;

    const pellavo::CardMinigame& Source;
};

}  // namespace Engine
