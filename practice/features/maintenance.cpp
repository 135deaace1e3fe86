/*
 * Runs a simulated maintenance on two chained timers: a notice to all clients first, then a forced
 * reload that starts the rest period.
 */
#include "practice/features/maintenance.h"

#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataPendingMaintenance.pb.h"
#include "protocol/cmdDataReload.pb.h"

namespace practice {

namespace {

constexpr double NoticeSeconds = 120, RestSeconds = 60;

}  // namespace

bool Maintenance::IsResting() const { return _server.Now() < _end; }

void Maintenance::Announce() {
    pellavo::PendingMaintenance notice;
    // The message takes milliseconds: 120 seconds become 120000.
    notice.set_endsin(static_cast<int>(NoticeSeconds * 1000));
    _server.PushToAll(notice);
    _server.Report("maintenance was announced, and begins in two minutes");
    _server.After(NoticeSeconds, [this] {
        // Set this before pushing the reload, so that clients that come back at once already find
        // IsResting true.
        _end = _server.Now() + RestSeconds;
        _server.Report("maintenance has begun; nobody can sign in for a minute");
        // This timer only reports: the rest ends by itself once the clock reaches _end.
        _server.After(RestSeconds, [this] { _server.Report("maintenance is over"); });
        for (const Player* const player : _server.Players())
            if (player->IsConnected()) sentAway.insert(player->Id());
        pellavo::Reload reload;
        reload.set_force(true);
        _server.PushToAll(reload);
    });
}

}  // namespace practice
