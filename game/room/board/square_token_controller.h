#pragma once

#include "game/room/empty_controller.h"

namespace Engine {

class SquareController;

// Tokens of minigames that lie on squares, and fly to the minigame's bar when they are daubed.
class SquareTokenController final : public EmptyController {
public:
    void DaubToken(SquareController&) {}
    // Of a card that won.
    void Clear(int /*card*/) {}
};

}  // namespace Engine
