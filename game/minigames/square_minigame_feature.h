// Small games that are played on the squares of a card. So far there are none.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "stage/screen/texture.h"

namespace Engine {

class SquareMinigameFeature final : public BaseFeature {
public:
    // Nobody leaves the room meanwhile.
    bool IsMinigameWorking() const { return false; }
    void GetTokenNormalSprite(const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded) {
        onLoaded(Result<stage::Sprite>::Failure("no minigame has the token " + tokenId));
    }
};

}  // namespace Engine
