// The kinds of cards. A new one is a file and a line in card_kinds.cpp.
#pragma once

#include <memory>

#include "game/round/room_config.h"

namespace Engine {

class CardBaseView;
class CardController;

// One whose template is made for another kind plays as the standard card.
std::shared_ptr<CardController> MakeCard(CardControllerType kind, CardBaseView& view);

}  // namespace Engine
