// What the game server calls its commands and pushes.
#pragma once

#include "framework/engine.h"

namespace Foundation {
class ISocketService;
}

namespace Engine::SocketEventsMapper {

// All that this program waits for. Before anybody sends or listens.
void MapSocketEvents(ISocketService& socketService);

}  // namespace Engine::SocketEventsMapper
