// The tools of those who build the game: the panel that two circles open, and the badge that counts errors.
//
// Their configurations decide what there is: only assets/config/development switches them on. A release has neither
// that folder nor assets/tools.
#pragma once

#include "framework/core/client.h"

namespace Engine {

class Tools {
public:
    // Before all other services, so that the badge hears what goes wrong while they start.
    static void AddTo(Client& client);

    // The program asks for them. Tests provoke errors, and the badge would lie over buttons: they play without, unless
    // they say otherwise.
    static inline bool AreWanted = false;
};

}  // namespace Engine
