// The mark with which the player covers called numbers. There is one.
#pragma once

#include <memory>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"
#include "stage/core/geometry.h"

namespace stage {
class Sprite;
}

namespace Engine {

class DauberFeature final : public BaseFeature {
public:
    stage::Event<> OnDauberUpdated;

    void LoadConfigurations(const ResultCallback& onComplete = {}) {
        if (onComplete) onComplete({});
    }
    std::shared_ptr<const stage::Sprite> GetCurrentDaub() const;
    stage::Color GetCurrentDaubColor() const;
};

}  // namespace Engine
