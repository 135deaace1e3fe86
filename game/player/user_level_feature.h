// The player's experience, and the level that it has brought him to.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace pellavo {
class GameSummaryResponse;
class Items;
class Level;
}  // namespace pellavo

namespace Engine {

// Within one level.
struct LevelProgress {
    int Gained = 0;
    // 0 at the highest level.
    int Needed = 0;

    float Share() const { return Needed > 0 ? static_cast<float>(Gained) / static_cast<float>(Needed) : 1; }
};

class UserLevelFeature final : public BaseFeature {
public:
    // With the new level.
    stage::Event<int> OnUserLevelChanged;
    // Right before: with the level from which this round has brought him there.
    stage::Event<int, const pellavo::GameSummaryResponse&> OnLevelReached;

    // At every connection.
    void Init(int initialUserXp);
    // The player has seen what a round brought him.
    void OnRideFinished(const pellavo::GameSummaryResponse& summary);

    int Userlevel() const { return _userLevel; }
    int UserExp() const { return _userXp; }

    // That so much experience reaches.
    int GetUserLevel(int userXp) const;
    LevelProgress GetLevelProgress(int userXp) const;
    // From 0 to 1, within the current level.
    float GetUserLevelProgress() const { return GetLevelProgress(_userXp).Share(); }
    // The first row whose experience reaches this level, and the row with this id. Nothing when there is none.
    const pellavo::Level* TryGetLevel(int level) const;
    const pellavo::Level* GetLevelData(int userLevel) const;
    // What the levels after `previous` pay, up to this one.
    pellavo::Items PrizesOfLevels(int previous, int level) const;

private:
    void SendMilestones() const;

    // 0 until the server has told.
    int _userLevel = 0;
    int _userXp = 0;
};

}  // namespace Engine
