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
    // By the server's clock. `expiresAt` in milliseconds since 1970.
    TimedBoosterUser(std::shared_ptr<ServerTimeService> clock, std::int64_t expiresAt);
    virtual ~TimedBoosterUser() = default;

    // It runs longer than before, was used, or is over.
    stage::Event<> OnChanged;

    // 0 once it is over.
    stage::Ticks TimeLeft() const;
    virtual bool IsActive() const { return TimeLeft() > stage::Ticks::zero(); }
    void Extend(std::int64_t expiresAt);

    // "game", "roomDiscount", "achievement" or "daubAlert".
    std::string Origin;
    std::string ID;
    std::string Hri;
    std::string Asset;
    // Of a room discount: its own look, the discount it names, and where it counts.
    std::string VariantAsset;
    std::string Variant;
    std::vector<int> Rooms;

    const std::string& DefaultAsset() const { return Origin == "roomDiscount" ? VariantAsset : Asset; }

private:
    const std::shared_ptr<ServerTimeService> _clock;
    std::int64_t _expiresAt;
};

}  // namespace Engine
