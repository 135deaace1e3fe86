// The developers' tools, such as the badge that counts errors, and the developers' panel. To open the panel, draw two
// circles on the screen without lifting the finger.
//
// A tool is switched on only if it has a configuration. The configurations of the tools for developers are in
// assets/config/development. Leave out that folder and assets/tools when you release the game to players.
#pragma once

#include "framework/core/client.h"

namespace Engine {

class Tools {
public:
    // Call this before other services are added, so that the badge also counts errors that happen while they start.
    static void AddTo(Client& client);

    // Set by the option --developer. Most tests play without the tools, because they provoke errors, and the badge
    // would cover buttons.
    static inline bool AreWanted = false;
};

}  // namespace Engine
