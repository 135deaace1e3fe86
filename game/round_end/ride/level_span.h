// The experience points between one level and the next.
#pragma once

namespace Engine {

class UserLevelFeature;

struct LevelSpan {
    // Length is 0 for the last level, which has no end.
    static LevelSpan Of(const UserLevelFeature& levels, int level);

    // How much of the level is full. 1 is the beginning of the next level. The result can be larger than 1.
    double PartAt(double xp) const { return Length > 0 ? (xp - Begin) / Length : 1; }

    double Begin = 0;
    double Length = 0;
};

}  // namespace Engine
