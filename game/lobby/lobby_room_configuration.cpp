/*
 * Stores the last played continent and room on the device under two separate keys, so that either
 * can be there without the other. The getters pass `absent` on as the value to return when nothing
 * is stored.
 */
#include "game/lobby/lobby_room_configuration.h"

#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Engine {

STAGE_REGISTER(LobbyRoomConfiguration);

namespace RoomPrefs {

namespace {

constexpr const char* ContinentKey = "LastPlayedContinentId";
constexpr const char* LastRoomKey = "LastPlayedRoomId";

}  // namespace

int GetLastPlayedContinentId(int absent) { return stage::Get<stage::Preferences>().GetInt(ContinentKey, absent); }
int GetLastPlayedRoomId(int absent) { return stage::Get<stage::Preferences>().GetInt(LastRoomKey, absent); }
void SetLastPlayedContinentId(int continentId) { stage::Get<stage::Preferences>().SetInt(ContinentKey, continentId); }
void SetLastPlayedRoomId(int roomId) { stage::Get<stage::Preferences>().SetInt(LastRoomKey, roomId); }

}  // namespace RoomPrefs

}  // namespace Engine
