// Tells players that they have reached a new level, and which rooms it opens.
#pragma once

#include "framework/core/base_feature.h"
#include "framework/engine.h"

namespace pellavo {
class GameSummaryResponse;
}

namespace Engine {

class NewLevelFeature final : public BaseFeature {
    void Initialize() override;
    void AnnounceLevel(int previous, const pellavo::GameSummaryResponse& summary) const;
    void AnnounceRooms(int previous) const;
};

}  // namespace Engine
