/*
 * Computes an event's latest run from the lantern_race row, with each turn starting one duration
 * later.
 */
#include "practice/features/calendar.h"

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/rows.h"

namespace practice {

Visit LatestVisit(Turn turn, std::int64_t moment, bool isAlone) {
    const auto& race = RowOf(Catalogue().cardminigames(), "lantern_race").recurrence();
    const std::int64_t first = race.startsat() + static_cast<int>(turn) * race.duration();
    // With first 2, interval 6 and moment 9: 9 - 7 % 6 = 8.
    const std::int64_t start = moment - (moment - first) % (isAlone ? race.duration() : race.interval());
    return {start, start + race.duration()};
}

}  // namespace practice
