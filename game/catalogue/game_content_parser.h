// Builds the game's content model from the catalogue that the server sends.
#pragma once

#include "game/catalogue/game_content_model.h"
#include "stage/core/clock.h"

namespace pellavo {
class GameContent;
}

namespace Engine::GameContentParser {

// May run on any thread. The catalogue must outlive the model, whose texts refer to it. Card minigames that are over by
// `now` are left out. Throws std::runtime_error, naming the row, if a key exists twice or a reference leads nowhere.
GameContentModel ParseGameContent(const pellavo::GameContent& gameContent, stage::UtcTime now);

}  // namespace Engine::GameContentParser
