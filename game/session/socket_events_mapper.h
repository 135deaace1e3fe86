// What the game server calls its commands and pushes.
#pragma once

#include "framework/engine.h"

namespace Foundation {
class ISocketService;
}

namespace Engine::SocketEventsMapper {

// Before anybody sends or listens. A test sees to it that nothing is waited for that has no name here.
void MapSocketEvents(ISocketService& socketService);

}  // namespace Engine::SocketEventsMapper
