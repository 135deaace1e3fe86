// Follows the rooms that a saga's track plays in, one after another.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace Engine {

struct GameContentSagaTrack;

class SagaTrackRoomRotationController {
public:
    struct CycleData {
        // What its room has besides: boosters, by the names that the catalogue gives them.
        std::vector<std::string> ComplementaryTimedBoosters;
    };

    CycleData CurrentCycle;
    // Milliseconds since 1970.
    std::int64_t NextCycleAt = 0;

    // Tells the track its room, now and whenever that changes.
    void Init(GameContentSagaTrack&) {}
};

}  // namespace Engine
