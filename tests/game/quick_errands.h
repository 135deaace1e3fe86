// Ways to buttons that quick_fingers_test.cpp doesn't find by itself: they only appear once, or only for players who
// own something.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "tests/game/game.h"

namespace Engine {

struct Errand {
    int level;
    std::vector<std::string> options;
    // Leads from the lobby to the buttons.
    std::function<void(Game& game)> go;
};

// The test repeats each errand with a new player for every button that it finds there.
std::vector<Errand> Errands();

}  // namespace Engine
