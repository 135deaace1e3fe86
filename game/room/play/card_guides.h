#pragma once

#include <string>

namespace Engine {

// The name shared by all guide cursors on a card. They are stopped together.
inline std::string GuideOf(int cardPosition) { return "card" + std::to_string(cardPosition); }

}  // namespace Engine
