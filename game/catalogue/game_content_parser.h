// Makes the content that the game asks for out of the catalogue that the server sends.
#pragma once

#include "game/catalogue/game_content_model.h"
#include "stage/core/clock.h"

namespace pellavo {
class GameContent;
}

namespace Engine::GameContentParser {

// May run on any thread. The model's texts are those of the catalogue, which must outlive it. Events that are over by
// `now` stay out. Throws std::runtime_error, naming the row, when a key comes twice or a reference leads nowhere.
GameContentModel ParseGameContent(const pellavo::GameContent& gameContent, stage::UtcTime now);

}  // namespace Engine::GameContentParser
