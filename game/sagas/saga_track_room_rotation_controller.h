// Follows the rooms that a saga's track plays in, one after another.
#pragma once

namespace Engine {

struct GameContentSagaTrack;

class SagaTrackRoomRotationController {
public:
    // Tells the track its room, now and whenever that changes.
    void Init(GameContentSagaTrack&) {}
};

}  // namespace Engine
