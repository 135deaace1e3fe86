// The two wheels of fortune in every room. A spin costs credits, unless the player has a free one.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace pellavo {
class Items;
class Package;
}  // namespace pellavo

namespace Engine {

class PendingReward;

class RoomWheelConfig final : public BaseFeatureConfig {
public:
    // The names of the two wheels, in requests to the server and for free spins in the inventory.
    std::string lowWheelType = "low";
    std::string highWheelType = "high";
    // The price of a spin, in credits.
    int lowWheelCost = 5;
    int highWheelCost = 25;
    STAGE_DESCRIBE(RoomWheelConfig, (BaseFeatureConfig), lowWheelType, highWheelType, lowWheelCost, highWheelCost)
};

class RoomWheelFeature final : public BaseFeature {
public:
    // Where the wheel stops, and what is won there.
    struct Outcome {
        int Slice = 0;
        std::shared_ptr<PendingReward> Reward;
    };

    const std::string& WheelTypeLow() const { return _config->lowWheelType; }
    const std::string& WheelTypeHigh() const { return _config->highWheelType; }
    int GetSpinCost(const std::string& type) const;
    int FreeSpins(const std::string& type) const;
    // The prizes by slice. Empty for an unknown wheel.
    std::map<int, const pellavo::Package*> GetPackages(const std::string& type) const;

    // Returns the price of a spin as a negative amount. Depositing it charges the player.
    pellavo::Items PriceOf(const std::string& type) const;
    // Charges the player when the request is sent, and refunds the price if the request fails.
    void Spin(const std::string& type, ResultCallbackOf<Outcome> onComplete);

private:
    void Initialize() override;

    std::shared_ptr<const RoomWheelConfig> _config;
};

}  // namespace Engine
