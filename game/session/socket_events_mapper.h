// The names that the game server uses for commands and pushes.
#pragma once

#include "framework/engine.h"

namespace Foundation {
class ISocketService;
}

namespace Engine::SocketEventsMapper {

// Assigns its name to every type of message that the client can receive. Call it before anything is sent or registered.
void MapSocketEvents(ISocketService& socketService);

}  // namespace Engine::SocketEventsMapper
