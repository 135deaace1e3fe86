// The kinds of cards. A new one is a file and a line in card_kinds.cpp.
#pragma once

#include <memory>

#include "game/round/room_config.h"

namespace Engine {

class CardController;

// One that isn't built plays as the standard card.
std::shared_ptr<CardController> MakeCard(CardControllerType kind);

}  // namespace Engine
