// Finds texts that are written across each other. Game::CheckScreen uses this.
#pragma once

#include <string>
#include <vector>

namespace Engine {

// Returns a fault for each two texts whose letters cover each other, with their place on the screen. Ignores texts that
// are almost transparent or cut off there, and those behind an image, such as behind the paper of a popup.
std::vector<std::string> FindCrossingTexts();

}  // namespace Engine
