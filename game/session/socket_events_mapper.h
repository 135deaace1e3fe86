// What the game server calls its commands and pushes.
#pragma once

#include "framework/engine.h"

namespace Foundation {
class ISocketService;
}

namespace Engine::SocketEventsMapper {

// Before anybody sends or listens. Reports whatever this program waits for although the server has no name for it.
void MapSocketEvents(ISocketService& socketService);

}  // namespace Engine::SocketEventsMapper
