// Leads new players through their first rounds, in a room of their own. Who has all its souvenirs is through.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace pellavo {
class TutorialRoom;
}

namespace Engine {

struct GameContentContinent;
struct GameContentRoom;

class TutorialFeature final : public BaseFeature {
public:
    // At each connection.
    void CheckTutorial(ResultCallback onComplete);

    bool IsTutorialExist() const;
    // Also for players without any.
    bool IsTutorialCompleted() const;
    bool ShowOnlyTutorialRooms() const;
    // Most buttons rest while only the tutorial's room is open.
    bool IsTutorialUILock() const { return ShowOnlyTutorialRooms(); }
    // So many may be bought there.
    int EnableCards() const { return std::min(_round, 2); }

    // Where it plays. Nothing without a tutorial.
    const GameContentRoom* GcTutorialRoom() const { return _gcTutorialRoom; }
    const GameContentContinent* TutorialContinent() const { return _tutorialContinent; }

    // After each round.
    void HandleEndGameSummary(ResultCallback onComplete);
    // Fetches what completing it is worth.
    void CompleteTutorial(ResultCallback onComplete);

private:
    bool TrySetTutorialRoom(int roomId);

    std::shared_ptr<const pellavo::TutorialRoom> _tutorialRoom;
    const GameContentRoom* _gcTutorialRoom = nullptr;
    const GameContentContinent* _tutorialContinent = nullptr;
    int _round = 0;
};

}  // namespace Engine
