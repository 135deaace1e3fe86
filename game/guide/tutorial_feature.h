// Leads new players through their first rounds. So far everybody has them behind him.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace Engine {

struct GameContentContinent;
struct GameContentRoom;

class TutorialFeature final : public BaseFeature {
public:
    bool IsTutorialCompleted() const { return true; }
    bool ShowOnlyTutorialRooms() const { return false; }
    // Tells the server, which gives something for it.
    void CompleteTutorial(const ResultCallback& onComplete) { onComplete({}); }
    // Most buttons rest while only the tutorial's room is open.
    bool IsTutorialUILock() const { return ShowOnlyTutorialRooms(); }

    // Where it plays.
    const GameContentRoom* GcTutorialRoom() const { return nullptr; }
    const GameContentContinent* TutorialContinent() const { return nullptr; }
};

}  // namespace Engine
