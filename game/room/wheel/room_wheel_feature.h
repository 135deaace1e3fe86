// The two wheels of fortune that stand in every room. A spin costs credits, unless the player has won a free one.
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
    // As the inventory calls their free spins.
    std::string lowWheelType = "low";
    std::string highWheelType = "high";
    // In credits.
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
    // By slice. Nothing for an unknown wheel.
    std::map<int, const pellavo::Package*> GetPackages(const std::string& type) const;

    // Negative, as all prices are.
    pellavo::Items PriceOf(const std::string& type) const;
    // Takes the price at once, and gives it back when the server refuses. Each request has a callback of its own.
    void Spin(const std::string& type, ResultCallbackOf<Outcome> onComplete);

    // From anywhere: into a room, if the player is in none, and there to the wheel.
    void GoToWheelOfFortuneLow(const ResultCallback& onComplete) { GoToWheel(false, onComplete); }
    void GoToWheelOfFortuneHigh(const ResultCallback& onComplete) { GoToWheel(true, onComplete); }
    // The room stands: somebody may have come for its wheel.
    void CheckIfActionButtonGoToWheelOfFortune();

private:
    enum class Destination { None, Low, High };

    void Initialize() override;
    void GoToWheel(bool isHigh, const ResultCallback& onComplete);
    void JoinRoom(int roomId, const ResultCallback& onComplete);
    // The last one, or one with news.
    Result<int> ChooseRoom() const;

    std::shared_ptr<const RoomWheelConfig> _config;
    Destination _destination = Destination::None;
};

}  // namespace Engine
