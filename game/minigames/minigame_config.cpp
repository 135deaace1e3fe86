/*
 * Registers the two configuration classes and looks up entries in their lists by exact name, the
 * first match winning.
 */
#include "game/minigames/minigame_config.h"

#include <algorithm>

#include "framework/logs/debugger.h"

namespace Engine {

STAGE_REGISTER(MinigameConfig);
STAGE_REGISTER(MinigameRiskConfig);

const MinigameConfig::TokenData* MinigameConfig::FindToken(const std::string& key) const {
    const auto found = std::ranges::find(_tokens, key, &TokenData::Key);
    // Points into _tokens, so it is valid only as long as this configuration's list.
    if (found != _tokens.end()) return &*found;
    Debugger::LogError("[Config][Minigame] failed to find token config be key", key);
    return nullptr;
}

int MinigameRiskConfig::GetSubtypeByTextureName(const std::string& textureName) const {
    // An empty name returns before the search, so it leaves nothing in the log.
    if (textureName.empty()) return InvalidSubtype;
    const auto found = std::ranges::find(_subtypeData, textureName, &SubtypeData::TextureName);
    if (found != _subtypeData.end()) return found->Subtype;
    Debugger::Log("Sub type data not found for: " + textureName);
    return InvalidSubtype;
}

}  // namespace Engine
