#include "game/player/user_level_feature.h"

#include "content/gcMain.pb.h"
#include "game/catalogue/game_content_feature.h"

namespace Engine {

namespace {

using Levels = google::protobuf::RepeatedPtrField<pellavo::Level>;

// The first level that is out of reach, or the end.
Levels::const_iterator FindNext(const Levels& levels, int userXp) {
    return std::find_if(levels.begin(), levels.end(), [&](const auto& level) { return level.min_xp() > userXp; });
}

int LevelOf(const Levels& levels, int userXp) {
    const auto next = FindNext(levels, userXp);
    // Below the second row everybody is at level 1.
    return next - levels.begin() < 2 ? 1 : std::prev(next)->id();
}

}  // namespace

void UserLevelFeature::Init(int initialUserXp) {
    _userXp = initialUserXp;
    _userLevel = GetUserLevel(initialUserXp);
}

int UserLevelFeature::GetUserLevel(int userXp) const {
    return LevelOf(GetFeature<GameContentFeature>()->GameContent().c_level(), userXp);
}

float UserLevelFeature::GetUserLevelProgress() const {
    const Levels& levels = GetFeature<GameContentFeature>()->GameContent().c_level();
    const auto next = FindNext(levels, _userXp);
    if (next == levels.end()) return 1;
    // Below level 2 the bar measures from zero.
    const int begin = next - levels.begin() < 2 ? 0 : std::prev(next)->min_xp();
    return (static_cast<float>(_userXp) - static_cast<float>(begin)) / static_cast<float>(next->min_xp() - begin);
}

const pellavo::Level* UserLevelFeature::TryGetLevel(int level) const {
    const Levels& levels = GetFeature<GameContentFeature>()->GameContent().c_level();
    const auto found = std::find_if(levels.begin(), levels.end(),
                                    [&](const auto& row) { return LevelOf(levels, row.min_xp()) == level; });
    return found == levels.end() ? nullptr : &*found;
}

const pellavo::Level* UserLevelFeature::GetLevelData(int userLevel) const {
    return GetFeature<GameContentFeature>()->GetGameContentModel().Levels.Find(userLevel);
}

}  // namespace Engine
