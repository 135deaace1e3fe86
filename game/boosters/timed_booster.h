// A booster that lasts for a while, such as a happy hour, a discount or a double achievement. Screens use TimeLeft(),
// which may reach 0 a little before ExpiresAt().
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "stage/core/clock.h"
#include "stage/core/event.h"

namespace Engine {

class ServerTimeService;

class TimedBoosterUser {
public:
    // `expiresAt` is in milliseconds since 1970, by the server's clock. For the player, the booster ends earlier by
    // `safetyMargin`, so that a purchase at the last moment reaches the server in time.
    TimedBoosterUser(std::shared_ptr<ServerTimeService> clock, std::int64_t expiresAt, stage::Ticks safetyMargin = {});
    virtual ~TimedBoosterUser() = default;

    // Raised when the booster is extended or used, and when it has ended.
    stage::Event<> OnChanged;

    // The time until the booster ends for the player, and 0 after that.
    stage::Ticks TimeLeft() const;
    virtual bool IsActive() const { return TimeLeft() > stage::Ticks::zero(); }
    void Extend(std::int64_t expiresAt);
    // When the booster ends for the server, in milliseconds since 1970. For the player it may end a little earlier.
    std::int64_t ExpiresAt() const { return _expiresAt; }
    // Raises OnChanged once when the booster is over. Has to be called regularly.
    void CheckExpiry();

    // What the booster applies to: "game", "roomDiscount", "achievement" or "daubAlert".
    std::string Origin;
    std::string ID;
    std::string Hri;
    std::string Asset;
    // `Variant` is the id of the room discount, or of the achievement that is doubled. `VariantAsset` and `Rooms` are
    // only used by room discounts: the discount's own asset, and the rooms where it applies.
    std::string VariantAsset;
    std::string Variant;
    std::vector<int> Rooms;

    const std::string& DefaultAsset() const { return VariantAsset.empty() ? Asset : VariantAsset; }

private:
    const std::shared_ptr<ServerTimeService> _clock;
    std::int64_t _expiresAt;
    const stage::Ticks _safetyMargin;
    bool _wasActive = true;
};

// A booster that can be used a limited number of times. Each use takes one of its charges.
class TimedRecurrenceBoosterUser final : public TimedBoosterUser {
public:
    using TimedBoosterUser::TimedBoosterUser;

    int Charges() const { return _charges; }
    void SetCharges(int charges) {
        _charges = charges;
        OnChanged.Raise();
    }
    void Consume() { SetCharges(_charges - 1); }
    bool IsActive() const override { return _charges > 0 && TimedBoosterUser::IsActive(); }

private:
    int _charges = 0;
};

}  // namespace Engine
