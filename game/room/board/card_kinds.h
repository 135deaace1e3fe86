// Creates a card of any kind. A new kind needs a controller and a line in card_kinds.cpp.
//
// The template of a new kind is based on "room/CardGrid" or, if its squares move, on "room/CardFrame". It adds 25
// squares, based on "room/Square", and defines how they look when daubed. Without a template, the card plays as a
// standard one.
#pragma once

#include <memory>

#include "game/round/room_config.h"

namespace Engine {

class CardBaseView;
class CardController;

// Returns a standard card if the template is made for another kind.
std::shared_ptr<CardController> MakeCard(CardControllerType kind, CardBaseView& view);

}  // namespace Engine
