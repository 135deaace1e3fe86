// What comes to the hall by turns, so that there is one event at a time. The catalogue says when the first race begins,
// how long it lasts and when the next one does; the others follow it, and stay as long.
#pragma once

#include <cstdint>

namespace practice {

enum class Turn { Race, Island, Train };

// In milliseconds since 1970, as all the others.
struct Visit {
    std::int64_t startsAt, endsAt;
};

// The latest that has begun. Alone it comes again as soon as it has gone.
Visit LatestVisit(Turn turn, std::int64_t moment, bool isAlone = false);

}  // namespace practice
