// Events that take turns, so that only one is on at a time. The catalogue says when the first race begins, how long it
// lasts, and when the next one begins. Treasure island and parcel train follow the race, and last as long.
#pragma once

#include <cstdint>

namespace practice {

enum class Turn { Race, Island, Train };

// Milliseconds since 1970.
struct Visit {
    std::int64_t startsAt, endsAt;
};

// The latest visit of an event that has begun. With `isAlone`, the next visit begins as soon as the last one has ended.
Visit LatestVisit(Turn turn, std::int64_t moment, bool isAlone = false);

}  // namespace practice
