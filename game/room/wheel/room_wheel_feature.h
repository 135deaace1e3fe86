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
    // The names of the wheels' free spins in the inventory.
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

    // Returns the price of a spin. Its amount is negative, as in all prices.
    pellavo::Items PriceOf(const std::string& type) const;
    // Takes the price immediately, and gives it back if the request fails.
    void Spin(const std::string& type, ResultCallbackOf<Outcome> onComplete);

    // Takes the player to the wheel from anywhere. If they aren't in a room, they join one first.
    void GoToWheelOfFortuneLow(const ResultCallback& onComplete) { GoToWheel(false, onComplete); }
    void GoToWheelOfFortuneHigh(const ResultCallback& onComplete) { GoToWheel(true, onComplete); }
    // Call this when the room is ready. It opens the wheel if the player has come for it.
    void CheckIfActionButtonGoToWheelOfFortune();

private:
    enum class Destination { None, Low, High };

    void Initialize() override;
    void GoToWheel(bool isHigh, const ResultCallback& onComplete);
    void JoinRoom(int roomId, const ResultCallback& onComplete);
    // Returns the last room that the player was in, unless it belongs to a saga. Without one, returns a room that the
    // player can open, if possible with souvenirs that they haven't found.
    Result<int> ChooseRoom() const;

    std::shared_ptr<const RoomWheelConfig> _config;
    Destination _destination = Destination::None;
};

}  // namespace Engine
