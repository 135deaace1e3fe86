// Events that take turns: a race, the treasure island, the parcel train. Only one of them runs at a time, unless an
// option such as --island keeps one running. All have the same length. The catalogue says when the first race begins,
// how long it lasts, and when the next one begins.
#pragma once

#include <cstdint>

namespace practice {

enum class Turn { Race, Island, Train };

// Milliseconds since 1970.
struct Visit {
    std::int64_t startsAt, endsAt;
};

// The start and end of the event's latest run, which may still be going on. Usually the events take turns. With
// `isAlone`, this event starts again as soon as it has ended.
Visit LatestVisit(Turn turn, std::int64_t moment, bool isAlone = false);

}  // namespace practice
