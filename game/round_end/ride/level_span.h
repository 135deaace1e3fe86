// How much of a level somebody's experience fills.
#pragma once

namespace Engine {

class UserLevelFeature;

struct LevelSpan {
    // Of this level, from its first point to the next level's. The last one has no end.
    static LevelSpan Of(const UserLevelFeature& levels, int level);

    // 1 is the next level's beginning. More than that is beyond.
    double PartAt(double xp) const { return Length > 0 ? (xp - Begin) / Length : 1; }

    double Begin = 0;
    double Length = 0;
};

}  // namespace Engine
