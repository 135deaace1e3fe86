// An island that rises now and then, with treasures to dig for. So far it stays below the sea.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "stage/core/event.h"

namespace Engine {

class TreasureIslandAssetConfig;

class TreasureIslandFeature final : public BaseFeature {
public:
    stage::Event<> OnTreasureIslandEnabled, OnTreasureIslandEnded;

    // The player can find its keys in this room.
    bool IsActiveInRoom(int) const { return false; }
    // Nothing while there is no event.
    const TreasureIslandAssetConfig* TryGetTreasureIslandConfig() const { return nullptr; }
};

}  // namespace Engine
