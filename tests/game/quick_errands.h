// Ways to buttons that quick fingers do not find by themselves: they come once, or to those who have something.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "tests/game/game.h"

namespace Engine {

struct Errand {
    int level;
    std::vector<std::string> options;
    // From the lobby to where the buttons are.
    std::function<void(Game& game)> go;
};

// A new player runs each again for every button that he finds there.
std::vector<Errand> Errands();

}  // namespace Engine
