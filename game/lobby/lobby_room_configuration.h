// Says on which continents the lobby may open.
#pragma once

#include <algorithm>
#include <vector>

#include "framework/core/base_config.h"
#include "framework/engine.h"

namespace Engine {

class LobbyRoomConfiguration final : public BaseFeatureConfig {
public:
    // The continent on which the lobby opens if it can't open on the player's last one.
    int DefaultContinentId() const { return _defaultContinentId; }
    // The continent on which GoToWheelFeature looks for a room where the player can spin the wheel.
    int NewEventsContinentId() const { return _newEventsContinentId; }
    const std::vector<int>& AliveContinentIds() const { return _aliveContinentIds; }
    // Whether the lobby may open on this continent if the player was there last. If not, the player can still visit it.
    bool IsContinentAlive(int continentId) const { return std::ranges::count(_aliveContinentIds, continentId) > 0; }

private:
    int _defaultContinentId = 1;
    int _newEventsContinentId = 0;
    std::vector<int> _aliveContinentIds;

    STAGE_DESCRIBE(
        LobbyRoomConfiguration, (BaseFeatureConfig), _defaultContinentId, _newEventsContinentId, _aliveContinentIds)
};

// The last room that was played on this device, not counting rooms of sagas.
namespace RoomPrefs {

int GetLastPlayedContinentId(int absent);
int GetLastPlayedRoomId(int absent);
void SetLastPlayedContinentId(int continentId);
void SetLastPlayedRoomId(int roomId);

}  // namespace RoomPrefs

}  // namespace Engine
