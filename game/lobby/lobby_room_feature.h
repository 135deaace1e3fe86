// Which rooms the player may see and enter. So far he may enter all of them.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "framework/core/base_feature.h"

namespace Engine {

class LobbyRoomIdConfig;

class LobbyRoomFeature final : public BaseFeature {
public:
    const std::map<int, std::shared_ptr<const LobbyRoomIdConfig>>& RoomConfigs() const { return _roomConfigs; }
    // Where a joined room is played.
    void SetInstanceId(std::string instanceId) { _instanceId = std::move(instanceId); }
    // False when this program must be updated first.
    bool IsMinClientVersionValid(int /*roomId*/) const { return true; }

private:
    std::string _instanceId;
    std::map<int, std::shared_ptr<const LobbyRoomIdConfig>> _roomConfigs;
};

}  // namespace Engine
