/*
 * Registers the rooms' settings types with the engine, and gives callers ready-to-use cells and
 * timings.
 */
#include "game/round/room_config.h"

#include "stage/core/describe_impl.h"
#include "stage/screen/texture.h"
#include "stage/sound/audio_clip.h"

namespace Engine {

STAGE_REGISTER(PatternConfig);
STAGE_REGISTER(PatternClassicConfig);
STAGE_REGISTER(PatternRandomConfig);
STAGE_REGISTER(RoomAnimationConfig);
STAGE_REGISTER(RoomIdConfigNew);
STAGE_REGISTER(LobbyRoomIdConfig);

std::vector<std::vector<bool>> PatternClassicConfig::GetPatterns() const {
    std::vector<std::vector<bool>> patterns;
    for (const Array2DBool& grid : Patterns) {
        const auto cells = grid.GetCells();
        patterns.emplace_back(cells.begin(), cells.end());
    }
    return patterns;
}

const RoomAnimationConfig& RoomIdConfigNew::Animations() const {
    // These defaults live until the program ends; a reference to `*AnimationConfig` is valid only
    // while something still owns that asset.
    static const RoomAnimationConfig defaults;
    return AnimationConfig ? *AnimationConfig : defaults;
}

}  // namespace Engine
