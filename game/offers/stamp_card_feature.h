// Every purchase for money is worth some stamps, and a full card a reward. So far it is off.
#pragma once

#include <memory>

#include "framework/core/base_feature.h"
#include "framework/engine.h"
#include "stage/core/event.h"
#include "stage/screen/texture.h"

namespace Engine {

class IShopPack;

class StampCardFeature final : public BaseFeature {
public:
    stage::Event<> OnStampFinished;
    stage::Event<> OnEnable;
    stage::Event<int> OnStampsCountUpdated;

    bool IsEnabled() const { return false; }
    int CalculateStampCardsFromUsd(int) const { return 0; }
    // Some packs earn none.
    bool IsPackFilteredByServer(const IShopPack*) const { return false; }
    int GetStampsLeft() const { return 0; }
    void OpenScheduledStampPopup() {}

    // As buttons and parcels show them. Nothing while it is off.
    std::shared_ptr<const stage::Sprite> StampShopSprite() const { return nullptr; }
    std::shared_ptr<const stage::Sprite> StampFullShopSprite() const { return nullptr; }
};

}  // namespace Engine
