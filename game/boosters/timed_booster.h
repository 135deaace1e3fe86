// Something that lasts for a while: a happy hour, a discount, a double achievement. Screens ask how long it still
// runs, never when it ends.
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
    // By the server's clock. `expiresAt` in milliseconds since 1970. `reserve`: so much earlier it is over for the
    // player, so that what he still buys with it arrives in time.
    TimedBoosterUser(std::shared_ptr<ServerTimeService> clock, std::int64_t expiresAt, stage::Ticks reserve = {});
    virtual ~TimedBoosterUser() = default;

    // It runs longer than before, was used, or is over.
    stage::Event<> OnChanged;

    // 0 once it is over.
    stage::Ticks TimeLeft() const;
    virtual bool IsActive() const { return TimeLeft() > stage::Ticks::zero(); }
    void Extend(std::int64_t expiresAt);
    // As the server has it.
    std::int64_t ExpiresAt() const { return _expiresAt; }
    // Tells once when it is over.
    void Watch();

    // "game", "roomDiscount", "achievement" or "daubAlert".
    std::string Origin;
    std::string ID;
    std::string Hri;
    std::string Asset;
    // Of a room discount: its own look, the discount it names, and where it counts.
    std::string VariantAsset;
    std::string Variant;
    std::vector<int> Rooms;

    const std::string& DefaultAsset() const { return VariantAsset.empty() ? Asset : VariantAsset; }

private:
    const std::shared_ptr<ServerTimeService> _clock;
    std::int64_t _expiresAt;
    const stage::Ticks _reserve;
    bool _wasActive = true;
};

// Can be used as often as it has charges.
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
