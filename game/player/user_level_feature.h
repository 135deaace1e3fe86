// The player's experience points, and the level reached with them.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace pellavo {
class GameSummaryResponse;
class Items;
class Level;
}  // namespace pellavo

namespace Engine {

// Experience points within one level.
struct LevelProgress {
    int Gained = 0;
    // The experience that leads from this level to the next. 0 at the highest level.
    int Needed = 0;

    float Share() const { return Needed > 0 ? static_cast<float>(Gained) / static_cast<float>(Needed) : 1; }
};

class UserLevelFeature final : public BaseFeature {
public:
    // Raised with the new level.
    stage::Event<int> OnUserLevelChanged;
    // Raised right before OnUserLevelChanged, with the previous level and the summary of the round.
    stage::Event<int, const pellavo::GameSummaryResponse&> OnLevelReached;

    // Called after each sign-in.
    void Init(int initialUserXp);
    // Adds the experience of a round, after the player has seen its summary.
    void OnRideFinished(const pellavo::GameSummaryResponse& summary);

    int Userlevel() const { return _userLevel; }
    int UserExp() const { return _userXp; }

    // Returns the level of a player with this much experience.
    int GetUserLevel(int userXp) const;
    LevelProgress GetLevelProgress(int userXp) const;
    // Returns the player's progress within the current level, from 0 to 1.
    float GetUserLevelProgress() const { return GetLevelProgress(_userXp).Share(); }
    // Finds a level by its experience, not by its id. Returns the first entry in the catalogue for which
    // GetUserLevel(min_xp) is `level`, or null.
    const pellavo::Level* TryGetLevel(int level) const;
    // Returns the catalogue's entry with this id, or null.
    const pellavo::Level* GetLevelData(int userLevel) const;
    // Returns the prizes of all levels after `previous`, up to and including `level`.
    pellavo::Items PrizesOfLevels(int previous, int level) const;

private:
    void SendMilestones() const;

    // The player's level. 0 until Init is called.
    int _userLevel = 0;
    int _userXp = 0;
};

}  // namespace Engine
