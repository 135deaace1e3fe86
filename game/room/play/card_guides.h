#pragma once

#include <string>

namespace Engine {

// The parent of all pointers on a card: they go together.
inline std::string GuideOf(int cardPosition) { return "card" + std::to_string(cardPosition); }

}  // namespace Engine
