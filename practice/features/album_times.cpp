// When albums begin and end, and when precious cards can be sent.
#include <algorithm>

#include "practice/clock.h"
#include "practice/features/album_parts.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/sharedDateRange.pb.h"

namespace practice {

namespace {

using std::chrono::days;
using std::chrono::hours;
using std::chrono::milliseconds;

constexpr milliseconds SeasonLasts = days{14};
// Players can send precious cards for eight hours, then the event album is open for six hours, and so on. These 14
// hours begin at a different time each day, so that players who always play at the same time don't miss either. After a
// week, the hours repeat.
constexpr milliseconds SendingLasts = hours{8}, EventLasts = hours{6}, EventEvery = SendingLasts + EventLasts;
// The weekend's album runs at the same time as the weekend's saga.
constexpr milliseconds FridayNoon = days{4} + hours{12}, WeekendLasts = hours{60};
constexpr milliseconds Epoch = FirstMonday.time_since_epoch();

milliseconds LatestStart(milliseconds now, milliseconds period, milliseconds shift = {}) {
    return Epoch + shift + (now - Epoch - shift) / period * period;
}

}  // namespace

milliseconds TimeOf(const Player& player) { return player.GetServer().UtcNow().time_since_epoch(); }

Run RunOf(const Album& album, milliseconds now) {
    if (album.kind == Album::Kind::Main) {
        const auto from = LatestStart(now, MainLasts);
        return {from, from + MainLasts, from};
    }
    if (album.kind == Album::Kind::Event) {
        auto from = LatestStart(now, EventEvery, SendingLasts);
        if (now >= from + EventLasts) from += EventEvery;
        return {from, from + EventLasts, LatestStart(now, days{7})};
    }
    if (album.kind == Album::Kind::Weekend) {
        const auto from = LatestStart(now, days{7}, FridayNoon);
        return {from, from + WeekendLasts, from};
    }
    const auto seasons = std::ranges::count(Albums(), Album::Kind::Season, &Album::kind);
    const auto circle = SeasonLasts * seasons, shift = SeasonLasts * album.index;
    auto from = LatestStart(now, circle, shift - circle);
    if (now >= from + SeasonLasts * 2) from += circle;
    return {from, from + SeasonLasts, from};
}

std::optional<pellavo::DateRange> SendingHours(const Album& album, const Set& set, milliseconds now) {
    if (album.kind != Album::Kind::Main) return {};
    const auto period = EventEvery * static_cast<int>(album.sets.size());
    auto from = LatestStart(now, period, EventEvery * (&set - album.sets.data()) - period);
    if (now >= from + SendingLasts) from += period;
    pellavo::DateRange hours;
    hours.set_from(from.count());
    hours.set_to((from + SendingLasts).count());
    return hours;
}

}  // namespace practice
