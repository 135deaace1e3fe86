// Ways to reach buttons that quick_fingers_test.cpp doesn't find by itself, because they appear only once, or only for
// players who own something.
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

// Returns all errands. After each errand, the test taps one button. It repeats the errand in a new game until it has
// tapped every button there.
std::vector<Errand> Errands();

}  // namespace Engine
