// The kinds of cards. A new one is a file and a line in card_kinds.cpp.
//
// Its template begins with "room/CardGrid", or "room/CardFrame" where squares move, and adds 25 squares, made from
// "room/Square" with what they show when they are covered. Without a template the kind plays as Standard.
#pragma once

#include <memory>

#include "game/round/room_config.h"

namespace Engine {

class CardBaseView;
class CardController;

// One whose template is made for another kind plays as the standard card.
std::shared_ptr<CardController> MakeCard(CardControllerType kind, CardBaseView& view);

}  // namespace Engine
