#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"
#include "framework/ui/into_image.h"
#include "framework/ui/layout/background_image.h"
#include "game/catalogue/room.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "stage/screen/image.h"

namespace Engine {

namespace {

std::shared_ptr<const RoomData> CurrentRoom(const std::shared_ptr<RoomFeature>& feature) {
    return feature ? feature->Data() : nullptr;
}

}  // namespace

// Shows the host of the player's latest room: a character who is a bingo ball. After a restart of the game, this is the
// room of the last summary, because a minigame of that round may open in the lobby.
class RoomHost final : public BaseEngineBehaviour {
public:
    void OnEnable() override {
        const auto look = LookOfRoom();
        if (look && !look->Host.empty()) ShowWhenLoaded(Find<stage::Image>(), look->Host);
    }

private:
    std::shared_ptr<const LobbyRoomIdConfig> LookOfRoom() const {
        if (const auto room = CurrentRoom(GetFeature<RoomFeature>())) return room->LobbyRoomIdConfig;
        const auto summary = GetFeature<EndGameSummaryFeature>();
        const auto rooms = GetFeature<LobbyRoomFeature>();
        if (!summary || !summary->Data().Room || !rooms) return nullptr;
        const auto look = rooms->RoomConfigs().find(summary->Data().Room->Id);
        return look == rooms->RoomConfigs().end() ? nullptr : look->second;
    }

    STAGE_DESCRIBE(RoomHost, (BaseEngineBehaviour))
};

// Shows the painted scenery behind the room.
class RoomScenery final : public BaseEngineBehaviour {
public:
    void OnEnable() override {
        const auto room = CurrentRoom(GetFeature<RoomFeature>());
        if (_scenery && room && room->LobbyRoomIdConfig) _scenery->Show(room->LobbyRoomIdConfig->Scenery);
    }

private:
    stage::Ref<BackgroundImage> _scenery;

    STAGE_DESCRIBE(RoomScenery, (BaseEngineBehaviour), _scenery)
};

}  // namespace Engine

namespace stage {
STAGE_REGISTER(Engine::RoomHost);
STAGE_REGISTER(Engine::RoomScenery);
}  // namespace stage
