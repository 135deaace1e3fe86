// The names that the game server uses for commands and pushes.
#pragma once

#include "framework/engine.h"

namespace Foundation {
class ISocketService;
}

namespace Engine::SocketEventsMapper {

// Sets the server's name for each type of message that the client can receive. Call this before you send a command or
// register for a push.
void MapSocketEvents(ISocketService& socketService);

}  // namespace Engine::SocketEventsMapper
