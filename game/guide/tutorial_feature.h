// The tutorial: new players play their first rounds in a special room. It ends when they own all souvenirs of that
// room.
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
    // Raised after the first round: it is time to show the player their first car.
    stage::Event<> OnFirstCar;
    // Tells whether the player owns all souvenirs of a room. Set by CollectibleItemFeature.
    std::function<bool(int collectionId)> HasAllSouvenirs;

    // Called after each sign-in.
    void CheckTutorial(ResultCallback onComplete);

    bool IsTutorialExist() const;
    // Whether the player has finished the tutorial. Also true for players without a tutorial.
    bool IsTutorialCompleted() const;
    bool ShowOnlyTutorialRooms() const;
    // Whether most buttons are disabled, because only the tutorial's room is open.
    bool IsTutorialUILock() const { return ShowOnlyTutorialRooms(); }
    // The number of bingo cards that the player can buy in the tutorial's room.
    int EnableCards() const { return std::min(_round, 2); }

    // The tutorial's room and its continent. Null if there is no tutorial.
    const GameContentRoom* GcTutorialRoom() const { return _gcTutorialRoom; }
    const GameContentContinent* TutorialContinent() const { return _tutorialContinent; }

    // Called after each round, unless the player is already leaving the room.
    void HandleEndGameSummary(ResultCallback onComplete);
    // Claims the reward for completing the tutorial, and shows it.
    void CompleteTutorial(ResultCallback onComplete);

private:
    bool TrySetTutorialRoom(int roomId);

    std::shared_ptr<const pellavo::TutorialRoom> _tutorialRoom;
    const GameContentRoom* _gcTutorialRoom = nullptr;
    const GameContentContinent* _tutorialContinent = nullptr;
    int _round = 0;
};

}  // namespace Engine
