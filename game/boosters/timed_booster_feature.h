// The boosters that the player holds, by what they are good for.
#pragma once

#include "game/boosters/timed_booster.h"
#include "game/inventory/item_feature.h"

namespace Engine {

struct GameContentSagaTrack;

class TimedBoosterConfig final : public ItemConfig {
public:
    std::string DaubAlertHriPrefix;
    std::string DoubleXpHriPrefix;
    std::string DoubleChestHriPrefix;
    BOOST_DESCRIBE_CLASS(TimedBoosterConfig, (ItemConfig),
                         (DaubAlertHriPrefix, DoubleXpHriPrefix, DoubleChestHriPrefix), (), ())
};

using BoosterPtr = std::shared_ptr<TimedBoosterUser>;

// Happy hours: double chests, double xp.
class TBGame {
public:
    stage::Event<const BoosterPtr&> OnDeposited;
    // The one that ends first. Nothing when none runs.
    BoosterPtr TryGetFirst() const { return nullptr; }
    BoosterPtr TryGetByName(const std::string&) const { return nullptr; }
    bool HasDoubleChestsHH() const { return TryGetByName("DoubleChests") != nullptr; }
};

class TBRoomDiscount {
public:
    stage::Event<const BoosterPtr&> OnDeposited;
    BoosterPtr TryGetActiveByRoom(int) const { return nullptr; }
};

// Tells the player which squares he has missed.
class TBDaubAlert {
public:
    stage::Event<const BoosterPtr&> OnDeposited;
    // Beginners need not buy it.
    bool HasFreeDaubAlert() const { return true; }
    bool IsBoosterActive() const { return false; }
    bool IsAvailable() const { return HasFreeDaubAlert() || IsBoosterActive(); }
    BoosterPtr Booster() const { return nullptr; }
};

class TimedBoosterFeature final : public BaseItemFeature<pellavo::ItemTimedBooster> {
public:
    TimedBoosterFeature() : BaseItemFeature(ItemType::TimeBoost) {}

    TBGame& GameSummery() { return _game; }
    TBRoomDiscount& RoomDiscounts() { return _roomDiscounts; }
    TBDaubAlert& DaubAlert() { return _daubAlert; }
    // What the track's present rooms cost less. Nothing when they don't.
    BoosterPtr TryGetSagaBooster(const GameContentSagaTrack&) const { return nullptr; }

    std::int64_t GetAmount() const override { return 0; }

private:
    using BaseItemFeature::CanWithdraw;
    bool CanWithdraw(const pellavo::ItemTimedBooster&) const override { return true; }

    TBGame _game;
    TBRoomDiscount _roomDiscounts;
    TBDaubAlert _daubAlert;
};

}  // namespace Engine
