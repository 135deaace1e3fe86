// Where the lobby takes the player when he comes in.
#pragma once

#include <algorithm>
#include <vector>

#include "framework/core/base_config.h"
#include "framework/engine.h"

namespace Engine {

class LobbyRoomConfiguration final : public BaseFeatureConfig {
public:
    // Shown when no place is remembered.
    int DefaultContinentId() const { return _defaultContinentId; }
    // The room wheel looks there for a room to send the player to.
    int NewEventsContinentId() const { return _newEventsContinentId; }
    const std::vector<int>& AliveContinentIds() const { return _aliveContinentIds; }
    // Others may be visited, but are not returned to.
    bool IsContinentAlive(int continentId) const { return std::ranges::count(_aliveContinentIds, continentId) > 0; }

private:
    int _defaultContinentId = 1;
    int _newEventsContinentId = 0;
    std::vector<int> _aliveContinentIds;

    STAGE_DESCRIBE(
        LobbyRoomConfiguration, (BaseFeatureConfig), _defaultContinentId, _newEventsContinentId, _aliveContinentIds)
};

// The last room that was played, as this device remembers it. Rooms of sagas don't count.
namespace RoomPrefs {

int GetLastPlayedContinentId(int absent);
int GetLastPlayedRoomId(int absent);
void SetLastPlayedContinentId(int continentId);
void SetLastPlayedRoomId(int roomId);

}  // namespace RoomPrefs

}  // namespace Engine
