// Named bundles of items, and named periods of time.
#pragma once

#include <cstdint>
#include <string>

namespace pellavo {
class Items;
class Package;
class PrizePackage;
class RandomPackage;
class TimeRange;
}  // namespace pellavo

namespace Engine {

struct GameContentPackage {
    explicit GameContentPackage(const pellavo::Package& row);

    const std::string& Id;
    const std::string& Hri;
    const pellavo::Items& Items;
};

struct GameContentPrize {
    explicit GameContentPrize(const pellavo::PrizePackage& row);

    const pellavo::Package& Package;
};

// A package with random contents, which are only known when it is opened.
struct GameContentRandomPackage {
    explicit GameContentRandomPackage(const pellavo::RandomPackage& row);

    const std::string& Hri;
    const std::string& Asset;
};

struct GameContentTimeRange {
    explicit GameContentTimeRange(const pellavo::TimeRange& row);

    const std::string& Hri;
    const std::string& Id;
    // Milliseconds since 1970.
    std::int64_t StartsAt;
    std::int64_t EndsAt;
};

}  // namespace Engine
